import type { PNG } from "pngjs";

/** The mean difference of two pictures, and the share of pixels that differ visibly. */
export function pictureDifference(one: PNG, other: PNG): { mean: number; visible: number } {
  let [sum, visible] = [0, 0];
  for (let at = 0; at < one.data.length; at += 4) {
    const off = Math.max(
      ...[0, 1, 2].map((c) => Math.abs((one.data[at + c] ?? 0) - (other.data[at + c] ?? 0))),
    );
    sum += off;
    if (off > 25) visible++;
  }
  return { mean: sum / (one.data.length / 4), visible: visible / (one.data.length / 4) };
}
