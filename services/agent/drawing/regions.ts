// Finds the plates of an interface in any picture: even areas with straight sides.
import type { PNG } from "pngjs";

export interface Region {
  /** In pixels. */
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

/** How far neighbours, and pixels of one area, may differ in each colour. */
const [STEP, SPREAD] = [14, 56];

/** From large to small; of areas that are nearly the same the outer one. */
export function findPlates({ width, height, data }: PNG): Region[] {
  const seen = new Uint8Array(width * height);
  const found: Region[] = [];
  for (let start = 0; start < seen.length; start++) {
    if (seen[start]) continue;
    const area = evenArea({ width, height, data }, start, seen);
    const { x, y, w, h } = area;
    const sides = [x === 0, y === 0, x + w === width, y + h === height].filter(Boolean).length;
    const share = (w * h) / seen.length;
    if (sides > 1 || share > 0.6 || share < 0.0012 || Math.min(w, h) < 4) continue;
    if (area.filled / (w * h) > 0.84) found.push({ x, y, w, h });
  }
  return found
    .toSorted((a, b) => b.w * b.h - a.w * a.h)
    .filter(
      (one, i, all) => !all.slice(0, i).some((other) => overlap(one, other) > 0.75 * other.w * other.h),
    );
}

export function overlap(a: Region, b: Region): number {
  const w = Math.min(a.x + a.w, b.x + b.w) - Math.max(a.x, b.x);
  const h = Math.min(a.y + a.h, b.y + b.h) - Math.max(a.y, b.y);
  return Math.max(0, w) * Math.max(0, h);
}

/** The pixels that belong to the start's colour, with their box; `filled` counts what they enclose too. */
function evenArea(
  { width, height, data }: Pick<PNG, "width" | "height" | "data">,
  start: number,
  seen: Uint8Array,
) {
  const differs = (a: number, b: number, most: number) => {
    for (let c = 0; c < 4; c++)
      if (Math.abs((data[a * 4 + c] ?? 0) - (data[b * 4 + c] ?? 0)) > most) return true;
    return false;
  };
  /** From the first to the last pixel of each row. */
  const rows = new Map<number, [number, number]>();
  let [left, right, top, bottom] = [width, 0, height, 0];
  const open = [start];
  seen[start] = 1;
  for (let at = open.pop(); at !== undefined; at = open.pop()) {
    const [x, y] = [at % width, Math.floor(at / width)];
    const row = rows.get(y);
    rows.set(y, row ? [Math.min(row[0], x), Math.max(row[1], x)] : [x, x]);
    [left, right, top, bottom] = [
      Math.min(left, x),
      Math.max(right, x),
      Math.min(top, y),
      Math.max(bottom, y),
    ];
    for (const [dx, dy] of [
      [1, 0],
      [-1, 0],
      [0, 1],
      [0, -1],
    ] as const) {
      const [nx, ny] = [x + dx, y + dy];
      const next = ny * width + nx;
      if (nx < 0 || ny < 0 || nx >= width || ny >= height || seen[next]) continue;
      if (differs(at, next, STEP) || differs(start, next, SPREAD)) continue;
      seen[next] = 1;
      open.push(next);
    }
  }
  const filled = [...rows.values()].reduce((sum, [from, to]) => sum + to - from + 1, 0);
  return { x: left, y: top, w: right - left + 1, h: bottom - top + 1, filled };
}
