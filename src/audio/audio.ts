export { AudioHost } from "./audio-host.ts";
export { CATEGORY_CATALOG, ROOM_CATALOG, SYNTH_CATALOG } from "./catalogue.ts";
export { sanitizeRecipe } from "./recipe.ts";
