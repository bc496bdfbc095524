import type { ByteReader } from "./byte-reader.ts";
import type { ByteWriter } from "./byte-writer.ts";
import { SECTION } from "./psd-layers.ts";

/** What stands in the additional blocks of a layer's record. */
export interface PsdLayerFacts {
  readonly unicodeName: string;
  readonly layerId: number;
  readonly locked: boolean;
  readonly sectionDivider: number;
}

interface Block {
  /** Only these layers have the block. */
  readonly isFor?: (layer: PsdLayerFacts) => boolean;
  write(out: ByteWriter, layer: PsdLayerFacts): void;
  read(input: ByteReader): Partial<PsdLayerFacts>;
}

const POSITION_LOCKED = 4;

/** In the order of the file. */
export const PSD_BLOCKS: Readonly<Record<string, Block>> = {
  luni: {
    write(out, { unicodeName }) {
      out.u32(unicodeName.length);
      for (let i = 0; i < unicodeName.length; i++) out.u16(unicodeName.charCodeAt(i));
    },
    read(input) {
      const units = Array.from({ length: input.u32() }, () => input.u16());
      return { unicodeName: String.fromCharCode(...units) };
    },
  },
  lyid: {
    write: (out, { layerId }) => out.u32(layerId),
    read: (input) => ({ layerId: input.u32() }),
  },
  // Layers clipped to this one blend with it first, as in every new document.
  clbl: {
    write(out) {
      out.u8(1);
      out.zeros(3);
    },
    read: () => ({}),
  },
  lspf: {
    write: (out, { locked }) => out.u32(locked ? POSITION_LOCKED : 0),
    read: (input) => ({ locked: input.u32() !== 0 }),
  },
  lsct: {
    isFor: ({ sectionDivider }) => sectionDivider !== SECTION.layer,
    write(out, { sectionDivider }) {
      out.u32(sectionDivider);
      if (sectionDivider === SECTION.divider) return;
      out.key("8BIM");
      out.key("pass");
    },
    read: (input) => ({ sectionDivider: input.u32() }),
  },
};
