/** Of "#rgb", "#rrggbb" or "rgb(…)". */
export function channels(colour: string): [number, number, number] {
  // Six digits must be tried before three, or "#a1b2c3" would be read as the short form "#a1b".
  // Digits after the sixth are ignored.
  const digits = /^#([0-9a-f]{6}|[0-9a-f]{3})/i.exec(colour)?.[1];
  if (!digits) {
    // Text without numbers gives mid grey, 128 in each channel, instead of an error; a fourth
    // number, such as opacity, is dropped.
    const [r = 128, g = 128, b = 128] = (colour.match(/[\d.]+/g) ?? []).map(Number);
    return [r, g, b];
  }
  const wide = digits.length === 3 ? digits.replace(/./g, "$&$&") : digits;
  const value = Number.parseInt(wide, 16);
  return [value >> 16, (value >> 8) & 255, value & 255];
}

/**
 * The clamp is needed because saturate with an amount above 1 can push a channel below 0 or past
 * 255, which would not fit two digits.
 */
const hex = (rgb: readonly number[]) =>
  `#${rgb
    .map((c) =>
      Math.round(Math.min(255, Math.max(0, c)))
        .toString(16)
        .padStart(2, "0"),
    )
    .join("")}`;

/** `share` is how much of `to` shows, 0 to 1. */
export function mix(from: string, to: string, share: number) {
  const b = channels(to);
  return hex(channels(from).map((c, i) => c + ((b[i] ?? 0) - c) * share));
}

export const lighter = (colour: string, share: number) => mix(colour, "#ffffff", share);

export const darker = (colour: string, share: number) => mix(colour, "#05060a", share);

/** 0 is black, 1 is white. */
export function brightness(colour: string) {
  const [r, g, b] = channels(colour);
  return (r * 0.299 + g * 0.587 + b * 0.114) / 255;
}

/** More colour above 1, grey at 0. */
export function saturate(colour: string, amount: number) {
  const grey = brightness(colour) * 255;
  return hex(channels(colour).map((c) => grey + (c - grey) * amount));
}
