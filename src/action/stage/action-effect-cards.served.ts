export { CharacterCards } from "./character-cards.ts";
export { EffectCards } from "./effect-cards.ts";
