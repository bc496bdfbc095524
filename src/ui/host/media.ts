import type { MediaBench, UiMedia } from "./contract.ts";
import { exportGodot } from "./godot-export.ts";
import { pixelationWith } from "./pixelation.ts";
import { ReferenceImages } from "./reference-images.ts";
import { openSources } from "./sources.ts";
import { uploadsWith } from "./uploads.ts";
import { injectedClient, pinnedClient } from "./web-picture.ts";
import { WorkImages } from "./work-images.ts";

/** Pictures, sounds, effects and fonts on their way into the workshop, and projects on their way out. */
export function openMedia(bench: MediaBench): UiMedia {
  const { tools, fetchImpl } = bench;
  return {
    intake: new ReferenceImages(tools, fetchImpl ? injectedClient(fetchImpl) : pinnedClient),
    pictures: new WorkImages(tools),
    pixels: pixelationWith(tools),
    imports: {
      ...uploadsWith(tools),
      exportGodot: (account, body) => exportGodot(account, body, bench),
    },
    openSources: (account) => openSources(bench, account),
  };
}
