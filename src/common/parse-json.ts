/** The document in a JSON file's text, which may begin with a byte-order mark. */
export const parseJson = (text: string): unknown => JSON.parse(text.replace(/^\uFEFF/, ""));
