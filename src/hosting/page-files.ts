import { readFile } from "node:fs/promises";
import path from "node:path";
import { appFolder } from "../common/build.ts";
import { contentType } from "../common/content-type.ts";
import { entryOf } from "../common/fields.ts";
import type { Reply } from "../common/reply.ts";
import type { RuntimeFile } from "./runtime-archives.ts";
import { serveTutorialAsset } from "./tutorial-serve.ts";

export interface PageFilesOptions {
  /** Where the built client has them, below its own folder. */
  readonly folder: string;
  /** All that the page may load, by name. The first is its document, which "/" answers too. */
  readonly names: readonly string[];
  /** Answers the folder of copies newer than the client's, if there is one. */
  readonly newer?: (() => Promise<string | undefined>) | undefined;
  /** What the page takes from the workshops' runtimes, by address. */
  readonly runtimeFiles?: Readonly<Record<string, RuntimeFile>>;
  /** Without a content the host has no such page file. */
  readonly readRuntime?: (file: RuntimeFile) => Promise<Buffer | undefined>;
}

/** The files that a workshop's page loads. They are read at every request, so that an update counts at once. */
export class PageFiles {
  readonly #options: PageFilesOptions;

  constructor(options: PageFilesOptions) {
    this.#options = options;
  }

  /** Answers an address that is one of these files. */
  async answer(address: string): Promise<Reply | undefined> {
    const { names, runtimeFiles = {}, readRuntime } = this.#options;
    if (address.startsWith("/tutorial/")) return serveTutorialAsset(address);
    if (address === "/favicon.ico") return this.#reply("icon.ico", appFolder);
    const name = address === "/" ? names[0] : address.slice(1);
    if (name !== undefined && names.includes(name)) return this.#reply(name, this.#folder);
    const file = entryOf(runtimeFiles, address);
    const body = file && (await readRuntime?.(file));
    return body && { type: contentType(address), body };
  }

  /** One of the page's files as the client was built with it. */
  shipped(name: string): Promise<Buffer> {
    return readFile(path.join(this.#folder, name));
  }

  get #folder(): string {
    return path.join(appFolder, this.#options.folder);
  }

  async #reply(name: string, shipped: string): Promise<Reply> {
    const newer = await this.#options.newer?.().catch(() => undefined);
    const found = newer && (await readFile(path.join(newer, name)).catch(() => undefined));
    return { type: contentType(name), body: found || (await readFile(path.join(shipped, name))) };
  }
}
