import type { UiPage, UiWidget } from "../contract.ts";
import {
  buildWidgetMap,
  getWidgetDescendants,
  wrapUiDeg180,
  type LayerMap,
} from "../model/ui-model.served.ts";
import { _getRotateHandleGeometry, type ResizeHandle } from "./handles.ts";
import { _unprojectPointForWidget, type Point } from "./projection.ts";
import type { UiStage } from "./stage.ts";

/** What the pointer does from a press to its release. Each move is worked out from where the press was. */
export interface Gesture {
  readonly mode: "pan" | "right-press" | "rotate" | "resize" | "move";
  readonly widget?: UiWidget;
  /** Whether a rotation holds to its steps just now. */
  readonly snapped?: boolean;
  move(event: PointerEvent): void;
  /** `cancelled` when the system took the pointer away. */
  end(cancelled: boolean): void;
}

const distance = (a: MouseEvent, b: MouseEvent) => Math.hypot(b.clientX - a.clientX, b.clientY - a.clientY);

const placeOf = (stage: UiStage, { clientX, clientY }: MouseEvent) => stage.screenToCanvas(clientX, clientY);

export function pan(stage: UiStage, press: PointerEvent): Gesture {
  const from = placeOf(stage, press);
  const { panX, panY, zoom } = stage;
  return {
    mode: "pan",
    move(event) {
      const to = placeOf(stage, event);
      const grown = stage.zoom / zoom; // the wheel zooms meanwhile, and what was taken stays under the hand
      stage.panX = to.sx - (from.sx - panX) * grown;
      stage.panY = to.sy - (from.sy - panY) * grown;
    },
    end() {},
  };
}

/** Pans once the pointer has gone a little way, and is a click otherwise. */
export function rightPress(stage: UiStage, press: PointerEvent, click: () => void): Gesture {
  const panning = pan(stage, press);
  let panned = false;
  return {
    mode: "right-press",
    move(event) {
      panned ||= distance(press, event) > 5;
      if (panned) panning.move(event);
    },
    end(cancelled) {
      if (!cancelled && !panned) click();
    },
  };
}

interface Edit {
  readonly page: UiPage;
  readonly widget: UiWidget;
  /** Changes the widget and answers whether it did. */
  readonly apply: (widget: UiWidget, event: PointerEvent, byId: LayerMap<UiWidget>) => boolean;
  /** The press was a click. */
  readonly click?: (() => void) | undefined;
}

/** Below this many screen pixels a press is a click, or its trembling would pull the widget onto the grid. */
const DEAD_ZONE = 2;

/** Changes a widget by hand. The page may show another document meanwhile, such as the one that was just saved: the
 * widget is found in it again. */
function edit(
  stage: UiStage,
  press: PointerEvent,
  mode: Gesture["mode"],
  { page, widget, apply, click }: Edit,
): Gesture & { snapped: boolean } {
  const layers = () => buildWidgetMap(stage.getPageById(page.id) ?? []);
  let moved = false;
  let changed = false;
  return {
    mode,
    widget,
    snapped: false,
    move(event) {
      moved ||= distance(press, event) >= DEAD_ZONE;
      const byId = layers();
      const found = byId.get(widget.id);
      if (!moved || !found || !apply(found, event, byId)) return;
      changed = true;
      stage.callbacks.onWidgetMutated(found, false);
    },
    end(cancelled) {
      const found = layers().get(widget.id);
      if (changed && found) stage.callbacks.onWidgetMutated(found, true);
      else if (!changed && !cancelled) click?.();
    },
  };
}

/** Moves a value onto the grid, or to whole units where the grid is off or Alt is held. Less than half a step changes
 * nothing: a layer that goes along its row stays in it, whether or not that lies on the grid. */
function snapping({ snapGrid, gridSize }: UiStage, { altKey }: PointerEvent) {
  const step = snapGrid && !altKey ? gridSize : 1;
  return (from: number, by: number): number =>
    Math.abs(by) < step / 2 ? from : Math.round((from + by) / step) * step + 0;
}

/** Puts these values into a widget and answers whether any of them is new. */
function change(widget: UiWidget, values: Partial<Pick<UiWidget, "x" | "y" | "w" | "h" | "rotZ">>): boolean {
  const isNew = Object.entries(values).some(([key, value]) => widget[key as keyof typeof values] !== value);
  if (isNew) Object.assign(widget, values);
  return isNew;
}

/** Moves a widget with everything in it. */
export function move(
  stage: UiStage,
  press: PointerEvent,
  { page, widget, click }: Pick<Edit, "page" | "widget" | "click">,
): Gesture {
  /** Where the pointer is on the surface that the widget lies on, which may be turned. */
  const handOn = (event: PointerEvent, byId: LayerMap<UiWidget>): Point | null => {
    const { x, y } = placeOf(stage, event);
    const parent = byId.get(widget.parentId);
    return parent ? _unprojectPointForWidget(parent, x, y, byId) : { x, y };
  };
  const from = handOn(press, buildWidgetMap(page));
  const { x, y } = widget;
  const followers = getWidgetDescendants(widget, page).map((one) => ({ id: one.id, x: one.x, y: one.y }));
  return edit(stage, press, "move", {
    page,
    widget,
    click,
    apply(found, event, byId) {
      const to = handOn(event, byId);
      if (!from || !to) return false;
      const snap = snapping(stage, event);
      if (!change(found, { x: snap(x, to.x - from.x), y: snap(y, to.y - from.y) })) return false;
      for (const follower of followers) {
        const one = byId.get(follower.id);
        if (!one) continue;
        one.x = Math.round(follower.x + found.x - x);
        one.y = Math.round(follower.y + found.y - y);
      }
      return true;
    },
  });
}

/** Turns a widget in the picture plane. */
export function rotate(
  stage: UiStage,
  press: PointerEvent,
  { page, widget }: Pick<Edit, "page" | "widget">,
): Gesture {
  const { center } = _getRotateHandleGeometry(stage, widget, buildWidgetMap(page));
  const angleOf = (event: PointerEvent) => {
    const { x, y } = placeOf(stage, event);
    return (Math.atan2(y - center.y, x - center.x) * 180) / Math.PI;
  };
  const start = widget.rotZ - angleOf(press);
  const gesture = edit(stage, press, "rotate", {
    page,
    widget,
    apply(found, event) {
      gesture.snapped = event.shiftKey;
      const turned = start + angleOf(event);
      const rotZ = wrapUiDeg180(event.shiftKey ? Math.round(turned / 15) * 15 : Math.round(turned * 10) / 10);
      return change(found, { rotZ: rotZ === -180 ? 180 : rotZ });
    },
  });
  return gesture;
}

/** Moves one or two edges of a widget's box, along the canvas however the widget is turned. What lies in it stays. */
export function resize(
  stage: UiStage,
  press: PointerEvent,
  handle: ResizeHandle,
  { page, widget, click }: Pick<Edit, "page" | "widget" | "click">,
): Gesture {
  const from = placeOf(stage, press);
  const { x, y, w, h } = widget;
  return edit(stage, press, "resize", {
    page,
    widget,
    click,
    apply(found, event) {
      const to = placeOf(stage, event);
      const snap = snapping(stage, event);
      /** Moves the near or the far end of a stretch, which gets no shorter than `least`. */
      const stretch = (near: string, far: string, start: number, size: number, by: number, least: number) => {
        if (handle.includes(far)) return [start, Math.max(least, snap(size, by))] as const;
        const moved = snap(start, by);
        const rest = start + size - moved;
        return handle.includes(near) && rest >= least ? ([moved, rest] as const) : ([start, size] as const);
      };
      const [left, width] = stretch("w", "e", x, w, to.x - from.x, 32);
      const [top, height] = stretch("n", "s", y, h, to.y - from.y, 28);
      return change(found, { x: left, y: top, w: width, h: height });
    },
  });
}
