import { randomUUID } from "node:crypto";
import { rm } from "node:fs/promises";
import path from "node:path";
import { clearLeftovers } from "../../common/clear-leftovers.ts";
import { ensureFolder } from "../../common/ensure-folder.ts";

/** Runs work in a new folder, which is gone after it. `start` is what the folder's path begins with. */
export async function inWorkFolder<T>(start: string, work: (folder: string) => Promise<T>): Promise<T> {
  const folder = start + randomUUID().slice(0, 8);
  await ensureFolder(folder);
  try {
    return await work(folder);
  } finally {
    await rm(folder, { recursive: true, force: true, maxRetries: 3 }).catch(() => undefined); // a virus scanner may hold it
  }
}

/** Removes what a killed client has left of such work in an account's folder. */
export async function clearWorkFolders(root: string): Promise<void> {
  for (const place of [root, path.join(root, "jobs")])
    await clearLeftovers(place, /^(_opt_|cut-|\.upx-|\.tmp_)/);
}
