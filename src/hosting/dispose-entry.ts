import { cp, lstat, readdir, rename, rm, unlink } from "node:fs/promises";
import path from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { background } from "../common/background.ts";
import { errorCode, missingIs } from "../common/error-message.ts";
import { fileExists } from "../common/file-exists.ts";
import { isInside, ordinary, ordinaryFolder } from "../common/ordinary-path.ts";
import { isBusy } from "../common/retry-physical.ts";

/** What a workshop says of the files that it does not touch. */
export interface Refusals {
  readonly isLink: string;
  /** A link is on the way to it. */
  readonly linked: string;
  readonly outside: string;
}

interface LocalEntry {
  readonly real: string;
  readonly isFolder: boolean;
}

/** A file or folder that lies in `base`, if there is one. Fails where a removal would: nothing is touched through a link.
 * Whoever removes several asks for all of them first. */
export async function findLocalEntry(
  base: string,
  entry: string,
  refusals: Refusals,
): Promise<LocalEntry | undefined> {
  const found = await lstat(entry).catch(missingIs(undefined));
  if (!found) return undefined;
  if (found.isSymbolicLink()) throw new Error(refusals.isLink);
  const real = await ordinary(entry, refusals.linked);
  if (!isInside(await ordinary(base, refusals.linked), real)) throw new Error(refusals.outside);
  return { real, isFolder: found.isDirectory() };
}

/** Removes a file or folder that lies in `base`, or moves it to `retainDestPath`. Links in it, as agents leave them with
 * their tools, go too, and never what they lead to. Answers whether there was one. */
export async function disposeLocalEntry(
  base: string,
  entry: string,
  refusals: Refusals,
  retainDestPath?: string,
): Promise<boolean> {
  const found = await findLocalEntry(base, entry, refusals);
  if (!found) return false;
  const { real, isFolder } = found;
  if (retainDestPath === undefined) await _removeEntryRobust(real, isFolder);
  else {
    await ordinaryFolder(path.dirname(retainDestPath), refusals.linked);
    await move(real, isFolder, retainDestPath);
  }
  return true;
}

async function move(entry: string, isFolder: boolean, target: string): Promise<void> {
  try {
    await rename(entry, target);
  } catch (error) {
    if (!isFolder || !(isBusy(error) || errorCode(error) === "EXDEV")) throw error;
    await cp(entry, target, { recursive: true, verbatimSymlinks: true });
    await _removeEntryRobust(entry, isFolder);
  }
}

/** Removes the links in a folder, or fails: `rm` empties what a link leads to that it can't remove. What goes by itself
 * meanwhile is no failure: a task that was just stopped may still be clearing up. */
async function removeLinks(folder: string): Promise<void> {
  for (const entry of await readdir(folder, { withFileTypes: true }).catch(() => [])) {
    const place = path.join(folder, entry.name);
    if (entry.isDirectory()) await removeLinks(place);
    // Windows lists the folders of a cloud drive as links, too.
    else if (entry.isSymbolicLink() && (await lstat(place).catch(() => undefined))?.isSymbolicLink())
      await unlink(place).catch(missingIs(undefined));
  }
}

/** Of a folder that another program still holds, what can go goes now and the empty rest a little later. */
async function _removeEntryRobust(entry: string, isFolder: boolean): Promise<void> {
  if (isFolder) await removeLinks(entry);
  try {
    await rm(entry, { recursive: true, force: true, maxRetries: 4, retryDelay: 80 });
  } catch (error) {
    if (!isFolder || !isBusy(error)) throw error;
    await empty(entry);
    const removeRest = () => rm(entry, { recursive: true, force: true });
    try {
      await removeRest();
    } catch {
      // With its record the job would be back in every list.
      if (await fileExists(path.join(entry, "job.json")))
        throw new Error("任务状态文件正被系统占用，请稍后重试", { cause: error });
      background("removing a folder", wait(3000, undefined, { ref: false }).then(removeRest));
    }
  }
}

async function empty(folder: string): Promise<void> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  const isRecord = ({ name }: { readonly name: string }) => /^(job|meta)\.json$/i.test(name);
  for (const entry of [...entries.filter(isRecord), ...entries.filter((each) => !isRecord(each))]) {
    const place = path.join(folder, entry.name);
    if (entry.isDirectory()) await empty(place);
    await rm(place, { recursive: true, force: true, maxRetries: 3, retryDelay: 60 }).catch(() => undefined);
  }
}
