import type { AgentEvent } from "../agents/contract.ts";
import type { SlotGate } from "../common/run-in-slot.ts";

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

/** The character workshop's host. */
export interface CharacterHost extends WorkshopHost {
  storage: string;
  /** The account's folder, set at the start. */
  readonly userRoot: string | null;
  busy(): Promise<boolean>;
  event(event: AgentEvent): boolean;
  readonly generatingCount: number;
  readonly queuedJobIds: ReadonlySet<string>;
  cancelJob(id: string): boolean;
}

/** The effects workshop's host, with the shared effects catalogue. */
export interface EffectsHost extends WorkshopHost {
  storageRoot: string;
  busy(): Promise<boolean>;
  event(event: AgentEvent): boolean;
  readonly turns: ReadonlyMap<string, unknown>;
  readonly startingTurns: { readonly size: number };
  readonly queuedJobIds: ReadonlySet<string>;
  userDirectory(owner: string): string;
  outputPath(owner: string): { readonly directory: string };
  catalogReader(owner?: string): Promise<EffectsCatalog>;
  /** The bytes of one registered file, checked against its size and digest. */
  catalogBytes(owner: string, file: { readonly id: string; readonly path: string }): Promise<Buffer>;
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
