import { lstat, mkdir, readFile, rm, stat, writeFile } from "node:fs/promises";
import path from "node:path";
import { isMissing, missingIs } from "../common/error-message.ts";
import { ordinary, ordinaryFolder } from "../common/ordinary-path.ts";
import { isRelativeName } from "../common/relative-name.ts";
import { retryPhysical } from "../common/retry-physical.ts";
import { sha256 } from "../common/sha256.ts";
import { Flights } from "../common/single-flight.ts";
import { ZipArchive, type ZipEntry } from "../common/zip-archive.ts";

export interface UnpackTexts {
  /** The base folder is reached through a link. */
  readonly base: string;
  /** The runtime's own folder is a link. */
  readonly target: string;
}

export interface UnpackedRuntime {
  readonly folder: string;
  /** The archive's digest, which names the folder. */
  readonly hash: string;
}

/** Holds the digest once everything is unpacked. */
const READY = ".ready";

const flights = new Flights<string, UnpackedRuntime>();
const digests = new Map<string, { readonly state: string; readonly hash: string }>();

/** Unpacks a runtime's archive below `base` once for each content, and answers the folder. */
export const unpackRuntime = (archive: string, base: string, texts: UnpackTexts): Promise<UnpackedRuntime> =>
  flights.share(`${path.resolve(archive)}\n${path.resolve(base)}`, () => unpack(archive, base, texts));

/** Has a runtime unpacked anew for its next use. One that failed may have lost files, for example to a virus scanner, and
 * would fail for ever. */
export const distrustRuntime = (folder: string): Promise<void> =>
  rm(path.join(folder, READY), { force: true }).catch(() => undefined);

async function unpack(archive: string, base: string, texts: UnpackTexts): Promise<UnpackedRuntime> {
  const found = await stat(archive);
  const state = `${found.size} ${found.mtimeMs}`;
  const known = digests.get(archive);
  const bytes = known?.state === state ? undefined : await readFile(archive);
  const hash = bytes ? sha256(bytes) : (known?.hash ?? "");
  digests.set(archive, { state, hash });

  const folder = path.join(path.resolve(base), hash);
  await ordinaryFolder(base, texts.base);
  if ((await lstat(folder).catch(missingIs(undefined)))?.isSymbolicLink()) throw new Error(texts.target);
  const marker = path.join(folder, READY);
  if ((await readFile(marker, "utf8").catch(missingIs(""))) === hash) return { folder, hash };

  // What is unpacked is the very content that the digest stands for.
  const content = bytes ?? (await readFile(archive));
  if (!bytes && sha256(content) !== hash) return unpack(archive, base, texts);
  await mkdir(folder, { recursive: true });
  const zip = await ZipArchive.open(content);
  try {
    const folders = new Set<string>();
    for (const entry of zip.entries) if (!entry.isFolder) await writeEntry(zip, entry, folder, folders);
  } finally {
    zip.close();
  }
  await writeFile(marker, hash);
  return { folder, hash };
}

async function writeEntry(
  zip: ZipArchive,
  entry: ZipEntry,
  folder: string,
  folders: Set<string>,
): Promise<void> {
  if (!isRelativeName(entry.name) || entry.isSpecial) throw new Error("运行包包含无效路径");
  const file = path.join(folder, entry.name);
  const parent = path.dirname(file);
  if (!folders.has(parent)) {
    await ordinaryFolder(parent, "运行依赖目录不能包含链接");
    folders.add(parent);
  }
  await ordinary(file, "运行依赖文件不能是链接").catch((error: unknown) => {
    if (!isMissing(error)) throw error;
  });
  const content = await zip.read(entry).catch((cause: unknown) => {
    throw new Error(`运行包文件损坏：${entry.name}`, { cause });
  });
  await retryPhysical(
    () => writeFile(file, content, { mode: entry.isProgram ? 0o755 : 0o644 }),
    [200, 400, 600, 800],
  );
}
