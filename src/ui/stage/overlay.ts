import type { UiPage, UiWidget } from "../contract.ts";
import {
  getWidgetDescendants,
  isWidgetEffectivelyLocked,
  isWidgetEffectivelyVisible,
  type LayerMap,
} from "../model/ui-model.served.ts";
import { _getRotateHandleGeometry, HANDLE_SIDE, shownHandles } from "./handles.ts";
import { _projectPointForWidget, type Point } from "./projection.ts";
import { roundRectPath } from "./rounded-rectangle.ts";
import type { UiStage } from "./stage.ts";

// The overlay is drawn in canvas units, but all its sizes are screen pixels: `pixel` is one of them.

const LIME = "#c9eb86";
const PALE = "#e7fcb9";

interface Line {
  readonly color: string;
  readonly width: number;
  /** How long the dashes and the gaps between them are. */
  readonly dash?: readonly number[];
}

const JUMP: Line = { color: LIME, width: 2.4 };
const HOVERED: Line = { color: "rgba(118, 200, 232, 0.55)", width: 1.5, dash: [4, 4] };
const INSIDE: Line = { color: "rgba(201, 235, 134, 0.42)", width: 1.2, dash: [3, 3] };
const SELECTED: Line = { color: "#76c8e8", width: 2 };
const LOCKED: Line = { color: "rgba(240, 192, 96, 0.85)", width: 2, dash: [5, 4] };

/** Draws over a page what the pointer acts on. */
export function _drawSelectionOverlay(
  context: CanvasRenderingContext2D,
  page: UiPage,
  stage: UiStage,
  byId: LayerMap<UiWidget>,
): void {
  const pixel = 1 / stage.zoom;
  const shown = (id: string | null) => {
    const widget = byId.get(id ?? "");
    return isWidgetEffectivelyVisible(widget, byId) ? widget : undefined;
  };
  const outline = (widget: UiWidget, { color, width, dash = [] }: Line) => {
    context.strokeStyle = color;
    context.lineWidth = width * pixel;
    context.setLineDash(dash.map((length) => length * pixel));
    _strokeProjectedWidgetQuad(context, widget, byId);
  };
  context.save();

  const trigger = stage.altDown && shown(stage.hoveredCascadeWidgetId);
  if (trigger) {
    glow(context, pixel, 10, "rgba(201, 235, 134, 0.55)");
    outline(trigger, JUMP);
    glow(context, pixel, 0);
    const { topMid } = _getRotateHandleGeometry(stage, trigger, byId);
    drawJumpLabel(context, pixel, topMid, stage.hoveredCascadeTargetName);
  }

  const hovered = shown(stage.hoveredWidgetId);
  if (hovered && hovered.id !== stage.selectedWidgetId) outline(hovered, HOVERED);

  const selected = shown(stage.selectedWidgetId);
  if (selected) {
    for (const inside of getWidgetDescendants(selected, page)) if (shown(inside.id)) outline(inside, INSIDE);
    const isLocked = isWidgetEffectivelyLocked(selected, byId);
    outline(selected, isLocked ? LOCKED : SELECTED);
    context.setLineDash([]);
    if (!isLocked) {
      drawResizeHandles(context, pixel, selected, byId);
      drawRotateHandle(context, pixel, selected, stage, byId);
    }
  }
  context.restore();
}

/** Strokes a widget's outline where it is drawn. */
export function _strokeProjectedWidgetQuad(
  context: CanvasRenderingContext2D,
  widget: UiWidget,
  byId: LayerMap<UiWidget>,
): void {
  const { x, y, w, h } = widget;
  context.beginPath();
  for (const [cornerX, cornerY] of [
    [x, y],
    [x + w, y],
    [x + w, y + h],
    [x, y + h],
  ] as const) {
    const corner = _projectPointForWidget(widget, cornerX, cornerY, byId);
    context.lineTo(corner.x, corner.y);
  }
  context.closePath();
  context.stroke();
}

/** Shadows take no part in a context's scale. */
function glow(context: CanvasRenderingContext2D, pixel: number, blur: number, color = "transparent"): void {
  context.shadowBlur = blur * pixel * context.getTransform().a;
  context.shadowColor = color;
}

function drawResizeHandles(
  context: CanvasRenderingContext2D,
  pixel: number,
  widget: UiWidget,
  byId: LayerMap<UiWidget>,
): void {
  context.fillStyle = "#0c171b";
  context.strokeStyle = LIME;
  context.lineWidth = 1.6 * pixel;
  const side = HANDLE_SIDE * pixel;
  for (const { x, y } of shownHandles(widget, 1 / pixel, byId)) {
    context.fillRect(x - side / 2, y - side / 2, side, side);
    context.strokeRect(x - side / 2, y - side / 2, side, side);
  }
}

function drawRotateHandle(
  context: CanvasRenderingContext2D,
  pixel: number,
  widget: UiWidget,
  stage: UiStage,
  byId: LayerMap<UiWidget>,
): void {
  const { topMid, knob } = _getRotateHandleGeometry(stage, widget, byId);
  const { dragState } = stage;
  const isTurning = dragState?.mode === "rotate" && dragState.widget?.id === widget.id;
  const isActive = isTurning || stage.hoveredRotateHandle;

  context.beginPath();
  context.moveTo(topMid.x, topMid.y);
  context.lineTo(knob.x, knob.y);
  context.strokeStyle = isActive ? PALE : LIME;
  context.lineWidth = 1.8 * pixel;
  context.stroke();

  context.beginPath();
  context.arc(knob.x, knob.y, (isActive ? 7.6 : 6.4) * pixel, 0, 2 * Math.PI);
  glow(context, pixel, 6, "rgba(0, 0, 0, 0.55)");
  context.fillStyle = isActive ? "#e2fb9e" : LIME;
  context.fill();
  glow(context, pixel, 0);
  context.strokeStyle = isActive ? "#ffffff" : "#182412";
  context.lineWidth = 1.6 * pixel;
  context.stroke();

  if (isTurning) drawAngle(context, pixel, knob, widget.rotZ, dragState.snapped ?? false);
}

function drawJumpLabel(
  context: CanvasRenderingContext2D,
  pixel: number,
  topMid: Point,
  pageName: string,
): void {
  const style = {
    family: '"Microsoft YaHei UI", sans-serif',
    margin: 8,
    fill: "rgba(13, 23, 19, 0.94)",
    border: { color: "rgba(201, 235, 134, 0.85)", width: 1.4 },
  };
  drawLabel(context, pixel, `🔗 点击跳转 → ${pageName || "级联页面"}`, style, (width, height) => ({
    x: topMid.x - width / 2,
    y: topMid.y - 10 * pixel - height,
  }));
}

function drawAngle(
  context: CanvasRenderingContext2D,
  pixel: number,
  knob: Point,
  degrees: number,
  snapped: boolean,
): void {
  const style = {
    family: 'Consolas, "Microsoft YaHei UI", sans-serif',
    margin: 7,
    fill: "rgba(13, 21, 19, 0.92)",
    border: { color: "rgba(201, 235, 134, 0.72)", width: 1.2 },
  };
  const angle = Number.isInteger(degrees) ? degrees : degrees.toFixed(1);
  drawLabel(context, pixel, `${angle}°${snapped ? " · 15°吸附" : ""}`, style, (_width, height) => ({
    x: knob.x + 14 * pixel,
    y: knob.y - height / 2,
  }));
}

interface LabelStyle {
  readonly family: string;
  /** Left and right of the text. */
  readonly margin: number;
  readonly fill: string;
  readonly border: Line;
}

/** Draws a line of text on a plate; `place` answers where its top left corner goes. */
function drawLabel(
  context: CanvasRenderingContext2D,
  pixel: number,
  text: string,
  { family, margin, fill, border }: LabelStyle,
  place: (width: number, height: number) => Point,
): void {
  context.font = `700 ${11.5 * pixel}px ${family}`;
  context.textAlign = "left";
  context.textBaseline = "middle";
  const width = context.measureText(text).width + 2 * margin * pixel;
  const height = (11.5 + 2 * 4) * pixel;
  const { x, y } = place(width, height);
  roundRectPath(context, x, y, width, height, 6 * pixel);
  context.fillStyle = fill;
  context.fill();
  context.strokeStyle = border.color;
  context.lineWidth = border.width * pixel;
  context.setLineDash([]);
  context.stroke();
  context.fillStyle = PALE;
  context.fillText(text, x + margin * pixel, y + height / 2 + 0.5 * pixel);
}
