import type { SampleEntry, SoundAnalysis, SoundLayer, SoundRecipe } from "../../contract.ts";

/** The host renders no more. */
export const MOST_LAYERS = 16;

/** An agent may give several layers one id; whoever changed one of them would change them all. */
export function withOwnIds(layers: readonly SoundLayer[]): readonly SoundLayer[] {
  const taken = new Set<string>();
  return layers.map((layer) => {
    let { id } = layer;
    for (let next = 2; taken.has(id); next++) id = `${layer.id}-${next}`;
    taken.add(id);
    return id === layer.id ? layer : { ...layer, id };
  });
}

/** When a layer falls silent, in milliseconds. */
function estimateLayerEndMs(layer: SoundLayer, samples: readonly SampleEntry[]): number {
  const start = layer.startMs || 0;
  if (layer.kind === "synth") return start + (layer.durationMs || 500);
  const sample = samples.find(({ id }) => id === layer.sampleId);
  const length = layer.durationMs || ((sample?.durationSec || 0.5) * 1000) / (layer.speed || 1);
  return start + Math.max(80, length);
}

export interface Lane {
  readonly layer: SoundLayer;
  /** Percentages of the whole time. */
  readonly at: string;
  readonly length: string;
}

export function lanesOf(
  { layers }: SoundRecipe,
  analysis: SoundAnalysis | undefined,
  samples: readonly SampleEntry[],
): readonly Lane[] {
  const ends = layers.map((layer) => estimateLayerEndMs(layer, samples));
  const total = Math.max(800, ...ends, (analysis?.durationSec ?? 0) * 1000);
  return layers.map((layer, index) => {
    const start = layer.startMs || 0;
    const at = Math.min(92, (start / total) * 100);
    const length = Math.min(100 - at, Math.max(8, (((ends[index] ?? start) - start) / total) * 100));
    return { layer, at: at.toFixed(1), length: length.toFixed(1) };
  });
}
