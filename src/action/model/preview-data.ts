import type { ActionProject, AtlasEffectPacket } from "../contract.ts";

/** A file within a script: its content type and its bytes in base64. */
export interface EmbeddedFile {
  readonly type: string;
  readonly data: string;
}

/** Everything that an exported skill's web preview plays from. The character comes with its own scripts. */
export interface PreviewData {
  readonly project: ActionProject;
  /** Atlas effects by asset id, as are their pages by file. */
  readonly manifests: Readonly<Record<string, AtlasEffectPacket>>;
  readonly atlases: Readonly<Record<string, Readonly<Record<string, EmbeddedFile>>>>;
  readonly previewAudio: Readonly<Record<string, EmbeddedFile>>;
  readonly effects: readonly { readonly id: string; readonly duration: number }[];
}
