import type { UiPage, UiProject, UiWidget } from "../contract.ts";
import { getWidgetAncestors, pageBehind } from "../model/ui-model.served.ts";
import { drawingOrder, layersOf } from "./drawing-order.ts";
import { covers } from "./hits.ts";
import { _resolvePlaytestInteractiveTarget } from "./interaction.ts";
import type { UiStage } from "./stage.ts";

/** From a page to the one that a widget's action leads to. */
export interface CascadeJump {
  readonly widget: UiWidget;
  readonly targetPageId: string;
  readonly actionType: string;
}

/** The page that a widget's action leads to; empty where it leads nowhere. */
export function _resolveWidgetCascadeTargetPageId(
  { pages }: Pick<UiProject, "pages">,
  page: UiPage,
  { action }: UiWidget,
): string {
  const targetPageId = action.targetPageId.trim();
  switch (action.type) {
    case "open_page":
    case "replace_page":
      return pages.some(({ id }) => id === targetPageId && id !== page.id) ? targetPageId : "";
    case "close_page":
    case "back":
      return pageBehind(pages, page)?.id ?? "";
    default:
      return "";
  }
}

/** Where a jump from a point of the page leads: by what lies there, then by what play-test would take for it. */
export function resolveCascadeJumpAtPoint(
  { project }: UiStage,
  page: UiPage | null,
  cx: number,
  cy: number,
): CascadeJump | null {
  if (!project || !page) return null;
  const layers = layersOf(page);
  const under = drawingOrder(layers)
    .toReversed()
    .filter((widget) => covers(widget, cx, cy, layers.byId));
  const meant = under.map((widget) => _resolvePlaytestInteractiveTarget(page, widget) ?? widget);
  for (const start of [...under, ...meant])
    for (const widget of [start, ...getWidgetAncestors(start, layers.byId)]) {
      const targetPageId = _resolveWidgetCascadeTargetPageId(project, page, widget);
      if (targetPageId) return { widget, targetPageId, actionType: widget.action.type };
    }
  return null;
}
