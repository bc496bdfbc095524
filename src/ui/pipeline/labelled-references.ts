/** References by what their copies in the agent's folder are called. */
export type Labelled = readonly (readonly [label: string, url: string])[];

/** Each reference once, as "login_ref_1" and so on. */
export const numbered = (name: string, urls: readonly string[] = []): Labelled =>
  [...new Set(urls)].filter(Boolean).map((url, index) => [`${name}_${index + 1}`, url]);

/** The first and the last of some references, as prompts name them. */
export const labelsOf = (references: Labelled): string =>
  [...new Set([references[0]?.[0], references.at(-1)?.[0]])].join(" ~ ");
