import { clamp } from "../../common/model/numbers.ts";
import type { Painting } from "../../common/stage/surface.ts";
import type { UiWidget } from "../contract.ts";
import { splitVerticalTextColumns, UI_FONT_BY_ID } from "../model/ui-model.served.ts";
import { isDark } from "./colors.ts";
import type { View } from "./view.ts";

export interface TextOptions {
  /** Wanted, in canvas units. A text that doesn't fit its room gets smaller; it is never squeezed. */
  readonly fontSize?: number;
  readonly fontWeight?: string;
  readonly color?: string;
  /** Empty for no outline. */
  readonly stroke?: string;
  /** By itself, an outline follows the size of the text. */
  readonly strokeWidth?: number;
  readonly shadow?: boolean;
  readonly align?: "left" | "center" | "right";
  readonly fontFamily?: string;
  /** 0 for no limit. */
  readonly maxWidth?: number;
  readonly maxHeight?: number;
  /** Whether the document's text scale counts. */
  readonly applyGlobalScale?: boolean;
}

export const _shouldDrawText = (widget: UiWidget | null | undefined): widget is UiWidget =>
  Boolean(widget) && widget?.textMode !== "none" && widget?.showText !== false;

/** The fonts of a widget's text: its own, else the document's, else the art style's. */
export function _resolveFontFamily(widget: UiWidget, { project, theme }: View): string {
  const fonts = project.customFonts ?? [];
  const loaded = (family: string) => `"${family}", ${theme.fontFamily}`;
  const resolve = (id: string, family: string): string => {
    const chosen = id && id !== "theme" ? fonts.find((font) => font.id === id) : undefined;
    if (chosen) return loaded(chosen.family);
    const preset = id ? UI_FONT_BY_ID.get(id)?.family : "";
    if (preset) return preset;
    return fonts.some((font) => font.family === family) ? loaded(family) : family;
  };
  return (
    resolve(widget.fontId, widget.fontFamily) ||
    resolve(project.globalFontId, project.globalFontFamily) ||
    theme.fontFamily
  );
}

const SMALLEST = 8;
const tenth = (value: number) => Math.round(value * 10) / 10;

/** The wanted size, at least readable. */
const wantedSize = (fontSize: number | undefined, usual: number) => Math.max(SMALLEST, fontSize || usual);

function scaledSize(size: number, { project }: View, applies: boolean): number {
  const scale = applies ? project.globalTextScale || 1 : 1;
  return Math.abs(scale - 1) > 0.005 ? Math.max(SMALLEST, tenth(size * scale)) : size;
}

function outlineWidth(size: number, wanted: number, strokeWidth: number | undefined): number {
  if (strokeWidth === undefined) return Math.max(1.5, tenth(0.14 * size));
  return Math.max(0, strokeWidth * 1.5 * clamp(size / wanted, 0.65, 1.15));
}

/** A shadow straight below, in canvas units: a context measures shadows in its own pixels. */
export function dropShadow(
  context: Painting,
  { scale }: View,
  color: string,
  blur: number,
  down: number,
): void {
  context.shadowColor = color;
  context.shadowBlur = blur * scale;
  context.shadowOffsetY = down * scale;
}

/** Dark letters look pressed into their ground: a dark shadow would only smudge them. */
const shadowFor = (color: string, alpha: number) =>
  isDark(color) ? `rgba(255, 255, 255, ${alpha / 2})` : `rgba(0, 0, 0, ${alpha})`;

const validFonts = new Map<string, boolean>();

/** A context ignores a font that is none, and would go on with the last text's size. */
function fontOf(weight: string, size: number, family: string): string {
  const font = `${weight} 16px ${family}`;
  const isValid = validFonts.get(font) ?? CSS.supports("font", font);
  validFonts.set(font, isValid);
  return isValid ? `${weight} ${size}px ${family}` : `700 ${size}px sans-serif`;
}

const isPixelText = ({ project: { renderStyle, pixelArtConfig } }: View) =>
  renderStyle === "pixel" || (pixelArtConfig?.enabled === true && pixelArtConfig.crispTypography !== false);

/** Marks what is drawn as text, also for an error on the way. Each text sets all that it needs and only puts back what
 * would show on other things: saving the context for every text would cost as much as drawing it. */
function asText(context: Painting, view: View, draw: () => void): void {
  const before = view._insideTextDraw;
  view._insideTextDraw = true;
  try {
    draw();
  } finally {
    context.shadowColor = "transparent";
    context.lineJoin = "miter";
    view._insideTextDraw = before;
  }
}

/** One line, with its middle at the height of the anchor. */
export function _drawCrispText(
  context: Painting,
  text: string,
  x: number,
  y: number,
  view: View,
  options: TextOptions = {},
): void {
  if (!text || view._captureFilter === "graphics-only") return;
  const { fontWeight = "700", fontFamily = "sans-serif", color = "#ffffff", align = "center" } = options;
  const { stroke = "", shadow = true, maxWidth = 0, maxHeight = 0, applyGlobalScale = true } = options;
  const wanted = wantedSize(options.fontSize, 16);
  asText(context, view, () => {
    let size = maxHeight > 0 && wanted > maxHeight ? Math.max(SMALLEST, maxHeight) : wanted;
    if (maxWidth > 0) {
      context.font = fontOf(fontWeight, size, fontFamily);
      const { width } = context.measureText(text);
      if (width > Math.max(1, maxWidth)) size = Math.max(SMALLEST, tenth((size * maxWidth) / width));
    }
    size = scaledSize(size, view, applyGlobalScale);
    context.font = fontOf(fontWeight, size, fontFamily);
    context.textAlign = align;
    context.textBaseline = "middle";

    const isPixel = isPixelText(view);
    const [atX, atY] = isPixel ? [Math.round(x), Math.round(y)] : [x, y];
    const width = outlineWidth(size, wanted, options.strokeWidth);
    if (stroke && width > 0) {
      context.strokeStyle = stroke;
      context.lineWidth = isPixel ? Math.max(1, Math.round(width)) : width;
      context.lineJoin = isPixel ? "miter" : "round";
      context.miterLimit = 2; // square corners, but no spikes where strokes meet at a sharp angle
      context.strokeText(text, atX, atY);
    }
    // Under the fill alone: an outline's shadow would blur the letters' edges.
    const down = Math.max(1, Math.round(0.75 * (view.project.pixelScale || 2)));
    if (shadow && isPixel) dropShadow(context, view, shadowFor(color, 0.85), 0, down);
    else if (shadow) dropShadow(context, view, shadowFor(color, 0.65), 4, 2);
    context.fillStyle = color;
    context.fillText(text, atX, atY);
  });
}

/** These run along a column: they are turned with it. */
const TURNED_CHARACTERS = new Set("—―…～~（）()【】[]《》<>「」『』-–");
const LINE = 1.12;
const COLUMN = 1.18;

/** Columns from right to left around a point. */
export function _drawVerticalCrispText(
  context: Painting,
  text: string,
  cx: number,
  cy: number,
  view: View,
  options: TextOptions = {},
): void {
  if (view._captureFilter === "graphics-only") return;
  const columns = splitVerticalTextColumns(text);
  if (columns.length === 0) return;
  const { fontWeight = "700", fontFamily = "sans-serif", color = "#ffffff" } = options;
  const { stroke = "", shadow = true, maxWidth = 0, maxHeight = 0, applyGlobalScale = true } = options;
  const wanted = wantedSize(options.fontSize, 18);
  const height = LINE * Math.max(...columns.map((column) => column.length));
  const width = COLUMN * columns.length;
  let size = wanted;
  if (maxHeight > 0 && size * height > maxHeight) size = Math.max(SMALLEST, tenth(maxHeight / height));
  if (maxWidth > 0 && size * width > maxWidth)
    size = Math.max(SMALLEST, Math.min(size, tenth(maxWidth / width)));
  size = scaledSize(size, view, applyGlobalScale);
  const outline = stroke ? outlineWidth(size, wanted, options.strokeWidth) : 0;

  asText(context, view, () => {
    context.font = fontOf(fontWeight, size, fontFamily);
    context.textAlign = "center";
    context.textBaseline = "middle";
    context.lineJoin = "round";
    context.lineWidth = outline;
    context.strokeStyle = stroke;
    context.fillStyle = color;
    for (const [i, column] of columns.entries()) {
      const x = cx + ((columns.length - 1) / 2 - i) * COLUMN * size;
      const top = cy - ((column.length - 1) * LINE * size) / 2;
      for (const [row, character] of column.entries()) {
        context.save();
        context.translate(x, top + row * LINE * size);
        if (TURNED_CHARACTERS.has(character)) context.rotate(Math.PI / 2);
        if (outline > 0) context.strokeText(character, 0, 0);
        if (shadow) dropShadow(context, view, shadowFor(color, 0.65), 4, 2);
        context.fillText(character, 0, 0);
        context.restore();
      }
    }
  });
}

/** A widget's text in the form that the widget asks for: as an image, downwards, or as a line. */
export function _drawTextOrWordart(
  context: Painting,
  widget: UiWidget,
  text: string,
  x: number,
  y: number,
  boxWidth: number,
  boxHeight: number,
  view: View,
  options: TextOptions = {},
): void {
  if (!_shouldDrawText(widget)) return;
  const image = widget.textMode === "image" ? view.getImage(widget.textImageUrl) : null;
  if (image?.naturalWidth && image.naturalHeight)
    return drawWordart(context, widget, image, x, y, boxWidth, boxHeight, view, options.align);

  const styled: TextOptions = {
    strokeWidth: widget.textStrokeWidth,
    shadow: widget.textShadow !== false,
    ...options,
  };
  if (widget.textDirection !== "vertical") return _drawCrispText(context, text, x, y, view, styled);
  const side = { left: 1, center: 0, right: -1 }[options.align ?? "center"];
  _drawVerticalCrispText(context, text, x + (side * Math.max(16, boxWidth)) / 2, y, view, {
    ...styled,
    maxWidth: options.maxWidth || boxWidth,
    maxHeight: options.maxHeight || boxHeight,
  });
}

function drawWordart(
  context: Painting,
  { textImageScale, textShadow }: UiWidget,
  image: HTMLImageElement,
  x: number,
  y: number,
  boxWidth: number,
  boxHeight: number,
  view: View,
  align: TextOptions["align"] = "center",
): void {
  if (view._captureFilter === "graphics-only") return;
  const { naturalWidth, naturalHeight } = image;
  const scale = clamp((textImageScale || 1) * (view.project.globalTextScale || 1), 0.25, 2.4);
  const fit =
    scale * Math.min(Math.max(24, boxWidth) / naturalWidth, Math.max(16, boxHeight) / naturalHeight);
  const [w, h] = [naturalWidth * fit, naturalHeight * fit];
  asText(context, view, () => {
    if (textShadow !== false) dropShadow(context, view, "rgba(0, 0, 0, 0.55)", 6, 2);
    context.drawImage(image, x - { left: 0, center: w / 2, right: w }[align], y - h / 2, w, h);
  });
}
