import type { AgentConnection, AgentEvent } from "../agents/contract.ts";
import type { SlotGate } from "./run-in-slot.ts";

/** Where a started workshop listens. The token goes into every request as `X-Tovik-Client-Token`. */
export interface WorkshopAddress {
  /** `http://127.0.0.1:<port>/`, with the closing slash. */
  readonly url: string;
  /** 64 lower-case hex digits, new at every start. */
  readonly token: string;
}

/** What the main process and the task coordinator may ask of a workshop's host. Only the first group is sure to be
 * there: whoever wants more looks whether the host has it. */
export interface WorkshopHost {
  /** Starts for an account, or answers at once when it already runs for it. */
  start(owner: string): Promise<WorkshopAddress>;
  /** Resolves when nothing runs any more, also on a host that never ran. */
  stop(): Promise<void>;
  /** The running child process or server; absent exactly while stopped. */
  readonly child: object | null | undefined;
  readonly owner: string | null | undefined;
  readonly url: string | null | undefined;
  readonly token: string | null | undefined;

  /** Whether stopping would cut work; rejects when that can't be found out. */
  busy?(): Promise<boolean>;
  /** Running operations; the action host's way to say that it is busy. */
  readonly pending?: ReadonlySet<unknown>;
  /** True when the event belongs to the host. */
  event?(event: AgentEvent): boolean;

  /** The workshop's root folder; a new one counts from the next start. */
  storage?: string;
  /** The same for the effects workshop. */
  storageRoot?: string;
  pythonPath?: string | null;

  /** There when the host waits for the global slots itself. */
  readonly slotGate?: SlotGate | null | undefined;
  /** What occupies global slots: the character host's count … */
  readonly generatingCount?: number;
  /** … the effects host's turns … */
  readonly turns?: { readonly size: number };
  readonly startingTurns?: { readonly size: number };
  /** … the audio host's jobs … */
  readonly activeAiCount?: number;
  /** … and those of the UI and map hosts. */
  readonly activeJobCount?: number;
  readonly queuedJobIds?: ReadonlySet<string>;
  readonly jobs?: { get(id: string): unknown };
  cancelJob?(id: string, owner?: string): unknown;
  cancelAiJob?(id: string, owner: string): unknown;
}

/** Fails with the text for the user unless the account is the signed-in one. */
export type SessionCheck = (owner: string) => void | Promise<void>;

export interface AccountRequest {
  readonly method?: "GET" | "POST";
  readonly headers?: Readonly<Record<string, string>>;
  /** JSON text. */
  readonly body?: string;
  readonly cache?: "no-store";
}

/** One request to the account server; resolves to the parsed answer. A refusal has `status` and `code`. */
export type AccountApi = (endpoint: string, request?: AccountRequest) => Promise<unknown>;

/** A finished generation, as the account server counts it; what has no id isn't counted. */
export interface Generation {
  readonly source: string;
  readonly eventId: string;
}

/** All that hosts are given. Each takes the part of it that is named below. */
export interface HostOptions {
  /** The workshop's root folder; each account has a folder of its own in it. */
  readonly storage: string;
  /** The working folder of a host that unpacks its runtime. */
  readonly directory: string;
  /** The runtime's archive. */
  readonly runtime: string;
  readonly nativeDirectory: string;
  readonly developmentBundle: string | undefined;
  readonly tutorialDirectory: string;
  readonly development: boolean;
  /** The shipped sample library. */
  readonly libraryRoot: string;
  readonly runtimeRoot: string;
  readonly pythonPath: string | undefined;
  readonly localCodex: AgentConnection;
  /** Throws when every execution slot is taken. */
  readonly canStartTask: () => void;
  readonly slotGate: SlotGate;
  readonly onTaskChange: () => void;
  readonly onGenerationCompleted: (owner: string, generation: Generation) => void;
  /** The folder of page files newer than the shipped ones. */
  readonly pageDirectory: () => Promise<string | undefined>;
  readonly devBundlePath: string | undefined;
  /** The workshop's requests to the account server, by name. */
  readonly cloud: (method: string, payload?: unknown) => Promise<unknown>;
  readonly sources: (owner: string) => WorkshopSources;
  /** For what the account server has a part in: opening a workshop, the agent's work, its own services. */
  readonly verify: SessionCheck;
  /** For all else, which goes on while the server is away. */
  readonly verifyLocal: SessionCheck;
  readonly verifyInference: SessionCheck;
  readonly authorizeLocal: SessionCheck;
  readonly api: AccountApi;
  readonly download: (endpoint: string, size: number) => Promise<Buffer>;
  readonly downloadCatalog: (endpoint: string, size: number, owner: string) => Promise<Buffer>;
  readonly pickGodot: (owner: string) => Promise<{ readonly path: string } | { readonly canceled: true }>;
  /** Tells the user how the preparation goes. */
  readonly progress: (message: string) => void;
  /** The host's process ended on its own. */
  readonly onExit: (message: string) => void;
}

type AgentHostOptions =
  | "storage"
  | "localCodex"
  | "canStartTask"
  | "onTaskChange"
  | "onGenerationCompleted"
  | "slotGate"
  | "pageDirectory"
  | "verify";

export type CharacterHostOptions = Pick<
  HostOptions,
  | AgentHostOptions
  | "directory"
  | "runtime"
  | "nativeDirectory"
  | "tutorialDirectory"
  | "verifyInference"
  | "onExit"
>;

export type EffectsHostOptions = Pick<
  HostOptions,
  | AgentHostOptions
  | "directory"
  | "runtime"
  | "developmentBundle"
  | "tutorialDirectory"
  | "authorizeLocal"
  | "api"
  | "download"
  | "downloadCatalog"
  | "pickGodot"
  | "progress"
  | "onExit"
>;

export type ActionHostOptions = Pick<
  HostOptions,
  "storage" | "directory" | "pageDirectory" | "cloud" | "devBundlePath" | "verify" | "verifyLocal" | "sources"
>;

export type AudioHostOptions = Pick<
  HostOptions,
  | AgentHostOptions
  | "development"
  | "libraryRoot"
  | "pythonPath"
  | "devBundlePath"
  | "verifyLocal"
  | "onExit"
  | "cloud"
  | "sources"
>;

export type MapHostOptions = Pick<
  HostOptions,
  | AgentHostOptions
  | "development"
  | "runtimeRoot"
  | "pythonPath"
  | "devBundlePath"
  | "verifyLocal"
  | "sources"
  | "cloud"
>;

export type UiHostOptions = Pick<
  HostOptions,
  AgentHostOptions | "development" | "pythonPath" | "cloud" | "devBundlePath" | "verifyLocal" | "sources"
>;

/** Where one account's files of the other workshops lie, read anew at every call. What a workshop has no use for, or
 * what is not installed, is absent. */
export interface WorkshopSources {
  readonly uiRoot?: string | undefined;
  readonly mapRoot?: string | undefined;
  readonly devMapTemplatesDir?: string | undefined;
  readonly actionRoot?: string | undefined;
  /** The character workshop's jobs. */
  readonly characters?: string | undefined;
  readonly templates?: string | undefined;
  readonly devTemplates?: string | undefined;
  readonly includeAllTemplates?: boolean | undefined;
  readonly audioDir?: string | undefined;
  readonly audioLibraryRoot?: string | undefined;
  /** Has the audio workshop render its built-in sounds into the account's folder. */
  readonly ensureAudioShowcase?: (() => Promise<unknown>) | undefined;
  /** Finished effects. */
  readonly effects?: string | undefined;
  readonly effectsState?: string | undefined;
  readonly effectCloud?: EffectCloud | undefined;
}

/** The shared effects catalogue, for one account. */
export interface EffectCloud {
  list(): Promise<EffectsCatalog>;
  /** The checked bytes of one file. */
  asset(id: string, name: string): Promise<Buffer>;
}

/** The shared effects catalogue. Members that are not named here are passed on as the server sent them. */
export interface EffectsCatalog {
  readonly version?: number;
  readonly storage?: string;
  readonly effects: readonly CatalogEffect[];
  readonly [member: string]: unknown;
}

export interface CatalogEffect {
  /** A UUID in lower case. */
  readonly id: string;
  readonly files?: readonly CatalogFile[];
  readonly previewFiles?: readonly CatalogFile[];
  readonly catalogPreview?: { readonly key?: string; readonly path?: string };
  /** Either of the two hides the entry: its files are never served. */
  readonly deleted?: boolean;
  readonly archived?: boolean;
  /** Defaults to `effect.manifest.json`. */
  readonly manifest?: string;
  /** `realtime-shader-v1` for a shader effect, anything else is an atlas. */
  readonly runtimeType?: string;
  readonly name?: string;
  readonly description?: string;
  readonly category?: string;
  readonly tags?: readonly string[];
  readonly duration?: number;
  readonly loop?: boolean;
  readonly [member: string]: unknown;
}

export interface CatalogFile {
  /** Relative to the effect, with slashes. */
  readonly path: string;
  readonly bytes: number;
  readonly sha256: string;
}

export interface CoreBundle {
  readonly system: string;
  readonly version: unknown;
  readonly files: ReadonlyMap<string, Buffer>;
}

/** Gives a workshop's host the files of its signed core bundle. Every operation loads the bundle of the account first;
 * without an account it is the one loaded last. */
export interface WorkshopCoreSession {
  readonly system: string;
  readonly owner: string | null;
  ensureLoaded(owner?: string): Promise<CoreBundle>;
  getBuffer(file: string, owner?: string): Promise<Buffer>;
  getText(file: string, owner?: string): Promise<string>;
  getJson(file: string, owner?: string): Promise<unknown>;
  /** The exports of a script module, evaluated in memory once. */
  requireModule(file: string, owner?: string): Promise<unknown>;
  /** Writes a script, and with a Python script all the others, into a private folder and answers its path. */
  stageScript(file: string, owner?: string): Promise<string>;
  /** Forgets the bundle and removes the private folder; each host ends its stop with it. */
  cleanup(): Promise<void>;
}

export interface CoreSessionOptions {
  readonly system: string;
  readonly fetchBundle?: ((owner: string) => Promise<unknown>) | undefined;
  readonly devBundlePath?: string | undefined;
  /** Replaces the key that the client ships. */
  readonly publicKeyPem?: string | undefined;
}
