import { constants, copyFile, lstat, mkdir, open, rename, rm } from "node:fs/promises";
import path from "node:path";
import type { FileTable } from "../common/client-files.ts";
import { missingIs } from "../common/error-message.ts";
import { ordinary, ordinaryFolder } from "../common/ordinary-path.ts";
import { PATIENT, retryPhysical } from "../common/retry-physical.ts";
import { type FileDigest, hashFile } from "../common/sha256.ts";

export const LINKED = "安装路径包含目录链接";

/** The end of a copy's name until it is whole. An install that was killed may leave one. */
const UNFINISHED = ".tovik-next";

/** Puts a release's files in the place of a client's. Everything that needs room comes first: until it is there, the client
 * stays as it is, and afterwards each file changes whole or not at all. What was there before is kept in a folder, from
 * where it can come back. What an interrupted install has kept there counts too. */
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
    const changed: string[] = [];
    for (const [name, listed] of Object.entries(this.#files))
      if (await retryPhysical(() => this.#prepare(name, listed), PATIENT)) changed.push(name);
    for (const name of changed) {
      const file = path.join(this.#client, name);
      await retryPhysical(() => rename(file + UNFINISHED, file), PATIENT);
    }
  }

  /** Keeps what a file was and puts what it will be beside it. Answers whether it has to change. */
  async #prepare(name: string, listed: FileDigest): Promise<boolean> {
    const file = path.join(this.#client, name);
    await ordinaryFolder(path.dirname(file), LINKED);
    const before = (await this.#find(file)) && (await hashFile(file));
    if (before && isSame(before, listed)) {
      await rm(file + UNFINISHED, { force: true });
      return false;
    }
    const kept = path.join(this.#kept, name);
    if (!(await this.#find(kept))) {
      await ordinaryFolder(path.dirname(kept), LINKED);
      if (before) await putCopy(file, kept, before, name);
      else await mkdir(kept); // says that there was no such file
    }
    await copyBeside(path.join(this.#source, name), file, listed, name);
    return true;
  }

  /** Brings back what was there before. */
  async restoreAll(): Promise<void> {
    for (const name of Object.keys(this.#files).reverse())
      await retryPhysical(() => this.#restore(name), PATIENT);
  }

  async #restore(name: string): Promise<void> {
    const file = path.join(this.#client, name);
    await rm(file + UNFINISHED, { force: true });
    const kept = path.join(this.#kept, name);
    const found = await this.#find(kept);
    if (found?.isDirectory()) return rm(file, { force: true });
    if (!found) return;
    const before = await hashFile(kept);
    const now = await hashFile(file).catch(missingIs(undefined));
    if (!now || !isSame(now, before)) await putCopy(kept, file, before, name);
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
  await copyBeside(from, file, expected, name);
  await rename(file + UNFINISHED, file);
}

async function copyBeside(from: string, file: string, expected: FileDigest, name: string): Promise<void> {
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
  } catch (error) {
    await rm(next, { force: true });
    throw error;
  }
}
