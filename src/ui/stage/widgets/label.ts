/*
 * Draws a widget that is nothing but text. Vertical, single-line and image texts go to widgetText
 * in one piece, while several horizontal lines are placed one by one with plainText.
 */
import { plainText, sizeOr, titleStyle, widgetText, type Look } from "./look.ts";

export function drawTextLabel(look: Look): void {
  const { widget, showsText } = look;
  if (!showsText) return;
  const { x, y, w, h, textAlign, textDirection, textMode, textStrokeWidth, textShadow } = widget;
  const text = widget.text || "双击编辑文字";
  const lines = text.split("\n");
  const isVertical = textDirection === "vertical";
  const align = isVertical ? "center" : textAlign || "center";
  const anchor = { left: x + 2, center: x + w / 2, right: x + w - 2 }[align];
  const size = sizeOr(look, 20);
  const style = {
    ...titleStyle(look, 20),
    align,
    maxWidth: Math.max(20, w + 4),
  } as const;
  if (isVertical || lines.length === 1 || textMode === "image")
    return widgetText(look, text, [anchor, y + h / 2], [w + 4, h], {
      ...style,
      maxHeight: Math.max(12, 0.96 * h),
    });

  const room = Math.max(12, h / lines.length);
  // Lines share the height but stand at most 1.25 font sizes apart: h 100, two lines and size 20
  // give a step of 25, so they stand 12.5 above and below the middle.
  const step = Math.max(14, Math.min(room, 1.25 * size));
  for (const [i, line] of lines.entries())
    plainText(look, line, anchor, y + h / 2 + (i - (lines.length - 1) / 2) * step, {
      ...style,
      strokeWidth: textStrokeWidth,
      shadow: textShadow !== false,
      maxHeight: 0.96 * room,
    });
}
