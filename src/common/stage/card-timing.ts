import { clamp } from "../model/numbers.ts";

export interface CardTiming {
  /** The moments to draw, in seconds of the effect's own clock. */
  readonly times: readonly number[];
  /** Milliseconds that each is shown; GIF files count in hundredths of a second. */
  readonly delay: number;
}

/** Spreads a whole effect over an animation of 0.55 to 3 seconds. */
export function cardTiming(duration: number, speed: number): CardTiming {
  const seconds = clamp(duration / speed, 0.55, 3);
  const count = Math.max(6, Math.ceil(seconds * 9));
  return {
    times: Array.from({ length: count }, (_, index) => ((index + 0.15) / count) * duration),
    delay: Math.round((seconds * 100) / count) * 10,
  };
}
