// A job's parameters may hold reference pictures of some ten megabytes, and its record is written at every step. Long texts
// lie in files of their own, written once.
import { randomUUID } from "node:crypto";
import { readFile } from "node:fs/promises";
import path from "node:path";
import { background } from "../../common/background.ts";
import { isFields } from "../../common/fields.ts";
import { lockFile, saveFile } from "../../common/save.ts";

const LONG = 64 * 1024;
const isName = (value: unknown): value is string =>
  typeof value === "string" && /^[0-9a-f-]{36}$/.test(value);

/** Stands in a record for a text that lies beside it. */
const markOf = (name: string) => ({ keptText: name });
const nameIn = (value: unknown): string | undefined =>
  isFields(value) && isName(value.keptText) ? value.keptText : undefined;

/** The long texts of one job, which its record names. */
export class LongTexts {
  readonly #record: string;
  readonly #names = new Map<string, string>();

  constructor(record: string) {
    this.#record = record;
  }

  #fileOf(name: string): string {
    return path.join(path.dirname(this.#record), "texts", `${name}.txt`);
  }

  /** The value without its long texts. They are on the disk before the next write of the record. */
  putAside(value: unknown): unknown {
    return replaced(value, (part) => {
      if (typeof part !== "string" || part.length < LONG) return part;
      const known = this.#names.get(part);
      if (known) return markOf(known);
      const name = randomUUID();
      this.#names.set(part, name);
      const write = () => saveFile(this.#fileOf(name), part);
      background("keeping a text", lockFile(this.#record, write));
      return markOf(name);
    });
  }

  /** The value as it was. A text that has gone is empty. */
  async putBack(value: unknown): Promise<unknown> {
    const names = new Set<string>();
    replaced(value, (part) => {
      const name = nameIn(part);
      if (name) names.add(name);
      return part;
    });
    const texts = new Map<string, string>();
    for (const name of names) {
      const text = await readFile(this.#fileOf(name), "utf8").catch(() => "");
      texts.set(name, text);
      if (text) this.#names.set(text, name);
    }
    return replaced(value, (part) => texts.get(nameIn(part) ?? "") ?? part);
  }
}

/** A value with some of its parts replaced. What holds none of them is not copied. */
function replaced(value: unknown, replace: (part: unknown) => unknown): unknown {
  const own = replace(value);
  if (own !== value || typeof value !== "object" || value === null) return own;
  if (Array.isArray(value)) {
    const parts = value.map((part) => replaced(part, replace));
    return parts.some((part, index) => part !== value[index]) ? parts : value;
  }
  const entries = Object.entries(value).map(([name, part]) => [name, part, replaced(part, replace)] as const);
  return entries.some(([, part, next]) => next !== part)
    ? Object.fromEntries(entries.map(([name, , next]) => [name, next]))
    : value;
}
