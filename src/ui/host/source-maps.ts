import path from "node:path";
import { appFolder } from "../../common/build.ts";
import type { WorkshopSources } from "../../hosting/contract.ts";
import type { MapFacts } from "../../sources/contract.ts";
import { MapSource, PictureKeys } from "../../sources/sources.ts";

/** A map whose look an interface may follow. */
export interface UiMapSource extends MapFacts {
  readonly key: string;
  readonly source: string;
  /** Empty for a map without a picture. */
  readonly previewUrl: string;
}

export interface MapAnswer {
  readonly maps: readonly UiMapSource[];
  readonly connected: boolean;
}

/** The account's maps, with their pictures under short keys. */
export class SourceMaps {
  readonly #maps = new MapSource();
  readonly #sourceMapAssets = new PictureKeys();

  async list(sources: WorkshopSources): Promise<MapAnswer> {
    const { mapRoot, devMapTemplatesDir } = sources;
    const folders = [mapRoot, devMapTemplatesDir, path.join(appFolder, "map-assets")].filter(
      (folder) => folder !== undefined,
    );
    const maps = await Promise.all(
      (await this.#maps.list(sources)).map(async ({ picture, ...map }) => {
        const key = await this.#sourceMapAssets.add(picture, folders);
        const previewUrl = key ? `/api/source-map-asset/${key}` : "";
        return { key: `proj-${map.id}`, source: "我的地图工程", ...map, previewUrl };
      }),
    );
    return { maps, connected: Boolean(mapRoot) };
  }

  image(key: string): string | undefined {
    return this.#sourceMapAssets.find(key);
  }
}
