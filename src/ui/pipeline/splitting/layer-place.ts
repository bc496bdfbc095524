import { clamp } from "../../../common/model/numbers.ts";
import type { Box } from "./layer-plan.ts";

export interface Canvas {
  readonly width: number;
  readonly height: number;
}

/** In pixels of the canvas. */
export interface Place {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

/** The editor shows nothing smaller. */
const LEAST = 24;

export const placeOf = ([x, y, w, h]: Box, { width, height }: Canvas): Place => ({
  x: x * width,
  y: y * height,
  w: w * width,
  h: h * height,
});

/** Whole pixels, and enough of them to be shown: a small layer grows about its centre, but not out of the canvas. */
export function roomyPlace({ x, y, w, h }: Place, { width, height }: Canvas): Place {
  const along = (start: number, size: number, whole: number): [start: number, size: number] => {
    if (Math.round(size) >= LEAST) return [Math.round(start), Math.round(size)];
    return [clamp(Math.round(start + size / 2 - LEAST / 2), 0, whole - LEAST), LEAST];
  };
  const [[left, wide], [top, high]] = [along(x, w, width), along(y, h, height)];
  return { x: left, y: top, w: wide, h: high };
}
