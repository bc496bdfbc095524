export { AudioHost } from "./audio-host.ts";
export { CATEGORY_CATALOG, ROOM_CATALOG, SYNTH_CATALOG } from "./library/catalogue.ts";
export { sanitizeRecipe } from "./library/recipe.ts";
