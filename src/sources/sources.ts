export { listCharacters, listTemplates, roleAsset, type CharacterRecord } from "./characters.ts";
export {
  folderPictures,
  gifPreview,
  posterPreview,
  type EffectPictures,
  type PreviewRule,
} from "./effect-previews.ts";
export {
  effectAsset,
  EffectSource,
  readEffectsState,
  type EffectAsset,
  type EffectRecord,
} from "./effects.ts";
export { InterfaceSource, type InterfaceRecord } from "./interfaces.ts";
export { Listing } from "./listing.ts";
export { MapSource, type MapRecord } from "./maps.ts";
export { PictureKeys } from "./pictures.ts";
export { RoleSource, type RoleDescription } from "./roles.ts";
export {
  refuseEnded,
  SharedEffects,
  sharedFile,
  sharedPictures,
  type SharedEffect,
} from "./shared-effects.ts";
export { SkillSource, type SkillRecord } from "./skills.ts";
export { SoundSource, type SampleRecord, type SoundRecord } from "./sounds.ts";
