/** The keys that can play an action: A to Z, then 0 to 9. */
export const bindingKeys: readonly string[] = Object.freeze("ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789".split(""));

/** The key in upper case, or empty when the value names none. */
export const bindingKey = (value: unknown): string =>
  typeof value === "string" && /^[a-z0-9]$/i.test(value) ? value.toUpperCase() : "";
