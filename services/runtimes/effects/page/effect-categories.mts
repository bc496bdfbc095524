// Served as written, without a bundler: each import stands on a line of its own, each export in front of a declaration.
import { EXTENDED_EFFECT_TYPES } from "./extended-effect-types.mjs";

export const DEFAULT_CATEGORIES: readonly { readonly id: string; readonly name: string }[] = [
  { id: "slash", name: "斩击" },
  { id: "impact", name: "命中" },
  { id: "fire", name: "火焰" },
  { id: "ice", name: "冰霜" },
  { id: "thunder", name: "雷电" },
  { id: "wind", name: "疾风" },
  { id: "light", name: "圣光" },
  { id: "shadow", name: "暗影" },
  { id: "heal", name: "治疗" },
  { id: "buff", name: "增益" },
  { id: "projectile", name: "弹道" },
  { id: "other", name: "其他" },
];

/** The category's id; one that nobody knows counts as "other". */
export function normalizeCategoryId(category: unknown): string {
  const id = typeof category === "string" ? category.trim().toLowerCase() : "";
  if (DEFAULT_CATEGORIES.some((known) => known.id === id)) return id;
  return Object.hasOwn(EXTENDED_EFFECT_TYPES, id) ? (EXTENDED_EFFECT_TYPES[id] ?? "other") : "other";
}
