import { createHash, randomUUID } from "node:crypto";
import { mkdir, rename, rm, writeFile } from "node:fs/promises";
import path from "node:path";
import { setImmediate as breathe } from "node:timers/promises";
import { createGunzip } from "node:zlib";
import { missingIs } from "../common/error-message.ts";
import { type Fields, fieldsOf, listOf } from "../common/fields.ts";
import { ordinary, ordinaryFolder } from "../common/ordinary-path.ts";
import { isRelativeName } from "../common/relative-name.ts";
import { PATIENT, retryPhysical } from "../common/retry-physical.ts";

/** What the maker's list says of one package. */
export interface PackageEntry {
  readonly id: string;
  readonly version: string;
  readonly bytes: number;
  readonly sha256: string;
}

interface PackedFile {
  readonly path: string;
  readonly bytes: number;
  readonly sha256: string;
  readonly content: Buffer;
}

const MIB = 1024 * 1024;
const PACKAGES = ["codex", "godot", "python", "skills"];
const BRACE = "{".charCodeAt(0);

/**
 * Installs a package that is the very one of its entry, and answers its folder. A version that was there stays
 * beside it under another name, and comes back when the new one can't take its place.
 */
export async function installPackage(root: string, entry: PackageEntry, bytes: Uint8Array): Promise<string> {
  const { id, version, sha256 } = entry;
  const known = PACKAGES.includes(id) && /^[\w.-]{1,70}$/.test(version) && bytes.length === entry.bytes;
  if (!known || (await digest(bytes)) !== sha256) throw new Error("环境安装包摘要或长度不一致");
  const files = await unpack(entry, await inflate(bytes));

  await ordinaryFolder(root, "环境目录不能包含链接");
  const staging = path.join(root, `.install-${randomUUID()}`);
  const target = path.join(root, `${id}-${version}`);
  try {
    await writeFiles(staging, files);
    const record = {
      id,
      version,
      sha256,
      files: files.map((file) => ({ path: file.path, sha256: file.sha256, bytes: file.bytes })),
    };
    await writeFile(path.join(staging, "installed.json"), JSON.stringify(record));
    await putInPlace(staging, target);
  } finally {
    // Hundreds of megabytes, maybe of a full disk. A virus scanner may hold them.
    await rm(staging, { recursive: true, force: true, maxRetries: 3 }).catch(() => undefined);
  }
  return target;
}

async function writeFiles(folder: string, files: readonly PackedFile[]): Promise<void> {
  await mkdir(folder);
  for (const file of files) {
    const target = path.join(folder, file.path);
    await mkdir(path.dirname(target), { recursive: true });
    await writeFile(target, file.content, { flag: "wx", mode: isProgram(file.content) ? 0o755 : 0o644 });
  }
}

async function putInPlace(staging: string, target: string): Promise<void> {
  const installed = await ordinary(target, "现有环境目录不能包含链接").catch(missingIs(undefined));
  const previous = `${target}.previous-${randomUUID()}`;
  if (installed) await retryPhysical(() => rename(target, previous), PATIENT);
  try {
    await retryPhysical(() => rename(staging, target), PATIENT);
  } catch (error) {
    if (installed) await retryPhysical(() => rename(previous, target), PATIENT);
    throw error;
  }
}

/** Systems that have an execute bit need it set on what they shall run, which a package can't say. */
const isProgram = (content: Buffer): boolean =>
  ["#!", "\x7fELF"].some((start) => content.subarray(0, start.length).toString("latin1") === start);

/** Unpacks hundreds of megabytes so that the client goes on meanwhile: Node's own function ends in one long copy. */
async function inflate(bytes: Uint8Array): Promise<Buffer> {
  const gunzip = createGunzip({ chunkSize: 4 * MIB });
  gunzip.end(bytes);
  const pieces: Buffer[] = [];
  let length = 0;
  for await (const piece of gunzip as AsyncIterable<Buffer>) {
    length += piece.length;
    if (length > 560 * MIB) throw new RangeError("The package inflates to more than 560 MiB");
    pieces.push(piece);
  }
  const content = Buffer.allocUnsafe(length);
  let at = 0;
  for (const piece of pieces) {
    at += piece.copy(content, at);
    await breathe();
  }
  return content;
}

async function unpack(entry: PackageEntry, content: Buffer): Promise<PackedFile[]> {
  // A document with everything in it, or the length of an index, the index, and then all files.
  const whole = content[0] === BRACE;
  const length = whole || content.length < 4 ? 0 : content.readUInt32LE(0);
  if (!whole && (content.length < 4 || length > 2 * MIB || 4 + length > content.length))
    throw new Error("环境包索引无效");
  const text = whole ? content : content.subarray(4, 4 + length);
  const index = fieldsOf(JSON.parse(text.toString("utf8")));
  const { schema, id, version } = index;
  const listed = listOf(index.files);
  const fits = (schema === 1 || schema === 2) && id === entry.id && version === entry.version;
  if (!fits || listed.length < 1 || listed.length > 12_000) throw new Error("环境安装包格式不支持");

  const names = new Set<string>();
  const files: PackedFile[] = [];
  let offset = whole ? 0 : 4 + length;
  let total = 0;
  for (const file of listed.map(fieldsOf)) {
    const { path: name, bytes, sha256 } = fileFacts(file, names);
    const data = file.data;
    if (schema === 1 && typeof data !== "string") throw new Error("环境包文件重复或无效");
    const packed =
      typeof data === "string" && schema === 1
        ? Buffer.from(data, "base64")
        : content.subarray(offset, (offset += bytes));
    total += packed.length;
    if (total > 550 * MIB || packed.length !== bytes || (await digest(packed)) !== sha256)
      throw new Error("环境包文件校验失败");
    files.push({ path: name, sha256, bytes, content: packed });
  }
  if (schema === 2 && offset !== content.length) throw new Error("环境包存在未登记数据");
  return files;
}

function fileFacts(file: Fields, names: Set<string>): Omit<PackedFile, "content"> {
  const name = safeName(file.path);
  const { bytes, sha256 } = file;
  const folded = name.toLowerCase();
  if (names.has(folded) || !Number.isSafeInteger(bytes) || Number(bytes) < 0)
    throw new Error("环境包文件重复或无效");
  names.add(folded);
  return { path: name, bytes: Number(bytes), sha256: String(sha256) };
}

/** A path that stays in the package's folder and means the same on every system. */
function safeName(name: unknown): string {
  if (!isRelativeName(name, { exactEnds: true, devices: "plain" })) throw new Error("环境安装包路径无效");
  return name;
}

/** The digest of many megabytes, a piece at a time, so that the client goes on meanwhile. */
async function digest(bytes: Uint8Array): Promise<string> {
  const hash = createHash("sha256");
  for (let at = 0; at < bytes.length; at += 4 * MIB) {
    if (at > 0) await breathe();
    hash.update(bytes.subarray(at, at + 4 * MIB));
  }
  return hash.digest("hex");
}
