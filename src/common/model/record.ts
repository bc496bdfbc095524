/** A JSON object from outside, whose members are not known yet. */
export type JsonRecord = Readonly<Record<string, unknown>>;

export const isRecord = (value: unknown): value is JsonRecord =>
  typeof value === "object" && value !== null && !Array.isArray(value);

/** The value when it is a text. */
export const textOf = (value: unknown): string | undefined => (typeof value === "string" ? value : undefined);
