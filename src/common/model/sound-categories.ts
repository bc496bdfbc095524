/** What sounds are sorted by, in the order in which the categories are offered. */
export const SOUND_CATEGORIES = {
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
