import path from "node:path";
import { appFolder } from "../../common/build.ts";
import type { MediaBench, UiAccount, UiSources } from "./contract.ts";
import { SourceEffects } from "./source-effects.ts";
import { SourceMaps } from "./source-maps.ts";
import { SourceSounds } from "./source-sounds.ts";

/** One account's view of the other workshops, from a start of the host to its stop. */
export function openSources(
  { development, workshops }: Pick<MediaBench, "development" | "workshops">,
  account: Pick<UiAccount, "owner" | "root" | "signal">,
): UiSources {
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
    mapImage: (key) => maps.image(key),
    soundFile: (id) => sounds.file(id),
    effectManifest: (id) => effects.manifest(id),
    effectAsset: (id, name) => effects.asset(id, name),
    effectPreview: (id) => effects.preview(id),
    effectPoster: (id) => effects.poster(id),
    openEffect: (id) => effects.open(id),
  };
}
