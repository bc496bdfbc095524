import { HttpError } from "../../common/reply.ts";
import { BUILTIN_UI_EFFECTS } from "../model/effects.ts";
import { BUILTIN_UI_SOUNDS } from "../model/sounds.ts";
import type { MediaBench, UiMedia } from "./contract.ts";
import { ReferenceImages } from "./reference-images.ts";
import { injectedClient, pinnedClient } from "./web-picture.ts";
import { WorkImages } from "./work-images.ts";

const missing = async (): Promise<never> => {
  throw new HttpError(501, "这一素材功能尚未接入");
};
const none = () => undefined;

/** Pictures, sounds, effects and fonts on their way into the workshop, and projects on their way out. */
export const openMedia = ({ tools, fetchImpl }: MediaBench): UiMedia => ({
  intake: new ReferenceImages(tools, fetchImpl ? injectedClient(fetchImpl) : pinnedClient),
  pictures: new WorkImages(tools),
  pixels: { pixelate: missing, restore: missing },
  imports: {
    uploadAsset: missing,
    uploadFont: missing,
    importEffect: missing,
    importAudio: missing,
    exportGodot: missing,
  },
  openSources: () => ({
    listSourceMaps: async () => ({ maps: [], connected: false }),
    listSourceEffects: async () => ({
      builtin: BUILTIN_UI_EFFECTS,
      personal: [],
      shared: [],
      categories: [],
      connected: false,
    }),
    listSourceAudio: async () => ({
      builtin: BUILTIN_UI_SOUNDS,
      personal: [],
      library: [],
      categories: [],
      connected: false,
    }),
    mapImage: none,
    soundFile: none,
    effectManifest: async () => undefined,
    effectAsset: async () => undefined,
    effectPreview: async () => undefined,
    effectPoster: async () => undefined,
    openEffect: async () => undefined,
  }),
});
