// How a value of a stored, posted or generated document is read: any JSON value in, a well-formed one out. Only what is
// nested beyond all reason fails. Two rules look alike and differ at 0: `numberOr` takes its default there, `finiteOr`
// keeps the 0.
import { textOf } from "../../common/fields.ts";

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
export const textUpTo = (value: unknown, length: number): string => textOf(value).slice(0, length);

/** Any object, a list included. */
export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null;

/** Far more than any document needs, and few enough for everyone who goes through it level by level. */
export const DEEPEST = 200;

/** Plain data, copied. Most of it is an empty record, for which the platform's own copying takes too long. */
export const copyOf = (value: unknown): unknown => copyAt(value, 0);

function copyAt(value: unknown, depth: number): unknown {
  if (!isRecord(value)) return value;
  if (depth === DEEPEST) throw new Error("UI 工程的数据嵌套过深，无法读取");
  if (Array.isArray(value)) return value.map((part) => copyAt(part, depth + 1));
  return Object.fromEntries(Object.entries(value).map(([key, part]) => [key, copyAt(part, depth + 1)]));
}

export const copyOfRecord = (value: unknown): Record<string, unknown> | null =>
  isRecord(value) ? (copyOf(value) as Record<string, unknown>) : null;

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
