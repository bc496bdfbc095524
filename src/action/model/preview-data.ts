import type { AtlasEffectPacket } from "../../sources/contract.ts";
import type { ActionProject } from "../contract.ts";

/** A file within a script: its content type and its bytes in base64. */
export interface EmbeddedFile {
  readonly type: string;
  readonly data: string;
}

/** Everything that an exported skill's web preview plays from. The character comes with its own scripts. */
export interface PreviewData {
  readonly project: ActionProject;
  /** Atlas effects by asset id. */
  readonly manifests: Readonly<Record<string, AtlasEffectPacket>>;
  readonly effects: readonly { readonly id: string; readonly duration: number }[];
  /** Atlas pages by asset id and file, sounds by asset id. */
  readonly files: Readonly<Record<string, EmbeddedFile>>;
}

export const pageKey = (asset: string, file: string): string => `${asset}/${file}`;
