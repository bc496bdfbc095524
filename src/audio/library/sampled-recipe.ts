import type { SoundRecipe } from "../contract.ts";

type About = Pick<SoundRecipe, "id" | "name" | "category" | "tags" | "description">;

/** The recipe of a sound that was made elsewhere: one sample, played as it is, to which layers can be added. A loop has no
 * fades, which would be heard each time that it comes round. */
export const sampledRecipe = (
  about: About,
  sampleId: string,
  layerName: string,
  isLoop: boolean,
): SoundRecipe => ({
  ...about,
  master: {
    roomType: "dry",
    reverbWet: 0,
    reverbDecay: 0.25,
    compression: 0.15,
    warmth: 0.06,
    targetPeakDb: -0.9,
  },
  layers: [
    {
      id: "l1",
      name: layerName,
      kind: "sample",
      sampleId,
      sampleName: about.name,
      startMs: 0,
      trimStartMs: 0,
      trimEndMs: 0,
      pitchSemitones: 0,
      speed: 1,
      reverse: false,
      gainDb: 0,
      pan: 0,
      fadeInMs: isLoop ? 0 : 4,
      fadeOutMs: isLoop ? 0 : 24,
      muted: false,
      solo: false,
      fx: {
        highpassHz: 0,
        lowpassHz: 0,
        drive: 0,
        delayMs: 140,
        delayFeedback: 0.2,
        delayMix: 0,
        reverbSend: 0,
      },
    },
  ],
});
