import { listOf } from "../../../common/fields.ts";
import type { Painting } from "../../../common/stage/surface.ts";
import type { UiWidget } from "../../contract.ts";
import { iconColor } from "../../model/ui-model.served.ts";
import { _drawBadgeAndCascade } from "../badge.ts";
import { _drawWidgetIcon } from "../glyphs.ts";
import { isDark } from "../colors.ts";
import { _drawNineSliceOrStretch } from "../nine-slice.ts";
import { _drawStyledFrame, type FrameOptions } from "../styled-frame.ts";
import { _drawCrispText, _drawTextOrWordart, type TextOptions } from "../text.ts";
import type { View } from "../view.ts";

/** What the painter of a widget's type goes by. */
export interface Look {
  readonly context: Painting;
  readonly widget: UiWidget;
  readonly view: View;
  readonly isHovered: boolean;
  /** The widget's own artwork, once it has loaded. */
  readonly part: HTMLImageElement | null;
  readonly showsText: boolean;
  readonly textColor: string;
  readonly titleColor: string;
  /** Of texts in the title colour. */
  readonly outline: string;
  readonly fontFamily: string;
  readonly iconScale: number;
}

export const frame = (look: Look, options: FrameOptions = {}): void => {
  const { x, y, w, h } = look.widget;
  frameAt(look, x, y, w, h, options);
};

export const frameAt = (
  { context, view }: Look,
  x: number,
  y: number,
  w: number,
  h: number,
  options: FrameOptions,
): void => _drawStyledFrame(context, x, y, w, h, view, options);

/** The widget's artwork over its whole box. */
export function stretched({ context, widget: { x, y, w, h } }: Look, part: HTMLImageElement): void {
  context.drawImage(part, x, y, w, h);
}

/** The widget's artwork over its box, with its corners as they were drawn. */
export function sliced({ context, widget, view }: Look, part: HTMLImageElement): void {
  const { x, y, w, h, nineSlice } = widget;
  _drawNineSliceOrStretch(context, part, x, y, w, h, nineSlice, view.project);
}

/** An image in the middle of an area, as large as fits without changing its form, times a scale. */
export function fitted(
  { context }: Look,
  image: HTMLImageElement,
  [cx, cy]: readonly [number, number],
  [w, h]: readonly [number, number],
  [usualWidth, usualHeight]: readonly [number, number],
  scale: number,
): void {
  const [width, height] = [image.naturalWidth || usualWidth, image.naturalHeight || usualHeight];
  const fit = Math.min(w / width, h / height) * scale;
  context.drawImage(image, cx - (width * fit) / 2, cy - (height * fit) / 2, width * fit, height * fit);
}

export const icon = (
  { context, widget, view }: Look,
  cx: number,
  cy: number,
  size: number,
  color = view.theme.accent,
): void => _drawWidgetIcon(context, widget, cx, cy, size, view, iconColor(widget, view.theme, color));

export const badge = ({ context, widget, view }: Look): void => _drawBadgeAndCascade(context, widget, view);

/** One line, in the widget's font unless another is given. */
export const plainText = (
  { context, view, fontFamily }: Look,
  text: string,
  x: number,
  y: number,
  options: TextOptions,
): void => _drawCrispText(context, text, x, y, view, { fontFamily, ...options });

/** A text in the form that the widget asks for, which may be an image. */
export const widgetText = (
  { context, widget, view, fontFamily }: Look,
  text: string,
  [x, y]: readonly [number, number],
  [w, h]: readonly [number, number],
  options: TextOptions = {},
): void => _drawTextOrWordart(context, widget, text, x, y, w, h, view, { fontFamily, ...options });

/** How the widget wants its plain lines in a colour: with what weight, outline and shadow. */
export const lineStyle = ({ widget, view }: Look, color: string, usualWeight = "700"): TextOptions => ({
  color,
  fontWeight: widget.fontWeight || usualWeight,
  stroke: widget.textStrokeWidth > 0 ? outlineFor(widget, view, color) : "",
  strokeWidth: widget.textStrokeWidth,
  shadow: widget.textShadow !== false,
});

/** For texts that stand on a dark panel without an outline; on a light one light letters would drown. */
export const outlineOnPanel = ({ widget, view }: Look, color: string): string =>
  isDark(widget.bgColor || view.theme.panelBg) ? "" : outlineFor(widget, view, color);

export const titleStyle = ({ widget, titleColor, outline }: Look, usualSize: number) => ({
  fontSize: widget.fontSize || usualSize,
  fontWeight: widget.fontWeight || "700",
  color: titleColor,
  stroke: outline,
});

/** The widget's outline, else the theme's where it stands out from the letters; one as dark as they are clogs them. */
export const outlineFor = (widget: UiWidget, { theme }: View, color: string): string =>
  widget.textStroke || (isDark(color) && isDark(theme.titleStroke) ? "" : theme.titleStroke);

export const sizeOr = ({ widget }: Look, usual: number): number => widget.fontSize || usual;

/** Whether an AI-drawn image stands for the widget's text. */
export const hasWordart = ({ widget }: Look): boolean =>
  widget.textMode === "image" && widget.textImageUrl !== "";

/** Where a text begins, stands or ends that keeps to one side of the room in the middle of a box. */
export const sideOf = (x: number, w: number, room: number, align: "left" | "center" | "right"): number =>
  x + w / 2 + { left: -room / 2, center: 0, right: room / 2 }[align];

/** A list among the things that only this type of widget has. */
export const listIn = (props: UiWidget["props"] | undefined, field: string): readonly unknown[] =>
  listOf(props?.[field]);
