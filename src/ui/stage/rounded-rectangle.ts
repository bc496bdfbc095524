import { clamp } from "../../common/model/numbers.ts";
import type { Painting } from "../../common/stage/surface.ts";

/** Begins a path along a rounded rectangle. Up to a radius of `square` its corners are right angles. */
export function rrect(
  context: Painting,
  x: number,
  y: number,
  w: number,
  h: number,
  r: number,
  square = 0.5,
): void {
  const radius = clamp(r, 0, Math.min(w, h) / 2);
  context.beginPath();
  if (radius <= square) context.rect(x, y, w, h);
  else context.roundRect(x, y, w, h, radius);
}

/** The same for widgets, whose frames are square up to a radius of 1. */
export const roundRectPath = (
  context: Painting,
  x: number,
  y: number,
  w: number,
  h: number,
  r: number,
): void => rrect(context, x, y, w, h, r, 1);
