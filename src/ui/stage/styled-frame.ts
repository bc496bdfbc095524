/*
 * Paints a frame in layers: body, sheen, border, inner line and corner marks, each over the one
 * before. The theme supplies whatever the options leave open, and small or very round frames go
 * without the finer layers. In pixel style a separate routine paints everything as plain
 * rectangles in whole steps, without radius or corner marks.
 */
import { clamp } from "../../common/model/numbers.ts";
import type { Painting } from "../../common/stage/surface.ts";
import { roundRectPath } from "./rounded-rectangle.ts";
import type { View } from "./view.ts";

export interface FrameOptions {
  /** Empty for the theme's own body. */
  readonly fill?: string;
  readonly border?: string;
  readonly radius?: number;
  /**
   * Wins over danger, and both win over fill.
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

  const between = (top: string, bottom: string) => {
    // Coordinates are the context's own, not the frame's, so the gradient has to start at y.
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

  // The radius that the box really allows, since a corner can't exceed half of a side.
  const bend = Math.min(radius, w / 2, h / 2);
  const sheen = Math.max(4, 0.38 * h);
  // For h 40 the sheen is 15.2 high and the limit 15.6: a radius of 20 is clipped, one of 12
  // isn't.
  const isRound = bend > sheen / 2 + 8;
  if (isRound) {
    // The clip takes the body's path that was just filled, so it must come before the sheen's
    // path. It is undone before the border, half of which lies outside the body.
    context.save();
    context.clip(); // its sheen would reach out at the sides
  }
  roundRectPath(context, x + 2, y + 2, w - 4, sheen, Math.max(1, radius - 2));
  context.fillStyle = primary ? "rgba(255,255,255,0.22)" : "rgba(255,255,255,0.06)";
  context.fill();
  if (isRound) context.restore();

  context.fillStyle = hovered ? theme.accent : border || theme.panelBorder;
  fillRing(context, x, y, w, h, radius, theme.borderWidth || 2);
  // Smaller frames have no room for a second line inside the border.
  if (w >= 44 && h >= 36) {
    context.fillStyle = theme.panelInnerBorder;
    fillRing(context, x + 4, y + 4, w - 8, h - 8, Math.max(1, radius - 3), 1);
  }
  const hasCorners = bend <= 20; // rounder ones would leave the marks outside
  if (w >= 72 && h >= 44 && hasCorners) drawCorners(context, x, y, w, h, view);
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
  const bend = clamp(radius, 0, Math.min(w, h) / 2);
  const out = line / 2;
  roundRectPath(context, x - out, y - out, w + line, h + line, bend > 1 ? bend + out : 0);
  context.roundRect(x + out, y + out, w - line, h - line, bend > 1 ? Math.max(0, bend - out) : 0);
  // The inner area lies in both shapes, so the even-odd rule leaves it empty.
  context.fill("evenodd");
}

const CORNER_SIZES: Readonly<Record<string, number>> = { scroll: 3.5, gothic: 3.5, brass: 3.5, cyber: 5 };

function drawCorners(context: Painting, x: number, y: number, w: number, h: number, { theme }: View): void {
  // An ornament without an entry gets no marks.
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
  const p = clamp(Math.round(project.pixelScale || 2), 1, 6);
  const [x, y] = [Math.round(left), Math.round(top)];
  // At least four steps each way, so that the side strips below never get a negative length.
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
  // The left strip starts one step lower than the top one: where translucent strips overlapped,
  // the corner would be lighter.
  paint(
    primary ? "rgba(255,255,255,0.28)" : "rgba(255,255,255,0.12)",
    [x + p, y + p, w - 2 * p, p],
    [x + p, y + 2 * p, p, h - 4 * p],
  );
  paint("rgba(0,0,0,0.26)", [x + p, y + h - 2 * p, w - 2 * p, p], [x + w - 2 * p, y + 2 * p, p, h - 4 * p]);
  paint(
    hovered ? theme.accent : border || theme.panelBorder,
    [x + p, y, w - 2 * p, p],
    [x + p, y + h - p, w - 2 * p, p],
    [x, y + p, p, h - 2 * p],
    [x + w - p, y + p, p, h - 2 * p],
  );
}
