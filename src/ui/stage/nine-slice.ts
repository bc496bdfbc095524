import type { Painting } from "../../common/stage/surface.ts";
import type { UiNineSlice, UiProject } from "../contract.ts";

/** Where one row or column of the grid is taken from and where it goes, as [from, size, to, size]. */
type Strip = readonly [from: number, length: number, to: number, drawn: number];

/** Cuts one direction into start, middle and end. Ends that don't fit their room shrink alike. */
function strips(
  start: number,
  end: number,
  length: number,
  at: number,
  room: number,
  scale: number,
): Strip[] {
  const cut = Math.min(1, length / (start + end || 1));
  const [first, last] = [start * cut, end * cut];
  const drawn = Math.min(scale, room / (first + last || 1));
  const [firstRoom, lastRoom] = [first * drawn, last * drawn];
  return [
    [0, first, at, firstRoom],
    [first, length - first - last, at + firstRoom, room - firstRoom - lastRoom],
    [length - last, last, at + room - lastRoom, lastRoom],
  ];
}

/** Fills a box with an image. Where a slice is set, corners keep their form and edges stretch only along themselves. */
export function _drawNineSliceOrStretch(
  context: Painting,
  image: HTMLImageElement,
  x: number,
  y: number,
  w: number,
  h: number,
  slice: UiNineSlice | null | undefined,
  { canvasWidth, targetWidth }: Pick<UiProject, "canvasWidth" | "targetWidth">,
): void {
  const { naturalWidth, naturalHeight } = image;
  const isCut = slice?.enabled && (slice.left || slice.right || slice.top || slice.bottom);
  if (!isCut || !naturalWidth || !naturalHeight) {
    context.drawImage(image, x, y, w, h);
    return;
  }
  // Borders are as thick as in the design that the image was cut from; an image drawn larger than that fits its box.
  const designed = canvasWidth / targetWidth || 1;
  const scale = Math.min(designed, Math.max(w / naturalWidth, h / naturalHeight));
  const columns = strips(slice.left, slice.right, naturalWidth, x, w, scale);
  const rows = strips(slice.top, slice.bottom, naturalHeight, y, h, scale);

  // Pieces that meet between two pixels would let the ground shine through.
  const { a, d, e, f } = context.getTransform();
  const snap = (place: number, zoom: number, origin: number) =>
    (Math.round(place * zoom + origin) - origin) / zoom;
  for (const [fromY, height, toY, drawnHeight] of rows)
    for (const [fromX, width, toX, drawnWidth] of columns) {
      const [left, right] = [snap(toX, a, e), snap(toX + drawnWidth, a, e)];
      const [top, bottom] = [snap(toY, d, f), snap(toY + drawnHeight, d, f)];
      if (width > 0 && height > 0 && right > left && bottom > top)
        context.drawImage(image, fromX, fromY, width, height, left, top, right - left, bottom - top);
    }
}
