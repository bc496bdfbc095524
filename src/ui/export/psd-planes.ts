import type { ByteReader } from "./byte-reader.ts";
import type { ByteWriter } from "./byte-writer.ts";
import { decodePackBits, packBits, packedAtMost } from "./pack-bits.ts";

// A file holds pixels colour by colour: planes of one byte a pixel, packed row by row behind the lengths of all
// rows. A row too long for a length of two bytes leaves the planes as they are.

const RAW = 0;
const PACKED = 1;
const LONGEST_ROW = 0xffff;

export interface Pixels {
  readonly width: number;
  readonly height: number;
  /** Four bytes a pixel. */
  readonly rgba: Uint8Array;
}

/** Writes some channels of a picture, 0 for red to 3 for alpha, as one piece of image data. */
export function writePlanes(out: ByteWriter, pixels: Pixels, channels: readonly number[]): void {
  const { width, height, rgba } = pixels;
  const start = out.position;
  out.u16(PACKED);
  let length = out.position;
  out.zeros(2 * height * channels.length);
  for (const channel of channels)
    for (let y = 0; y < height; y++) {
      const from = out.position;
      const first = y * width * 4 + channel;
      out.fill(packedAtMost(width), (target, at) => packBits(rgba, first, width, 4, target, at));
      if (out.position - from > LONGEST_ROW) {
        out.rewind(start);
        return writeRaw(out, pixels, channels);
      }
      out.setU16(length, out.position - from);
      length += 2;
    }
}

function writeRaw(out: ByteWriter, { width, height, rgba }: Pixels, channels: readonly number[]): void {
  out.u16(RAW);
  for (const channel of channels)
    for (let pixel = 0; pixel < width * height; pixel++) out.u8(rgba[pixel * 4 + channel] ?? 0);
}

/** The planes of one piece of image data; none when they are packed in a way that we don't know. */
export function readPlanes(
  input: ByteReader,
  { width, height }: Omit<Pixels, "rgba">,
  count: number,
): { readonly compression: number; readonly planes: readonly Uint8Array[] } {
  const compression = input.u16();
  const numbers = Array.from({ length: count });
  if (compression === RAW) return { compression, planes: numbers.map(() => input.bytes(width * height)) };
  if (compression !== PACKED) return { compression, planes: [] };
  const lengths = numbers.map(() => Array.from({ length: height }, () => input.u16()));
  const planes = lengths.map((rows) => {
    const plane = new Uint8Array(width * height);
    for (const [y, length] of rows.entries())
      plane.set(decodePackBits(input.bytes(length), width), y * width);
    return plane;
  });
  return { compression, planes };
}
