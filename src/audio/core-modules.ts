/*
 * Gathers from one core session what the audio side needs from its bundle: two preset modules and
 * the texts of the agent's prompts. The modules pass through loadCoreModules with a type assertion
 * only, so nothing here checks their shape. The rules are plain JSON and go through readRules,
 * which picks the known fields one by one and ignores the rest.
 */
import { fieldsOf, listOf, textOf } from "../common/fields.ts";
import type { WorkshopCoreSession } from "../hosting/contract.ts";
import type { BgmSpec, MasteringParams, SampleEntry, SoundRecipe } from "./contract.ts";
import type { PickSample } from "./library/recipe.ts";

export interface AudioPresets {
  readonly buildPresets: (samples: readonly SampleEntry[]) => readonly SoundRecipe[];
  readonly pickSample?: PickSample;
}

export interface InstrumentEntry {
  readonly id: string;
  readonly name: string;
  readonly desc: string;
}

export type MasterStyle = MasteringParams & {
  readonly id: string;
  readonly label: string;
  readonly desc: string;
};

export interface BgmPresets {
  readonly BUILTIN_BGM_PRESETS: readonly BgmSpec[];
  readonly BGM_PRESET_VERSION: unknown;
  readonly INSTRUMENT_CATALOG: readonly InstrumentEntry[];
  readonly MASTER_STYLE_PRESETS: Readonly<Record<string, MasterStyle>>;
  readonly createBgmSuiteVariations: (score: BgmSpec) => readonly BgmSpec[];
}

/** The texts that open the agent's prompts; what the bundle lacks is empty. */
export interface AiRules {
  readonly sfxSystemRole: string;
  readonly sfxSystemDirective: string;
  readonly sfxClarityRules: readonly string[];
  readonly bgmSystemRole: string;
  readonly bgmSystemDirective: string;
  readonly bgmArrangementRules: readonly string[];
}

export interface CoreModules {
  readonly audioPresets: AudioPresets;
  readonly bgmPresets: BgmPresets;
  readonly aiRules: AiRules;
}

/** The signed bundle's own modules are taken at their word: they come from the maker, checked by signature. */
export async function loadCoreModules(core: WorkshopCoreSession, owner?: string): Promise<CoreModules> {
  // The three requests run side by side. Only the JSON request has a catch of its own: if it
  // fails, readRules gets undefined and still builds a complete AiRules. If either module request
  // rejects, the whole load rejects.
  const [audioPresets, bgmPresets, rules] = await Promise.all([
    core.requireModule("audio-presets", owner) as Promise<AudioPresets>,
    core.requireModule("bgm-presets", owner) as Promise<BgmPresets>,
    core.getJson("audio-ai-rules.json", owner).catch(() => undefined),
  ]);
  return { audioPresets, bgmPresets, aiRules: readRules(rules) };
}

function readRules(rules: unknown): AiRules {
  const given = fieldsOf(rules);
  // An entry that textOf turns into an empty string is dropped, so a rule list may be shorter than
  // the list in the JSON.
  const lines = (name: string) => listOf(given[name]).map(textOf).filter(Boolean);
  return {
    sfxSystemRole: textOf(given.sfxSystemRole),
    sfxSystemDirective: textOf(given.sfxSystemDirective),
    sfxClarityRules: lines("sfxClarityRules"),
    bgmSystemRole: textOf(given.bgmSystemRole),
    bgmSystemDirective: textOf(given.bgmSystemDirective),
    bgmArrangementRules: lines("bgmArrangementRules"),
  };
}
