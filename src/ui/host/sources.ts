import path from "node:path";
import { appFolder } from "../../common/build.ts";
import type { AccountPlace, MediaBench } from "./contract.ts";
import { SourceEffects } from "./source-effects.ts";
import { SourceMaps } from "./source-maps.ts";
import { SourceSounds } from "./source-sounds.ts";

/** One account's view of the other workshops, from a start of the host to its stop. What was listed can be asked for by its
 * id. */
export function openSources(
  { development, workshops }: Pick<MediaBench, "development" | "workshops">,
  account: AccountPlace,
) {
  const templates = path.resolve(appFolder, "../workshop_data/development-client/server-map-templates");
  const sources = () => ({
    ...(development && { devMapTemplatesDir: templates }),
    ...workshops(account.owner),
  });
  const maps = new SourceMaps();
  const effects = new SourceEffects(account, sources);
  const sounds = new SourceSounds();
  return {
    listSourceMaps: () => maps.list(sources()),
    listSourceEffects: () => effects.list(),
    listSourceAudio: () => sounds.list(sources()),
    /** The files behind `/api/source-map-asset/<key>` and `/api/audio-file/<id>`, which may have gone meanwhile. */
    mapImage: (key: string) => maps.image(key),
    soundFile: (id: string) => sounds.file(id),
    /** `id`, `packet` and `baseUrl` of an effect. */
    effectManifest: (id: string) => effects.manifest(id),
    effectAsset: (id: string, name: string) => effects.asset(id, name),
    effectPreview: (id: string) => effects.preview(id),
    effectPoster: (id: string) => effects.poster(id),
    /** What an export draws an effect from. */
    openEffect: (id: string) => effects.open(id),
  };
}

export type UiSources = ReturnType<typeof openSources>;
