// The files that the action page loads: its own, and the modules that it takes from the runtimes.
import { readFile } from "node:fs/promises";
import path from "node:path";
import { appFolder } from "../common/build.ts";
import { contentType } from "../common/content-type.ts";
import { entryOf } from "../common/fields.ts";
import type { Reply } from "../common/reply.ts";
import { ZipArchive } from "../common/zip-archive.ts";
import { tutorialFile } from "../hosting/tutorial-file.ts";

export type RuntimeName = "template" | "effects";

const pageFiles = new Set([
  "action-editor.html",
  "action-editor.css",
  "action-editor.mjs",
  "action-model.mjs",
  "action-stage.mjs",
  "action-atlas-worker.mjs",
  "action-effect-cards.mjs",
  "action-effect-bloom.mjs",
  "action-bamboo.webp",
  "action-cliff.webp",
  "action-moon.webp",
]);

const runtimeFiles: Readonly<Record<string, readonly [RuntimeName, entry: string]>> = {
  "/vendor/spine-core.js": ["template", "project/vendor/spine-core.js"],
  "/vendor/SPINE-LICENSE.txt": ["template", "project/vendor/SPINE-LICENSE.txt"],
  "/player.js": ["template", "project/web/player.js"],
  "/weapon-math.mjs": ["template", "project/web/weapon-math.mjs"],
  "/part-transform.mjs": ["template", "project/web/part-transform.mjs"],
  "/custom-actions.mjs": ["template", "project/web/custom-actions.mjs"],
  "/effect-parameters.mjs": ["effects", "src/effect-parameters.mjs"],
  "/effect-pixelate.mjs": ["effects", "src/effect-pixelate.mjs"],
  "/effect-categories.mjs": ["effects", "src/effect-categories.mjs"],
  "/extended-effect-types.mjs": ["effects", "src/extended-effect-types.mjs"],
};

/** Answers the folder of updated page files, if there is one. */
type PageDirectory = () => Promise<string | undefined>;

export class PageFiles {
  readonly #updated: PageDirectory | undefined;
  readonly #archives = new Map<RuntimeName, Promise<ZipArchive>>();

  constructor(updated: PageDirectory | undefined) {
    this.#updated = updated;
  }

  /** One of the page's own files as this client has it built. */
  read(name: string): Promise<Buffer> {
    return readFile(path.join(appFolder, "action/page", name));
  }

  /** A runtime's archive, which stays open. */
  runtime(name: RuntimeName): Promise<ZipArchive> {
    const known = this.#archives.get(name);
    if (known) return known;
    const archive = ZipArchive.open(this.archivePath(name)).catch((error: unknown) => {
      this.#archives.delete(name);
      throw error;
    });
    this.#archives.set(name, archive);
    return archive;
  }

  archivePath(name: RuntimeName): string {
    return path.join(appFolder, `${name}-runtime.zip`);
  }

  async runtimeEntry(name: RuntimeName, entry: string): Promise<Buffer> {
    const archive = await this.runtime(name);
    const found = archive.find(entry);
    if (!found) throw new Error("工坊播放器文件缺失");
    return archive.read(found);
  }

  /** Answers a path that is one of these files. */
  async answer(asked: string): Promise<Reply | undefined> {
    const name = asked === "/" ? "action-editor.html" : asked.slice(1);
    if (pageFiles.has(name)) return { type: contentType(name), body: await this.#readPage(name) };
    if (asked === "/favicon.ico")
      return { type: contentType("icon.ico"), body: await readFile(path.join(appFolder, "icon.ico")) };
    if (asked.startsWith("/tutorial/")) return tutorialFile(asked);
    if (asked === "/action-card-gif-worker.js")
      return { type: contentType("x.js"), body: await this.#gifWorker() };
    const place = entryOf(runtimeFiles, asked);
    if (!place) return undefined;
    return { type: contentType(place[1]), body: await this.runtimeEntry(...place) };
  }

  async #readPage(name: string): Promise<Buffer> {
    try {
      const updated = await this.#updated?.();
      if (updated) return await readFile(path.join(updated, name));
    } catch {
      // The page that came with the client serves as well.
    }
    return this.read(name);
  }

  async #gifWorker(): Promise<Buffer> {
    const archive = await this.runtime("effects");
    const entry = archive.entries.find(({ name }) => /^dist\/assets\/card-gif-worker-[\w-]+\.js$/.test(name));
    if (!entry) throw new Error("GIF 编码器缺失");
    return archive.read(entry);
  }
}
