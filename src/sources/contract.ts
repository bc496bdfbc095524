// What the workshops read of each other. Effects and characters are handed to the stages as packets.
import type { AtlasEffectPacket } from "../common/model/atlas-effect.ts";

// ---- effects ----

export type { AtlasEffectPacket, EffectLayer, LayerCurve } from "../common/model/atlas-effect.ts";

export type EffectRuntime = "atlas" | "realtime-shader-v1";

/** What is known of an effect without drawing it. */
export interface EffectFacts {
  readonly id: string;
  readonly name: string;
  readonly runtimeType: EffectRuntime;
  /** From where a shader effect is seen unless told otherwise. */
  readonly shaderDefaultView?: string;
  readonly collection: "library" | "personal";
  readonly category: string;
  /** Seconds, at the effect's own speed. */
  readonly duration: number;
  /** Another one when the effect's pictures may have changed. */
  readonly previewRevision?: string;
}

export interface ShaderEffectPacket {
  format: "realtime-shader-v1";
  runtimeType: "realtime-shader-v1";
  duration: number;
  canvas?: [width: number, height: number];
  runtime: {
    type: "realtime-shader-v1";
    entry: string;
    module: string;
    poster: string;
    preview: string;
    [more: string]: unknown;
  };
  parameters?: unknown;
  shaderDesign: unknown;
  shaderParams: unknown;
  [more: string]: unknown;
}

/** What the stages draw an effect from. */
export type EffectPacket = AtlasEffectPacket | ShaderEffectPacket;

// ---- characters ----

export interface RoleAction {
  name: string;
  /** Seconds. */
  duration: number;
  custom?: boolean;
  label?: string;
}

/** What is known of a character without drawing it. */
export interface CharacterFacts {
  readonly id: string;
  readonly name: string;
  readonly actions: RoleAction[];
  readonly archived?: boolean;
  /** Templates: who made them. */
  readonly templateKind?: "personal" | "system";
  readonly category?: string;
}

/** What the character player is given. Everything else that the contract holds is passed on to it. */
export interface CharacterPacket {
  name?: string;
  contract: {
    images: Record<string, { file: string }>;
    actions: RoleAction[];
    skins: unknown[];
    bounds: number[];
    [more: string]: unknown;
  };
  rig: string;
  /** File name → SHA-256. */
  files: Record<string, string>;
  weapon: Record<string, unknown> | null;
  partAdjustments: Record<string, unknown> | null;
  customActions?: Record<string, unknown>;
  /** Where the character's files are served: `/assets/<asset id>/`. */
  base: string;
}

// ---- maps ----

/** What other works may take over from a map. */
export interface MapFacts {
  readonly id: string;
  readonly name: string;
  readonly artStyle: string;
  readonly artStyleLabel: string;
  readonly renderStyle: "pixel" | "smooth";
  readonly coloringStyle: string;
  readonly surfaceMaterial: string;
  /** From 1 to 8. */
  readonly pixelScale: number;
  /** Null for maps that were never drawn in pixels. */
  readonly pixelSpec: {
    readonly enabled: boolean;
    readonly pixelScale: number;
    readonly palettePreset: string;
    readonly paletteHex: readonly string[];
    /** Degrees. */
    readonly lightAngle: number;
  } | null;
  readonly aspectRatio: string;
  readonly imageQuality: string;
  readonly imageWidth: number;
  readonly imageHeight: number;
  readonly projection: string;
  readonly mapMode: string;
  readonly stylePrompt: string;
  readonly description: string;
  /** The names of things that stand on it. */
  readonly props: readonly string[];
  readonly updatedAt: string;
}
