import { CLIENT_ARCHIVE, CLIENT_EXECUTABLE, type FileTable } from "../common/client-files.ts";
import { type Fields, fieldsOf, isFields } from "../common/fields.ts";
import { isSha256 } from "../common/sha256.ts";
import { openEnvelope } from "../common/signed-envelope.ts";
import type { Channel } from "./contract.ts";
import { safeName } from "./file-guards.ts";

export interface ReleaseNumbers {
  readonly version: string;
  readonly revision: number;
}

/** A package on the update server. Nothing else that the server says of it counts. */
export interface PackageFile {
  /** Below the channel's address. */
  readonly path: string;
  readonly bytes: number;
  readonly sha256: string;
}

/** A release as its signed manifest tells of it. */
export interface ReleaseManifest extends ReleaseNumbers {
  readonly profile: Channel;
  readonly notes: string;
  readonly publishedAt?: string;
  readonly files: FileTable;
  readonly package: PackageFile;
}

const MIB = 1024 * 1024;

/** Answers the release that a signed manifest tells of. A rule that it breaks fails with its own text. */
export function manifest(envelope: unknown, key: string, channel: Channel): ReleaseManifest {
  refuseUnless(["release", "local"].includes(channel), "更新渠道无效");
  const release = fieldsOf(
    openEnvelope(envelope, {
      key,
      longest: 3_000_000,
      malformed: "更新清单无效",
      forged: "更新签名无效",
    }),
  );
  const { version, revision, notes, files } = release;
  numbersOf(version);
  refuseUnless(
    release.schema === 2 &&
      release.runtime === "windows-full-v1" &&
      release.platform === "win32" &&
      release.arch === "x64" &&
      release.profile === channel &&
      isCount(revision, 1),
    "更新包与当前客户端不兼容",
  );
  refuseUnless(
    typeof notes === "string" &&
      notes.length <= 10_000 &&
      isFields(files) &&
      Object.keys(files).length <= 10_000,
    "更新清单不完整",
  );
  const table = fieldsOf(files);
  refuseUnless(
    [CLIENT_EXECUTABLE, CLIENT_ARCHIVE].every((name) => Object.hasOwn(table, name)),
    "更新包缺少客户端运行文件",
  );
  refuseUnless(
    Object.entries(table).every(([name, file]) => safeName(name) && isDigest(file, 0, 512 * MIB)),
    "更新文件无效",
  );
  refuseUnless(unpackedBytes(table as FileTable) <= 2048 * MIB, "更新包解压后超过大小限制");
  const packed = fieldsOf(release.package);
  refuseUnless(
    packed.path === `${String(version)}-${String(revision)}/package.zip` && isDigest(packed, 1, 768 * MIB),
    "更新下载信息无效",
  );
  return release as unknown as ReleaseManifest; // every field has been looked at
}

/** −1, 0 or 1 by the three numbers of two versions, from left to right. */
export function compare(one: string, other: string): -1 | 0 | 1 {
  const others = numbersOf(other);
  const differences = numbersOf(one).map((number, at) => Math.sign(number - (others[at] ?? 0)));
  return (differences.find((difference) => difference !== 0) ?? 0) as -1 | 0 | 1;
}

/** The same for two releases: first their versions, then their revisions. */
export const compareRelease = (one: ReleaseNumbers, other: ReleaseNumbers): -1 | 0 | 1 =>
  compare(one.version, other.version) || (Math.sign(one.revision - other.revision) as -1 | 0 | 1);

/** How much room a release's files take. */
export const unpackedBytes = (files: FileTable): number =>
  Object.values(files).reduce((sum, { bytes }) => sum + bytes, 0);

export const isVersion = (value: unknown): value is string =>
  typeof value === "string" && /^\d{1,4}(\.\d{1,4}){2}$/.test(value);

export const isCount = (value: unknown, least: number, most = Number.MAX_SAFE_INTEGER): value is number =>
  Number.isSafeInteger(value) && Number(value) >= least && Number(value) <= most;

/** Whether it tells a file's size, within bounds, and its digest. */
export function isDigest(value: unknown, least: number, most: number): boolean {
  const { bytes, sha256 }: Fields = fieldsOf(value);
  return isCount(bytes, least, most) && isSha256(sha256);
}

export function refuseUnless(holds: boolean, message: string): asserts holds {
  if (!holds) throw new Error(message);
}

function numbersOf(version: unknown): number[] {
  refuseUnless(isVersion(version), "更新版本号无效");
  return version.split(".").map(Number);
}
