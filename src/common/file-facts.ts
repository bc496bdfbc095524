import { readFile, stat } from "node:fs/promises";
import { isMissing } from "./error-message.ts";
import { KeyLock } from "./key-lock.ts";
import { parseJson } from "./parse-json.ts";

export interface FoundFacts<T> {
  /** By file, in the order asked for. Files that are missing, unreadable or no JSON have none. */
  readonly facts: ReadonlyMap<string, T>;
  /** Whether every file that exists could be read: only then does a missing fact mean a missing file. */
  readonly whole: boolean;
}

/**
 * What a folder's JSON files say, for callers that ask every few seconds. A file is read again when its time, size or
 * place on the disk has changed; of a large document only what `pick` takes from it stays in memory.
 */
export class FileFacts<T> {
  readonly #pick: (document: unknown) => T;
  readonly #folders = new Map<
    string,
    Map<string, { readonly stamp: string; readonly fact: T | undefined }>
  >();
  readonly #lock = new KeyLock<string>();

  constructor(pick: (document: unknown) => T) {
    this.#pick = pick;
  }

  /** Reads files that belong together, under the name of their folder. One round for a folder runs at a time, so
   * nothing is parsed twice. */
  read(folder: string, files: readonly string[]): Promise<FoundFacts<T>> {
    return this.#lock.run(folder, async () => {
      const known = this.#folders.get(folder) ?? new Map<string, { stamp: string; fact: T | undefined }>();
      const now: typeof known = new Map();
      const facts = new Map<string, T>();
      const stamps = await Promise.all(files.map(stampOf));
      let whole = true;
      for (const [index, file] of files.entries()) {
        const stamp = stamps[index];
        if (stamp === undefined) continue;
        let entry = known.get(file);
        if (entry?.stamp !== stamp) {
          // One after another: the event loop serves every workshop, and a large document takes a while to parse.
          const text = await readFile(file, "utf8").catch(() => undefined);
          if (text === undefined) {
            whole = false;
            continue; // busy for a moment perhaps: the next round tries again
          }
          entry = { stamp, fact: this.#parse(text) };
        }
        now.set(file, entry);
        if (entry.fact === undefined) whole = false;
        else facts.set(file, entry.fact);
      }
      this.#folders.set(folder, now);
      return { facts, whole };
    });
  }

  #parse(text: string): T | undefined {
    try {
      return this.#pick(parseJson(text));
    } catch {
      return undefined;
    }
  }
}

/** Undefined for a file that does not exist. */
async function stampOf(file: string): Promise<string | undefined> {
  try {
    const { size, mtimeMs, ctimeMs, ino } = await stat(file);
    return `${size} ${mtimeMs} ${ctimeMs} ${ino}`;
  } catch (error) {
    return isMissing(error) ? undefined : "unreadable";
  }
}
