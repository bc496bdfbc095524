import path from "node:path";
import { textOf } from "../common/fields.ts";
import { fileExists } from "../common/file-exists.ts";
import { isInside } from "../common/ordinary-path.ts";
import { isRelativeName } from "../common/relative-name.ts";
import { sha256 } from "../common/sha256.ts";

export const isPicture = (name: string): boolean => /\.(png|webp|jpe?g)$/i.test(name);

/** What an id of another workshop looks like that may go into a path. */
export const CROSS_ID_RE = /^(?!\.{1,2}$)[\w.-]{1,120}$/;

export async function firstExisting(files: readonly string[]): Promise<string | undefined> {
  for (const file of files) if (await fileExists(file)) return file;
  return undefined;
}

/** An address as documents keep it, without its query. */
export const addressOf = (value: unknown): string => (textOf(value).split("?")[0] ?? "").trim();

/** The file that an address stands for, whose parts are written as addresses write them; nothing when it would lie
 * outside the folder. */
export function fileAt(folder: string, ...parts: readonly string[]): string | undefined {
  try {
    const names = parts.map((part) => decodeURIComponent(part).replaceAll("\\", "/").replace(/^\/+/, ""));
    return names.every((name) => isRelativeName(name)) ? path.join(folder, ...names) : undefined;
  } catch {
    return undefined; // it does not decode
  }
}

/** Pictures of other workshops that a page may see, under short keys in place of their paths. */
export class PictureKeys {
  readonly #files = new Map<string, string>();

  /** The picture's key, always the same; nothing for what is none or lies outside the folders. */
  async add(file: string | undefined, folders: readonly string[]): Promise<string | undefined> {
    if (!file || !isPicture(file)) return undefined;
    const place = path.resolve(file);
    if (!folders.some((folder) => isInside(path.resolve(folder), place)) || !(await fileExists(place)))
      return undefined;
    const key = sha256(place).slice(0, 24);
    this.#files.set(key, place);
    return key;
  }

  find(key: string): string | undefined {
    return this.#files.get(key);
  }

  clear(): void {
    this.#files.clear();
  }
}
