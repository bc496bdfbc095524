import { stat } from "node:fs/promises";
import path from "node:path";
import { isMissing } from "./error-message.ts";

/** Fails while an account's folder is away, such as with its disk. A save would begin a new one with one document in it, as
 * some lists do too, and all others would seem to have gone. */
export async function refuseMissing(account: string): Promise<void> {
  if (!(await isAbsent(account))) return;
  let gone = path.dirname(account); // the user knows the folder that holds it
  for (let above = path.dirname(gone); above !== gone && (await isAbsent(above)); above = path.dirname(gone))
    gone = above;
  throw new Error(
    `存储目录「${gone}」不在了：可能已改名、移走，或所在磁盘未连接。请接好磁盘后再试，或在「系统设置」中选择它现在的位置`,
  );
}

export const isAbsent = (place: string): Promise<boolean> => stat(place).then(() => false, isMissing);
