/** A name as one line: every run of white space is one blank. */
export const cleanSingleLineName = (name: string, otherwise = ""): string =>
  name.replaceAll(/\s+/g, " ").trim() || otherwise;

/** The beginning of a name, without half a character at its end. */
export const cutName = (name: string, length: number): string =>
  name.slice(0, length).replace(/[\uD800-\uDBFF]$/, "");
