// How the host reads files that other workshops, users and agents have written: through no link, within limits.
import { readdir, stat } from "node:fs/promises";
import path from "node:path";
import { isMissing, missingIs } from "./error-message.ts";
import { ordinary as checkOrdinary, readOrdinary } from "./ordinary-path.ts";
import { damagedIs, parseJson } from "./parse-json.ts";
import { isRelativeName } from "./relative-name.ts";
import { entryOf } from "./fields.ts";
import { sha256 } from "./sha256.ts";

export const linked = "工坊资源路径包含链接";
const largestAsset = 128 * 1024 * 1024;
const largestJson = 16 * 1024 * 1024;

/** The real path of what is no link and lies behind none. */
export const ordinary = (file: string): Promise<string> => checkOrdinary(file, linked);

export function relativeFile(name: unknown): string {
  if (isRelativeName(name, { longest: 280, plain: true, exactEnds: true, devices: "plain" })) return name;
  throw new Error("素材包包含无效文件路径");
}

/** Names of the sub-folders that pass; none when the folder is missing. */
export const listDirectories = (folder: string, test: RegExp): Promise<string[]> =>
  listEntries(folder, (entry) => entry.isDirectory() && test.test(entry.name));

/** Names of the plain files that pass; none when the folder is missing. */
export const listFiles = (folder: string, test: RegExp): Promise<string[]> =>
  listEntries(folder, (entry) => entry.isFile() && test.test(entry.name));

async function listEntries(
  folder: string,
  wanted: (entry: { name: string; isFile(): boolean; isDirectory(): boolean }) => boolean,
): Promise<string[]> {
  const real = await ordinary(folder).catch(missingIs(undefined));
  if (real === undefined) return [];
  return (await readdir(real, { withFileTypes: true })).filter(wanted).map((entry) => entry.name);
}

/** The text of a JSON file. */
export async function readJsonText(file: string): Promise<string> {
  const rule = { atMost: largestJson, linked, invalid: "数据文件无效或过大" };
  return (await readOrdinary(file, rule)).toString("utf8");
}

export const readJSON = async (file: string): Promise<unknown> => parseJson(await readJsonText(file));

/** The same, undefined when there is no such file. */
export const jsonIfPresent = (file: string): Promise<unknown> => readJSON(file).catch(missingIs(undefined));

/** What another workshop notes beside its works. A damaged note counts as none: its own workshop sets it right. */
export const othersNotes = (file: string): Promise<unknown> =>
  jsonIfPresent(file).catch(damagedIs(undefined));

export const readAsset = (file: string): Promise<Buffer> =>
  readOrdinary(file, { atMost: largestAsset, linked, invalid: "素材文件无效或超过 128 MB" });

/** The same for a file that an asset names. */
export const fileReader = async (base: string, name: string): Promise<Buffer> =>
  readAsset(path.join(base, relativeFile(name)));

/** Whether a file is there to be played: no link, and not too large. */
export async function playable(file: string): Promise<boolean> {
  const found = await stat(await ordinary(file));
  return found.isFile() && found.size <= largestAsset;
}

export type Digests = Readonly<Record<string, string>>;

/** The bytes of a file that must still be the one that was confirmed. */
export async function sealedFile(base: string, name: string, hashes: Digests): Promise<Buffer> {
  const bytes = await fileReader(base, name);
  if (sha256(bytes) !== entryOf(hashes, name)) throw new Error("角色运行素材摘要改变，请重新确认角色");
  return bytes;
}

/** Tries one place after another and answers the first file that is there; a missing one is passed over. */
export async function firstPresent<T>(
  tries: readonly (() => Promise<T | undefined>)[],
): Promise<T | undefined> {
  for (const attempt of tries)
    try {
      const found = await attempt();
      if (found !== undefined) return found;
    } catch (error) {
      if (!isMissing(error)) throw error;
    }
  return undefined;
}
