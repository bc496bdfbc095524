import { readFile } from "node:fs/promises";
import { missingIs } from "../../../../src/common/error-message.ts";
import { fieldsOf, listOf, textOf } from "../../../../src/common/fields.ts";
import { parseJson } from "../../../../src/common/parse-json.ts";
import { lockFile, save } from "../../../../src/common/save.ts";

const SHELVES = ["favourites", "archived", "trash"] as const;
export type Shelf = (typeof SHELVES)[number];

export const isShelf = (value: unknown): value is Shelf => SHELVES.some((shelf) => shelf === value);

/** What the user has marked, archived or thrown away: `personal-library.json`, with entries like `jobs/<id>`. */
export class PersonalLibrary {
  readonly #file: string;
  readonly #shelves: Record<Shelf, Set<string>>;

  private constructor(file: string, shelves: Record<Shelf, Set<string>>) {
    this.#file = file;
    this.#shelves = shelves;
  }

  static async open(file: string): Promise<PersonalLibrary> {
    const known = fieldsOf(parseJson(await readFile(file, "utf8").catch(missingIs("{}"))));
    const shelf = (name: Shelf) => new Set(listOf(known[name]).map(textOf));
    return new PersonalLibrary(file, {
      favourites: shelf("favourites"),
      archived: shelf("archived"),
      trash: shelf("trash"),
    });
  }

  has(shelf: Shelf, entry: string): boolean {
    return this.#shelves[shelf].has(entry);
  }

  async put(shelf: Shelf, entry: string, on: boolean): Promise<void> {
    if (on) this.#shelves[shelf].add(entry);
    else this.#shelves[shelf].delete(entry);
    const record = Object.fromEntries(SHELVES.map((name) => [name, [...this.#shelves[name]]]));
    await lockFile(this.#file, () => save(this.#file, record));
  }
}
