import { readdir } from "node:fs/promises";
import path from "node:path";
import { fieldsOf, listOf, textOf, type Fields } from "../common/fields.ts";
import { FileFacts } from "../common/file-facts.ts";
import { readJsonText } from "../common/workshop-files.ts";

/** The names of a folder's plain files: links are none. */
export async function plainFiles(folder: string): Promise<readonly string[]> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  return entries.filter((entry) => entry.isFile()).map((entry) => entry.name);
}

/** What `pick` keeps of a workshop's JSON files, which may be megabytes. What can't be read is passed over. */
export class Documents<T> {
  readonly #facts: FileFacts<T>;

  constructor(pick: (document: Fields) => T) {
    this.#facts = new FileFacts((document) => pick(fieldsOf(document)), readJsonText);
  }

  async one(file: string): Promise<T | undefined> {
    return (await this.#facts.read(file, [file])).facts.get(file);
  }

  /** All documents of a folder, by their names without ending. */
  async all(folder: string): Promise<ReadonlyMap<string, T>> {
    const names = (await plainFiles(folder)).filter((name) => name.endsWith(".json"));
    const files = names.map((name) => path.join(folder, name));
    const { facts } = await this.#facts.read(folder, files);
    return new Map([...facts].map(([file, fact]) => [path.basename(file, ".json"), fact]));
  }
}

/** A workshop's projects, but for those that its user has put aside. */
export class Projects<T extends { readonly id: string }> {
  readonly #projects: Documents<T>;
  readonly #aside = new Documents(
    ({ archived, trashed }) => new Set([...listOf(archived), ...listOf(trashed)].map(textOf)),
  );

  constructor(pick: (project: Fields) => T) {
    this.#projects = new Documents(pick);
  }

  async list(root: string): Promise<readonly T[]> {
    const aside = await this.#aside.one(path.join(root, "prefs.json"));
    const projects = new Map<string, T>();
    for (const [name, project] of await this.#projects.all(path.join(root, "projects"))) {
      const isCopy = name !== project.id && projects.has(project.id); // one that was left beside it
      if (project.id && !aside?.has(project.id) && !isCopy) projects.set(project.id, project);
    }
    return [...projects.values()];
  }
}

/** The names that some parts of a project have, each once. */
export const namesOf = (parts: readonly unknown[], most: number, nameOf: (part: Fields) => string) =>
  [...new Set(parts.map((part) => nameOf(fieldsOf(part)).trim()).filter(Boolean))].slice(0, most);

export const latestFirst = <T extends { readonly updatedAt: string }>(works: readonly T[]): readonly T[] =>
  works.toSorted((one, other) =>
    one.updatedAt === other.updatedAt ? 0 : one.updatedAt < other.updatedAt ? 1 : -1,
  );
