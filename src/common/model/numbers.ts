/** The lower bound wins where the two cross. */
export const clamp = (value: number, min: number, max: number): number => Math.max(min, Math.min(max, value));

/** Halves go up. */
export const thousandth = (value: number): number => Math.round(value * 1000) / 1000;
