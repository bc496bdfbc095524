import { entryOf } from "../fields.ts";

/** What sounds are sorted by, in the order in which the categories are offered. */
export const AUDIO_CATEGORY_LABELS = {
  slash: "斩击",
  impact: "命中",
  magic: "魔法",
  explosion: "爆裂",
  hurt: "受击 / 生物",
  mechanism: "机关",
  equipment: "装备道具",
  water: "水冰自然",
  footstep: "脚步衣袂",
  ui: "界面交互",
  other: "其他",
  custom: "自定义导入",
} as const;

/** What older sounds may still be sorted by. */
export const LEGACY_CATEGORY_ALIASES: Readonly<Record<string, string>> = {
  blade: "slash",
  whoosh: "slash",
  metal: "impact",
  rpg: "equipment",
  foley: "other",
};

const NAMES: Readonly<Record<string, string>> = AUDIO_CATEGORY_LABELS;

interface Category {
  readonly id: string;
  readonly name: string;
}

/** What a category is called: the account's own name for it, the usual one, or its id. */
export function audioCategoryLabel(id: string, own: readonly Partial<Category>[] = []): string {
  const usual = entryOf(NAMES, entryOf(LEGACY_CATEGORY_ALIASES, id) ?? id);
  return own.find((category) => category.id === id)?.name || usual || (id && id !== "all" ? id : "音效素材");
}

/** The categories of some sounds as a list offers them: the usual ones in their order, then the others by name. */
export function offeredSoundCategories(
  ids: Iterable<string>,
  own?: readonly Partial<Category>[],
): readonly Category[] {
  const order = Object.keys(AUDIO_CATEGORY_LABELS);
  const rank = ({ id }: Category) => (order.includes(id) ? order.indexOf(id) : order.length);
  return [...new Set(ids)]
    .map((id) => ({ id, name: audioCategoryLabel(id, own) }))
    .sort((one, other) => rank(one) - rank(other) || one.name.localeCompare(other.name, "zh-CN"));
}
