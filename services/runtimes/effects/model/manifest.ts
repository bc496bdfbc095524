/** A value that changes over a part's life: keys of [progress from 0 to 1, value], in order. */
export type Curve<Value> = readonly (readonly [at: number, value: Value])[];

/** One part of an effect: frames on atlas pages, moved as a whole by its curves. Times are seconds. */
export interface AtlasLayer {
  readonly id?: string;
  /** What the user reads. */
  readonly name?: string;
  readonly start?: number;
  readonly duration: number;
  readonly fps?: number;
  readonly clip_loop?: boolean;
  /** "add" for light. */
  readonly blend?: string;
  readonly easing?: string;
  readonly pivot?: readonly [number, number];
  readonly alpha?: Curve<number>;
  readonly position?: Curve<readonly [x: number, y: number]>;
  readonly scale?: Curve<number>;
  /** Degrees. */
  readonly rotation?: Curve<number>;
  readonly atlases: readonly { readonly path: string }[];
  readonly frames: readonly {
    readonly page: number;
    readonly rect: readonly [x: number, y: number, width: number, height: number];
  }[];
}

/** The document `effect.manifest.json` of an effect that is drawn from atlases. */
export interface AtlasEffect {
  readonly name?: string;
  readonly category?: string;
  readonly duration: number;
  readonly loop?: boolean;
  /** The space that the effect was made for, its middle at the origin. */
  readonly canvas?: readonly [width: number, height: number];
  readonly layers: readonly AtlasLayer[];
  readonly parameters?: unknown;
}
