// Words that a PNG file carries beside its picture.
import { crc32 } from "node:zlib";

const HEADER_END = 33; // the signature and the first chunk

/** The file with a text under a keyword. */
export function withText(png: Buffer, keyword: string, text: string): Buffer {
  // No compression, no language, no translated keyword.
  const body = Buffer.from(`iTXt${keyword}\0\0\0\0\0${text}`);
  const chunk = Buffer.alloc(body.length + 8);
  chunk.writeUInt32BE(body.length - 4);
  body.copy(chunk, 4);
  chunk.writeUInt32BE(crc32(body), body.length + 4);
  return Buffer.concat([png.subarray(0, HEADER_END), chunk, png.subarray(HEADER_END)]);
}

/** The text that `withText` put under a keyword. */
export function textIn(png: Buffer, keyword: string): string | undefined {
  const start = `iTXt${keyword}\0\0\0\0\0`;
  for (let at = 8; at + 12 <= png.length; at += png.readUInt32BE(at) + 12) {
    const chunk = png.subarray(at + 4, at + 8 + png.readUInt32BE(at));
    if (chunk.subarray(0, start.length).toString("latin1") === start)
      return chunk.subarray(start.length).toString("utf8");
  }
  return undefined;
}
