import type { Fields } from "../../common/fields.ts";
import type { AccountPlace, MediaBench, UiAccount } from "./contract.ts";
import { exportGodot } from "./godot-export.ts";
import { pixelationWith } from "./pixelation.ts";
import { ReferenceImages } from "./reference-images.ts";
import { openSources } from "./sources.ts";
import { uploadsWith } from "./uploads.ts";
import { pinnedClient } from "./web-picture.ts";
import { WorkImages } from "./work-images.ts";

/** Pictures, sounds, effects and fonts on their way into the workshop, and projects on their way out. */
export function openMedia(bench: MediaBench) {
  const { tools } = bench;
  return {
    intake: new ReferenceImages(tools, pinnedClient),
    pictures: new WorkImages(tools),
    pixels: pixelationWith(tools),
    imports: {
      ...uploadsWith(tools),
      exportGodot: (account: UiAccount, body: Fields) => exportGodot(account, body, bench),
    },
    openSources: (account: AccountPlace) => openSources(bench, account),
  };
}

export type UiMedia = ReturnType<typeof openMedia>;
