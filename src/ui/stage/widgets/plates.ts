/*
 * Paints the widgets that are mainly a plate or a picture, from plain panels and title banners to
 * cards, the minimap and single images. Each painter reads what it needs from the Look and leaves
 * nothing behind but marks on the canvas. Where the widget's own artwork has loaded, it usually
 * takes the place of the themed frame, and the painter follows a shorter path with fewer parts.
 * The order of calls is the stacking order: background, then icon or map, then text, and the badge
 * last where there is one.
 */
import { roundRectPath } from "../rounded-rectangle.ts";
import { dropShadow } from "../text.ts";
import {
  badge,
  fitted,
  frame,
  hasWordart,
  icon,
  outlineOnPanel,
  plainText,
  sideOf,
  sizeOr,
  sliced,
  stretched,
  titleStyle,
  widgetText,
  type Look,
} from "./look.ts";

export function drawPanel(look: Look): void {
  const { context, widget, view, isHovered, part } = look;
  const { x, y, w, h, bgColor, borderColor } = widget;
  if (!part) return frame(look, { fill: bgColor, border: borderColor, hovered: isHovered });
  sliced(look, part);
  // Artwork has no frame that could show the hover, so an accent outline does it, and only while
  // playtesting.
  if (!isHovered || !view.playtestMode) return;
  context.strokeStyle = view.theme.accent;
  context.lineWidth = 1.5;
  context.strokeRect(x, y, w, h);
}

export function drawTitleBanner(look: Look): void {
  const { widget, view, isHovered, part, showsText, iconScale } = look;
  const { x, y, w, h, text, subtitle, textMode, iconUrl, iconKey, bgColor, borderColor } = widget;
  if (part) sliced(look, part);
  else frame(look, { fill: bgColor, border: borderColor || view.theme.accent, hovered: isHovered });
  if (!part && (iconUrl || iconKey)) {
    // The scaled size is cut at 0.86 of the height and never falls below 14. At h 80 a scale of 1
    // gives 36, while 2.2 would give 79 and is cut to 69.
    const size = Math.max(14, Math.min(Math.round(0.86 * h), Math.round(Math.min(36, 0.56 * h) * iconScale)));
    icon(look, x + Math.max(24, Math.round(0.78 * size)), y + h / 2, size);
  }
  if (!showsText) return;
  const hasSubtitle = subtitle !== "";
  // The room lies in the middle of the box, so space kept for the icon on the left is also lost on
  // the right: w 400 without artwork leaves 312, and left-aligned text begins at x + 44.
  const room = part ? w - 24 : w - 88;
  const align = widget.textAlign || "center";
  widgetText(
    look,
    text || "界面标题",
    [sideOf(x, w, room, align), y + (hasSubtitle ? 0.42 : 0.52) * h],
    [room, (hasSubtitle ? 0.6 : 0.78) * h],
    // A low banner has room for both lines only if the upper one is smaller.
    { ...titleStyle(look, 28), align, maxWidth: room, maxHeight: hasSubtitle ? 0.45 * h : 0 },
  );
  if (hasSubtitle && textMode !== "image")
    plainText(look, subtitle, x + w / 2, y + 0.77 * h, {
      fontSize: Math.max(11, Math.round(0.42 * sizeOr(look, 26))),
      fontWeight: "500",
      color: view.theme.muted,
      maxWidth: w - 48,
    });
}

export function drawCard(look: Look): void {
  const { widget, view, isHovered, part, showsText, titleColor, outline, iconScale } = look;
  const { x, y, w, h, text, subtitle, bgColor } = widget;
  const middle = x + w / 2;
  const title = { fontSize: sizeOr(look, 16), color: titleColor, maxWidth: w - 24 };
  if (part) {
    sliced(look, part);
    // Wordart covers the middle of the artwork, while ordinary text stands near the lower edge.
    // Neither gets the placeholder title that the framed card has.
    if (showsText && hasWordart(look)) widgetText(look, text, [middle, y + 0.5 * h], [w - 24, 0.65 * h]);
    else if (showsText) plainText(look, text, middle, y + h - 26, { ...title, stroke: outline });
    return badge(look);
  }
  frame(look, { fill: bgColor, hovered: isHovered });
  // With w 160, h 200 and scale 1 this is min(72, 70) = 70, well under the next line's limit of
  // 115, which only matters for large scales.
  const fit = Math.round(Math.min(Math.round(0.36 * h), Math.round(0.44 * w)) * iconScale);
  const size = Math.max(16, Math.min(Math.round(0.72 * Math.min(w, h)), fit));
  icon(look, middle, y + 18 + size / 2, size);
  if (showsText) {
    widgetText(look, text || "卡片标题", [middle, y + 32 + size], [w - 24, 34], {
      ...title,
      stroke: outlineOnPanel(look, titleColor),
    });
    for (const [i, line] of subtitle.split("\n").entries())
      plainText(look, line, middle, y + 56 + size + 19 * i, {
        fontSize: 12,
        fontWeight: "500",
        color: view.theme.muted,
        maxWidth: w - 24,
      });
  }
  badge(look);
}

export function drawMinimap(look: Look): void {
  const { context, widget, view, isHovered, part, showsText, titleColor, outline } = look;
  const { x, y, w, h, text, bgColor } = widget;
  const name = (line: string, fontSize: number, stroke: string) =>
    widgetText(look, line, [x + w / 2, y + h - 14], [w - 16, 20], {
      fontSize,
      color: titleColor,
      stroke,
      maxWidth: w - 16,
    });
  if (part) {
    stretched(look, part);
    if (showsText && text) name(text, sizeOr(look, 12), outline);
    return badge(look);
  }
  frame(look, { fill: bgColor, hovered: isHovered });
  const height = showsText ? h - 36 : h - 16;
  const [cx, cy] = [x + w / 2, y + 8 + height / 2];
  // The clip gives the map its rounded corners and lasts until restore. The name stands below the
  // clipped area, so it would be cut away if it were drawn before that.
  context.save();
  roundRectPath(context, x + 8, y + 8, w - 16, height, Math.max(4, view.theme.radius - 4));
  context.clip();
  const map = view.getImage(view.project.referenceMapImageUrl);
  if (map) context.drawImage(map, x + 8, y + 8, w - 16, height);
  else {
    context.fillStyle = "#18322e";
    context.fillRect(x + 8, y + 8, w - 16, height);
    context.beginPath();
    context.arc(cx, cy, 26, 0, 2 * Math.PI);
    context.strokeStyle = "rgba(118,200,232,0.35)";
    context.lineWidth = 1;
    context.stroke();
  }
  context.restore();
  context.beginPath();
  context.arc(cx, cy, 4.5, 0, 2 * Math.PI);
  context.fillStyle = "#ffe57f";
  context.fill();
  if (showsText) name(text || "小地图", 11.5, outlineOnPanel(look, titleColor));
  badge(look);
}

export function drawImageWidget(look: Look): void {
  const { context, widget, view, isHovered, part, iconScale } = look;
  const image = view.getImage(widget.iconUrl) ?? part;
  if (image) {
    const { x, y, w, h } = widget;
    context.save();
    if (isHovered && view.playtestMode) dropShadow(context, view, view.theme.accent, 10, 0);
    // The box doubles as the usual size, so an image that reports a natural size of 0 is fitted as
    // if it had the form of the box.
    fitted(look, image, [x + w / 2, y + h / 2], [w, h], [w, h], iconScale);
    context.restore();
  } else frame(look, { fill: "rgba(118,200,232,0.12)" });
  badge(look);
}

/** An effect's own layer shows nothing but the effect; in the editor it needs something to take hold of. */
export function drawEffectLayer(look: Look): void {
  const { context, widget, view } = look;
  const { x, y, w, h, name } = widget;
  if (view.playtestMode || view._suppressEditIndicators) return;
  // Without the restore, the dash pattern would carry over to the strokes of whatever is painted
  // next.
  context.save();
  context.setLineDash([4, 4]);
  context.strokeStyle = "rgba(255, 229, 153, 0.55)";
  context.lineWidth = 1;
  context.strokeRect(x, y, w, h);
  context.restore();
  plainText(look, `✨ ${name || "特效图层"}`, x + w / 2, y + h - 12, { fontSize: 11, color: "#ffe599" });
}
