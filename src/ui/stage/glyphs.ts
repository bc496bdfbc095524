import type { Painting } from "../../common/stage/surface.ts";
import type { UiWidget } from "../contract.ts";
import { ICON_GLYPHS, type IconKey } from "../model/ui-model.served.ts";
import type { View } from "./view.ts";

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
