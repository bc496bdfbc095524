import { readdir, readFile } from "node:fs/promises";
import path from "node:path";
import { promisify } from "node:util";
import { gzip } from "node:zlib";
import { sha256 } from "../../src/common/sha256.ts";

export interface EnvironmentPackage {
  /** What the manifest says of it. */
  readonly entry: {
    readonly id: string;
    readonly version: string;
    readonly url: string;
    readonly bytes: number;
    readonly sha256: string;
  };
  readonly bytes: Buffer;
}

/** Packs a folder: an index with its length before it, then every file. */
export async function environmentPackage(
  id: string,
  version: string,
  folder: string,
): Promise<EnvironmentPackage> {
  const found = await readdir(folder, { recursive: true, withFileTypes: true });
  const places = found
    .filter((entry) => entry.isFile())
    .map((entry) => path.join(entry.parentPath, entry.name));
  const contents = await Promise.all(places.sort().map((place) => readFile(place)));
  const files = contents.map((content, at) => ({
    path: path.relative(folder, places[at] ?? "").replaceAll(path.sep, "/"),
    bytes: content.length,
    sha256: sha256(content),
  }));
  const bytes = await promisify(gzip)(
    Buffer.concat([indexBlock({ schema: 2, id, version, files }), ...contents]),
  );
  const url = `/api/v1/environment/packages/${id}`;
  return { entry: { id, version, url, bytes: bytes.length, sha256: sha256(bytes) }, bytes };
}

/** The index with its length before it. A length whose first byte is that of "{" would read as a document without one: a blank more avoids it. */
export function indexBlock(index: object): Buffer {
  let text = Buffer.from(JSON.stringify(index));
  if ((text.length & 0xff) === "{".charCodeAt(0)) text = Buffer.concat([text, Buffer.from(" ")]);
  const length = Buffer.alloc(4);
  length.writeUInt32LE(text.length);
  return Buffer.concat([length, text]);
}
