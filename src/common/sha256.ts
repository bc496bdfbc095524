import { createHash } from "node:crypto";
import { createReadStream } from "node:fs";

/** The SHA-256 of bytes, or of a text's UTF-8 bytes, as 64 lower-case hex digits. */
export const sha256 = (data: string | Uint8Array): string => createHash("sha256").update(data).digest("hex");

/** The name of an account's folder under every workshop's storage root. */
export const accountKey = (owner: string): string => sha256(owner);

export const isSha256 = (value: unknown): value is string =>
  typeof value === "string" && /^[0-9a-f]{64}$/.test(value);

export interface FileDigest {
  readonly bytes: number;
  readonly sha256: string;
}

/** Size and digest of a file of any size. */
export async function hashFile(file: string): Promise<FileDigest> {
  const hash = createHash("sha256");
  let bytes = 0;
  for await (const chunk of createReadStream(file, { highWaterMark: 1 << 20 }) as AsyncIterable<Buffer>) {
    bytes += chunk.length;
    hash.update(chunk);
  }
  return { bytes, sha256: hash.digest("hex") };
}
