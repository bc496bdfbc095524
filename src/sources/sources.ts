export { listCharacters, listTemplates, roleAsset, type CharacterRecord } from "./characters.ts";
export { gifPreview, inFolder, posterPreview, type Pictured, type PreviewRule } from "./effect-previews.ts";
export {
  effectAsset,
  EffectSource,
  readEffectsState,
  type EffectAsset,
  type EffectRecord,
} from "./effects.ts";
export { Listing } from "./listing.ts";
export { inCatalog, sharedFile, SharedEffects, type SharedEffect } from "./shared-effects.ts";
export { playable, SoundSource, type SampleRecord, type SoundRecord } from "./sounds.ts";
