/*
 * Paints a widget's frame, icon and corner marks onto a canvas context in the colours of the
 * view's theme. A frame is layered from the back: body, gloss, outer ring, then an inner line and
 * corner squares where there is room; a pixel view takes a separate path of plain rectangles. An
 * icon is the view's image if it has one, otherwise a glyph filled with a radial shine. Only the
 * glyph painter restores the context; the frame painters leave their last colour set, so each
 * layer needs its own set first.
 */
import { clamp } from "../../common/model/numbers.ts";
import type { Painting } from "../../common/stage/surface.ts";
import type { UiWidget } from "../contract.ts";
import { ICON_GLYPHS, type IconKey } from "../model/ui-model.served.ts";
import { roundRectPath } from "./rounded-rectangle.ts";
import { _drawCrispText } from "./text.ts";
import type { View } from "./view.ts";

/**
 * Own keys only, as `in` would also accept inherited names such as "toString", which have no
 * glyph.
 */
const isIcon = (key: string): key is IconKey => Object.hasOwn(ICON_GLYPHS, key);

/** Paints an icon into a square around a point. Its outline lies under the fill. */
export function drawGlyph(
  context: Painting,
  iconKey: string,
  cx: number,
  cy: number,
  size: number,
  fill: string | CanvasGradient,
  outline?: string,
): void {
  const path = new Path2D(ICON_GLYPHS[isIcon(iconKey) ? iconKey : "spark"]);
  context.save();
  // From here on one unit is 1/24 of the icon's side: at size 48 the outline's 2.2 comes out 4.4
  // wide, and the fill then hides its inner half.
  context.translate(cx - size / 2, cy - size / 2);
  context.scale(size / 24, size / 24);
  if (outline) {
    context.strokeStyle = outline;
    context.lineWidth = 2.2;
    context.lineJoin = "round";
    context.stroke(path);
  }
  context.fillStyle = fill;
  context.fill(path);
  context.restore();
}

export interface FrameOptions {
  /** Empty for the theme's own body. */
  readonly fill?: string;
  /**
   * Gives way to the accent colour while `hovered`; empty or absent means the theme's panel
   * border.
   */
  readonly border?: string;
  /**
   * Defaults to the theme's radius; pixel frames ignore it.
   */
  readonly radius?: number;
  /**
   * Wins over `danger`, and either of them wins over `fill`.
   */
  readonly primary?: boolean;
  readonly danger?: boolean;
  readonly hovered?: boolean;
}

/** What stands in for artwork that a widget doesn't have yet. */
export function _drawStyledFrame(
  context: Painting,
  x: number,
  y: number,
  w: number,
  h: number,
  view: View,
  options: FrameOptions = {},
): void {
  if (view.isPixel) return drawPixelFrame(context, x, y, w, h, view, options);
  const { theme } = view;
  const { fill, border, radius = theme.radius, primary, danger, hovered } = options;

  // The gradient runs from the box's top to its bottom in canvas coordinates, so it fits this box
  // only.
  const between = (top: string, bottom: string) => {
    const gradient = context.createLinearGradient(0, y, 0, y + h);
    gradient.addColorStop(0, top);
    gradient.addColorStop(1, bottom);
    return gradient;
  };
  if (primary) context.fillStyle = between(theme.accent, theme.panelBorder);
  else if (danger) context.fillStyle = between(theme.danger, "#7a1f24");
  else context.fillStyle = fill || between(theme.panelBg2, theme.panelBg);
  roundRectPath(context, x, y, w, h, radius);
  context.fill();

  // The gloss covers the upper 38 percent inside the border, 38 of a height of 100, and at least
  // 4.
  roundRectPath(context, x + 2, y + 2, w - 4, Math.max(4, 0.38 * h), Math.max(1, radius - 2));
  context.fillStyle = primary ? "rgba(255,255,255,0.22)" : "rgba(255,255,255,0.06)";
  context.fill();

  context.fillStyle = hovered ? theme.accent : border || theme.panelBorder;
  fillRing(context, x, y, w, h, radius, theme.borderWidth || 2);
  if (w >= 44 && h >= 36) {
    context.fillStyle = theme.panelInnerBorder;
    fillRing(context, x + 4, y + 4, w - 8, h - 8, Math.max(1, radius - 3), 1);
  }
  if (w >= 72 && h >= 44) drawCorners(context, x, y, w, h, view);
}

/** The line around a rounded rectangle, as the area between two: that takes the browser half the time of a stroke. */
function fillRing(
  context: Painting,
  x: number,
  y: number,
  w: number,
  h: number,
  radius: number,
  line: number,
): void {
  // A radius beyond half the shorter side would make the corners overlap.
  const bend = clamp(radius, 0, Math.min(w, h) / 2);
  const out = line / 2;
  // The line straddles the box's edge: for a line of 2 and a radius of 8, the outer shape is 1
  // larger with radius 9 and the inner 1 smaller with radius 7. Radii up to 1 become square
  // corners.
  roundRectPath(context, x - out, y - out, w + line, h + line, bend > 1 ? bend + out : 0);
  context.roundRect(x + out, y + out, w - line, h - line, bend > 1 ? Math.max(0, bend - out) : 0);
  // Both shapes are in one path, and even-odd leaves out what lies inside both. The default rule
  // would paint over the whole body.
  context.fill("evenodd");
}

const CORNER_SIZES: Readonly<Record<string, number>> = { scroll: 3.5, gothic: 3.5, brass: 3.5, cyber: 5 };

function drawCorners(context: Painting, x: number, y: number, w: number, h: number, { theme }: View): void {
  // An ornament without an entry in the table has no corner squares.
  const side = CORNER_SIZES[theme.ornament];
  if (!side) return;
  context.fillStyle = theme.accent;
  for (const left of [x + 6, x + w - 6 - side])
    for (const top of [y + 6, y + h - 6 - side]) context.fillRect(left, top, side, side);
}

/** Straight runs in whole steps, with the corners left out: a frame as it is drawn in pixel art. */
function drawPixelFrame(
  context: Painting,
  left: number,
  top: number,
  width: number,
  height: number,
  { project, theme }: View,
  { fill, border, primary, danger, hovered }: FrameOptions,
): void {
  // The side of one drawn pixel: 0 or nothing gives 2, and 0.4 rounds to 0 and is raised to 1.
  const p = clamp(Math.round(project.pixelScale || 2), 1, 6);
  const [x, y] = [Math.round(left), Math.round(top)];
  // Four steps is the least size at which the side runs below, `h - 4 * p` long, don't become
  // negative.
  const [w, h] = [Math.max(4 * p, Math.round(width)), Math.max(4 * p, Math.round(height))];
  const paint = (color: string, ...areas: [number, number, number, number][]) => {
    context.fillStyle = color;
    for (const area of areas) context.fillRect(...area);
  };
  paint(primary ? theme.accent : danger ? theme.danger : fill || theme.panelBg, [
    x + p,
    y + p,
    w - 2 * p,
    h - 2 * p,
  ]);
  // The side run starts below the top run, because translucent paint would show twice where they
  // overlap.
  paint(
    primary ? "rgba(255,255,255,0.28)" : "rgba(255,255,255,0.12)",
    [x + p, y + p, w - 2 * p, p],
    [x + p, y + 2 * p, p, h - 4 * p],
  );
  paint("rgba(0,0,0,0.26)", [x + p, y + h - 2 * p, w - 2 * p, p], [x + w - 2 * p, y + 2 * p, p, h - 4 * p]);
  // Each run stops one step short of both ends, which leaves the corners empty.
  paint(
    hovered ? theme.accent : border || theme.panelBorder,
    [x + p, y, w - 2 * p, p],
    [x + p, y + h - p, w - 2 * p, p],
    [x, y + p, p, h - 2 * p],
    [x + w - p, y + p, p, h - 2 * p],
  );
}

/** The widget's icon image, or its glyph as a medallion. */
export function _drawWidgetIcon(
  context: Painting,
  { iconUrl, iconKey }: UiWidget,
  cx: number,
  cy: number,
  size: number,
  view: View,
  color: string,
): void {
  const image = view.getImage(iconUrl);
  const r = size / 2;
  if (image) {
    context.drawImage(image, cx - r, cy - r, size, size);
    return;
  }
  // The glyph painter moves and scales the paint with the path: this is the icon's square as the path sees it.
  const glyph = 0.84 * size;
  // `r * unit` is 12 / 0.84, about 14.3, at any size, so the shine keeps its proportions.
  const unit = 24 / glyph;
  const shine = context.createRadialGradient(
    12 - 0.25 * r * unit,
    12 - 0.25 * r * unit,
    0.1 * r * unit,
    12,
    12,
    r * unit,
  );
  shine.addColorStop(0, "#ffffff");
  shine.addColorStop(0.28, color);
  shine.addColorStop(1, view.theme.panelBorder);
  drawGlyph(context, iconKey, cx, cy, glyph, shine, "rgba(0,0,0,0.45)");
}

/** What hangs in the upper corners of a widget: its badge, and in the editor a mark that it leads to a page. */
export function _drawBadgeAndCascade(context: Painting, widget: UiWidget, view: View): void {
  const { x, y, w, badge, action } = widget;
  const { theme } = view;
  if (badge) {
    // The pill reaches 2 beyond the widget's right edge and 4 above its top; the text is placed at
    // its centre, 14 and 9 further in.
    roundRectPath(context, x + w - 26, y - 4, 28, 18, 9);
    context.fillStyle = theme.danger;
    context.fill();
    context.strokeStyle = "#fff";
    context.lineWidth = 1.2;
    context.stroke();
    const { fontFamily } = theme;
    _drawCrispText(context, badge, x + w - 12, y + 5, view, { fontSize: 10, color: "#fff", fontFamily });
  }
  // An action without a target page gets no mark.
  const leads = (action?.type === "open_page" || action?.type === "replace_page") && action.targetPageId;
  if (!leads || view.playtestMode || view._suppressEditIndicators) return;
  roundRectPath(context, x + 2, y + 2, 18, 16, 4);
  context.fillStyle = "rgba(118, 200, 232, 0.9)";
  context.fill();
  _drawCrispText(context, "↳", x + 11, y + 10, view, {
    fontSize: 11,
    color: "#081820",
    fontFamily: "sans-serif",
  });
}
