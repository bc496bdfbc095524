// Which picture of an effect's layer shows when. Cards, stage, export and the loading of atlas pages ask here.
import type { EffectLayer, EffectPacket } from "../../sources/contract.ts";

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

/** The scale at which an effect stands on the stage before its own parameters. */
export const effectZoom = (packet: EffectPacket | undefined): number =>
  Math.min(1, 342 / Math.max(...(packet?.canvas ?? [600, 600])));
