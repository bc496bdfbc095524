/*
 * Describes what the page can show as one immutable object, together with the values it starts
 * from. Most members lie flat beside each other, while mst and hq are nested objects of their own.
 * The store begins with the initial state and puts new objects in place of old ones, so whoever
 * changes a set, a list or a nested part must build a new one. Several members start as undefined,
 * which is kept distinct from an empty value.
 */
import type { Picture } from "../../common/page/pictures.ts";
import type { SharedState } from "../../common/page/store.ts";
import type {
  AiStatus,
  ListedBgm,
  ListedSound,
  MasteringParams,
  SampleEntry,
  SoundAnalysis,
  SoundRecipe,
} from "../contract.ts";
import type {
  AudioJob,
  Category,
  CrossRefCatalog,
  HqServiceStatus,
  MasteringReport,
  MasteringSource,
  MasterPreset,
  Named,
  PlannedItem,
  Reference,
  SynthType,
  Variation,
} from "./answers.ts";

export type View = "sounds" | "bgm" | "mastering" | "samples" | "favorites" | "tasks" | "archived" | "trash";
export type TaskFilter = "running" | "attention" | "done" | "all";
export type CreateMode = "ai" | "preset" | "blank";
export type Quality = "normal" | "hq";
export type BgmCreateMode = "image" | "text" | "suite";
export type ReportMode = "assessment" | "arrangement" | "notation";
export type HqKind = "sfx" | "music";
export type RefTab = "map" | "character" | "ui";

/**
 * Replaced as a whole on a change; the store's setMastering copies the members that the change
 * does not name.
 */
export interface MasteringState {
  readonly source: MasteringSource | undefined;
  /** Empty once the parameters were changed by hand or by a recommendation. */
  readonly activePreset: string;
  readonly mode: ReportMode;
  readonly params: MasteringParams;
  readonly masteredUrl: string;
  readonly downloadUrl: string;
  readonly before: SoundAnalysis | undefined;
  readonly after: SoundAnalysis | undefined;
  /** What is shown and heard: the source or the result. */
  readonly ab: "a" | "b";
  readonly playing: boolean;
  /**
   * Partial, since a recommendation may name just some of the parameters; undefined means that
   * there is none.
   */
  readonly recommended: Readonly<Partial<MasteringParams>> | undefined;
  readonly report: MasteringReport | undefined;
  readonly evaluating: boolean;
  /**
   * A plain flag for this part alone, unlike the set called busy in the page's own state.
   */
  readonly busy: boolean;
  readonly status: string;
}

export interface SelectedRef {
  /**
   * Taken from Reference by index, so the two types cannot drift apart.
   */
  readonly refType: Reference["refType"];
  readonly id: string;
  readonly name: string;
  readonly actionName: string;
  readonly actions: readonly string[];
}

export interface HqState {
  /**
   * Starts with its flags false, so before an answer it reads like a service that cannot be used.
   */
  readonly status: HqServiceStatus;
  readonly kind: HqKind;
  readonly refTab: RefTab;
  readonly refSearch: string;
  readonly catalog: CrossRefCatalog;
  /**
   * Tells an empty catalogue that was fetched from the empty one that the state starts with.
   */
  readonly catalogLoaded: boolean;
  readonly catalogLoading: boolean;
  readonly selectedRefs: readonly SelectedRef[];
  readonly images: readonly Picture[];
  /** The plan that the user has seen; it holds for just the request that it was made from. */
  readonly plannedItems: readonly PlannedItem[] | undefined;
}

/** All that the page shows. Parts are replaced, never changed in place. */
export interface PageState extends SharedState {
  readonly view: View;
  readonly category: string;
  readonly tag: string;
  readonly search: string;
  readonly sort: "updated" | "name" | "duration";
  readonly taskFilter: TaskFilter;

  readonly samples: readonly SampleEntry[];
  readonly sounds: readonly ListedSound[];
  readonly bgm: readonly ListedBgm[];
  readonly jobs: readonly AudioJob[];
  readonly categories: readonly Category[];
  readonly customCategories: readonly Named[];
  readonly tags: readonly string[];
  readonly synths: readonly SynthType[];
  readonly rooms: readonly Named[];
  /**
   * Empty at first, while mst already names "clear" as its active preset, so a lookup by that name
   * can find nothing.
   */
  readonly masterPresets: Readonly<Record<string, MasterPreset>>;
  /**
   * False at first along with the empty lists, so that these need not be taken for an empty
   * library.
   */
  readonly loaded: boolean;
  readonly loadError: string;
  /** Undefined until the host has told. */
  readonly aiStatus: AiStatus | undefined;
  readonly bgmLoading: boolean;
  readonly bgmSynced: boolean;

  /** What the card audition plays, such as "sound:{id}". */
  readonly cardPlayingId: string | undefined;
  readonly cardLabel: string;

  readonly createMode: CreateMode;
  readonly createQuality: Quality;
  /**
   * Choosing a tag means building a new set: the initial one is shared with infoTags and busy.
   */
  readonly createTags: ReadonlySet<string>;
  readonly createSeedSample: SampleEntry | undefined;
  readonly createQuickCategory: boolean;

  readonly bgmCreateMode: BgmCreateMode;
  readonly bgmImageBase64: string;
  readonly bgmImageFilename: string;

  readonly infoSoundId: string | undefined;
  readonly infoTags: ReadonlySet<string>;
  readonly taxTab: "categories" | "tags";
  readonly deleteJob: AudioJob | undefined;
  readonly deleteFiles: boolean;

  readonly currentSoundId: string | undefined;
  readonly recipe: SoundRecipe | undefined;
  readonly analysis: SoundAnalysis | undefined;
  readonly audioUrl: string;
  readonly selectedLayerId: string | undefined;
  /** Counts the recipes that were laid into the studio: an inspector drawn for the last one is out of date. */
  readonly recipeLoads: number;
  /** The recipe differs from what was loaded or saved. */
  readonly dirty: boolean;
  readonly studioPlaying: boolean;
  readonly studioStatus: string;
  /** The last failure: as long as it is also the status, that is marked as one. */
  readonly studioFailure: string;
  readonly studioNote: string;
  readonly detailAiJobId: string | undefined;
  readonly refining: boolean;
  readonly refineSteps: AudioJob["steps"];

  readonly pickerSearch: string;
  readonly pickerCategory: string;
  /**
   * Undefined and an empty list are two different states: the first is the starting one, the
   * second an answer that holds nothing.
   */
  readonly variations: readonly Variation[] | undefined;

  readonly mst: MasteringState;
  readonly hq: HqState;
}

/**
 * The initial mastering state holds this very object, so a change to one parameter must copy it
 * first. Changed in place, it would alter the defaults for later use as well.
 */
export const DEFAULT_PARAMS: MasteringParams = {
  lowShelfDb: -1,
  midPeakDb: 0,
  highShelfDb: 1.5,
  thresholdDb: -18,
  ratio: 2.5,
  attackMs: 25,
  releaseMs: 150,
  monoBass: true,
  stereoWidth: 1.15,
};

/**
 * One empty set serves the members that start without entries. This works only as long as nobody
 * adds to it, and the read-only type guards that at compile time, not at run time.
 */
const NONE: ReadonlySet<string> = new Set();

/**
 * Typed as the full state, so a required member that is added to the interface without a starting
 * value here fails to compile. The members busy and errors are declared by SharedState.
 */
export const INITIAL_STATE: PageState = {
  view: "sounds",
  category: "all",
  tag: "",
  search: "",
  sort: "updated",
  taskFilter: "running",

  samples: [],
  sounds: [],
  bgm: [],
  jobs: [],
  categories: [],
  customCategories: [],
  tags: [],
  synths: [],
  rooms: [],
  masterPresets: {},
  loaded: false,
  loadError: "",
  aiStatus: undefined,
  bgmLoading: false,
  bgmSynced: false,

  cardPlayingId: undefined,
  cardLabel: "",
  busy: NONE,
  errors: {},

  createMode: "ai",
  createQuality: "normal",
  createTags: NONE,
  createSeedSample: undefined,
  createQuickCategory: false,

  bgmCreateMode: "image",
  bgmImageBase64: "",
  bgmImageFilename: "",

  infoSoundId: undefined,
  infoTags: NONE,
  taxTab: "categories",
  deleteJob: undefined,
  deleteFiles: true,

  currentSoundId: undefined,
  recipe: undefined,
  analysis: undefined,
  audioUrl: "",
  selectedLayerId: undefined,
  recipeLoads: 0,
  dirty: false,
  studioPlaying: false,
  studioStatus: "就绪",
  studioFailure: "",
  studioNote: "",
  detailAiJobId: undefined,
  refining: false,
  refineSteps: [],

  pickerSearch: "",
  pickerCategory: "all",
  variations: undefined,

  mst: {
    source: undefined,
    activePreset: "clear",
    mode: "assessment",
    params: DEFAULT_PARAMS,
    masteredUrl: "",
    downloadUrl: "",
    before: undefined,
    after: undefined,
    ab: "a",
    playing: false,
    recommended: undefined,
    report: undefined,
    evaluating: false,
    busy: false,
    status: "就绪",
  },
  hq: {
    status: { available: false, enabled: false, configured: false, unavailable_reason: "" },
    kind: "sfx",
    refTab: "map",
    refSearch: "",
    catalog: { uiProjects: [], mapProjects: [], actionProjects: [], characters: [], connected: {} },
    catalogLoaded: false,
    catalogLoading: false,
    selectedRefs: [],
    images: [],
    plannedItems: undefined,
  },
};
