/** The document in a JSON file's text, which may begin with a byte-order mark. */
export const parseJson = (text: string): unknown => JSON.parse(text.replace(/^\uFEFF/, ""));

/** For a `catch` after `parseJson` that takes a damaged file as no answer: its own workshop will begin it anew. */
export function damagedIs<T>(value: T): (error: unknown) => T {
  return (error) => {
    if (error instanceof SyntaxError) return value;
    throw error;
  };
}
