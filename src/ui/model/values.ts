// How a value of a stored, posted or generated document is read: any JSON value in, a well-formed one out, never a
// failure. Two rules look alike and differ at 0: `numberOr` takes its default there, `finiteOr` keeps the 0.

/** A number, or text or a truth value read as one; NaN for everything else. */
export const asNumber = (value: unknown): number =>
  // The language reads [] as 0 and [5] as 5.
  typeof value === "object" && value !== null ? Number.NaN : Number(value);

export const numberOr = (value: unknown, otherwise: number): number => asNumber(value) || otherwise;

export function finiteOr(value: unknown, otherwise: number): number {
  const number = asNumber(value);
  return Number.isFinite(number) ? number + 0 : otherwise;
}

/** Halves go up, and −0.4 gives 0, not the −0 that a saved document would not bring back. */
export const round = (value: number): number => Math.round(value) + 0;

/** A whole number without bounds; "1e999" is none. */
export function wholeOr(value: unknown, otherwise: number): number {
  const whole = round(numberOr(value, otherwise));
  return Number.isFinite(whole) ? whole : otherwise;
}

/** The value as text: empty when it is not set, or is a record or list. */
export function asText(value: unknown): string {
  if (typeof value === "string") return value;
  return value === true || (typeof value === "number" && value) ? String(value) : "";
}

/** The value when it is text, cut to a length. */
export const exactText = (value: unknown, length = Number.POSITIVE_INFINITY): string =>
  typeof value === "string" ? value.slice(0, length) : "";

/** Any object, a list included. */
export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null;

/** The value when it is one of these. */
export const oneOf = <const T>(value: unknown, allowed: readonly T[], otherwise: T): T =>
  allowed.includes(value as T) ? (value as T) : otherwise;

export const colorOr = (value: unknown, otherwise: string): string =>
  typeof value === "string" && /^#[0-9a-f]{6}$/i.test(value) ? value : otherwise;

export const withoutBlanks = (text: string): string => text.replaceAll(/\s+/g, "");

const DIGITS = "0123456789abcdefghijklmnopqrstuvwxyz";

/** Each character is drawn by itself: the digits of one random fraction can be too few. */
export const randomText = (length: number): string =>
  Array.from({ length }, () => DIGITS[Math.floor(Math.random() * DIGITS.length)]).join("");

/** An id for a new widget, or for whatever the prefix stands for. */
export const uid = (prefix = "w"): string => `${prefix}_${randomText(8)}`;

export const now = (): string => new Date().toISOString();
