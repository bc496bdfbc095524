import { open } from "node:fs/promises";
import { rasterMime } from "../../common/raster-mime.ts";

/** Whether the bytes are a picture that the workshop can use: a PNG, JPEG or WebP, whatever its file is called. */
export const isValidImageBytes = (bytes: Buffer): boolean =>
  bytes.length >= 32 && rasterMime(bytes) !== undefined;

export interface ImageSize {
  readonly width: number;
  readonly height: number;
}

const UNKNOWN: ImageSize = { width: 0, height: 0 };

const PROBES: Readonly<Record<string, (bytes: Buffer) => ImageSize>> = {
  "image/png": (bytes) => ({ width: bytes.readUInt32BE(16), height: bytes.readUInt32BE(20) }),
  "image/webp": webpSize,
  "image/jpeg": jpegSize,
};

/** The size that a picture's head gives; 0 × 0 for what is no PNG, JPEG or WebP. */
export const probeImageDimensions = (bytes: Buffer): ImageSize =>
  (bytes.length >= 24 && PROBES[rasterMime(bytes) ?? ""]?.(bytes)) || UNKNOWN;

/** The same for a file, of which no more than the beginning is read. */
export async function probeImageFile(file: string): Promise<ImageSize> {
  const handle = await open(file);
  try {
    const { buffer, bytesRead } = await handle.read({ buffer: Buffer.alloc(256 * 1024) });
    return probeImageDimensions(buffer.subarray(0, bytesRead));
  } finally {
    await handle.close();
  }
}

function webpSize(bytes: Buffer): ImageSize {
  const chunk = bytes.toString("latin1", 12, 16);
  if (chunk === "VP8L" && bytes.length >= 25) {
    const bits = bytes.readUInt32LE(21);
    return { width: (bits & 0x3fff) + 1, height: ((bits >>> 14) & 0x3fff) + 1 };
  }
  if (bytes.length < 30) return UNKNOWN;
  if (chunk === "VP8X") return { width: bytes.readUIntLE(24, 3) + 1, height: bytes.readUIntLE(27, 3) + 1 };
  if (chunk === "VP8 ")
    return { width: bytes.readUInt16LE(26) & 0x3fff, height: bytes.readUInt16LE(28) & 0x3fff };
  return UNKNOWN;
}

/** Goes from segment to segment up to the one that describes the frame. */
function jpegSize(bytes: Buffer): ImageSize {
  for (let at = 2; at + 9 < bytes.length;) {
    const marker = bytes[at + 1] ?? 0;
    if (bytes[at] !== 0xff || marker === 0xff) {
      at++; // padding
      continue;
    }
    if (marker >= 0xc0 && marker <= 0xc2)
      return { width: bytes.readUInt16BE(at + 7), height: bytes.readUInt16BE(at + 5) };
    const length = bytes.readUInt16BE(at + 2);
    if (length < 2) break;
    at += 2 + length;
  }
  return UNKNOWN;
}
