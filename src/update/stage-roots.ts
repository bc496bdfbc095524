import { statfs } from "node:fs/promises";
import path from "node:path";
import { errorCode, isMissing } from "../common/error-message.ts";
import { sha256 } from "../common/sha256.ts";
import { ordinaryDirectory, tryWriting } from "./file-guards.ts";
import { UpdateError } from "./update-error.ts";

const MIB = 1024 * 1024;

/** What has to stay free on a disk that takes a release. */
export const SPACE_RESERVE = 64 * MIB;
/** What the records of the updates need. */
export const STATE_RESERVE = 4 * MIB;

/** A folder's disk has less room than an update needs. */
export class SpaceError extends UpdateError {
  readonly requiredBytes: number;
  readonly availableBytes: number;

  constructor(directory: string, requiredBytes: number, availableBytes: number) {
    const inMib = (bytes: number) => `${Math.ceil(bytes / MIB)} MB`;
    const missing = inMib(Math.max(0, requiredBytes - availableBytes));
    super(
      "ENOSPC",
      `升级空间不足：${directory}，需要 ${inMib(requiredBytes)}，可用 ${inMib(availableBytes)}，还需释放 ${missing}。释放空间后点击“下载更新”。`,
    );
    this.requiredBytes = requiredBytes;
    this.availableBytes = availableBytes;
  }
}

/** Where releases can be kept: beside the updates' records, and on Windows on every other disk. */
export function storageRoots(root: string): string[] {
  const own = path.resolve(root);
  if (process.platform !== "win32") return [own];
  const client = sha256(own.toLowerCase()).slice(0, 20);
  const others = "DEFGHIJKLMNOPQRSTUVWXYZC"
    .split("")
    .filter((drive) => drive !== own[0]?.toUpperCase())
    .map((drive) => path.join(`${drive}:\\`, "Tovik Workshop Updates", client, path.basename(own)));
  return [own, ...others];
}

/** How many bytes the user can still write where a folder is, or would be. */
export async function diskSpace(folder: string): Promise<number> {
  for (let place = path.resolve(folder); ; place = path.dirname(place))
    try {
      const { bavail, bsize } = await statfs(place);
      return bavail * bsize;
    } catch (error) {
      if (!isMissing(error) || place === path.dirname(place)) throw error;
    }
}

export type SpaceReader = (folder: string) => Promise<number>;

export async function requireSpace(folder: string, bytes: number, spaceReader: SpaceReader): Promise<void> {
  const available = await spaceReader(folder);
  if (!(Number.isFinite(available) && available >= 0))
    throw new Error(`无法确认升级磁盘的可用空间：${folder}`);
  if (available < bytes) throw new SpaceError(folder, bytes, available);
}

const NO_VOLUME = ["ENOENT", "ENOTDIR", "ENODEV", "ENXIO", "ENOMEDIUM", "ENOTREADY", "EIO", "UNKNOWN"];
const REFUSED = ["EACCES", "EPERM", "ENOENT", "ENODEV", "EROFS", "EBUSY"];

export interface DiskChoice {
  /** The updates' own folder. */
  readonly root: string;
  /** In the order in which they are looked at. */
  readonly roots: readonly string[];
  readonly bytes: number;
  readonly spaceReader: SpaceReader;
  /** Removes what earlier updates have left in a root. */
  readonly clean: (root: string) => Promise<void>;
}

/** Answers the first root that has room and can be written to. */
export async function chooseRoot(choice: DiskChoice): Promise<string> {
  const { bytes, spaceReader } = choice;
  let shortage: { readonly error: unknown; readonly available: number } | undefined;
  let refusal: unknown;
  for (const root of choice.roots)
    try {
      if (root !== choice.root) await choice.clean(root);
      await requireSpace(root, bytes, spaceReader);
      await ordinaryDirectory(root);
      await tryWriting(root);
      return root;
    } catch (error) {
      const code = errorCode(error) ?? "";
      if (root !== choice.root && NO_VOLUME.includes(code)) continue;
      if (code === "ENOSPC") {
        const available = error instanceof SpaceError ? error.availableBytes : 0;
        if (!shortage || available > shortage.available) shortage = { error, available };
      } else if (REFUSED.includes(code)) refusal ??= error;
      else throw error;
    }
  throw shortage?.error ?? refusal ?? new Error("没有可写入更新的磁盘，请检查磁盘连接和目录权限后重试");
}
