import { readFile } from "node:fs/promises";
import path from "node:path";
import { fieldsOf, listOf } from "../../common/fields.ts";
import { parseJson } from "../../common/parse-json.ts";
import { lockFile, save } from "../../common/save.ts";
import { ordinary } from "./paths.ts";

/** The ids of projects and templates that the user has marked. They may name what is gone. */
export interface UiLibraryPrefs {
  readonly favorites: readonly string[];
  readonly archived: readonly string[];
  readonly trashed: readonly string[];
}

const fileOf = (root: string): string => path.join(root, "prefs.json");

export async function loadPrefs(root: string): Promise<UiLibraryPrefs> {
  const text = await ordinary(fileOf(root))
    .then((file) => readFile(file, "utf8"))
    .catch(() => "");
  return prefsOf(parsed(text));
}

function parsed(text: string): unknown {
  try {
    return parseJson(text);
  } catch {
    return undefined; // a damaged file marks nothing
  }
}

function prefsOf(value: unknown): UiLibraryPrefs {
  const { favorites, archived, trashed } = fieldsOf(value);
  const ids = (list: unknown) => [...new Set(listOf(list).map(String))];
  return { favorites: ids(favorites), archived: ids(archived), trashed: ids(trashed) };
}

/** Reads the marks, changes and writes them, in turn with all other changes. */
export const changePrefs = (
  root: string,
  change: (prefs: UiLibraryPrefs) => UiLibraryPrefs | Promise<UiLibraryPrefs>,
): Promise<UiLibraryPrefs> =>
  lockFile(fileOf(root), async () => {
    const changed = await change(await loadPrefs(root));
    await save(fileOf(root), changed);
    return changed;
  });

export const withId = (ids: readonly string[], id: string): readonly string[] =>
  ids.includes(id) ? ids : [...ids, id];

export const withoutId = (ids: readonly string[], id: string): readonly string[] =>
  ids.filter((each) => each !== id);
