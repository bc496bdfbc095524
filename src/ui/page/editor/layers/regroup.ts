import { toast } from "../../../../common/page/toast.ts";
import {
  getWidgetAncestors,
  moveWidgetInLayerTree,
  type LayerPosition,
} from "../../../model/ui-model.served.ts";
import type { Page } from "../../page.ts";

export interface LayerTarget {
  readonly targetId: string;
  readonly position: LayerPosition;
}

/** Hangs a layer elsewhere in the tree, as one step of the history. Answers whether it is elsewhere now. */
export function moveLayer(
  { store, openDocument, editor }: Page,
  widgetId: string,
  to: LayerTarget,
  cycle: string,
): boolean {
  const page = openDocument.getActivePage();
  if (!page) return false;
  const moved = moveWidgetInLayerTree(page, widgetId, to);
  if (!moved.moved) {
    if (moved.reason === "cycle") toast(cycle, { tone: "warn" });
    return false;
  }
  const { collapsedLayerIds } = store.state;
  if (collapsedLayerIds.has(moved.parentId))
    store.set({ collapsedLayerIds: collapsedLayerIds.difference(new Set([moved.parentId])) });
  openDocument.commitEdit();
  editor.selectWidget(widgetId);
  editor.revealWidgetInLayerList(widgetId, { center: false });
  return true;
}

/** Out of all groups: right in front of the outermost one. */
export function moveToTop(page: Page, widgetId: string): boolean {
  const shown = page.openDocument.getActivePage();
  const outermost = shown && getWidgetAncestors(widgetId, shown).at(-1);
  return (
    outermost !== undefined && moveLayer(page, widgetId, { targetId: outermost.id, position: "before" }, "")
  );
}
