// Writers of the files that the user takes to Photoshop, in one file that stage and editor share.
export { packStoreZip, StoreZip } from "../../common/model/store-zip.ts";
export { isComposite } from "./composite.ts";
export { toEnglishSlug } from "../../common/model/english-name.ts";
export { formatPsdLayerName, inferPsdLayerRole } from "./layer-name.ts";
export { createPsdLayerNamer, type PsdLayerNamer } from "./layer-namer.ts";
export {
  DEFAULT_PSD_NAMING_RULE,
  DEFAULT_PSD_TYPE_PREFIXES,
  isDefaultPsdNamingRule,
  normalizePsdNamingRule,
  PSD_NAMING_PRESETS,
  PSD_NAMING_TOKENS,
  PSD_ROLE_CN_LABELS,
  type PsdNamingRule,
} from "./naming-rule.ts";
export { decodePackBits, encodePackBitsRow } from "./pack-bits.ts";
export { cropRgbaToCanvasBounds, type PsdCrop } from "./psd-crop.ts";
export type { PsdLayer, PsdNode } from "./psd-layers.ts";
export { parsePsdBinary } from "./psd-reader.ts";
export { encodePsdDocument } from "./psd-writer.ts";
