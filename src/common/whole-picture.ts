import { readFile } from "node:fs/promises";
import { rasterMime } from "./raster-mime.ts";

const ENDS: Readonly<Record<string, (bytes: Buffer) => boolean>> = {
  "image/png": hasPngEnd,
  "image/jpeg": hasJpegEnd,
  "image/webp": (bytes) => bytes.length >= 8 + bytes.readUInt32LE(4),
};

/** Whether the bytes are a PNG, JPEG or WebP up to its end, behind which more may follow. An agent that is stopped while it
 * writes leaves half a picture, whose beginning is as good as any. */
export const isWholePicture = (bytes: Buffer): boolean => ENDS[rasterMime(bytes) ?? ""]?.(bytes) === true;

export const isWholePictureFile = (file: string): Promise<boolean> =>
  readFile(file).then(isWholePicture, () => false);

function hasPngEnd(bytes: Buffer): boolean {
  for (let at = 8; at + 12 <= bytes.length; at += 12 + bytes.readUInt32BE(at))
    if (bytes.toString("latin1", at + 4, at + 8) === "IEND") return true;
  return false;
}

const SCAN = 0xda;

/** The end mark counts behind the first scan alone: the segments before it may hold a small picture with its own. */
function hasJpegEnd(bytes: Buffer): boolean {
  let at = 2;
  while (at + 4 <= bytes.length && bytes[at + 1] !== SCAN)
    at += bytes[at + 1] === 0xff ? 1 : 2 + bytes.readUInt16BE(at + 2);
  return bytes.includes("ffd9", at, "hex");
}
