import type { UiPage, UiWidget } from "../contract.ts";
import { buildWidgetMap, getWidgetAncestors, isWidgetEffectivelyVisible } from "../model/ui-model.served.ts";
import { centreOf } from "./projection.ts";

export const hasAction = ({ action }: UiWidget): boolean => Boolean(action.type) && action.type !== "none";

const INTERACTIVE: ReadonlySet<string> = new Set(["button", "icon-button", "tab-bar", "toggle-row"]);

/** Whether players expect a widget of this kind to answer. */
export const isInteractive = ({ type }: UiWidget): boolean => INTERACTIVE.has(type);

/** Which widget answers for the one that a player points at: the button, say, for its label. */
export function _resolvePlaytestInteractiveTarget(
  page: UiPage | null,
  hit: UiWidget | null,
): UiWidget | null {
  if (!page || !hit) return null;
  if (hasAction(hit)) return hit;
  const ancestors = getWidgetAncestors(hit, page);
  return ancestors.find(hasAction) ?? ancestors.find(isInteractive) ?? captionedBy(page, hit) ?? hit;
}

/** The widget right above a caption that is not its child. */
function captionedBy(page: UiPage, hit: UiWidget): UiWidget | undefined {
  const isCaption =
    hit.type === "text-label" || ((hit.type === "panel" || hit.type === "image") && hit.h <= 64);
  if (!isCaption) return undefined;
  const byId = buildWidgetMap(page);
  return page.widgets.find((widget) => {
    const { type, y, w, h } = widget;
    const reach = Math.max(26, Math.min(0.44 * (w || 60), 56));
    return (
      widget !== hit &&
      type !== "text-label" &&
      hasAction(widget) &&
      Math.abs(centreOf(hit).x - centreOf(widget).x) <= reach &&
      hit.y >= y + 0.42 * h &&
      hit.y <= y + h + 24 &&
      isWidgetEffectivelyVisible(widget, byId)
    );
  });
}
