import { constants, copyFile, lstat, mkdir, open, rename, rm } from "node:fs/promises";
import path from "node:path";
import type { FileTable } from "../common/client-files.ts";
import { missingIs } from "../common/error-message.ts";
import { ordinary, ordinaryFolder } from "../common/ordinary-path.ts";
import { retryBusy } from "../common/retry-busy.ts";
import { type FileDigest, hashFile } from "../common/sha256.ts";

export const LINKED = "安装路径包含目录链接";

/** 20 seconds, in which a client that has ended lets go of its files, and a virus scanner too. */
const PAUSES = Array.from({ length: 79 }, () => 250);

/** The end of a copy's name until it is whole. An install that was killed may leave one. */
const UNFINISHED = ".tovik-next";

/** Puts a release's files in the place of a client's, one by one, each whole or not at all. What was there before is
 * kept in a folder, from where it can come back. What an interrupted install has kept there counts too. */
export class ReplacedFiles {
  readonly #source: string;
  readonly #client: string;
  readonly #kept: string;
  readonly #files: FileTable;

  constructor(
    places: { readonly source: string; readonly client: string; readonly kept: string },
    files: FileTable,
  ) {
    this.#source = places.source;
    this.#client = places.client;
    this.#kept = places.kept;
    this.#files = files;
  }

  async replaceAll(): Promise<void> {
    await ordinaryFolder(this.#kept, LINKED);
    for (const [name, listed] of Object.entries(this.#files))
      await retryBusy(() => this.#replace(name, listed), PAUSES);
  }

  async #replace(name: string, listed: FileDigest): Promise<void> {
    const file = path.join(this.#client, name);
    await ordinaryFolder(path.dirname(file), LINKED);
    const before = (await this.#find(file)) && (await hashFile(file));
    if (before && isSame(before, listed)) return rm(file + UNFINISHED, { force: true });
    const kept = path.join(this.#kept, name);
    if (!(await this.#find(kept))) {
      await ordinaryFolder(path.dirname(kept), LINKED);
      if (before) await putCopy(file, kept, before, name);
      else await mkdir(kept); // says that there was no such file
    }
    await putCopy(path.join(this.#source, name), file, listed, name);
  }

  /** Brings back what was there before, and answers whether anything had changed. */
  async restoreAll(): Promise<boolean> {
    let changed = false;
    for (const name of Object.keys(this.#files).reverse()) {
      const kept = path.join(this.#kept, name);
      const found = await this.#find(kept);
      if (!found) continue;
      changed = true;
      const file = path.join(this.#client, name);
      await retryBusy(async () => {
        if (found.isDirectory()) await rm(file, { force: true });
        else await putCopy(kept, file, await hashFile(kept), name);
      }, PAUSES);
    }
    return changed;
  }

  async #find(file: string) {
    const found = await lstat(file).catch(missingIs(undefined));
    if (found) await ordinary(file, LINKED);
    return found;
  }
}

const isSame = (one: FileDigest, other: FileDigest): boolean =>
  one.bytes === other.bytes && one.sha256 === other.sha256;

/** Puts a copy in a file's place. The file itself is never written into: it may be shared with another client, and a
 * power cut would leave half of it. */
async function putCopy(from: string, file: string, expected: FileDigest, name: string): Promise<void> {
  const next = file + UNFINISHED;
  await rm(next, { force: true });
  try {
    await copyFile(from, next, constants.COPYFILE_EXCL);
    if (!isSame(await hashFile(next), expected)) throw new Error(`替换文件校验失败：${name}`);
    const handle = await open(next, "r+");
    try {
      await handle.sync();
    } finally {
      await handle.close();
    }
    await rename(next, file);
  } finally {
    await rm(next, { force: true });
  }
}
