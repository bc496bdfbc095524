// Which effects there are, and how they are sorted.
import { listOf } from "../../../../common/fields.ts";
import { BUILTIN_UI_EFFECTS } from "../../../model/ui-model.served.ts";
import type { EffectSource, Named } from "../../answers.ts";
import type { PageState } from "../../state.ts";
import { isShaderEffectAsset } from "./effect-cards.ts";
import type { MediaState } from "./state.ts";

type Collection = MediaState["effectsCollection"];

const byName = (one: EffectSource, other: EffectSource) =>
  (one.name ?? "").localeCompare(other.name ?? "", "zh-CN");

/** The lists of the picker. An effect of the library isn't shown among the personal ones again. */
function getAllWorkshopEffectItems({
  sources,
  currentProject,
}: PageState): Readonly<Record<Collection, readonly EffectSource[]>> {
  const { builtin, personal, shared } = sources.effects;
  const taken = new Set<string>();
  const isNew = ({ id }: EffectSource) => {
    const isKnown = !id || taken.has(id);
    taken.add(id);
    return !isKnown;
  };
  const inLibrary = ({ collection }: EffectSource) => collection === "library";
  return {
    library: [...shared, ...personal.filter(inLibrary)].filter(isNew).toSorted(byName),
    personal: personal.filter((effect) => !inLibrary(effect) && isNew(effect)).toSorted(byName),
    builtin: builtin.length > 0 ? builtin : BUILTIN_UI_EFFECTS,
    imported: listOf(currentProject?.importedEffects) as EffectSource[], // as the picker put them there
  };
}

const FALLBACK_EFFECT_CATEGORIES: readonly Named[] = [
  { id: "slash", name: "斩击" },
  { id: "impact", name: "受击 / 命中" },
  { id: "magic", name: "魔法" },
  { id: "projectile", name: "弹道" },
  { id: "buff", name: "增益 / 光环" },
  { id: "area", name: "范围 / 阵法" },
  { id: "ambient", name: "环境 / 氛围" },
  { id: "ui-glow", name: "界面流光" },
  { id: "ui-particle", name: "界面粒子" },
  { id: "ui-burst", name: "界面爆发" },
  { id: "other", name: "其他" },
];

/** How the effects workshop sorts its effects. */
export interface EffectCategories {
  readonly defaults: readonly Named[];
  readonly normalize: (category: unknown) => string;
}

export const FALLBACK_CATEGORIES: EffectCategories = {
  defaults: FALLBACK_EFFECT_CATEGORIES,
  normalize: (category) => (typeof category === "string" ? category : "").trim().toLowerCase() || "other",
};

/** An account without the effects workshop goes by our own list. */
export async function ensureEffectCategoriesLoaded(): Promise<EffectCategories> {
  const module = await import("./effect-categories.mjs").catch(() => undefined);
  if (!module) return FALLBACK_CATEGORIES;
  const { DEFAULT_CATEGORIES: defaults, normalizeCategoryId: normalize } = module;
  return { defaults, normalize };
}

export interface FoundEffects {
  readonly base: readonly EffectSource[];
  readonly matches: readonly EffectSource[];
  /** Those that the collection has effects of. */
  readonly categories: readonly Named[];
  readonly category: string;
  readonly nameOf: (effect: EffectSource) => string;
}

/** What the picker shows of its collection. */
export function findEffects(state: PageState, { defaults, normalize }: EffectCategories): FoundEffects {
  const { effectsCollection, effectsType, effectsCategory, effectsSearch, sources } = state;
  const list = getAllWorkshopEffectItems(state)[effectsCollection];
  const base =
    isWorkshopCollection(effectsCollection) && effectsType !== "all"
      ? list.filter((effect) => isShaderEffectAsset(effect) === (effectsType === "shader"))
      : list;
  // The account's own names come last and so win; a name that is there keeps its place.
  const named = [...defaults, ...FALLBACK_EFFECT_CATEGORIES, ...(sources.effects.categories ?? [])];
  const table = new Map(named.filter(({ id, name }) => id && name).map(({ id, name }) => [id, name]));
  // The workshop knows nothing of the categories that only interfaces have, and counts them as "other".
  const groupOf = ({ category = "" }: EffectSource) =>
    [normalize(category), category].find((id) => id !== "other" && table.has(id)) ?? "other";
  const used = new Set(base.map(groupOf));
  const category = used.has(effectsCategory) ? effectsCategory : "all";
  const query = effectsSearch.trim().toLowerCase();
  return {
    base,
    category,
    categories: [...table].filter(([id]) => used.has(id)).map(([id, name]) => ({ id, name })),
    matches: base.filter(
      (effect) =>
        [effect.name, effect.desc, effect.source].join(" ").toLowerCase().includes(query) &&
        (category === "all" || groupOf(effect) === category),
    ),
    nameOf: (effect) => table.get(groupOf(effect)) ?? (effect.source || "特效"),
  };
}

/** Lists that come from the effects workshop, with two kinds of effects. */
export const isWorkshopCollection = (collection: Collection): boolean =>
  collection === "library" || collection === "personal";
