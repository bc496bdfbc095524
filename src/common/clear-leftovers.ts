import { lstat, readdir, rm } from "node:fs/promises";
import path from "node:path";
import { missingIs } from "./error-message.ts";

const DAY_MS = 24 * 60 * 60 * 1000;

/** Removes what killed clients have left in a folder under such names. What is younger may be the work of another computer
 * that shares the folder. */
export async function clearLeftovers(folder: string, names: RegExp): Promise<void> {
  for (const name of await readdir(folder).catch(missingIs<string[]>([]))) {
    if (!names.test(name)) continue;
    const place = path.join(folder, name);
    const found = await lstat(place).catch(() => undefined); // somebody else may have removed it
    if (found && found.mtimeMs < Date.now() - DAY_MS)
      await rm(place, { recursive: true, force: true, maxRetries: 3 }).catch(() => undefined); // the next start tries again
  }
}
