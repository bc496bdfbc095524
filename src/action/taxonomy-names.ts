// What a category or tag may be called.
import { textOf } from "../common/fields.ts";

export const DEFAULT_ACTION_CATEGORIES: readonly string[] = ["连招", "技能", "受击", "移动待机"];
export const DEFAULT_ACTION_TAGS: readonly string[] = [
  "刀剑",
  "雷电",
  "寒冰",
  "配音示例",
  "基础示例",
  "Boss",
];

export const mostCategories = 60;
export const mostTags = 80;
const mostTagsOfItem = 20;
const longest = 24;
const reserved = ["全部", "全部分类", "未分类"];

export type NameLabel = "分类" | "标签";

const oneLine = (raw: unknown) => textOf(raw).replace(/\s+/g, " ").trim();
// oxlint-disable-next-line no-control-regex -- control characters are what it looks for
const hasControl = (text: string) => /[\u0000-\u001f]/.test(text);

export const sameName = (one: string, other: string): boolean => one.toLowerCase() === other.toLowerCase();

/** A name that the user has typed, cleaned; fails with what is wrong with it. */
export function cleanTaxonomyName(raw: unknown, label: NameLabel, allowEmpty = false): string {
  const name = oneLine(raw);
  if (!name && allowEmpty) return "";
  if (!name) throw new Error(`请输入${label}名称`);
  if (name.length > longest) throw new Error(`${label}名称不能超过 ${longest} 个字符`);
  if (hasControl(name)) throw new Error(`${label}名称包含无效字符`);
  if (label === "分类" && reserved.includes(name)) throw new Error("不能使用保留分类名称");
  return name;
}

/** Names in their first spelling, shortened, without repeats. */
function cleanNames(raw: unknown, most: number, isRefused: (name: string) => boolean): string[] {
  const names = new Map<string, string>();
  for (const entry of Array.isArray(raw) ? (raw as unknown[]) : []) {
    if (names.size === most) break;
    const name = oneLine(entry).slice(0, longest);
    const key = name.toLowerCase();
    if (name && !isRefused(name) && !names.has(key)) names.set(key, name);
  }
  return [...names.values()];
}

/** The tags of one item. */
export const cleanActionTagList = (raw: unknown): string[] => cleanNames(raw, mostTagsOfItem, hasControl);
/** The tags that there are. */
export const cleanTags = (raw: unknown): string[] => cleanNames(raw, mostTags, hasControl);
export const cleanCategories = (raw: unknown): string[] =>
  cleanNames(raw, mostCategories, (name) => reserved.includes(name));
