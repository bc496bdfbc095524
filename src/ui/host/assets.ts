import path from "node:path";
import { saveFile } from "../../common/save.ts";
import type { Documents } from "./documents.ts";
import { isValidId, safeRelativePath, WRONG_PROJECT } from "./paths.ts";
import type { UiSources } from "./sources.ts";

/** One account's pictures, fonts, sounds and effects: a folder for each project. */
export class Assets {
  readonly #root: string;
  readonly #sources: UiSources;
  readonly #documents: Documents;

  constructor(root: string, sources: UiSources, documents: Documents) {
    this.#root = root;
    this.#sources = sources;
    this.#documents = documents;
  }

  projectAssetDir(projectId: string): string {
    if (!isValidId(projectId)) throw new Error(WRONG_PROJECT);
    return path.join(this.#root, "assets", projectId);
  }

  /** Stores a file of a project and answers the address that documents name it by. */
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

  /** The file behind an address of the host, which need not exist; nothing for any other text. */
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
