import type { AgentEvent } from "../agents/contract.ts";
import type { EffectsCatalog, WorkshopHost } from "../hosting/contract.ts";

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
