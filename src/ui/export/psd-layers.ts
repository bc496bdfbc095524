import { entryOf } from "../../common/fields.ts";
import type { PsdCrop } from "./psd-crop.ts";

/** A layer, or a folder of layers. Lists of them run from the bottom to the top. */
export type PsdNode = PsdLayer | PsdGroup;

interface PsdItem {
  readonly name: string;
  readonly visible: boolean;
  /** 0 to 255. */
  readonly opacity: number;
  /** Can't be moved. */
  readonly locked: boolean;
  /** As a canvas names it. */
  readonly blendMode?: string | undefined;
}

export interface PsdLayer extends PsdItem {
  readonly kind: "layer";
  readonly crop: PsdCrop | null;
}

export interface PsdGroup extends PsdItem {
  readonly kind: "group";
  /** Closed in the layer panel. */
  readonly collapsed?: boolean;
  readonly children: readonly PsdNode[];
}

/** What a record of the file's flat list is. A folder lies above its layers, and a divider ends it below them. */
export const SECTION = { layer: 0, open: 1, closed: 2, divider: 3 } as const;

export interface PsdLayerRecord {
  readonly name: string;
  readonly visible: boolean;
  readonly opacity: number;
  readonly locked: boolean;
  readonly blendKey: string;
  readonly sectionDivider: (typeof SECTION)[keyof typeof SECTION];
  readonly crop: PsdCrop | null;
}

export const PSD_BLEND_MODE_MAP: Readonly<Record<string, string>> = {
  normal: "norm",
  "source-over": "norm",
  lighter: "lddg",
  add: "lddg",
  screen: "scrn",
  multiply: "mul ",
  overlay: "over",
  "soft-light": "sLit",
  "hard-light": "hLit",
};

export const resolvePsdBlendKey = (mode: string | null | undefined): string =>
  entryOf(PSD_BLEND_MODE_MAP, (mode ?? "").toLowerCase()) ?? "norm";

const DIVIDER: PsdLayerRecord = {
  name: "</Layer group>",
  visible: true,
  opacity: 255,
  locked: false,
  blendKey: "norm",
  sectionDivider: SECTION.divider,
  crop: null,
};

/** The records of a tree, the bottom-most first. */
export const flattenNodesBottomToTop = (nodes: readonly PsdNode[]): PsdLayerRecord[] =>
  nodes.flatMap((node) => {
    const { name, visible, opacity, locked } = node;
    const shared = { name, visible, opacity, locked, blendKey: resolvePsdBlendKey(node.blendMode) };
    if (node.kind === "layer") return [{ ...shared, sectionDivider: SECTION.layer, crop: node.crop }];
    const sectionDivider = node.collapsed ? SECTION.closed : SECTION.open;
    return [DIVIDER, ...flattenNodesBottomToTop(node.children), { ...shared, sectionDivider, crop: null }];
  });
