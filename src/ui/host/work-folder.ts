import { randomUUID } from "node:crypto";
import { readdir, rm } from "node:fs/promises";
import path from "node:path";
import { ensureFolder } from "../../common/ensure-folder.ts";

/** Runs work in a new folder, which is gone after it. `start` is what the folder's path begins with. */
export async function inWorkFolder<T>(start: string, work: (folder: string) => Promise<T>): Promise<T> {
  const folder = start + randomUUID().slice(0, 8);
  await ensureFolder(folder);
  try {
    return await work(folder);
  } finally {
    await remove(folder);
  }
}

/** Removes what a killed client has left of such work in an account's folder. */
export async function clearWorkFolders(root: string): Promise<void> {
  for (const place of [root, path.join(root, "jobs")])
    for (const entry of await readdir(place, { withFileTypes: true }))
      if (entry.isDirectory() && /^(_opt_|cut-|\.upx-|\.tmp_)/.test(entry.name))
        await remove(path.join(place, entry.name));
}

const remove = (folder: string): Promise<void> =>
  rm(folder, { recursive: true, force: true, maxRetries: 3 }).catch(() => undefined); // a virus scanner may hold it
