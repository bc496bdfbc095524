/*
 * Paints the widgets that report a state: avatar, resource bar, progress bar, quest tracker and
 * chat box. Each painter divides on whether the artwork has loaded: if so, it is stretched over
 * the box with little or nothing added, else a themed frame is filled with icons, bars and texts.
 * Sizes derive from the box, the font size and the icon scale, with lower limits that keep parts
 * visible in small widgets. Nothing is remembered between calls, so a change of the widget shows
 * as soon as it is painted again.
 */
import { fieldsOf, numberOf, textOf } from "../../../common/fields.ts";
import { clamp } from "../../../common/model/numbers.ts";
import { drawGlyph } from "../glyphs.ts";
import { roundRectPath } from "../rounded-rectangle.ts";
import {
  badge,
  frame,
  frameAt,
  hasWordart,
  icon,
  listIn,
  lineStyle,
  outlineOnPanel,
  plainText,
  sideOf,
  sizeOr,
  stretched,
  titleStyle,
  widgetText,
  type Look,
} from "./look.ts";

export function drawAvatar(look: Look): void {
  const { widget, view, isHovered, part, showsText, iconScale } = look;
  const { x, y, w, h, text, subtitle, iconUrl, textMode, bgColor } = widget;
  // The portrait's upper limit, whatever the scale. At w 200 and h 80 it is 74: scale 1 gives a
  // side of 66, and scale 2 would give 132 but stops at 74.
  const fit = Math.round(Math.min(0.62 * w, h - 6));
  const side = Math.max(18, Math.min(fit, Math.round(Math.max(22, h - 14) * iconScale)));
  const top = y + (h - side) / 2;
  const portrait = [x + 7 + side / 2, top + side / 2] as const;
  if (part) {
    stretched(look, part);
    if (iconUrl) icon(look, ...portrait, 0.78 * side);
  } else {
    frame(look, { fill: bgColor, hovered: isHovered });
    // A radius of half the side turns the square frame into a ring around the portrait.
    frameAt(look, x + 7, top, side, side, { border: view.theme.accent, radius: Math.round(side / 2) });
    icon(look, ...portrait, Math.min(0.9 * side, 0.68 * side * Math.max(0.85, iconScale)));
  }
  if (showsText) {
    const size = sizeOr(look, 16);
    const left = x + side + 16;
    const room = Math.max(28, w - side - 24);
    // An image is placed by its middle but a left-aligned line by its beginning, so x depends on
    // which of them will be drawn. While getImage returns null, the text is placed as a line.
    const isImage = textMode === "image" && view.getImage(widget.textImageUrl) !== null;
    widgetText(look, text || "冒险者", [isImage ? left + room / 2 : left, y + 0.36 * h], [room, 0.45 * h], {
      ...titleStyle(look, 16),
      align: isImage ? "center" : "left",
      maxWidth: room,
    });
    // The placeholder level belongs to the framed form; over artwork only a subtitle that was
    // really given appears.
    if (subtitle || !part)
      plainText(look, subtitle || "Lv.60", left, y + 0.7 * h, {
        fontSize: Math.max(11, Math.round(0.75 * size)),
        fontWeight: "500",
        color: view.theme.muted,
        align: "left",
        maxWidth: room,
      });
  }
  badge(look);
}

/**
 * For values taken from the text, icons start over after the third while colours stay with the
 * last, so a fourth value gets a coin in the third colour.
 */
const CURRENCY_ICONS = ["coin", "gem", "bolt"];
const CURRENCY_COLORS = ["#ffd166", "#72efdd", "#a8f085"];

export function drawResourceBar(look: Look): void {
  const { context, widget, view, isHovered, part, showsText, textColor } = look;
  const { x, y, w, h, text, props, bgColor } = widget;
  if (part) {
    stretched(look, part);
    const align = widget.textAlign || "center";
    if (showsText && hasWordart(look)) widgetText(look, text, [x + w / 2, y + h / 2], [w - 16, h - 8]);
    else if (showsText && text)
      widgetText(look, text, [sideOf(x, w, w - 20, align), y + h / 2], [w - 20, 0.78 * h], {
        ...titleStyle(look, 15),
        align,
        maxWidth: w - 20,
      });
    return badge(look);
  }
  frame(look, { fill: bgColor, hovered: isHovered });
  // Items in the props win over the text, which is otherwise split at each bar sign. Splitting
  // yields at least one part even without a separator, so the division by items.length below never
  // meets a zero.
  const given = listIn(props, "items").map(fieldsOf);
  const items =
    given.length > 0
      ? given.map((item) => ({ value: textOf(item.val), icon: textOf(item.icon) || "coin" }))
      : (text || "1000|500|120")
          .split("|")
          .map((value, i) => ({ value, icon: CURRENCY_ICONS[i % CURRENCY_ICONS.length] ?? "coin" }));
  const width = w / items.length;
  const drawn = Math.round(Math.min(22, 0.48 * h) * look.iconScale);
  const size = Math.max(10, Math.min(Math.round(0.78 * h), drawn));
  // Offsets from the left of a cell, both growing with the icon. At size 22 the icon's middle is
  // at 17 + 5 = 22 and the value begins at 22 + 14 + 6 = 42.
  const iconAt = Math.max(14, Math.round(0.75 * size) + 5);
  const valueAt = iconAt + Math.round(0.65 * size) + 6;
  for (const [i, item] of items.entries()) {
    const left = x + i * width;
    if (i > 0) {
      context.beginPath();
      context.moveTo(left, y + 8);
      context.lineTo(left, y + h - 8);
      context.strokeStyle = view.theme.panelInnerBorder;
      context.lineWidth = 1;
      context.stroke();
    }
    drawGlyph(context, item.icon, left + iconAt, y + h / 2, size, CURRENCY_COLORS[Math.min(i, 2)] ?? "");
    if (showsText)
      plainText(look, item.value, left + valueAt, y + h / 2, {
        ...lineStyle(look, textColor),
        fontSize: sizeOr(look, 14),
        align: "left",
        maxWidth: Math.max(20, width - valueAt - 6),
      });
  }
  badge(look);
}

export function drawProgressBar(look: Look): void {
  const { widget, view, isHovered, part, showsText, titleColor } = look;
  const { x, y, w, h, text, subtitle, variant, props, bgColor } = widget;
  const { theme } = view;
  if (part) {
    stretched(look, part);
    if (showsText && text)
      widgetText(look, text, [x + w / 2, y + h / 2], [w - 20, 0.75 * h], {
        ...titleStyle(look, 14),
        maxWidth: w - 20,
      });
    // Artwork stands for the whole bar, so the hp and mp values have no effect on this path.
    return;
  }
  frame(look, { fill: bgColor, hovered: isHovered });
  // Values are fractions, not percentages: 0.5 is half and 84 counts as full. The lower limit of
  // 0.05 leaves a sliver of colour even at 0.
  const filled = (field: string, usual: number) => clamp(numberOf(props?.[field], usual), 0.05, 1);
  const bar = (left: number, top: number, width: number, height: number, radius: number, color: string) => {
    roundRectPath(look.context, left, top, width, height, radius);
    look.context.fillStyle = color;
    look.context.fill();
  };
  const hp = filled("hp", 0.8);
  if (variant === "boss") {
    const size = sizeOr(look, 15);
    if (showsText) {
      plainText(look, text || "首领", x + 16, y + 16, {
        ...lineStyle(look, titleColor),
        fontSize: size,
        align: "left",
      });
      plainText(look, subtitle, x + w - 16, y + 16, {
        fontSize: Math.max(10, Math.round(0.78 * size)),
        color: theme.accent,
        stroke: outlineOnPanel(look, theme.accent),
        align: "right",
      });
    }
    bar(x + 12, y + 30, w - 24, 18, 5, "rgba(0,0,0,0.5)");
    // The fill is inset by 2 from its track, and only the inner width is scaled: w 400 at 0.8
    // gives 372 * 0.8 = 297.6.
    bar(x + 14, y + 32, (w - 28) * hp, 14, 4, theme.danger);
    return;
  }
  const size = sizeOr(look, 12);
  bar(x + 10, y + 8, w - 20, 16, 4, "rgba(0,0,0,0.45)");
  bar(x + 11, y + 9, (w - 22) * hp, 14, 3, theme.danger);
  bar(x + 10, y + 30, w - 20, 14, 4, "rgba(0,0,0,0.45)");
  bar(x + 11, y + 31, (w - 22) * filled("mp", 0.65), 12, 3, theme.mpColor);
  if (!showsText) return;
  // The empty stroke has to come after the spread, since it replaces the outline that lineStyle
  // may have set. The letters stand on the bar, hence white as the fallback instead of the title
  // colour.
  plainText(look, text || "HP 84%", x + w / 2, y + 16, {
    ...lineStyle(look, widget.textColor || "#fff"),
    fontSize: size,
    stroke: "",
  });
  plainText(look, subtitle || "MP 76%", x + w / 2, y + 37, {
    fontSize: Math.max(10, size - 1),
    color: "#eef8ff",
  });
}

export function drawQuestTracker(look: Look): void {
  const { widget, view, isHovered, part, showsText, titleColor, iconScale } = look;
  const { x, y, w, text, subtitle, bgColor } = widget;
  if (part) return stretched(look, part);
  frame(look, { fill: bgColor, hovered: isHovered });
  if (!showsText) return;
  const size = sizeOr(look, 15);
  const drawn = Math.max(12, Math.min(40, Math.round(20 * iconScale)));
  // The title keeps clear of the icon as that grows: scale 1 gives an icon of 20 and a start at
  // 38, scale 2 gives 40 and 58. With small icons it stays at 36.
  const left = Math.max(36, drawn + 18);
  icon(look, x + Math.max(20, Math.round(0.7 * drawn) + 8), y + 24, drawn);
  plainText(look, text || "主线任务", x + left, y + 24, {
    ...lineStyle(look, titleColor),
    fontSize: size,
    align: "left",
    maxWidth: Math.max(24, w - left - 10),
  });
  plainText(look, subtitle, x + 16, y + 58, {
    fontSize: Math.max(11, Math.round(0.8 * size)),
    fontWeight: "500",
    color: view.theme.muted,
    align: "left",
    maxWidth: w - 28,
  });
}

export function drawChatBox(look: Look): void {
  const { widget, view, isHovered, part, showsText, textColor } = look;
  const { x, y, w, text, bgColor } = widget;
  if (part) return stretched(look, part);
  frame(look, { fill: bgColor, hovered: isHovered });
  if (!showsText) return;
  const size = sizeOr(look, 13);
  const height = Math.max(18, Math.round(1.55 * size));
  // Lines after the fourth are dropped whatever the height of the box. At font size 13 the lines
  // are 20 apart, so they stand at y + 20, 40, 60 and 80.
  for (const [i, line] of text.split("\n").slice(0, 4).entries()) {
    const color = i === 0 ? widget.textColor || view.theme.accent : textColor;
    // The first line is set off in the accent colour unless the widget has a text colour. The
    // stroke given after lineStyle overrides its outline, so that the panel's brightness decides.
    plainText(look, line, x + 12, y + 20 + i * height, {
      ...lineStyle(look, color, "500"),
      fontSize: size,
      stroke: outlineOnPanel(look, color),
      align: "left",
      maxWidth: w - 24,
    });
  }
}
