// The small screens of each workshop's demonstration, by the workshop's id: a step from 0 to 4 gives its markup.
import { renderActionStep } from "./mocks/action.ts";
import { renderAudioStep } from "./mocks/audio.ts";
import { renderEffectsStep } from "./mocks/effects.ts";
import { renderMapStep } from "./mocks/map.ts";
import { renderSkeletonStep } from "./mocks/skeleton.ts";
import { renderUiStep } from "./mocks/ui.ts";

Object.assign(globalThis, {
  TovikTutorialAnimations: {
    effects: renderEffectsStep,
    skeleton: renderSkeletonStep,
    action: renderActionStep,
    audio: renderAudioStep,
    ui: renderUiStep,
    map: renderMapStep,
  },
});
