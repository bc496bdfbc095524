import path from "node:path";
import { fieldsOf, listOf } from "../../common/fields.ts";
import { damagedIs } from "../../common/parse-json.ts";
import { lockFile, save } from "../../common/save.ts";
import { jsonIfPresent } from "../../common/workshop-files.ts";

/** The ids of projects and templates that the user has marked. They may name what is gone. */
export interface UiLibraryPrefs {
  readonly favorites: readonly string[];
  readonly archived: readonly string[];
  readonly trashed: readonly string[];
}

const fileOf = (root: string): string => path.join(root, "prefs.json");

/** A file that can't be read leaves the library without marks. */
export const loadPrefs = (root: string): Promise<UiLibraryPrefs> =>
  readPrefs(root).catch(() => prefsOf(undefined));

/** Takes a missing or damaged file alone for one without marks: whoever changes them writes over it. */
const readPrefs = async (root: string): Promise<UiLibraryPrefs> =>
  prefsOf(await jsonIfPresent(fileOf(root)).catch(damagedIs(undefined)));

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
    const changed = await change(await readPrefs(root));
    await save(fileOf(root), changed);
    return changed;
  });

export const withId = (ids: readonly string[], id: string): readonly string[] =>
  ids.includes(id) ? ids : [...ids, id];

export const withoutId = (ids: readonly string[], id: string): readonly string[] =>
  ids.filter((each) => each !== id);
