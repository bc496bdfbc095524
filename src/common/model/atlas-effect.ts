// Effects that are played from atlases of pictures, and which picture shows when. Cards, stage, export and the loading
// of atlas pages ask here.

/** A value that changes over a layer's life: keys of [progress from 0 to 1, value], in order. */
export type LayerCurve<Value> = readonly (readonly [at: number, value: Value])[];

/** One layer of an atlas effect. Times are seconds of the effect's own clock. */
export interface EffectLayer {
  id?: string;
  alpha?: LayerCurve<number>;
  position?: LayerCurve<readonly [x: number, y: number]>;
  scale?: LayerCurve<number>;
  /** Degrees. */
  rotation?: LayerCurve<number>;
  easing?: string;
  /** A canvas blend mode; "add" for light. */
  blend?: string;
  start?: number;
  duration: number;
  fps?: number;
  clip_loop?: boolean;
  atlases: { path: string }[];
  frames: {
    /** Which atlas holds it. */
    page: number;
    rect: [x: number, y: number, width: number, height: number];
    /** Where its middle stands from the effect's own. */
    offset?: [x: number, y: number];
  }[];
  pivot?: [number, number];
  [more: string]: unknown;
}

export interface AtlasEffectPacket {
  runtimeType: "atlas";
  duration: number;
  layers: EffectLayer[];
  /** The size that the effect was drawn for. */
  canvas?: [width: number, height: number];
  parameters?: unknown;
  [more: string]: unknown;
}

/** Entry `index` of a layer's frames: past the last one it starts over or stays. */
export const frameIndex = (layer: EffectLayer, index: number): number =>
  layer.clip_loop ? index % layer.frames.length : Math.min(index, layer.frames.length - 1);

export const layerRate = (layer: EffectLayer): number => layer.fps ?? 24;

export interface LayerSample {
  entry: EffectLayer["frames"][number];
  /** 0 to 1 through the layer. */
  progress: number;
}

/** What a layer shows at a time of the effect's own clock, if anything. */
export function layerAt(layer: EffectLayer, time: number): LayerSample | undefined {
  const local = time - (layer.start ?? 0);
  if (local < 0 || local >= layer.duration) return undefined;
  const entry = layer.frames[frameIndex(layer, Math.floor(local * layerRate(layer)))];
  return entry && { entry, progress: local / layer.duration };
}
