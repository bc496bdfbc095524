// Finds lettering and icons on a plate by how thick they are: strokes are thin, icons are not, and both stand out.
import type { PNG } from "pngjs";
import type { Hole } from "./fill.ts";

interface Blob {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
  readonly pixels: readonly number[];
}

export interface OnPlate {
  readonly letters: readonly Blob[];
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
    x > 1 && y > 1 && x + w < width - 1 && y + h < height - 1 && w < width * 0.7 && h < height * 0.92;
  const icons = blobs(thick, size, 3).filter(
    (blob) => inside(blob) && blob.w > reach * 2 && blob.h > reach * 2 && blob.w < blob.h * 2.2,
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
  const letters = blobs(thin, size, 1).filter(
    (blob) => inside(blob) && !near(blob) && !isLine(blob) && blob.h < height * 0.5 && blob.pixels.length > 3,
  );
  return { letters, icons };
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
  { width, height }: { width: number; height: number },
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
function blobs(marks: Uint8Array, { width, height }: { width: number; height: number }, gap: number): Blob[] {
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
