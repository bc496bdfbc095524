const LONGEST = 24;

/** The tags in a text that the user typed, such as "Boss，技能起手". */
export const parseExtraTags = (text: string): readonly string[] =>
  text
    .split(/[,，、;；]/)
    .map((piece) => piece.replace(/\s+/g, " ").trim())
    .filter(Boolean)
    .slice(0, 16);

/** The given tags and the typed ones, each once; the first spelling stays. */
export const mergeTags = (tags: Iterable<string>, extraText = ""): readonly string[] =>
  eachOnce([...tags, ...parseExtraTags(extraText)].map((tag) => tag.trim().slice(0, LONGEST).trim()));

/** Without repeats in another letter case, and without empty ones. */
export function eachOnce(tags: readonly string[]): readonly string[] {
  const found = new Map<string, string>();
  for (const tag of tags) if (tag && !found.has(tag.toLowerCase())) found.set(tag.toLowerCase(), tag);
  return [...found.values()];
}

export const toggled = (tags: ReadonlySet<string>, tag: string): ReadonlySet<string> =>
  new Set(tags.has(tag) ? [...tags].filter((other) => other !== tag) : [...tags, tag]);
