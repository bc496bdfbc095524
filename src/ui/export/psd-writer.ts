import { clamp } from "../../common/model/numbers.ts";
import { ByteWriter } from "./byte-writer.ts";
import { cleanSingleLineName, cutName } from "./name-text.ts";
import { PSD_BLOCKS } from "./psd-blocks.ts";
import { EMPTY_CROP, type PsdCrop } from "./psd-crop.ts";
import { flattenNodesBottomToTop, SECTION, type PsdLayerRecord, type PsdNode } from "./psd-layers.ts";
import { writePlanes } from "./psd-planes.ts";

export interface PsdDocument {
  readonly width: number;
  readonly height: number;
  /** From the bottom to the top. */
  readonly nodes?: readonly PsdNode[];
  /** The whole page, for programs that don't read layers. */
  readonly compositeRgba?: Uint8Array | Uint8ClampedArray | null;
}

const MOST_RECORDS = 32_767;
const LONGEST_SIDE = 30_000;
const LONGEST_NAME = 120;
const PIXELS_PER_INCH = 72;

/** Red, green, blue and transparency. */
const CHANNEL_IDS = [0, 1, 2, -1];

const FLAGS = { hidden: 0x02, hasNoPixels: 0x18 };

/** What shows through where the page is clear. */
const MATTE = [14, 22, 21] as const;

const BACKGROUND: PsdLayerRecord = {
  name: "背景",
  visible: true,
  opacity: 255,
  locked: false,
  blendKey: "norm",
  sectionDivider: SECTION.layer,
  crop: null,
};

/** A Photoshop document of 8-bit RGB with layers and folders. */
export function encodePsdDocument({
  width,
  height,
  nodes = [],
  compositeRgba,
}: PsdDocument): Uint8Array<ArrayBuffer> {
  const cw = clamp(Math.round(width || 1280), 1, LONGEST_SIDE);
  const ch = clamp(Math.round(height || 720), 1, LONGEST_SIDE);
  const records = flattenNodesBottomToTop(nodes);
  if (records.length === 0) records.push(BACKGROUND);
  if (records.length > MOST_RECORDS) throw new Error("图层超过 32,767 个（图层组算两个），请精简图层后重试");

  // About a byte for a pixel is what packed layers take; room that stays empty costs nothing.
  const pixels = records.reduce((sum, { crop }) => sum + (crop ? crop.width * crop.height : 0), cw * ch);
  const out = new ByteWriter(clamp(pixels, 131_072, 2 ** 28));
  out.key("8BPS");
  out.u16(1); // version
  out.zeros(6);
  out.u16(3); // channels of the merged image
  out.u32(ch);
  out.u32(cw);
  out.u16(8); // bits a channel
  out.u16(3); // RGB
  out.u32(0); // colour mode data
  out.section(() => writeResolution(out));
  out.section(() => {
    out.section(() => writeLayers(out, records), 4);
    out.u32(0); // global layer mask
  });
  writeMergedCompositeRgb(out, cw, ch, compositeRgba);
  return out.finish();
}

function writeResolution(out: ByteWriter): void {
  out.key("8BIM");
  out.u16(1005);
  out.u16(0); // name
  out.section(() => {
    for (const _side of ["horizontal", "vertical"]) {
      out.u32(PIXELS_PER_INCH * 0x10000);
      out.u16(1); // pixels an inch
      out.u16(1); // shown in inches
    }
  });
}

/** All records, then the pixels of all. */
function writeLayers(out: ByteWriter, records: readonly PsdLayerRecord[]): void {
  out.i16(records.length);
  const lengths = records.map((record, index) => writeRecord(out, record, index + 1));
  for (const [index, { crop }] of records.entries())
    for (const [channel, at] of lengths[index]?.entries() ?? []) {
      const start = out.position;
      encodeLayerChannelData(out, crop, channel);
      out.pad(start, 2); // some readers take the length for an even one
      out.setU32(at, out.position - start);
    }
}

/** Answers where the lengths of the channels belong, which are known once their pixels are written. */
function writeRecord(out: ByteWriter, record: PsdLayerRecord, layerId: number): readonly number[] {
  const { top, left, bottom, right } = record.crop ?? EMPTY_CROP;
  for (const side of [top, left, bottom, right]) out.i32(side);
  out.u16(CHANNEL_IDS.length);
  const lengths = CHANNEL_IDS.map((id) => {
    out.i16(id);
    out.u32(0);
    return out.position - 4;
  });
  out.key("8BIM");
  out.key(record.blendKey);
  out.u8(record.opacity);
  out.u8(0); // clipped to nothing
  out.u8(
    (record.visible ? 0 : FLAGS.hidden) | (record.sectionDivider === SECTION.layer ? 0 : FLAGS.hasNoPixels),
  );
  out.u8(0);
  out.section(() => writeLayerExtraData(out, record, layerId));
  return lengths;
}

function writeLayerExtraData(out: ByteWriter, record: PsdLayerRecord, layerId: number): void {
  const { locked, sectionDivider } = record;
  const unicodeName = sanitizeLayerName(record.name);
  out.u32(0); // mask
  out.u32(0); // blending ranges
  const start = out.position;
  const name = shortUtf8(unicodeName);
  out.u8(name.length);
  out.bytes(name);
  out.pad(start, 4);
  const facts = { unicodeName, layerId, locked, sectionDivider };
  for (const [key, block] of Object.entries(PSD_BLOCKS)) {
    if (block.isFor?.(facts) === false) continue;
    out.key("8BIM");
    out.key(key);
    out.section(() => block.write(out, facts), 4);
  }
}

const sanitizeLayerName = (name: string): string =>
  cutName(cleanSingleLineName(name, "图层"), LONGEST_NAME).toWellFormed();

/** As many whole characters as the short name has room for. */
const shortUtf8 = (name: string): Uint8Array => {
  const bytes = new Uint8Array(LONGEST_NAME);
  return bytes.subarray(0, new TextEncoder().encodeInto(name, bytes).written);
};

function encodeLayerChannelData(out: ByteWriter, crop: PsdCrop | null, channel: number): void {
  if (crop?.rgba.length) writePlanes(out, crop, [channel]);
  else out.u16(0);
}

function writeMergedCompositeRgb(
  out: ByteWriter,
  width: number,
  height: number,
  composite: PsdDocument["compositeRgba"],
): void {
  const rgba = new Uint8Array(width * height * 4);
  if (composite && composite.length >= rgba.length)
    for (let at = 0; at < rgba.length; at += 4) {
      const alpha = composite[at + 3] ?? 0;
      for (let channel = 0; channel < 3; channel++)
        rgba[at + channel] = Math.floor(
          ((composite[at + channel] ?? 0) * alpha + (MATTE[channel] ?? 0) * (255 - alpha) + 127) / 255,
        );
    }
  writePlanes(out, { width, height, rgba }, [0, 1, 2]);
}
