import type { SampleEntry, SampleLayer, SoundRecipe, SynthLayer } from "../../contract.ts";
import type { SynthType } from "../answers.ts";

const hex = (digits: number) =>
  Array.from(crypto.getRandomValues(new Uint8Array(digits)), (byte) => (byte % 16).toString(16)).join("");

export const newRecipeId = (): string => `sfx-${hex(8)}`;
const newLayerId = () => `l-${hex(4)}`;

const FX = {
  highpassHz: 60,
  lowpassHz: 0,
  drive: 0.1,
  delayMs: 140,
  delayFeedback: 0.25,
  delayMix: 0,
  reverbSend: 0.24,
};
const PLACED = { startMs: 0, pan: 0, reverse: false, muted: false, solo: false };

const ofSample = ({ id, name }: SampleEntry) => ({
  name,
  kind: "sample" as const,
  sampleId: id,
  sampleName: name,
  pitchSemitones: 0,
  speed: 1,
  trimStartMs: 0,
  trimEndMs: 0,
});

/** A layer that the studio adds. */
export const sampleLayer = (sample: SampleEntry): SampleLayer => ({
  ...PLACED,
  ...ofSample(sample),
  id: newLayerId(),
  gainDb: -2,
  fadeInMs: 4,
  fadeOutMs: 24,
  fx: FX,
});

export const synthLayer = ({ id, name, defaults }: SynthType): SynthLayer => ({
  ...PLACED,
  id: newLayerId(),
  name,
  kind: "synth",
  synthType: id,
  durationMs: defaults.durationMs || 520,
  params: defaults.params ?? {},
  gainDb: -3,
  fadeInMs: 4,
  fadeOutMs: 30,
  fx: { ...FX, reverbSend: 0.28 },
});

export interface Wish {
  readonly name: string;
  readonly category: string;
  readonly tags: readonly string[];
}

const FIRST_FX = {
  lowpassHz: 0,
  drive: 0.1,
  delayMs: 140,
  delayFeedback: 0.2,
  delayMix: 0,
  reverbSend: 0.04,
};

/** A sound to begin with: one layer, which plays the sample when there is one. */
export function blankRecipe({ name, category, tags }: Wish, seed: SampleEntry | undefined): SoundRecipe {
  const layer = seed
    ? {
        ...PLACED,
        ...ofSample(seed),
        id: "l-1",
        gainDb: 0,
        fadeInMs: 4,
        fadeOutMs: 28,
        fx: { ...FIRST_FX, highpassHz: 60 },
      }
    : {
        ...PLACED,
        id: "l-1",
        name: "破空气浪层",
        kind: "synth" as const,
        synthType: "whoosh",
        durationMs: 460,
        params: {
          startHz: 240,
          peakHz: 3000,
          endHz: 300,
          peakPosition: 0.4,
          resonance: 2.1,
          bladeEdge: 0.3,
          panSweep: 0.5,
        },
        gainDb: -1,
        fadeInMs: 6,
        fadeOutMs: 40,
        fx: { ...FIRST_FX, highpassHz: 70 },
      };
  return {
    id: newRecipeId(),
    name: name || (seed ? `${seed.name} · 混音` : "新建分层音效"),
    category,
    tags,
    description: seed ? `基于真实模板「${seed.name}」创建` : "空白多轨音效工程",
    master: {
      roomType: "dry",
      reverbWet: 0.04,
      reverbDecay: 0.3,
      compression: 0.28,
      warmth: 0.12,
      targetPeakDb: -1,
    },
    layers: [layer],
  };
}
