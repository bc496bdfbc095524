import type { UiPage, UiWidget } from "../contract.ts";
import {
  buildWidgetMap,
  isWidgetEffectivelyLocked,
  isWidgetEffectivelyVisible,
  type LayerMap,
} from "../model/ui-model.served.ts";
import { drawingOrder, layersOf } from "./drawing-order.ts";
import { _unprojectPointForWidget, type Point } from "./projection.ts";

export interface HitOptions {
  readonly skipLocked?: boolean;
  /** Tries widgets as they are drawn, the topmost first, where a plain test goes by `zIndex` alone. */
  readonly asDrawn?: boolean;
}

export const isInside = ({ x, y, w, h }: Pick<UiWidget, "x" | "y" | "w" | "h">, point: Point): boolean =>
  point.x >= x && point.x <= x + w && point.y >= y && point.y <= y + h;

/** Whether a widget, turned as it is, covers a point of the canvas. */
export function covers(widget: UiWidget, x: number, y: number, byId: LayerMap<UiWidget>): boolean {
  const point = _unprojectPointForWidget(widget, x, y, byId);
  return point !== null && isInside(widget, point);
}

/** The topmost widget at a point of the canvas. */
export function hitTestWidgets(
  page: UiPage | null,
  cx: number,
  cy: number,
  { skipLocked = false, asDrawn = false }: HitOptions = {},
): UiWidget | null {
  if (!page) return null;
  const byId = buildWidgetMap(page);
  const widgets = asDrawn ? drawingOrder(layersOf(page)).toReversed() : stacked(page, byId);
  return (
    widgets.find(
      (widget) => covers(widget, cx, cy, byId) && !(skipLocked && isWidgetEffectivelyLocked(widget, byId)),
    ) ?? null
  );
}

/** The visible widgets by `zIndex`, the highest first; equal ones as the page lists them. */
const stacked = (page: UiPage, byId: LayerMap<UiWidget>): UiWidget[] =>
  page.widgets
    .filter((widget) => isWidgetEffectivelyVisible(widget, byId))
    .toSorted((a, b) => (b.zIndex || 0) - (a.zIndex || 0));
