import { constants, realpathSync } from "node:fs";
import { mkdir, realpath } from "node:fs/promises";
import path from "node:path";
import { close, fstat, lstat, open, readFile } from "./quick-files.ts";

/** Windows takes letter case as the same place, other systems don't. */
export const samePlace = (one: string, other: string): boolean =>
  process.platform === "win32" ? one.toLowerCase() === other.toLowerCase() : one === other;

/** Whether `file` lies below `folder`; the folder itself does not. Both are taken as they are, links unresolved. */
export function isInside(folder: string, file: string): boolean {
  const way = path.relative(folder, file);
  return way !== "" && way !== ".." && !way.startsWith(`..${path.sep}`) && !path.isAbsolute(way);
}

/** The real path of a folder that may still be missing, in part or whole. */
export function realFolder(folder: string): string {
  if (!path.isAbsolute(folder)) return folder;
  try {
    return realpathSync.native(folder);
  } catch {
    const parent = path.dirname(folder);
    return parent === folder ? folder : path.join(realFolder(parent), path.basename(folder));
  }
}

/** The real path of something that is neither a link nor reached through one; else fails with `message`. What does not
 * exist fails with the file system's own ENOENT. */
export async function ordinary(file: string, message: string): Promise<string> {
  const place = path.resolve(file);
  const real = await realpath(place).catch(async (error: unknown) => {
    throw (await lstat(place)).isSymbolicLink() ? new Error(message) : error; // one that leads nowhere
  });
  if (!samePlace(real, place)) throw new Error(message);
  return real;
}

/** Makes a folder when it is missing, then demands that it is ordinary. */
export async function ordinaryFolder(folder: string, message: string): Promise<string> {
  await mkdir(folder, { recursive: true });
  return ordinary(folder, message);
}

export interface ReadRule {
  readonly atMost: number;
  /** What is said of a link, or of a way through one. */
  readonly linked: string;
  /** What is said of something that is no plain file, or too large. */
  readonly invalid: string;
}

/** Reads a file through no link. The very file that was checked is the one that is read. */
export async function readOrdinary(file: string, rule: ReadRule): Promise<Buffer> {
  const real = await ordinary(file, rule.linked);
  const opened = await open(real, constants.O_RDONLY | (constants.O_NOFOLLOW ?? 0));
  try {
    const found = await fstat(opened);
    if (!found.isFile() || found.size > rule.atMost) throw new Error(rule.invalid);
    return await readFile(opened);
  } finally {
    await close(opened);
  }
}
