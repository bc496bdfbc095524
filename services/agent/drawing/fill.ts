import type { PNG } from "pngjs";

/** Pixels that are to be made up, one byte each. */
export type Hole = Uint8Array;

/** Fills a hole with what lies around it: each pixel from the nearest known ones to its four sides, the nearer the more.
 * Clear pixels know nothing. */
export function fillHole({ width, height, data }: PNG, hole: Hole): void {
  const known = (at: number) => !hole[at] && (data[at * 4 + 3] ?? 0) > 127;
  const sums = new Float32Array(width * height * 4);
  const walk = (start: number, step: number, count: number) => {
    let [last, far] = [-1, 0];
    for (let i = 0, at = start; i < count; i++, at += step) {
      if (known(at)) [last, far] = [at, 0];
      else if (hole[at] && last >= 0) {
        const weight = 1 / (++far) ** 1.5;
        for (let c = 0; c < 3; c++)
          sums[at * 4 + c] = (sums[at * 4 + c] ?? 0) + (data[last * 4 + c] ?? 0) * weight;
        sums[at * 4 + 3] = (sums[at * 4 + 3] ?? 0) + weight;
      }
    }
  };
  for (let y = 0; y < height; y++) {
    walk(y * width, 1, width);
    walk(y * width + width - 1, -1, width);
  }
  for (let x = 0; x < width; x++) {
    walk(x, width, height);
    walk((height - 1) * width + x, -width, height);
  }
  for (let at = 0; at < hole.length; at++) {
    const weight = sums[at * 4 + 3] ?? 0;
    if (weight > 0) for (let c = 0; c < 3; c++) data[at * 4 + c] = (sums[at * 4 + c] ?? 0) / weight;
  }
}
