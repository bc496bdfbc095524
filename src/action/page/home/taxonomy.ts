// The categories and tags that actions can have: the user's own, and those that cards carry.
import type { ActionTaxonomy } from "../../contract.ts";

export interface Filed {
  readonly category: string;
  readonly tags: readonly string[];
}

/** Takes a typed list of tags apart. */
export const parseTagInput = (text: string): string[] =>
  text
    .split(/[,，、;；]/)
    .map((tag) => tag.replaceAll(/\s+/g, " ").trim())
    .filter((tag) => tag !== "")
    .slice(0, 20);

export class Taxonomy {
  actionTaxonomy: ActionTaxonomy = { categories: [], tags: [], cardMeta: {} };
  /** The cards of the list as it was read last. */
  cards: readonly Filed[] = [];

  get allActionCategories(): string[] {
    const used = this.cards.map(({ category }) => category).filter((category) => category !== "");
    return [...new Set([...this.actionTaxonomy.categories, ...used])];
  }

  /** Of tags that differ in case alone, the first one. */
  get allActionTags(): string[] {
    const found = new Map<string, string>();
    for (const tag of [...this.actionTaxonomy.tags, ...this.cards.flatMap(({ tags }) => tags)])
      if (tag && !found.has(tag.toLowerCase())) found.set(tag.toLowerCase(), tag);
    return [...found.values()];
  }

  /** What the user gave an item holds over what it brings. */
  resolveCardMeta(id: string, { category, tags }: Partial<Filed>): { category: string; tags: string[] } {
    const meta = this.actionTaxonomy.cardMeta[id];
    return { category: meta?.category ?? category ?? "", tags: [...(meta?.tags ?? tags ?? [])] };
  }

  /** Offers newly typed tags for the rest of this visit. */
  addTags(tags: readonly string[]): void {
    const fresh = tags.filter((tag) => !this.allActionTags.includes(tag));
    this.actionTaxonomy = { ...this.actionTaxonomy, tags: [...this.actionTaxonomy.tags, ...fresh] };
  }
}
