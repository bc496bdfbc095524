import { readFile } from "node:fs/promises";
import { missingIs } from "../common/error-message.ts";
import { parseJson } from "../common/parse-json.ts";

/** What another process has written for this one; nothing while the file is missing or unfinished. */
export async function readMessage(file: string): Promise<unknown> {
  const text = await readFile(file, "utf8").catch(missingIs(""));
  try {
    return parseJson(text);
  } catch {
    return undefined;
  }
}
