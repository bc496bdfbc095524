import type { Animation } from "./rig.ts";

export interface PartAdjustment {
  readonly x?: number;
  readonly y?: number;
  readonly scale?: number;
  /** Degrees against the clock. */
  readonly angle?: number;
}

/** A weapon picture of the user's own, held in the hand. */
export interface OwnWeapon {
  readonly imageFile: string;
  /** Units. */
  readonly width: number;
  readonly height: number;
  /** The point that the hand holds, as a share of the picture from its top left. */
  readonly grip?: readonly [number, number];
  readonly angle?: number;
}

/** What a character is played from, in the workshop, on the action stage and in an exported package. */
export interface CharacterPacket {
  readonly name?: string;
  readonly rig: string;
  readonly contract: {
    readonly images: Readonly<Record<string, { readonly file: string }>>;
    readonly actions: readonly {
      readonly name: string;
      readonly duration: number;
      readonly label?: string;
    }[];
    readonly bounds: readonly number[];
  };
  readonly weapon?: OwnWeapon | null;
  readonly partAdjustments?: { readonly parts?: Readonly<Record<string, PartAdjustment>> } | null;
  readonly customActions?: { readonly actions?: Readonly<Record<string, Animation>> } | null;
  /** In front of each file's name. */
  readonly base: string;
  /** Data addresses by file, for a page that has no server. */
  readonly embedded?: Readonly<Record<string, string>>;
}
