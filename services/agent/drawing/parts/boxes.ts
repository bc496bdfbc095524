import { times } from "../scenery/easel.ts";
import type { Box } from "./words.ts";

export const inset = ({ x, y, w, h }: Box, dx: number, dy = dx): Box => ({
  x: x + dx,
  y: y + dy,
  w: Math.max(1, w - 2 * dx),
  h: Math.max(1, h - 2 * dy),
});

/** A square in the middle of the box. */
export const squareIn = ({ x, y, w, h }: Box): Box => {
  const size = Math.min(w, h);
  return { x: x + (w - size) / 2, y: y + (h - size) / 2, w: size, h: size };
};

/** Equal boxes side by side, or below each other. */
export const split = ({ x, y, w, h }: Box, count: number, gap: number, upright = false): Box[] => {
  const step = ((upright ? h : w) + gap) / count;
  return times(count, (i) =>
    upright ? { x, y: y + i * step, w, h: step - gap } : { x: x + i * step, y, w: step - gap, h },
  );
};
