import { copyFile, mkdir } from "node:fs/promises";
import path from "node:path";
import { flushFiles } from "../../common/save.ts";

/** Copies finished audio to where a record is going to name it. */
export async function placeCopy(source: string, target: string): Promise<void> {
  await mkdir(path.dirname(target), { recursive: true });
  await copyFile(source, target);
  await flushFiles(target);
}
