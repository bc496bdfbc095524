import path from "node:path";
import { fileExists } from "../common/file-exists.ts";
import { ZipArchive } from "../common/zip-archive.ts";

/** A file inside a runtime's archive; a pattern takes the first entry that it fits. */
export type RuntimeFile = readonly [runtime: string, entry: string | RegExp];

export const GIF_WORKER = /^dist\/assets\/card-gif-worker-[\w-]+\.js$/;

/** What the pages that draw effects take from the effects workshop, by address. */
export const EFFECT_MODULES: Readonly<Record<string, RuntimeFile>> = {
  "/effect-parameters.mjs": ["effects", "src/effect-parameters.mjs"],
  "/effect-pixelate.mjs": ["effects", "src/effect-pixelate.mjs"],
  "/effect-categories.mjs": ["effects", "src/effect-categories.mjs"],
  "/extended-effect-types.mjs": ["effects", "src/extended-effect-types.mjs"],
  "/action-card-gif-worker.js": ["effects", GIF_WORKER],
};

/** The archives of the workshops' runtimes, for hosts that read single files of them. They stay open. */
export class RuntimeArchives {
  readonly #folders: readonly string[];
  readonly #open = new Map<string, Promise<ZipArchive>>();

  /** An archive is taken from the first folder that has it. */
  constructor(folders: readonly string[]) {
    this.#folders = folders;
  }

  /** The file's content; undefined while there is no such archive or entry. */
  async read([runtime, entry]: RuntimeFile): Promise<Buffer | undefined> {
    const archive = await this.#archive(runtime);
    const found =
      typeof entry === "string"
        ? archive?.find(entry)
        : archive?.entries.find(({ name }) => entry.test(name));
    return found && archive?.read(found);
  }

  async #archive(runtime: string): Promise<ZipArchive | undefined> {
    const known = this.#open.get(runtime);
    if (known) return known;
    const file = await this.find(runtime);
    if (!file) return undefined;
    const opened = this.#open.get(runtime) ?? ZipArchive.open(file);
    this.#open.set(runtime, opened);
    opened.catch(() => this.#open.delete(runtime)); // the next call tries again
    return opened;
  }

  /** Where a runtime's archive lies. */
  async find(runtime: string): Promise<string | undefined> {
    for (const folder of this.#folders) {
      const file = path.join(folder, `${runtime}-runtime.zip`);
      if (await fileExists(file)) return file;
    }
    return undefined;
  }
}
