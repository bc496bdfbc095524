import { randomUUID } from "node:crypto";
import { open, rename, rm } from "node:fs/promises";
import path from "node:path";
import { ensureFolder } from "./ensure-folder.ts";
import { KeyLock } from "./key-lock.ts";
import { retryPhysical } from "./retry-physical.ts";

export interface SaveOptions {
  /** Writes the JSON without indentation. */
  readonly compact?: boolean;
  /** A fixed name for the temporary file beside the target. Whoever sets one keeps two writes of the file apart. */
  readonly temporary?: string;
  /** Pauses in milliseconds before a replacement that the system refuses for a moment is tried again. */
  readonly retries?: readonly number[];
}

/** Writes a JSON file so that a reader sees the old or the new document whole, even when the process or the machine
 * stops meanwhile. */
export async function save(file: string, value: unknown, options: SaveOptions = {}): Promise<void> {
  await saveFile(file, JSON.stringify(value, null, options.compact ? undefined : 2), options);
}

/** The same for any content. */
export async function saveFile(
  file: string,
  content: string | Uint8Array,
  { temporary, retries }: Omit<SaveOptions, "compact"> = {},
): Promise<void> {
  await ensureFolder(path.dirname(file));
  const next = path.join(path.dirname(file), temporary ?? `${path.basename(file)}.${randomUUID()}.tmp`);
  try {
    const handle = await open(next, temporary ? "w" : "wx");
    try {
      await handle.writeFile(content);
      // Without it a power cut can leave the new name on empty content.
      await handle.sync();
    } finally {
      await handle.close();
    }
    await retryPhysical(() => rename(next, file), retries);
    // Until then a power cut takes the old file back, for some seconds after a click that was answered.
    await flushFolder(path.dirname(file));
  } finally {
    await rm(next, { force: true });
  }
}

const folders = new KeyLock<string>();
/** Folders whose next flush hasn't begun: it serves all names that are new by then. */
const waiting = new Map<string, Promise<void>>();

/** Writes a folder's names through to the disk. Windows does so by itself, and lets nobody open a folder. */
function flushFolder(folder: string): Promise<void> {
  if (process.platform === "win32") return Promise.resolve();
  const known = waiting.get(folder);
  if (known) return known;
  const flush = folders.run(folder, async () => {
    await Promise.resolve(); // in which names of the same moment join
    waiting.delete(folder);
    const handle = await open(folder);
    await handle.sync().finally(() => handle.close());
  });
  const flushed = flush.catch(() => {}); // some file systems can't, and the file is there all the same
  waiting.set(folder, flushed);
  return flushed;
}

/** Resolves once files that were copied, moved or written by another program are on the disk. Whatever a record names has
 * to be there before the record: a power cut would leave an empty file under a name that says "done". */
export async function flushFiles(...names: readonly string[]): Promise<void> {
  const left = names.values();
  const flushNext = async () => {
    for (const name of left) await flushFile(name);
  };
  await Promise.all([flushNext(), flushNext(), flushNext(), flushNext()]); // the disk writes what waits together
}

async function flushFile(name: string): Promise<void> {
  // Windows only flushes what may be written to.
  const handle = await retryPhysical(() => open(name, process.platform === "win32" ? "r+" : "r"));
  try {
    await handle.sync();
  } finally {
    await handle.close();
  }
}

const files = new KeyLock<string>();

/** Lets everything that reads, changes and writes the same file run one after another. */
export const lockFile = <T>(file: string, work: () => Promise<T>): Promise<T> => {
  const place = path.resolve(file);
  return files.run(process.platform === "win32" ? place.toLowerCase() : place, work);
};
