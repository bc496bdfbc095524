import { randomUUID } from "node:crypto";
import { createWriteStream } from "node:fs";
import { chmod, lstat, mkdir, readdir, rm, writeFile } from "node:fs/promises";
import path from "node:path";
import { pipeline } from "node:stream/promises";
import { CLIENT_EXECUTABLE, type FileTable } from "../common/client-files.ts";
import { missingIs } from "../common/error-message.ts";
import { entryOf } from "../common/fields.ts";
import { isInside, ordinary, ordinaryFolder } from "../common/ordinary-path.ts";
import { isRelativeName } from "../common/relative-name.ts";
import { retryPhysical } from "../common/retry-physical.ts";
import { save } from "../common/save.ts";
import { ZipArchive } from "../common/zip-archive.ts";
import type { FileDigest } from "../common/sha256.ts";
import { fourAtOnce } from "./four-at-once.ts";
import { hashFile } from "./hash-threads.ts";

/** Whether a release may have a file of this name. */
export const safeName = (name: unknown): name is string =>
  isRelativeName(name, { longest: 239, exactEnds: true });

/** Makes a folder when it is missing. No link may lead to it. */
export async function ordinaryDirectory(folder: string): Promise<void> {
  await ordinaryFolder(folder, "更新目录不能包含目录链接");
}

/** Fails as the file system does when nothing can be written into a folder. */
export async function tryWriting(folder: string): Promise<void> {
  const probe = path.join(folder, `.write-${randomUUID()}.tmp`);
  await writeFile(probe, "", { flag: "wx" });
  await rm(probe, { force: true });
}

/** Demands a folder that no link leads to. A missing one fails with the file system's own ENOENT. */
export async function existingDirectory(folder: string): Promise<void> {
  const refusal = "更新目录必须是已有物理目录";
  const real = await ordinary(folder, refusal);
  if (!(await lstat(real)).isDirectory()) throw new Error(refusal);
}

/** Demands that a folder holds exactly the files of a release. Empty folders don't count. */
export async function verifyTree(folder: string, files: FileTable): Promise<void> {
  await existingDirectory(folder);
  const found: [name: string, listed: FileTable[string]][] = [];
  for (const entry of await readdir(folder, { recursive: true, withFileTypes: true })) {
    if (entry.isSymbolicLink()) throw new Error("更新包中包含目录链接");
    if (entry.isDirectory()) continue;
    const file = path.join(entry.parentPath, entry.name);
    const name = path.relative(folder, file).replaceAll(path.sep, "/");
    const listed = entry.isFile() ? entryOf(files, name) : undefined;
    if (!listed) throw new Error("更新包中存在未登记文件");
    found.push([name, listed]);
  }
  await fourAtOnce(found, async ([name, listed]) => {
    if (!isSame(await hashFile(path.join(folder, name)), listed))
      throw new Error(`更新文件摘要错误：${name}`);
  });
  if (found.length !== Object.keys(files).length) throw new Error("更新包缺少文件");
}

/** Demands that an installed client has every file of a release as it was published. It may hold others too. */
export async function verifyInstalledFiles(folder: string, files: FileTable): Promise<void> {
  const root = path.resolve(folder);
  const ordinaryFolders = new Set<string>();
  await fourAtOnce(Object.entries(files), async ([name, listed]) => {
    if (!safeName(name)) throw new Error("安装文件路径无效");
    const file = path.join(root, name);
    for (let parent = path.dirname(file); !ordinaryFolders.has(parent); parent = path.dirname(parent)) {
      await existingDirectory(parent);
      ordinaryFolders.add(parent);
      if (parent === root) break;
    }
    if (!(await lstat(file)).isFile()) throw new Error("安装文件必须是普通文件");
    if (!isSame(await hashFile(file), listed)) throw new Error(`安装文件摘要错误：${name}`);
  });
}

const isSame = (found: FileDigest, listed: FileDigest): boolean =>
  found.bytes === listed.bytes && found.sha256 === listed.sha256;

/** Unpacks an archive that holds exactly the files of a table. What it lists is looked at before anything is written. */
export async function extract(archive: string, target: string, files: FileTable): Promise<void> {
  const zip = await ZipArchive.open(archive);
  try {
    checkListing(zip, files);
    for (const entry of zip.entries) {
      const file = path.join(target, entry.name);
      await mkdir(entry.isFolder ? file : path.dirname(file), { recursive: true });
      if (!entry.isFolder) await pipeline(await zip.stream(entry), createWriteStream(file, { flags: "wx" }));
    }
    if (Object.hasOwn(files, CLIENT_EXECUTABLE)) await makeStartable(target);
  } finally {
    zip.close();
  }
}

/** File tables and packages don't say what can be started. */
export const makeStartable = (tree: string): Promise<void> =>
  chmod(path.join(tree, CLIENT_EXECUTABLE), 0o755);

function checkListing({ entries }: ZipArchive, files: FileTable): void {
  if (entries.length === 0 || entries.length > 20_000) throw new Error("更新ZIP目录无效");
  if (entries.some(({ isSpecial }) => isSpecial)) throw new Error("更新ZIP包含链接或特殊文件");
  const missing = new Set(Object.keys(files));
  const seen = new Set<string>();
  for (const { name, isFolder } of entries) {
    if (!safeName(isFolder ? name.slice(0, -1) : name) || seen.has(name))
      throw new Error("更新ZIP包含无效路径");
    seen.add(name);
    if (isFolder && !Object.keys(files).some((file) => file.startsWith(name)))
      throw new Error("更新ZIP目录未登记");
    if (!isFolder && !missing.delete(name)) throw new Error("更新ZIP文件未登记");
  }
  if (missing.size > 0) throw new Error("更新ZIP缺少运行文件");
}

/** Removes what lies strictly inside a folder of the updates. Links are removed, never followed. */
export async function removeOwned(target: string, boundary: string): Promise<void> {
  const place = path.resolve(target);
  if (!isInside(path.resolve(boundary), place)) throw new Error("清理路径超出更新目录");
  const found = await lstat(place).catch(missingIs(undefined));
  if (!found) return;
  if (!found.isSymbolicLink()) await ordinary(place, "更新路径与物理目录不一致");
  await retryPhysical(() => rm(place, { recursive: true, force: true }));
}

/** Writes a record of the updates so that readers see the old or the new one whole. */
export async function atomicJSON(folder: string, name: string, value: unknown): Promise<void> {
  await ordinaryDirectory(folder);
  const file = path.join(folder, name);
  if ((await lstat(file).catch(missingIs(undefined)))?.isSymbolicLink())
    throw new Error("更新状态文件不能是链接");
  await save(file, value);
}
