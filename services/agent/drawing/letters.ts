// Finds lettering and icons on a plate by how thick they are: strokes are thin, icons are not, and both stand out.
import type { PNG } from "pngjs";
import type { Hole } from "./fill.ts";
import type { Box } from "./parts/words.ts";

type Size = Pick<PNG, "width" | "height">;

interface Blob extends Box {
  readonly pixels: readonly number[];
}

/** Letters that stand beside each other. */
export interface Line extends Box {
  readonly strokes: readonly Blob[];
}

export interface OnPlate {
  readonly lines: readonly Line[];
  readonly icons: readonly Blob[];
}

/** In pixels of the picture, which is best a small one. */
export function findOnPlate({ width, height, data }: PNG): OnPlate {
  const count = width * height;
  const plate = plateColour({ width, height, data });
  /** How far each pixel is from the plate's colour. */
  const off = Uint8Array.from({ length: count }, (_, at) =>
    (data[at * 4 + 3] ?? 0) > 127
      ? Math.max(...plate.map((value, c) => Math.abs((data[at * 4 + c] ?? 0) - value)))
      : 0,
  );
  const size = { width, height };
  const reach = Math.max(2, Math.round(Math.min(width, height) * 0.035));
  // Without what is thin.
  const solid = extreme(extreme(off, size, reach, Math.min), size, reach, Math.max);
  const thick = solid.map((value) => (value > 48 ? 1 : 0));
  const thin = off.map((value, at) => (value - (solid[at] ?? 0) > 40 ? 1 : 0));
  const inside = ({ x, y, w, h }: Blob) =>
    x > 1 && y > 1 && x + w < width - 1 && y + h < height - 1 && w < width * 0.7 && h < height * 0.85;
  const icons = blobs(thick, size, 3).filter(
    (blob) => inside(blob) && Math.min(blob.w, blob.h) > Math.max(reach * 3, Math.max(blob.w, blob.h) / 2.2),
  );
  /** Frames and rules are thin too, but longer than any stroke. */
  const isLine = ({ w, h }: Blob) => Math.min(w, h) <= reach * 2 && Math.max(w / width, h / height) > 0.16;
  const near = ({ x, y, w, h }: Blob) =>
    icons.some(
      (icon) =>
        x + w > icon.x - reach &&
        x < icon.x + icon.w + reach &&
        y + h > icon.y - reach &&
        y < icon.y + icon.h + reach,
    );
  const strokes = blobs(thin, size, 1).filter(
    (blob) => inside(blob) && !near(blob) && !isLine(blob) && blob.h < height * 0.5 && blob.pixels.length > 3,
  );
  const ornaments = ornamentsIn(strokes, size);
  const lines = linesOf(strokes.filter(({ pixels }) => !ornaments[pixels[0] ?? 0]));
  return { lines: lines.filter((line) => isWriting(line, width)), icons };
}

/** Marks what adorns a plate: seams and cracks, which go all around it, and what has a mirror image on its other side. */
function ornamentsIn(strokes: readonly Blob[], size: Size): Uint8Array {
  const { width, height } = size;
  const [all, found] = [new Uint8Array(width * height), new Uint8Array(width * height)];
  const mark = (marks: Uint8Array, { pixels }: Pick<Blob, "pixels">) => {
    for (const at of pixels) marks[at] = 1;
  };
  for (const stroke of strokes) mark(filledOf([stroke]) < 0.21 ? found : all, stroke);
  // A seam's stitches lie further apart than the strokes of a letter.
  for (const group of blobs(all, size, 8))
    if (group.w > width * 0.6 && group.h > height * 0.55 && filledOf([group]) < 0.08) mark(found, group);
  const isImage = (one: Blob, other: Blob) => {
    const off = [width - one.x - one.w - other.x, one.y - other.y, one.w - other.w, one.h - other.h];
    if (off.some((pixels) => Math.abs(pixels) > 2)) return false;
    const same = one.pixels.filter((at) => {
      const mirrored = at + width - 1 - 2 * (at % width);
      return [0, -1, 1, -width, width].some((step) => all[mirrored + step]);
    });
    return same.length > one.pixels.length * 0.9;
  };
  const atEnd = strokes.filter(({ x, w }) => x + w < width * 0.2 || x > width * 0.8);
  for (const stroke of atEnd) if (atEnd.some((other) => isImage(stroke, other))) mark(found, stroke);
  return found;
}

/** How much of their boxes strokes fill. */
const filledOf = (strokes: readonly Blob[]): number =>
  strokes.reduce((sum, { pixels }) => sum + pixels.length, 0) /
  strokes.reduce((sum, { w, h }) => sum + w * h, 0);

/** Letters have some height, and a distance from the plate's ends. Low bars side by side are the ticks of a scale. */
function isWriting({ x, w, h, strokes }: Line, width: number): boolean {
  const filled = filledOf(strokes);
  const isClear = x > width * 0.03 && x + w < width * 0.97;
  const isHigh = Math.min(w, h) > (strokes.length > 1 ? 4 : 6);
  return isClear && isHigh && filled > 0.22 && (filled < 0.85 || h > 12);
}

function linesOf(strokes: readonly Blob[]): readonly Line[] {
  let lines: readonly Line[] = [];
  for (const stroke of strokes.toSorted((a, b) => a.x - b.x)) {
    const isBeside = ({ x, y, w, h }: Line) =>
      stroke.x < x + w + Math.max(h, stroke.h) * 1.2 && stroke.y < y + h && stroke.y + stroke.h > y;
    const whole = lines
      .filter(isBeside)
      .reduce((one, other) => ({ ...around(one, other), strokes: [...one.strokes, ...other.strokes] }), {
        ...stroke,
        strokes: [stroke],
      });
    lines = [...lines.filter((line) => !isBeside(line)), whole];
  }
  return lines;
}

function around(one: Box, other: Box): Box {
  const [x, y] = [Math.min(one.x, other.x), Math.min(one.y, other.y)];
  return {
    x,
    y,
    w: Math.max(one.x + one.w, other.x + other.w) - x,
    h: Math.max(one.y + one.h, other.y + other.h) - y,
  };
}

/** The colour that there is most of, the rim left out: around a plate there may be some of the scene. */
function plateColour({ width, height, data }: Pick<PNG, "width" | "height" | "data">): readonly number[] {
  const found = new Map<number, { count: number; sums: [number, number, number] }>();
  for (let y = Math.floor(height * 0.2); y < height * 0.8; y++)
    for (let x = Math.floor(width * 0.12); x < width * 0.88; x++) {
      const [r = 0, g = 0, b = 0, a = 0] = data.subarray((y * width + x) * 4, (y * width + x) * 4 + 4);
      if (a < 128) continue;
      const key = ((r >> 5) << 6) | ((g >> 5) << 3) | (b >> 5);
      const group = found.get(key) ?? { count: 0, sums: [0, 0, 0] };
      found.set(key, group);
      group.count++;
      group.sums = [group.sums[0] + r, group.sums[1] + g, group.sums[2] + b];
    }
  const [most] = [...found.values()].toSorted((a, b) => b.count - a.count);
  return most ? most.sums.map((sum) => sum / most.count) : [0, 0, 0];
}

/** The least or the greatest value around each pixel. */
function extreme(
  values: Uint8Array,
  { width, height }: Size,
  reach: number,
  pick: (a: number, b: number) => number,
): Uint8Array {
  const pass = (from: Uint8Array, count: number, lines: number, step: number, line: number) => {
    const to = new Uint8Array(from.length);
    for (let k = 0; k < lines; k++)
      for (let i = 0; i < count; i++) {
        let best = from[k * line + i * step] ?? 0;
        for (let j = Math.max(0, i - reach); j <= Math.min(count - 1, i + reach); j++)
          best = pick(best, from[k * line + j * step] ?? 0);
        to[k * line + i * step] = best;
      }
    return to;
  };
  return pass(pass(values, width, height, 1, width), height, width, width, 1);
}

/** Marked pixels that lie together, with gaps of less than `gap`. */
function blobs(marks: Uint8Array, { width, height }: Size, gap: number): Blob[] {
  const seen = new Uint8Array(marks.length);
  const found: Blob[] = [];
  for (let start = 0; start < marks.length; start++) {
    if (!marks[start] || seen[start]) continue;
    seen[start] = 1;
    const pixels = [start];
    let [left, right, top, bottom] = [width, 0, height, 0];
    for (let i = 0; i < pixels.length; i++) {
      const at = pixels[i] ?? 0;
      const [x, y] = [at % width, Math.floor(at / width)];
      [left, right, top, bottom] = [
        Math.min(left, x),
        Math.max(right, x),
        Math.min(top, y),
        Math.max(bottom, y),
      ];
      for (let ny = Math.max(0, y - gap); ny <= Math.min(height - 1, y + gap); ny++)
        for (let nx = Math.max(0, x - gap); nx <= Math.min(width - 1, x + gap); nx++) {
          const next = ny * width + nx;
          if (!marks[next] || seen[next]) continue;
          seen[next] = 1;
          pixels.push(next);
        }
    }
    found.push({ x: left, y: top, w: right - left + 1, h: bottom - top + 1, pixels });
  }
  return found;
}

/** The blobs as a hole in a larger version of the picture, with some room for the edges of strokes. */
export function holeOf(found: readonly Blob[], small: PNG, { width, height }: PNG): Hole {
  const hole = new Uint8Array(width * height);
  const scale = width / small.width;
  const room = Math.ceil(scale + 1);
  for (const at of found.flatMap((blob) => blob.pixels)) {
    const [x, y] = [Math.floor((at % small.width) * scale), Math.floor(Math.floor(at / small.width) * scale)];
    for (let row = Math.max(0, y - room); row < Math.min(height, y + scale + room); row++)
      hole.fill(
        1,
        row * width + Math.max(0, x - room),
        row * width + Math.min(width, Math.ceil(x + scale + room)),
      );
  }
  return hole;
}
