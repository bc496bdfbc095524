import type { PNG } from "pngjs";

/** Pixels that are to be made up, one byte each. */
export type Hole = Uint8Array;

/** Fills a hole with what lies around it: each pixel from the nearest known ones to its four sides, the nearer the more.
 * Clear pixels know nothing. */
export function fillHole(picture: PNG, hole: Hole): void {
  const { width, height, data } = picture;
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
  // What was taken from far away comes in streaks.
  const reach = Math.ceil(Math.min(width, height) / 60);
  for (let pass = 0; pass < 2; pass++) soften(picture, hole, reach);
}

/** Evens out the pixels of a hole with all around them, first along the rows and then along the columns. */
function soften({ width, height, data }: PNG, hole: Hole, reach: number): void {
  const walk = (start: number, step: number, count: number) => {
    const line = Float32Array.from(
      { length: count * 3 },
      (_, i) => data[(start + Math.floor(i / 3) * step) * 4 + (i % 3)] ?? 0,
    );
    const sums = [0, 0, 0];
    for (let i = -reach; i < count; i++)
      for (let c = 0; c < 3; c++) {
        const [ahead, behind] = [i + reach, i - reach - 1];
        sums[c] =
          (sums[c] ?? 0) +
          (ahead < count ? (line[ahead * 3 + c] ?? 0) : 0) -
          (behind >= 0 ? (line[behind * 3 + c] ?? 0) : 0);
        const among = Math.min(count - 1, ahead) - Math.max(0, i - reach) + 1;
        if (i >= 0 && hole[start + i * step]) data[(start + i * step) * 4 + c] = (sums[c] ?? 0) / among;
      }
  };
  for (let y = 0; y < height; y++) walk(y * width, 1, width);
  for (let x = 0; x < width; x++) walk(x, width, height);
}

/** Marks a box, in pixels, with some room around it. */
export function markBox(
  hole: Hole,
  { width, height }: PNG,
  { x, y, w, h }: { x: number; y: number; w: number; h: number },
  room: number,
): void {
  const [left, right] = [Math.max(0, Math.floor(x - room)), Math.min(width, Math.ceil(x + w + room))];
  const [top, bottom] = [Math.max(0, Math.floor(y - room)), Math.min(height, Math.ceil(y + h + room))];
  for (let row = top; row < bottom; row++) hole.fill(1, row * width + left, row * width + right);
}
