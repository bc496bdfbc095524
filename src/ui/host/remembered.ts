import { readFile } from "node:fs/promises";
import path from "node:path";
import { type Fields, fieldsOf } from "../../common/fields.ts";
import { parseJson } from "../../common/parse-json.ts";
import { lockFile, save } from "../../common/save.ts";
import { ordinary } from "./paths.ts";

const fileOf = (root: string): string => path.join(root, "page.json");

/** What the page has remembered of its user, by its keys. A damaged file holds nothing. */
export async function loadRemembered(root: string): Promise<Fields> {
  try {
    return fieldsOf(parseJson(await readFile(await ordinary(fileOf(root)), "utf8")));
  } catch {
    return {};
  }
}

/** Takes over the keys that are named, and keeps the others. */
export const remember = (root: string, changes: Fields): Promise<void> =>
  lockFile(fileOf(root), async () => save(fileOf(root), { ...(await loadRemembered(root)), ...changes }));
