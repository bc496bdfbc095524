import { copyFile } from "node:fs/promises";
import path from "node:path";
import { ensureFolder } from "../../common/ensure-folder.ts";
import { flushFiles } from "../../common/save.ts";

/** Copies finished audio to where a record is going to name it. */
export async function placeCopy(source: string, target: string): Promise<void> {
  await ensureFolder(path.dirname(target));
  await copyFile(source, target);
  await flushFiles(target);
}
