import path from "node:path";
import { type Fields, fieldsOf } from "../../common/fields.ts";
import { damagedIs } from "../../common/parse-json.ts";
import { lockFile, save } from "../../common/save.ts";
import { jsonIfPresent } from "../../common/workshop-files.ts";

const fileOf = (root: string): string => path.join(root, "page.json");

/** What the page has remembered of its user, by its keys. A damaged file holds nothing. */
export const loadRemembered = async (root: string): Promise<Fields> =>
  fieldsOf(await jsonIfPresent(fileOf(root)).catch(damagedIs(undefined)));

/** Takes over the keys that are named, and keeps the others. */
export const remember = (root: string, changes: Fields): Promise<void> =>
  lockFile(fileOf(root), async () => save(fileOf(root), { ...(await loadRemembered(root)), ...changes }));
