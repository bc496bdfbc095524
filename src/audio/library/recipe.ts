/*
 * Turns loosely shaped input into a sound recipe with known categories, rooms and synths and with
 * a default for what is missing. completeRecipe gathers the account's samples and categories and
 * the core's sample picker, then hands them to sanitizeRecipe, which cleans the recipe from the
 * outside in: its own fields, the master, then each layer and its effects. Unknown choices are
 * replaced, and only input that is no object or has no layers is refused.
 */
import { fieldsOf, isFields, listOf, textOf, type Fields } from "../../common/fields.ts";
import { cut } from "../../common/model/cut.ts";
import { LEGACY_CATEGORY_ALIASES } from "../../common/model/sound-categories.ts";
import type { LayerEffects, RecipeMaster, SampleEntry, SoundLayer, SoundRecipe } from "../contract.ts";
import { firstOf, layerNumber, normalizeTagList, randomHex, safeId, within, withinOr } from "../values.ts";
import type { Workbench } from "../workbench.ts";
import { BUILTIN_CATEGORY_IDS, ROOM_CATALOG, SYNTH_CATALOG } from "./catalogue.ts";
import { allowedCategorySet, loadTaxonomy } from "./taxonomy.ts";

/** Chooses a sample for a wish: the asked id, the layer's name and the asked name, best match first. */
export type PickSample = (
  samples: readonly SampleEntry[],
  keywords: readonly string[],
  fallbackCategory?: string,
) => SampleEntry | null | undefined;

/**
 * Keyword order outranks sample order: for "door" then "wood", a later sample matching "door"
 * beats an earlier one matching "wood". Matching ignores case and finds parts of words in the id,
 * name and tags.
 */
export const defaultPickSample: PickSample = (samples, keywords, fallbackCategory) => {
  // Empty words have to go, because every text includes the empty string and the first sample
  // would match.
  for (const keyword of keywords.map((word) => word.toLowerCase()).filter((word) => word !== "")) {
    const found = samples.find((sample) =>
      [sample.id, sample.name, ...listOf(sample.tags)].map(textOf).join(" ").toLowerCase().includes(keyword),
    );
    if (found) return found;
  }
  // Without a match it takes the first sample of the fallback category, then the first of all. An
  // empty list gives undefined.
  return (fallbackCategory && samples.find(({ category }) => category === fallbackCategory)) || samples[0];
};

/**
 * Everything here is optional. sanitizeRecipe falls back to no samples, the built-in categories
 * and defaultPickSample.
 */
export interface RecipeRules {
  readonly samples?: readonly SampleEntry[];
  readonly fallbackName?: string;
  readonly allowedCategories?: ReadonlySet<string>;
  readonly pickSample?: PickSample | undefined;
}

const ROOMS: ReadonlySet<string> = new Set(ROOM_CATALOG.map(({ id }) => id));
const SYNTHS: ReadonlySet<string> = new Set(SYNTH_CATALOG.map(({ id }) => id));

/** The recipe itself, or the one that a request or an agent's answer carries. */
export const recipeIn = (input: unknown): unknown =>
  isFields(input) && isFields(input.recipe) ? input.recipe : input;

/** A complete recipe of what an account has: its samples, its categories, and the core of its maker. */
export async function completeRecipe(
  bench: Workbench,
  root: string,
  input: unknown,
  fallbackName: string,
  owner?: string,
): Promise<SoundRecipe> {
  // The three lookups don't depend on each other, so they run together; if one fails, no recipe is
  // made.
  const [{ audioPresets }, samples, taxonomy] = await Promise.all([
    bench.core(owner),
    bench.samples.allSamples(root),
    loadTaxonomy(root),
  ]);
  const allowedCategories = allowedCategorySet(taxonomy);
  const { pickSample } = audioPresets;
  return sanitizeRecipe(input, { samples, fallbackName, allowedCategories, pickSample });
}

/** Makes a complete recipe within its limits out of whatever a page, an agent or a stored file holds. */
export function sanitizeRecipe(input: unknown, rules: RecipeRules = {}): SoundRecipe {
  const { samples = [], fallbackName = "AI 生成音效", allowedCategories = BUILTIN_CATEGORY_IDS } = rules;
  const source = recipeIn(input);
  if (!isFields(source)) throw new Error("配方格式无效");
  // Layers beyond the sixteenth are dropped. Positions count from 1 because they show up in
  // default ids and names.
  const layers = listOf(source.layers)
    .slice(0, 16)
    .map((layer, index) => cleanLayer(fieldsOf(layer), index + 1, samples, rules.pickSample));
  if (layers.length === 0) throw new Error("音频配方缺少有效图层");
  return {
    id: safeId(source.id, "") || `sfx-${randomHex(8)}`,
    name: firstOf(80, source.name, fallbackName),
    category: cleanCategory(source.category, allowedCategories),
    tags: normalizeTagList(source.tags),
    description: cut(textOf(source.description).trim(), 240),
    master: cleanMaster(fieldsOf(source.master)),
    layers,
  };
}

function cleanCategory(value: unknown, allowed: ReadonlySet<string>): string {
  const given = textOf(value).trim();
  // The own-property check keeps a category called "constructor" from finding something inherited
  // by the alias table.
  const id = Object.hasOwn(LEGACY_CATEGORY_ALIASES, given) ? (LEGACY_CATEGORY_ALIASES[given] ?? "") : given;
  // "all" is refused even if the allowed set holds it. It and unknown categories become "impact".
  return id !== "all" && allowed.has(id) ? id : "impact";
}

function cleanMaster(master: Fields): RecipeMaster {
  const room = textOf(master.roomType);
  return {
    roomType: ROOMS.has(room) ? room : "dry",
    reverbWet: within(master.reverbWet, 0, 1, 0.04),
    reverbDecay: within(master.reverbDecay, 0.12, 2.2, 0.32),
    compression: within(master.compression, 0, 1, 0.28),
    warmth: within(master.warmth, 0, 1, 0.12),
    targetPeakDb: within(master.targetPeakDb, -12, -0.4, -1),
  };
}

function cleanEffects(fx: Fields): LayerEffects {
  return {
    highpassHz: layerNumber(fx.highpassHz, 0, 12000, 0),
    lowpassHz: layerNumber(fx.lowpassHz, 0, 20000, 0),
    drive: layerNumber(fx.drive, 0, 1, 0),
    delayMs: withinOr(fx.delayMs, 15, 900, 140),
    delayFeedback: layerNumber(fx.delayFeedback, 0, 0.78, 0.3),
    delayMix: layerNumber(fx.delayMix, 0, 0.9, 0),
    reverbSend: layerNumber(fx.reverbSend, 0, 1, 0.25),
  };
}

function cleanLayer(
  layer: Fields,
  position: number,
  samples: readonly SampleEntry[],
  pickSample: PickSample = defaultPickSample,
): SoundLayer {
  // Shared by both kinds of layer. The kind starts as synth, and the sample branch at the end
  // overrides it.
  const common = {
    id: safeId(layer.id, `layer-${position}`),
    name: textOf(layer.name) ? cut(textOf(layer.name).trim(), 60) : `图层 ${position}`,
    kind: "synth" as const,
    startMs: layerNumber(layer.startMs, 0, 14000, 0),
    gainDb: layerNumber(layer.gainDb, -36, 12, 0),
    pan: layerNumber(layer.pan, -1, 1, 0),
    fadeInMs: layerNumber(layer.fadeInMs, 0, 3000, 4),
    fadeOutMs: layerNumber(layer.fadeOutMs, 0, 5000, 24),
    reverse: layer.reverse === true,
    muted: layer.muted === true,
    solo: layer.solo === true,
    fx: cleanEffects(fieldsOf(layer.fx)),
  };
  // Any kind other than "sample", including a missing one, is treated as a synth layer.
  if (layer.kind !== "sample") {
    const type = textOf(layer.synthType);
    return {
      ...common,
      synthType: SYNTHS.has(type) ? type : "whoosh",
      durationMs: withinOr(layer.durationMs, 50, 15000, 550),
      params: { ...fieldsOf(layer.params) },
    };
  }
  const wanted = textOf(layer.sampleId).trim();
  // An exact id wins. Otherwise the picker searches by the wanted id, the layer's name and the
  // sample's name, in that order; it isn't called when there are no samples.
  const sample =
    samples.find(({ id }) => id === wanted) ??
    (samples.length > 0
      ? pickSample(samples, [wanted, common.name, textOf(layer.sampleName)], "impact")
      : undefined);
  // With no sample to play, the layer becomes a 480 ms whoosh. It keeps its timing, gain and
  // effects, so the recipe stays playable.
  if (!sample) {
    const params = { startHz: 240, peakHz: 2800, endHz: 300 };
    return { ...common, synthType: "whoosh", durationMs: 480, params };
  }
  // A length of 20 ms or less is left out of the layer: 0 and 20 give no durationMs, 500 is kept.
  const duration = layerNumber(layer.durationMs, 0, 15000, 0);
  return {
    ...common,
    kind: "sample",
    sampleId: sample.id,
    sampleName: textOf(sample.name),
    trimStartMs: layerNumber(layer.trimStartMs, 0, Infinity, 0),
    trimEndMs: layerNumber(layer.trimEndMs, 0, Infinity, 0),
    pitchSemitones: layerNumber(layer.pitchSemitones, -24, 24, 0),
    speed: layerNumber(layer.speed, 0.25, 4, 1, 1),
    ...(duration > 20 && { durationMs: duration }),
  };
}
