import type { UiPage, UiWidget } from "../../../contract.ts";
import { matchesLayerFilter } from "../../layer-roles.ts";

/** A layer's line in the list. */
export interface LayerRow {
  readonly widget: UiWidget;
  readonly depth: number;
  readonly isParent: boolean;
  /** The nearest layer above it that hides or locks it. */
  readonly hiddenBy: UiWidget | undefined;
  readonly lockedBy: UiWidget | undefined;
}

/** The layers in each parent, the frontmost first; top-level layers under "". */
export type Siblings = ReadonlyMap<string, readonly UiWidget[]>;

export function siblingsOf({ widgets }: UiPage): Siblings {
  const ids = new Set(widgets.map(({ id }) => id));
  const parentOf = ({ id, parentId }: UiWidget) => (parentId !== id && ids.has(parentId) ? parentId : "");
  const siblings = Map.groupBy(widgets, parentOf);
  for (const list of siblings.values()) list.sort(byHeight);
  return siblings;
}

const byHeight = (a: UiWidget, b: UiWidget) => (b.zIndex || 0) - (a.zIndex || 0);

/** The filter that holds: when nothing is left to correct, the list of it is no place to stay. */
export const filterOn = (page: UiPage, chosen: string): string =>
  chosen === "issue" && !page.widgets.some(({ reviewIssue }) => reviewIssue) ? "all" : chosen;

/** The layers as a tree, or those that a filter lets through as a plain list. */
export function layerRows(
  page: UiPage,
  siblings: Siblings,
  { filter, collapsed }: { readonly filter: string; readonly collapsed: ReadonlySet<string> },
): readonly LayerRow[] {
  const rows: (LayerRow & { readonly isFolded: boolean })[] = [];
  const seen = new Set<string>();
  const list = (layers: readonly UiWidget[], above: Omit<(typeof rows)[number], "widget" | "isParent">) => {
    for (const widget of layers) {
      const children = siblings.get(widget.id) ?? [];
      seen.add(widget.id);
      rows.push({ ...above, widget, isParent: children.length > 0 });
      list(children, {
        depth: above.depth + 1,
        hiddenBy: widget.visible ? above.hiddenBy : widget,
        lockedBy: widget.locked ? widget : above.lockedBy,
        isFolded: above.isFolded || collapsed.has(widget.id),
      });
    }
  };
  const top = { depth: 0, hiddenBy: undefined, lockedBy: undefined, isFolded: false };
  list(siblings.get("") ?? [], top);
  // Layers that lie in themselves are reached from nowhere, but the user must get hold of them.
  for (const widget of page.widgets.toSorted(byHeight))
    if (!seen.has(widget.id)) rows.push({ ...top, widget, isParent: false });

  if (filter === "all") return rows.filter(({ isFolded }) => !isFolded);
  return rows
    .filter(({ widget }) => matchesLayerFilter(widget, filter))
    .toSorted((a, b) => byHeight(a.widget, b.widget))
    .map((row) => ({ ...row, depth: 0, isParent: false }));
}
