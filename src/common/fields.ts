/** Data from outside whose form nobody promised: read field by field, each with a default. */
export type Fields = Readonly<Record<string, unknown>>;

const none: Fields = Object.freeze({});

export const isFields = (value: unknown): value is Fields =>
  typeof value === "object" && value !== null && !Array.isArray(value);

/** An object's fields; of anything else, none. */
export const fieldsOf = (value: unknown): Fields => (isFields(value) ? value : none);

export const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);

/** The value when it is text and nothing else. */
export const exactText = (value: unknown): string | undefined =>
  typeof value === "string" ? value : undefined;

/** Text, or a number as text; anything else is empty. */
export const textOf = (value: unknown): string =>
  typeof value === "string" ? value : typeof value === "number" ? String(value) : "";

/** The first of some values that gives a text; empty when none does. */
export const firstText = (...values: readonly unknown[]): string => values.map(textOf).find(Boolean) ?? "";

/** A finite number, also when written as text; anything else is the fallback. */
export function numberOf(value: unknown, fallback = 0): number {
  const number = typeof value === "string" && value.trim() !== "" ? Number(value) : value;
  return typeof number === "number" && Number.isFinite(number) ? number : fallback;
}

/** A table's entry under a name from outside, which may well be "constructor". */
export const entryOf = <T>(table: Readonly<Record<string, T>>, name: string): T | undefined =>
  Object.hasOwn(table, name) ? table[name] : undefined;
