// What the page's host answers, as far as the page reads it.
import type {
  AiStatus,
  AudioJobView,
  HqCandidateTrack,
  ListedBgm,
  ListedSound,
  MasteringParams,
  SampleEntry,
  SoundAnalysis,
  SoundRecipe,
} from "../contract.ts";

export interface Named {
  readonly id: string;
  readonly name: string;
}

export interface Category extends Named {
  /** One of the account's own. */
  readonly custom: boolean;
}

export interface SynthType extends Named {
  readonly description: string;
  readonly defaults: {
    readonly durationMs?: number;
    readonly params?: Readonly<Record<string, unknown>>;
  };
}

export interface AudioJob extends AudioJobView {
  readonly candidateTracks: readonly HqCandidateTrack[];
}

export interface MasterPreset extends MasteringParams {
  readonly id: string;
  readonly label: string;
  readonly desc?: string;
}

export interface Taxonomy {
  readonly categories: readonly Category[];
  readonly customCategories: readonly Named[];
  readonly tags: readonly string[];
}

export interface HqServiceStatus {
  readonly available: boolean;
  readonly enabled: boolean;
  readonly configured: boolean;
  readonly unavailable_reason: string;
}

export interface Bootstrap extends Taxonomy {
  readonly samples?: readonly SampleEntry[];
  readonly sounds: readonly ListedSound[];
  readonly bgm: readonly ListedBgm[];
  readonly jobs: readonly AudioJob[];
  readonly synths: readonly SynthType[];
  readonly rooms: readonly Named[];
  readonly masterPresets?: Readonly<Record<string, MasterPreset>>;
  readonly aiStatus?: AiStatus;
  readonly hqStatus?: Partial<HqServiceStatus>;
  /** To be told once. */
  readonly notices?: readonly string[];
}

export interface Rendering {
  readonly recipe: SoundRecipe;
  readonly analysis: SoundAnalysis;
  readonly audioUrl: string;
}

export interface Variation {
  readonly seed: number;
  readonly label: string;
  readonly audioUrl: string;
  readonly downloadUrl: string;
  readonly analysis?: SoundAnalysis;
}

export interface MasteringSource {
  readonly id: string;
  readonly name: string;
  readonly originalUrl: string;
  readonly analysis: SoundAnalysis;
}

export interface MasteringResult {
  readonly masteredUrl: string;
  readonly downloadUrl: string;
  readonly before: SoundAnalysis;
  readonly after: SoundAnalysis;
}

export interface MasteringReport {
  readonly title?: string;
  readonly summary?: string;
  readonly sections?: readonly { readonly heading: string; readonly lines: readonly string[] }[];
  readonly recommendedMaster?: Readonly<Partial<MasteringParams>>;
}

/** A piece of the user's work in another workshop. */
export interface Reference extends Named {
  readonly refType: "map" | "ui" | "action" | "character" | "custom";
  readonly previewUrl?: string;
  readonly artStyle?: string;
  readonly artStyleLabel?: string;
  readonly screenTypeLabel?: string;
  readonly description?: string;
  readonly actionName?: string;
  readonly source?: string;
  /** Names of a character's actions. */
  readonly actions?: readonly string[];
}

export interface CrossRefCatalog {
  readonly uiProjects: readonly Reference[];
  readonly mapProjects: readonly Reference[];
  readonly actionProjects: readonly Reference[];
  readonly characters: readonly Reference[];
  readonly connected: Readonly<Record<string, boolean>>;
}

/** One sound or piece that a request of high quality was taken apart into; sent back as it came. */
export interface PlannedItem {
  readonly name?: string;
  readonly title?: string;
  readonly type?: string;
  readonly instrumental?: boolean;
  readonly style?: string;
  readonly prompt?: string;
}
