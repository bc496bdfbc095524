/*
 * Walks a Photoshop document from front to back and returns its header, layers and merged image
 * with the pixels unpacked. A single reader carries the position, so the order of the calls is the
 * order of the bytes. In the layer section the records of all layers come before the pixels of the
 * first, which is why records are read whole and each one's `chDefs` then tells how many bytes to
 * take. Planes of single colours are woven into RGBA for layers and RGB for the merged image.
 */
import { entryOf } from "../../common/fields.ts";
import { ByteReader } from "./byte-reader.ts";
import { PSD_BLOCKS, type PsdLayerFacts } from "./psd-blocks.ts";
import { readPlanes } from "./psd-planes.ts";

export interface ReadPsd {
  readonly signature: string;
  readonly version: number;
  readonly channels: number;
  readonly width: number;
  readonly height: number;
  readonly depth: number;
  readonly colorMode: number;
  readonly layerInfoLen: number;
  readonly layerCount: number;
  /**
   * In file order, with a folder's own record and its divider as entries beside the real layers.
   */
  readonly layers: readonly ReadPsdLayer[];
  readonly compositeCompression: number;
  readonly compositeRgb: Uint8Array;
}

export interface ReadPsdLayer extends ReadRecord {
  /** Null for a layer without pixels. */
  readonly rgba: Uint8Array | null;
}

interface ReadRecord extends PsdLayerFacts {
  readonly name: string;
  readonly legacyName: string;
  readonly top: number;
  readonly left: number;
  readonly bottom: number;
  readonly right: number;
  readonly width: number;
  readonly height: number;
  readonly blendSig: string;
  readonly blendKey: string;
  readonly opacity: number;
  readonly clipping: number;
  readonly visible: boolean;
  readonly flags: number;
  /**
   * `length` counts the two bytes that name the compression, so a channel without pixels has 2.
   */
  readonly chDefs: readonly { readonly id: number; readonly length: number }[];
}

/** Reads a document of the form that `encodePsdDocument` writes. */
export function parsePsdBinary(bytes: Uint8Array): ReadPsd {
  const input = new ByteReader(bytes);
  const signature = input.key();
  if (signature !== "8BPS") throw new Error(`Invalid PSD signature: ${signature}`);
  const version = input.u16();
  input.bytes(6);
  const channels = input.u16();
  const height = input.u32();
  const width = input.u32();
  const depth = input.u16();
  const colorMode = input.u16();
  input.section(); // colour mode data
  input.section(); // image resources
  const layerInfo = input.section().section();
  const layerInfoLen = layerInfo.left;
  // The format makes the count negative when the merged image's first alpha channel holds
  // transparency; an empty section holds no count at all.
  const layerCount = layerInfoLen > 0 ? Math.abs(layerInfo.i16()) : 0;
  const records = Array.from({ length: layerCount }, () => readRecord(layerInfo));
  const layers = records.map((record) => ({ ...record, rgba: readPixels(layerInfo, record) }));
  const { compression: compositeCompression, planes } = readPlanes(
    input,
    { width, height },
    Math.min(3, channels),
  );
  return {
    signature,
    version,
    channels,
    width,
    height,
    depth,
    colorMode,
    layerInfoLen,
    layerCount,
    layers,
    compositeCompression,
    compositeRgb: interleave(width * height, [planes[0], planes[1], planes[2]]),
  };
}

function readRecord(input: ByteReader): ReadRecord {
  const [top, left, bottom, right] = [input.i32(), input.i32(), input.i32(), input.i32()];
  const chDefs = Array.from({ length: input.u16() }, () => ({ id: input.i16(), length: input.u32() }));
  const blendSig = input.key();
  const blendKey = input.key();
  const [opacity, clipping, flags] = [input.u8(), input.u8(), input.u8()];
  input.u8();
  const extra = input.section();
  extra.section(); // mask
  extra.section(); // blending ranges
  const nameLength = extra.u8();
  const legacyName = new TextDecoder().decode(extra.bytes(nameLength));
  // Length byte and name together fill a multiple of four: a name of 5 bytes makes 6, and -6 & 3
  // skips 2 more.
  extra.bytes(-(1 + nameLength) & 3);
  const facts = { unicodeName: "", layerId: 0, locked: false, sectionDivider: 0, ...readBlocks(extra) };
  return {
    name: facts.unicodeName || legacyName,
    legacyName,
    ...facts,
    top,
    left,
    bottom,
    right,
    width: Math.max(0, right - left),
    height: Math.max(0, bottom - top),
    blendSig,
    blendKey,
    opacity,
    clipping,
    flags,
    visible: (flags & 2) === 0,
    chDefs,
  };
}

function readBlocks(input: ByteReader): Partial<PsdLayerFacts> {
  let facts: Partial<PsdLayerFacts> = {};
  // Signature, key and length take 12 bytes, so a shorter rest is no block.
  while (input.left >= 12) {
    const signature = input.key();
    if (signature !== "8BIM" && signature !== "8B64") break;
    const block = entryOf(PSD_BLOCKS, input.key());
    const data = input.section();
    // Must be taken before the block is read, while `left` is still the full length; an odd block
    // is followed by one byte of filling.
    input.bytes(data.left & 1);
    facts = { ...facts, ...block?.read(data) };
  }
  return facts;
}

function readPixels(input: ByteReader, { width, height, chDefs }: ReadRecord): Uint8Array | null {
  // Takes the bytes of every channel even when the layer is empty, since the next layer's pixels
  // start right behind them.
  const channels = new Map(chDefs.map(({ id, length }) => [id, new ByteReader(input.bytes(length))]));
  if (width === 0 || height === 0) return null;
  const planeOf = (id: number) => {
    const data = channels.get(id);
    return data && readPlanes(data, { width, height }, 1).planes[0];
  };
  const opaque = () => new Uint8Array(width * height).fill(255);
  // Missing colours turn to zeros, but missing transparency means opaque.
  return interleave(width * height, [planeOf(0), planeOf(1), planeOf(2), planeOf(-1) ?? opaque()]);
}

/** A pixel's bytes side by side. A plane that is missing leaves zeros. */
function interleave(count: number, planes: readonly (Uint8Array | undefined)[]): Uint8Array {
  const pixels = new Uint8Array(count * planes.length);
  for (const [channel, plane] of planes.entries())
    for (let pixel = 0; plane && pixel < count; pixel++)
      pixels[pixel * planes.length + channel] = plane[pixel] ?? 0;
  return pixels;
}
