import path from "node:path";
import { saveFile } from "../../common/save.ts";
import type { UiAssets, UiDocuments, UiSources } from "./contract.ts";
import { isValidId, safeRelativePath, WRONG_PROJECT } from "./paths.ts";

/** One account's pictures, fonts, sounds and effects: a folder for each project. */
export class Assets implements UiAssets {
  readonly #root: string;
  readonly #sources: UiSources;
  readonly #documents: UiDocuments;

  constructor(root: string, sources: UiSources, documents: UiDocuments) {
    this.#root = root;
    this.#sources = sources;
    this.#documents = documents;
  }

  projectAssetDir(projectId: string): string {
    if (!isValidId(projectId)) throw new Error(WRONG_PROJECT);
    return path.join(this.#root, "assets", projectId);
  }

  async saveProjectFile(
    projectId: string,
    name: string,
    bytes: Uint8Array,
  ): Promise<{ readonly diskPath: string; readonly url: string }> {
    const clean = safeRelativePath(name);
    const diskPath = path.join(this.projectAssetDir(projectId), clean);
    await this.#documents.writeFor("projects", projectId, () => saveFile(diskPath, bytes));
    return { diskPath, url: `/api/ui-assets/${projectId}/${clean}?v=${Date.now()}` };
  }

  resolveLocalAssetPath(url: unknown): string | undefined {
    if (typeof url !== "string") return undefined;
    const [, route, name = ""] = /^\/api\/(ui-assets|source-map-asset|audio-file)\/([^?]+)/.exec(url) ?? [];
    if (route === "source-map-asset") return this.#sources.mapImage(decodeURIComponent(name));
    if (route === "audio-file") return this.#sources.soundFile(decodeURIComponent(name));
    const [, id = "", rest = ""] = /^([^/]+)\/(.+)$/.exec(name) ?? [];
    const projectId = decodeURIComponent(id);
    if (!isValidId(projectId)) return undefined;
    return path.join(this.projectAssetDir(projectId), safeRelativePath(decodeURIComponent(rest)));
  }
}
