import type { UiWidget } from "../contract.ts";
import { dedupePageWidgetNames } from "./layer-names.ts";

/** A page's layers with one of them replaced by the parts that it was split into: from back to front, numbered from 1,
 * each with a name of its own. Without that layer, the parts come last. */
export function replaceSplitLayer(
  layers: readonly UiWidget[],
  splitId: string,
  parts: readonly UiWidget[],
): UiWidget[] {
  const at = layers.findIndex(({ id }) => id === splitId);
  const list = at < 0 ? [...layers, ...parts] : layers.toSpliced(at, 1, ...parts);
  const sorted = list
    .map((layer) => ({ ...layer }))
    .sort((one, other) => (one.zIndex || 0) - (other.zIndex || 0));
  for (const [index, layer] of sorted.entries()) layer.zIndex = index + 1;
  dedupePageWidgetNames(sorted);
  return sorted;
}
