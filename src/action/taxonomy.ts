// Changes to the categories and tags that an account knows.
import { isFields, listOf, type Fields } from "../common/fields.ts";
import type { ActionTaxonomy, CardMeta } from "./contract.ts";
import {
  cleanActionTagList,
  cleanTaxonomyName,
  mostCategories,
  mostTags,
  sameName,
  type NameLabel,
} from "./taxonomy-names.ts";

/** Answers a record with the change, or undefined when it does not concern the record. */
export type Change = (record: Fields) => Fields | undefined;

interface Kind {
  readonly label: NameLabel;
  readonly names: "categories" | "tags";
  readonly most: number;
  /** Puts another name into the records that carry one; undefined takes it away. */
  readonly rename: (from: string, to: string | undefined) => Change;
}

const KINDS = {
  category: {
    label: "分类",
    names: "categories",
    most: mostCategories,
    rename:
      (from, to = "") =>
      (record) =>
        record.category === from ? { ...record, category: to } : undefined,
  },
  tag: {
    label: "标签",
    names: "tags",
    most: mostTags,
    rename: (from, to) => (record) => {
      const tags = listOf(record.tags);
      if (!tags.includes(from)) return undefined;
      const renamed = tags.flatMap((tag) => (tag !== from ? [tag] : to === undefined ? [] : [to]));
      return { ...record, tags: cleanActionTagList(renamed) };
    },
  },
} satisfies Record<string, Kind>;

/** Creates, renames or deletes a name in the taxonomy, and answers what that means for the records that carry it. */
export function changeTaxonomy(taxonomy: ActionTaxonomy, payload: Fields): Change | undefined {
  const { label, names, most, rename }: Kind = payload.kind === "tag" ? KINDS.tag : KINDS.category;
  const known = taxonomy[names];
  const refuseKnown = (name: string) => {
    if (known.some((one) => sameName(one, name))) throw new Error(`${label}“${name}”已存在`);
  };
  switch (payload.action) {
    case "create": {
      const name = cleanTaxonomyName(payload.name, label);
      refuseKnown(name);
      if (known.length >= most) throw new Error(`最多可创建 ${most} 个自定义${label}`);
      known.push(name);
      return undefined;
    }
    case "rename": {
      const from = cleanTaxonomyName(payload.oldName, label);
      const to = cleanTaxonomyName(payload.newName, label);
      const at = known.indexOf(from);
      if (at < 0) throw new Error(`原${label}不存在`);
      if (!sameName(from, to)) refuseKnown(to);
      known[at] = to;
      return rename(from, to);
    }
    case "delete": {
      const name = cleanTaxonomyName(payload.name, label);
      taxonomy[names] = known.filter((one) => one !== name);
      return rename(name, undefined);
    }
    default:
      throw new Error("无效的分类或标签操作");
  }
}

/** Adds the names that an item brings, as long as there is room. */
export function learnNames(taxonomy: ActionTaxonomy, { category, tags }: CardMeta): void {
  const learn = (known: string[], name: string, most: number) => {
    if (name && known.length < most && !known.some((one) => sameName(one, name))) known.push(name);
  };
  learn(taxonomy.categories, category, mostCategories);
  for (const tag of tags) learn(taxonomy.tags, tag, mostTags);
}

/** A change to a card also concerns the project inside it. */
export const inCard =
  (change: Change): Change =>
  (card) => {
    const own = change(card);
    const project = isFields(card.project) ? change(card.project) : undefined;
    return own || project ? { ...card, ...own, ...(project && { project }) } : undefined;
  };
