import { stat } from "node:fs/promises";
import path from "node:path";
import { isMissing } from "./error-message.ts";

/** Fails while a workshop's folder, or one above it, is away. A save would begin a new one with one document in it, as some
 * lists do too, and all others would seem to have gone. */
export async function refuseMissing(folder: string): Promise<void> {
  let gone = "";
  for (let place = folder; place !== gone && (await isAbsent(place)); place = path.dirname(place))
    gone = place;
  if (gone)
    throw new Error(
      `存储目录「${gone}」不在了：可能已改名、移走，或所在磁盘未连接。请接好磁盘后再试，或在「系统设置」中选择它现在的位置`,
    );
}

const isAbsent = (place: string): Promise<boolean> => stat(place).then(() => false, isMissing);
