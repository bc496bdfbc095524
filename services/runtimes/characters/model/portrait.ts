import { boundsOf, poseAt, type Rig } from "./rig.ts";

interface Picture {
  readonly width: number;
  readonly height: number;
  readonly data: Uint8Array;
}

const FINE = 2; // samples along each side of a pixel

/** Draws a pose into a transparent picture, as large as it fits with some room around it. */
export function drawPortrait(
  rig: Rig,
  images: ReadonlyMap<string, Picture>,
  { action, seconds, width, height }: { action: string; seconds: number; width: number; height: number },
): Picture {
  const pose = poseAt(rig, action, seconds);
  const [left, bottom, right, top] = boundsOf(pose);
  const [across, down] = [width * FINE, height * FINE];
  const zoom = Math.min(across / (right - left), down / (top - bottom)) * 0.94;
  const fine = new Float32Array(across * down * 4); // multiplied by alpha
  for (const { slot, matrix: m } of pose) {
    const image = images.get(slot.image);
    if (!image) continue;
    const turned = m[0] * m[3] - m[1] * m[2];
    const [reach, rise] = [Math.abs(m[0]) + Math.abs(m[2]), Math.abs(m[1]) + Math.abs(m[3])];
    const column = (x: number) => across / 2 + (x - (left + right) / 2) * zoom;
    const row = (y: number) => down / 2 - (y - (bottom + top) / 2) * zoom;
    for (let py = Math.max(0, Math.floor(row(m[5] + rise))); py < Math.min(down, row(m[5] - rise)); py++)
      for (
        let px = Math.max(0, Math.floor(column(m[4] - reach)));
        px < Math.min(across, column(m[4] + reach));
        px++
      ) {
        const x = (px + 0.5 - across / 2) / zoom + (left + right) / 2 - m[4];
        const y = (down / 2 - py - 0.5) / zoom + (bottom + top) / 2 - m[5];
        const u = (m[3] * x - m[2] * y) / turned;
        const v = (m[0] * y - m[1] * x) / turned;
        if (Math.abs(u) >= 1 || Math.abs(v) >= 1) continue;
        const from =
          (Math.floor(((1 - v) / 2) * image.height) * image.width + Math.floor(((u + 1) / 2) * image.width)) *
          4;
        const alpha = image.data[from + 3]! / 255;
        const at = (py * across + px) * 4;
        for (let channel = 0; channel < 3; channel++)
          fine[at + channel] = image.data[from + channel]! * alpha + fine[at + channel]! * (1 - alpha);
        fine[at + 3] = alpha + fine[at + 3]! * (1 - alpha);
      }
  }
  return { width, height, data: shrink(fine, width, height) };
}

function shrink(fine: Float32Array, width: number, height: number): Uint8Array {
  const data = new Uint8Array(width * height * 4);
  for (let index = 0; index < width * height; index++) {
    const [x, y] = [(index % width) * FINE, Math.floor(index / width) * FINE];
    const sum = [0, 0, 0, 0];
    for (let dy = 0; dy < FINE; dy++)
      for (let dx = 0; dx < FINE; dx++)
        for (let channel = 0; channel < 4; channel++)
          sum[channel]! += fine[((y + dy) * width * FINE + x + dx) * 4 + channel]!;
    const alpha = sum[3]!;
    if (alpha === 0) continue;
    for (let channel = 0; channel < 3; channel++)
      data[index * 4 + channel] = Math.round(sum[channel]! / alpha);
    data[index * 4 + 3] = Math.round((alpha / FINE ** 2) * 255);
  }
  return data;
}
