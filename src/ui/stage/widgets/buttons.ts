import { numberOf, textOf } from "../../../common/fields.ts";
import { clamp } from "../../../common/model/numbers.ts";
import { isDark } from "../colors.ts";
import { roundRectPath } from "../rounded-rectangle.ts";
import type { FrameOptions } from "../styled-frame.ts";
import { dropShadow } from "../text.ts";
import type { View } from "../view.ts";
import {
  badge,
  fitted,
  frame,
  frameAt,
  hasWordart,
  icon,
  listIn,
  lineStyle,
  outlineFor,
  plainText,
  sizeOr,
  sliced,
  stretched,
  titleStyle,
  widgetText,
  type Look,
} from "./look.ts";

/** Dark letters would be hard to read on red. */
const colorOn = ({ primary, danger }: FrameOptions, { theme }: View) =>
  primary ? "#1c1205" : danger && isDark(theme.text) ? theme.titleColor : theme.text;

export function drawButton(look: Look): void {
  const { context, widget, view, isHovered, part, showsText, iconScale } = look;
  const { x, y, w, h, text, name, variant, iconUrl, iconKey, textColor, bgColor } = widget;
  const primary = variant === "primary";
  const danger = variant === "danger" || variant === "danger-icon";
  if (part) {
    sliced(look, part);
    if (isHovered) {
      context.save();
      context.globalAlpha *= 0.16;
      context.filter = "brightness(0) invert(1)"; // a white veil in the form of the picture
      sliced(look, part);
      context.restore();
    }
  } else frame(look, { primary, danger, fill: bgColor, hovered: isHovered });

  const label = text || name;
  const hasLabel = showsText && (label !== "" || hasWordart(look));
  const hasIcon = iconUrl !== "" || (iconKey !== "" && !part);
  const base = hasLabel ? Math.min(48, Math.round(0.58 * h)) : Math.round(0.68 * h);
  const size = Math.max(12, Math.min(Math.round(0.92 * h), Math.round(base * iconScale)));
  const lead = Math.max(24, Math.round(0.72 * size) + 10);
  if (hasIcon)
    icon(look, x + (hasLabel ? lead : w / 2), y + h / 2, size, primary ? "#2a1a06" : view.theme.accent);
  if (hasLabel) {
    const color = textColor || (part ? view.theme.text : colorOn({ primary, danger }, view));
    const shift = hasIcon ? Math.round(0.42 * lead) : 0;
    const room = Math.max(24, w - (hasIcon ? lead + Math.round(0.6 * size) + 12 : 20));
    widgetText(look, label, [x + w / 2 + shift, y + h / 2], [room, 0.78 * h], {
      ...titleStyle(look, 16),
      color,
      stroke: primary && !part ? "" : outlineFor(widget, view, color),
      maxWidth: room,
    });
  }
  badge(look);
}

export function drawIconButton(look: Look): void {
  const { context, widget, view, isHovered, part, showsText, iconScale } = look;
  const { x, y, w, h, text, variant, iconUrl, bgColor } = widget;
  const danger = variant === "danger-icon";
  const hasLabel = showsText && (text !== "" || hasWordart(look));
  const height = hasLabel ? Math.max(28, h - 22) : h;
  const room = Math.min(w, height);
  const grown = iconScale <= 1 ? iconScale : 1 + 0.35 * (iconScale - 1);
  const side = Math.max(16, Math.min(Math.round(1.15 * Math.max(w, height)), Math.round(room * grown)));
  const centre = [x + w / 2, y + height / 2] as const;
  const square = (fill: string) =>
    frameAt(look, centre[0] - side / 2, centre[1] - side / 2, side, side, {
      danger,
      fill,
      hovered: isHovered,
    });

  if (part) {
    fitted(look, part, centre, [w, height], [room, room], iconUrl ? 1 : iconScale);
    if (iconUrl) icon(look, ...centre, Math.min(0.95 * Math.max(w, height), 0.68 * room * iconScale));
  } else if (iconUrl && !bgColor) {
    const image = view.getImage(iconUrl);
    if (image) {
      context.save();
      if (isHovered) dropShadow(context, view, view.theme.accent, 12, 0);
      fitted(look, image, centre, [w, height], [room, room], iconScale);
      context.restore();
    } else square("");
  } else {
    square(bgColor);
    const size = Math.max(10, Math.min(0.92 * side, 0.62 * room * iconScale));
    icon(look, ...centre, size, danger ? "#ffe8e6" : view.theme.accent);
  }
  if (hasLabel)
    widgetText(look, text, [x + w / 2, y + height + 11], [w + 10, 22], {
      ...titleStyle(look, 13),
      maxWidth: w + 10,
    });
  badge(look);
}

export function drawTabBar(look: Look): void {
  const { context, widget, view, isHovered, part, showsText, titleColor, textColor } = look;
  const { x, y, w, h, text, props, textAlign } = widget;
  const given = listIn(props, "tabs");
  const labels = given.length > 0 ? given.map(textOf) : (text || "总览|详情").split("|").filter(Boolean);
  const active = numberOf(props?.activeIndex);
  const count = Math.max(1, labels.length);
  const width = (w - 8 * (count - 1)) / count;
  const leftOf = (tab: number) => x + tab * (width + 8);
  if (part) {
    stretched(look, part);
    if (view.playtestMode && labels.length > 0) {
      const left = leftOf(clamp(active, 0, labels.length - 1));
      roundRectPath(context, left + 1, y + 1, width - 2, h - 2, Math.min(10, view.theme.radius));
      context.strokeStyle = view.theme.accent;
      context.lineWidth = 2;
      context.stroke();
    }
  }
  for (const [tab, label] of labels.entries()) {
    const isActive = tab === active;
    const left = leftOf(tab);
    if (!part) frameAt(look, left, y, width, h, { primary: isActive, hovered: isHovered && isActive });
    if (!showsText) continue;
    const align = textAlign || "center";
    const anchor = { left: left + 12, center: left + width / 2, right: left + width - 12 }[align];
    const color = widget.textColor || (part ? titleColor : isActive ? "#1a1106" : textColor);
    plainText(look, label, anchor, y + h / 2, {
      ...lineStyle(look, color, isActive ? "700" : "600"),
      fontSize: sizeOr(look, Math.max(16, Math.round(0.36 * h))),
      align,
      maxWidth: Math.max(24, width - 16),
    });
  }
  badge(look);
}

export function drawToggleRow(look: Look): void {
  const { context, widget, view, isHovered, showsText, titleColor } = look;
  const { x, y, w, h, text, subtitle, badge: state, bgColor } = widget;
  const size = sizeOr(look, 16);
  frame(look, { fill: bgColor, hovered: isHovered });
  if (showsText) {
    const line = { align: "left", maxWidth: w - 120 } as const;
    plainText(look, text || "设置项", x + 18, y + 0.36 * h, {
      ...lineStyle(look, titleColor),
      ...line,
      fontSize: size,
    });
    plainText(look, subtitle, x + 18, y + 0.7 * h, {
      ...line,
      fontSize: Math.max(11, Math.round(0.75 * size)),
      fontWeight: "500",
      color: view.theme.muted,
    });
  }
  roundRectPath(context, x + w - 92, y + h / 2 - 14, 74, 28, 14);
  context.fillStyle = view.theme.accent;
  context.fill();
  plainText(look, state || "开启", x + w - 55, y + h / 2, {
    fontSize: clamp(Math.round(0.8 * size), 12, 18),
    color: "#14110a",
  });
}

export function drawJoystick({ context, widget, view }: Look): void {
  const { x, y, w, h } = widget;
  const radius = Math.max(0, Math.min(w, h) / 2 - 4);
  context.beginPath();
  context.arc(x + w / 2, y + h / 2, radius, 0, 2 * Math.PI);
  context.fillStyle = view.theme.panelBg;
  context.fill();
  context.strokeStyle = view.theme.panelBorder;
  context.lineWidth = 2.5;
  context.stroke();
  context.save();
  context.globalAlpha *= 0.78;
  context.beginPath();
  context.arc(x + w / 2, y + h / 2, 0.42 * radius, 0, 2 * Math.PI);
  context.fillStyle = view.theme.accent;
  context.fill();
  context.restore();
}
