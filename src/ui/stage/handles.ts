import type { UiWidget } from "../contract.ts";
import { buildWidgetMap, type LayerMap } from "../model/ui-model.served.ts";
import { covers } from "./hits.ts";
import { _projectPointForWidget, centreOf, type Point } from "./projection.ts";
import type { UiStage } from "./stage.ts";

/** Where the handles sit on a widget's box, as parts of its width and height. */
const ANCHORS = {
  nw: [0, 0],
  ne: [1, 0],
  sw: [0, 1],
  se: [1, 1],
  n: [0.5, 0],
  s: [0.5, 1],
  w: [0, 0.5],
  e: [1, 0.5],
} as const;

export type ResizeHandle = keyof typeof ANCHORS;

/** The handles where they are drawn. */
const resizeHandles = (
  widget: UiWidget,
  byId: LayerMap<UiWidget>,
): readonly (Point & { readonly id: ResizeHandle })[] =>
  Object.entries(ANCHORS).map(([id, [across, down]]) => ({
    id: id as ResizeHandle,
    ..._projectPointForWidget(widget, widget.x + widget.w * across, widget.y + widget.h * down, byId),
  }));

/** A widget with each side longer, or shorter, by so much at both ends. */
const grown = (widget: UiWidget, across: number, down: number): UiWidget => ({
  ...widget,
  x: widget.x - across,
  y: widget.y - down,
  w: widget.w + 2 * across,
  h: widget.h + 2 * down,
});

/** How long a handle's square is, in screen pixels. */
export const HANDLE_SIDE = 8;

/** The handles to draw: on a small widget they stand outside, and only as many as leave it in sight. The others can be
 * gripped all the same. */
export function shownHandles(
  widget: UiWidget,
  zoom: number,
  byId: LayerMap<UiWidget>,
): readonly (Point & { readonly id: ResizeHandle })[] {
  const beside = (side: number) => (side * zoom < 24 ? HANDLE_SIDE / 2 / zoom : 0);
  const isShown = (id: ResizeHandle) =>
    id.length === 2 || (id === "n" || id === "s" ? widget.w : widget.h) * zoom >= 40;
  return resizeHandles(grown(widget, beside(widget.w), beside(widget.h)), byId).filter(({ id }) =>
    isShown(id),
  );
}

/** The middle of a box moves it, however near its handles are when it is small on the screen. */
const isMiddle = (widget: UiWidget, cx: number, cy: number, byId: LayerMap<UiWidget>): boolean =>
  covers(grown(widget, -widget.w / 6, -widget.h / 6), cx, cy, byId);

const activeMap = (stage: UiStage) => buildWidgetMap(stage.getActivePage() ?? []);

export function hitTestResizeHandle(
  stage: UiStage,
  widget: UiWidget,
  cx: number,
  cy: number,
  byId?: LayerMap<UiWidget> | null,
): ResizeHandle | "" {
  const map = byId ?? activeMap(stage);
  if (isMiddle(widget, cx, cy, map)) return "";
  const reach = Math.max(8, 9 / (stage.zoom || 1));
  const distance = ({ x, y }: Point) => Math.hypot(cx - x, cy - y);
  const [nearest] = resizeHandles(widget, map)
    .filter(({ x, y }) => Math.abs(cx - x) <= reach && Math.abs(cy - y) <= reach)
    .sort((one, other) => distance(one) - distance(other));
  return nearest?.id ?? "";
}

export interface RotateHandle {
  readonly topMid: Point;
  readonly center: Point;
  readonly knob: Point;
}

/** The knob that turns a widget stands beyond the middle of its top edge. */
export function _getRotateHandleGeometry(
  stage: UiStage,
  widget: UiWidget,
  byId: LayerMap<UiWidget> | null = null,
): RotateHandle {
  const map = byId ?? activeMap(stage);
  const middle = centreOf(widget);
  const topMid = _projectPointForWidget(widget, middle.x, widget.y, map);
  const bottomMid = _projectPointForWidget(widget, middle.x, widget.y + widget.h, map);
  const center = _projectPointForWidget(widget, middle.x, middle.y, map);
  const height = Math.hypot(topMid.x - bottomMid.x, topMid.y - bottomMid.y);
  const [ux, uy] =
    height < 0.001 ? [0, -1] : [(topMid.x - bottomMid.x) / height, (topMid.y - bottomMid.y) / height];
  const reach = 28 / Math.max(0.1, stage.zoom);
  return { topMid, center, knob: { x: topMid.x + ux * reach, y: topMid.y + uy * reach } };
}

export function hitTestRotateHandle(
  stage: UiStage,
  widget: UiWidget,
  cx: number,
  cy: number,
  byId?: LayerMap<UiWidget> | null,
): boolean {
  const { knob } = _getRotateHandleGeometry(stage, widget, byId);
  return Math.hypot(cx - knob.x, cy - knob.y) <= Math.max(10, 13 / Math.max(0.1, stage.zoom));
}
