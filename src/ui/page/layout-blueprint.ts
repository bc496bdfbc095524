/*
 * Draws a layout's main page on a canvas as an artboard with a block for each widget. The artboard
 * is scaled to fit and the context stays moved and scaled after that, so block painters work in
 * layout units and divide by the scale whatever must keep its size in output pixels. The style set
 * up for a block is partly inherited by the painters it calls, which makes their order matter. The
 * picture for the agent goes through the same renderer, on a surface shaped after the layout.
 */
import { clamp } from "../../common/model/numbers.ts";
import { createSurface, pngUrl, type Painting } from "../../common/stage/surface.ts";
import type { UiProject, UiWidget } from "../contract.ts";
import { mainPageOfLayout, styleThemeFor } from "../model/ui-model.served.ts";
import { rrect } from "../stage/rounded-rectangle.ts";

/** What the blueprint reads of a layout. */
export interface BlueprintLayout extends Partial<
  Pick<UiProject, "canvasWidth" | "canvasHeight" | "artStyle">
> {
  readonly pages?: readonly { readonly id?: string; readonly widgets?: readonly BlueprintWidget[] }[];
}

export type BlueprintWidget = Pick<UiWidget, "x" | "y" | "w" | "h" | "type"> &
  Partial<Pick<UiWidget, "variant" | "action" | "iconScale" | "props" | "text" | "name">>;

export interface BlueprintOptions {
  readonly showLabels?: boolean;
  readonly width?: number;
  readonly height?: number;
  /** Room above the artboard, for what a card lays over it. */
  readonly topInset?: number;
}

const SIDE = 12;
const BOTTOM = 10;
const LIME = "#c9eb86";
const SKY = "#76c8e8";

/**
 * Each side falls back by itself when it is missing, zero or not a number.
 */
const sizeOf = (layout: BlueprintLayout) => ({
  W: Number(layout.canvasWidth) || 1280,
  H: Number(layout.canvasHeight) || 720,
});

/** Draws a layout's main page as blocks. Without a layout, the card that stands for a free one. */
export function renderLayoutBlueprintCanvas(
  canvas: Painting["canvas"] | null | undefined,
  layout: BlueprintLayout | null | undefined,
  { showLabels = true, width = 320, height = 186, topInset = 12 }: BlueprintOptions = {},
): void {
  const context = canvas?.getContext("2d");
  if (!canvas || !context) return;
  // Setting the size also clears the canvas and resets its context, so a redraw doesn't add its
  // transform to the last one.
  canvas.width = width;
  canvas.height = height;
  context.fillStyle = "#091112";
  context.fillRect(0, 0, width, height);
  // Leaves before the transform, as the card is laid out in output pixels.
  if (!layout) return drawFreeLayout(context, width, height);

  const { W, H } = sizeOf(layout);
  // The tighter side decides: 1280×720 in 320×186 gives min(296 / 1280, 164 / 720), about 0.228.
  const scale = Math.min((width - 2 * SIDE) / W, (height - topInset - BOTTOM) / H);
  // Centres the artboard in the room left. In the same example it starts at (14, 12). This
  // precedes scaling, so the offsets are output pixels.
  context.translate(
    Math.round((width - W * scale) / 2),
    Math.round(topInset + (height - topInset - BOTTOM - H * scale) / 2),
  );
  context.scale(scale, scale);

  const board = context.createLinearGradient(0, 0, 0, H);
  board.addColorStop(0, "#122024");
  board.addColorStop(1, "#0b1416");
  context.fillStyle = board;
  context.fillRect(0, 0, W, H);
  context.strokeStyle = "rgba(118, 200, 232, 0.65)";
  context.lineWidth = 2 / scale;
  context.strokeRect(0, 0, W, H);

  const border = styleThemeFor(layout.artStyle || "custom").panelBorder || SKY;
  // Later widgets cover earlier ones. Without a main page the artboard stays empty.
  for (const widget of mainPageOfLayout(layout.pages ?? [])?.widgets ?? [])
    drawBlock({ context, scale, border, showLabels }, widget);
}

interface Drawing {
  readonly context: Painting;
  /** Output pixels for a unit of the layout: lines are as thick in the picture whatever the layout's size. */
  readonly scale: number;
  readonly border: string;
  readonly showLabels: boolean;
}

/**
 * An action without a target page doesn't count as opening one.
 */
const opensPage = ({ action }: BlueprintWidget) =>
  (action?.type === "open_page" || action?.type === "replace_page") && Boolean(action.targetPageId);

function colorsOf(widget: BlueprintWidget, border: string): readonly [fill: string, outline: string] {
  // Emphasis goes before linking: a primary button that opens a page is lime, not blue.
  if (widget.variant === "primary" || widget.type === "title-banner")
    return ["rgba(201, 235, 134, 0.28)", LIME];
  return opensPage(widget) ? ["rgba(118, 200, 232, 0.24)", SKY] : ["rgba(255, 255, 255, 0.08)", border];
}

function drawBlock(drawing: Drawing, widget: BlueprintWidget): void {
  const { context, scale, border, showLabels } = drawing;
  const { type, x, y, w, h } = widget;
  const [fill, outline] = colorsOf(widget, border);
  // Set before the special types branch off: the joystick takes its fill, outline and line width
  // from here.
  context.fillStyle = fill;
  context.strokeStyle = outline;
  context.lineWidth = 1.6 / scale;
  // The joystick and the skill bar replace the plain block altogether, label included.
  if (type === "joystick") return drawJoystick(context, widget);
  if (type === "skill-bar") return drawSkillBar(drawing, widget, outline);

  context.fillRect(x, y, w, h);
  context.strokeRect(x, y, w, h);
  const iconScale = iconScaleOf(widget);
  const short = Math.min(w, h);
  if (type === "slot-grid") drawSlots(drawing, widget);
  if (type === "minimap")
    drawRing(drawing, x + w / 2, y + 0.46 * h, Math.max(6, 0.32 * short), "rgba(201, 235, 134, 0.48)");
  if (type === "icon-button")
    drawRing(
      drawing,
      x + w / 2,
      y + 0.42 * h,
      Math.max(4, 0.24 * short * Math.min(1.45, iconScale)),
      opensPage(widget) ? "rgba(201, 235, 134, 0.65)" : "rgba(255, 255, 255, 0.38)",
    );
  // Smaller blocks go without a label: at scale 0.228 one needs about 123 by 53 units.
  if (showLabels && w * scale >= 28 && h * scale >= 12) drawLabel(drawing, widget);
}

/**
 * Missing, zero and unreadable scales count as 1; others are held to the range.
 */
const iconScaleOf = ({ iconScale }: BlueprintWidget) => clamp(Number(iconScale) || 1, 0.35, 2.2);

function drawRing({ context, scale }: Drawing, x: number, y: number, radius: number, color: string): void {
  context.beginPath();
  context.arc(x, y, radius, 0, 2 * Math.PI);
  context.strokeStyle = color;
  context.lineWidth = 1.2 / scale;
  context.stroke();
}

function drawJoystick(context: Painting, { x, y, w, h }: BlueprintWidget): void {
  // The radius stays at 8 or more, even where the block is smaller than that.
  const radius = Math.max(8, Math.min(w, h) / 2 - 2);
  for (const size of [radius, 0.4 * radius]) {
    context.beginPath();
    context.arc(x + w / 2, y + h / 2, size, 0, 2 * Math.PI);
    context.fill();
    context.stroke();
    // Takes effect in the second round, so the outer ring has the block's fill and the inner knob
    // this one.
    context.fillStyle = "rgba(201, 235, 134, 0.35)";
  }
}

function drawSkillBar({ context, scale }: Drawing, widget: BlueprintWidget, outline: string): void {
  const { x, y, w, h, props } = widget;
  context.setLineDash([4 / scale, 4 / scale]);
  context.strokeStyle = "rgba(118, 200, 232, 0.32)";
  context.strokeRect(x, y, w, h);
  // The dashes would otherwise carry over to the slots and to the blocks drawn later.
  context.setLineDash([]);

  const skills = props?.skills;
  // An empty list still shows one slot; anything but a list counts as four.
  const count = Array.isArray(skills) ? Math.max(1, skills.length) : 4;
  const gap = Math.max(4, Math.round(0.08 * Math.min(w, h)));
  const grown = Math.min(1.25, iconScaleOf(widget));
  // Slots are stacked only in a clearly tall bar; a single one is laid out as a row.
  const isVertical = h > 1.35 * w && count > 1;
  // The largest square that fits with full gaps. A 600×300 bar with four skills has a gap of 24
  // and a fit of min(294, 132), so 132.
  const fit = isVertical
    ? Math.min(w - 4, Math.floor((h - gap * (count - 1)) / count))
    : Math.min(h - 6, Math.floor((w - gap * (count - 1)) / count));
  // Caps a slot enlarged by the icon scale, counting on gaps of just 2 in a row.
  const room = isVertical ? w - 2 : Math.floor((w - 2 * (count - 1)) / count);
  const slot = Math.max(12, Math.min(room, Math.round(fit * grown)));
  const run = count * slot + (count - 1) * gap;
  // Centres the run, but never starts it before the bar's edge.
  const startX = isVertical ? x + (w - slot) / 2 : x + Math.max(0, (w - run) / 2);
  const startY = isVertical ? y + Math.max(0, (h - run) / 2) : y + (h - slot) / 2;

  context.fillStyle = "rgba(118, 200, 232, 0.2)";
  context.strokeStyle = outline;
  for (let i = 0; i < count; i++) {
    const along = i * (slot + gap);
    rrect(
      context,
      startX + (isVertical ? 0 : along),
      startY + (isVertical ? along : 0),
      slot,
      slot,
      0.22 * slot,
    );
    context.fill();
    context.stroke();
  }
}

function drawSlots({ context, scale }: Drawing, { x, y, w, h, props }: BlueprintWidget): void {
  const padding = 10;
  const gap = 6;
  // Missing or zero counts fall back to 5 by 4 before the limits apply.
  const cols = clamp(Math.round(Number(props?.cols) || 5), 2, 8);
  const rows = clamp(Math.round(Number(props?.rows) || 4), 2, 6);
  // What padding and gaps leave, shared evenly: 600 units in 5 columns give (600 - 20 - 24) / 5 =
  // 111.2.
  const cellW = (w - 2 * padding - gap * (cols - 1)) / cols;
  const cellH = (h - 2 * padding - gap * (rows - 1)) / rows;
  // Cells under 4 output pixels would blur together; this also stops sizes that padding has made
  // negative.
  if (Math.min(cellW, cellH) * scale < 4) return;
  context.strokeStyle = "rgba(118, 200, 232, 0.35)";
  context.lineWidth = 1 / scale;
  for (let i = 0; i < cols * rows; i++)
    context.strokeRect(
      x + padding + (i % cols) * (cellW + gap),
      y + padding + Math.floor(i / cols) * (cellH + gap),
      cellW,
      cellH,
    );
}

function drawLabel({ context, scale }: Drawing, { type, text, name, x, y, w, h }: BlueprintWidget): void {
  context.fillStyle = "#e7f5f2";
  // About 10 output pixels when the layout is shrunk: at scale 0.228 the font is 44 units. It
  // doesn't go below 10 units.
  context.font = `600 ${Math.max(10, Math.round(10 / scale))}px "Microsoft YaHei UI", sans-serif`;
  context.textAlign = "center";
  context.textBaseline = "middle";
  // The last argument condenses text that is wider than the block less 6 units.
  context.fillText((text || name || type).slice(0, 8), x + w / 2, y + h / 2, w - 6);
}

function drawFreeLayout(context: Painting, width: number, height: number): void {
  rrect(context, 22, 20, width - 44, height - 40, 10);
  context.setLineDash([5, 4]);
  context.strokeStyle = "rgba(118, 200, 232, 0.35)";
  context.stroke();
  context.setLineDash([]);
  context.textAlign = "center";
  context.textBaseline = "middle";
  context.fillStyle = LIME;
  context.font = 'bold 14px "Microsoft YaHei UI", sans-serif';
  context.fillText("✦ 自由布局模式", width / 2, height / 2 - 12);
  context.fillStyle = "#92aaa5";
  context.font = '11.5px "Microsoft YaHei UI", sans-serif';
  context.fillText("可自由选择分辨率、功能部件并由 AI 创意构图", width / 2, height / 2 + 14);
}

/** The blueprint as a picture for the agent, which follows its blocks; empty without a layout. */
export function renderLayoutGuideDataUrl(layout: BlueprintLayout | null | undefined): string {
  // Without a document there is no canvas to draw on, so the answer is empty there too.
  if (!layout || typeof document === "undefined") return "";
  const { W, H } = sizeOf(layout);
  const width = W >= H ? 640 : 360;
  // Keeps the layout's proportions down to a height of 240; a 2560×720 layout would get 180, and
  // its artboard is centred in the taller picture.
  const height = Math.max(240, Math.round((width * H) / Math.max(1, W)));
  const surface = createSurface(width, height, true);
  renderLayoutBlueprintCanvas(surface.canvas, layout, { width, height });
  return pngUrl(surface);
}
