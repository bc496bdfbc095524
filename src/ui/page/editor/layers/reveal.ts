import { getWidgetAncestors } from "../../../model/ui-model.served.ts";
import { matchesLayerFilter } from "../../layer-roles.ts";
import type { Page } from "../../page.ts";

/** Brings a layer's row into sight, opening what hides it, and flashes it. */
export function revealWidgetInLayerList(
  { store, openDocument }: Page,
  widgetId: string,
  { center = true }: { readonly center?: boolean } = {},
): void {
  const page = openDocument.getActivePage();
  const widget = page?.widgets.find(({ id }) => id === widgetId);
  if (!page || !widget) return;
  const { layerRoleFilter, collapsedLayerIds } = store.state;
  const ancestors = getWidgetAncestors(widget, page).map(({ id }) => id);
  if (ancestors.some((id) => collapsedLayerIds.has(id)))
    store.set({ collapsedLayerIds: collapsedLayerIds.difference(new Set(ancestors)) });
  if (!matchesLayerFilter(widget, layerRoleFilter)) store.set({ layerRoleFilter: "all" });
  requestAnimationFrame(() => {
    const list = document.getElementById("widget-layer-list");
    const row = list?.querySelector(`[data-layer="${CSS.escape(widgetId)}"]`);
    if (!list?.clientHeight || !row) return; // the window is closed or rolled up
    scrollTo(list, row, center);
    row.animate({ backgroundColor: ["var(--tone-mid)", "transparent"] }, 600);
  });
}

/** Scrolls the list alone, and only when the row is out of sight or near an edge. */
function scrollTo(list: HTMLElement, row: Element, center: boolean): void {
  const [room, at] = [list.getBoundingClientRect(), row.getBoundingClientRect()];
  const margin = center ? Math.min(36, room.height * 0.16) : 0;
  const [above, below] = [at.top - room.top - margin, at.bottom - room.bottom + margin];
  if (above >= 0 && below <= 0) return;
  const middle = at.top - room.top - (room.height - at.height) / 2;
  if (center) list.scrollBy({ top: middle, behavior: "smooth" });
  else list.scrollBy({ top: above < 0 ? above - 6 : below + 6 });
}
