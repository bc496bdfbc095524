import { clamp } from "./numbers.ts";

export interface PicturedSound {
  readonly id?: string;
  readonly name?: string;
  /** Levels from 0 to 1. */
  readonly waveform?: readonly number[] | undefined;
}

const prime = 16777619;
const mixed = (hash: number, value: number) => Math.imul(hash ^ value, prime);

/** The heights with which a sound is pictured, from 0 to 1. One without a recorded waveform gets a made-up one that is
 * always the same for it. */
export function audioWaveSamples(sound: PicturedSound, bars = 30): number[] {
  const { waveform } = sound;
  const positions = Array.from({ length: bars }, (_, index) => index);
  if (waveform?.length)
    return positions.map((bar) => {
      const level = waveform[Math.min(waveform.length - 1, Math.floor((bar / bars) * waveform.length))];
      return typeof level === "number" && Number.isFinite(level) ? clamp(level, 0.08, 1) : 0.25;
    });
  const seed = sound.id || sound.name || "sfx";
  let hash = 2166136261 | 0;
  for (let at = 0; at < seed.length; at++) hash = mixed(hash, seed.charCodeAt(at));
  return positions.map((bar) => {
    hash = mixed(hash, bar + 17);
    const envelope = Math.sin((bar / Math.max(1, bars - 1)) * Math.PI) * 0.72 + 0.28;
    return clamp((0.24 + (((hash >>> 0) % 100) / 100) * 0.76) * envelope, 0.12, 0.96);
  });
}
