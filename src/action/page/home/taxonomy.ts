// The categories and tags that actions can have: the user's own, and those that cards carry.
import type { ActionTaxonomy } from "../../contract.ts";
import type { PageState } from "../state.ts";

export interface Filed {
  readonly category: string;
  readonly tags: readonly string[];
}

type Known = Pick<PageState, "taxonomy" | "cards">;

/** Takes a typed list of tags apart. */
export const parseTagInput = (text: string): string[] =>
  text
    .split(/[,，、;；]/)
    .map((tag) => tag.replaceAll(/\s+/g, " ").trim())
    .filter((tag) => tag !== "")
    .slice(0, 20);

export function allActionCategories({ taxonomy, cards = [] }: Known): string[] {
  const used = cards.map(({ category }) => category).filter((category) => category !== "");
  return [...new Set([...taxonomy.categories, ...used])];
}

/** Of tags that differ in case alone, the first one. */
export function allActionTags({ taxonomy, cards = [] }: Known): string[] {
  const found = new Map<string, string>();
  for (const tag of [...taxonomy.tags, ...cards.flatMap(({ tags }) => tags)])
    if (tag && !found.has(tag.toLowerCase())) found.set(tag.toLowerCase(), tag);
  return [...found.values()];
}

/** What the user gave an item holds over what it brings. */
export function resolveCardMeta(
  { cardMeta }: ActionTaxonomy,
  id: string,
  { category, tags }: Partial<Filed>,
): { category: string; tags: string[] } {
  const meta = cardMeta[id];
  return { category: meta?.category ?? category ?? "", tags: [...(meta?.tags ?? tags ?? [])] };
}
