import type { UiTextDirection, UiWidget } from "../contract.ts";
import { fieldsOf, textOf } from "../../common/fields.ts";
import { clamp } from "../../common/model/numbers.ts";
import { numberOr, round, asText, withoutBlanks } from "./values.ts";

// Text on a game screen is mostly Chinese and often vertical. Its size is estimated here without measuring a font:
// in em units, where a full-width character counts 1.

/** Vertical text as columns of characters. */
export function splitVerticalTextColumns(text?: string | null): string[][] {
  const plain = String(text ?? "").replaceAll("\r", "");
  if (plain.trim() === "") return [];
  if (!plain.includes("\n")) return [Array.from(plain)];
  const lines = textLines(plain).map((line) => Array.from(line));
  // One character a line is how a single column is written.
  return lines.length > 1 && lines.every((line) => line.length === 1) ? [lines.flat()] : lines;
}

const textLines = (text: string) =>
  text
    .split("\n")
    .map((line) => line.trim())
    .filter((line) => line !== "");

export const countWideCharacters = (text: string): number =>
  Array.from(text).filter((character) => (character.codePointAt(0) ?? 0) > 0x2ff).length;

/** Direction of a widget's text; `widget` may be any record with a widget's fields. */
export function inferWidgetTextDirection(widget: unknown): UiTextDirection {
  const { textDirection, text, type, layerRole, w, h } = fieldsOf(widget);
  if (textDirection === "vertical" || textDirection === "horizontal") return textDirection;
  const plain = textOf(text).replaceAll("\r", "");
  const lines = textLines(plain);
  if (plain.includes("\n") && lines.length > 1 && lines.every((line) => Array.from(line).length === 1))
    return "vertical";

  const isText = type === "text-label" || layerRole === "text" || layerRole === "wordart";
  const characters = withoutBlanks(plain);
  const width = numberOr(w, 0);
  const fits =
    width > 0 &&
    width <= 78 &&
    numberOr(h, 0) >= 1.45 * width &&
    countWideCharacters(characters) >= 2 &&
    Array.from(characters).length <= 10;
  return isText && fits ? "vertical" : "horizontal";
}

function characterEm(character: string): number {
  if (/\s/.test(character)) return 0.34;
  if (".,:;!|'\"`()[]{}·".includes(character)) return 0.38;
  return (character.codePointAt(0) ?? 0) > 0xff ? 1 : 0.58;
}

/** Width of the widest line. */
export function estimateTextEmUnits(text?: string | null): number {
  const widths = String(text ?? "")
    .split("\n")
    .map((line) => Array.from(line).reduce((sum, character) => sum + characterEm(character), 0));
  return Math.max(...widths);
}

export interface ReferenceBox {
  readonly text?: string | null;
  /** The text's box on the canvas; 0 is unknown. */
  readonly boxW?: number;
  readonly boxH?: number;
  /** The size that was read off the reference image, in its pixels; 0 is none. */
  readonly rawFontSize?: number;
  readonly canvasHeight?: number;
  /** 0 stands for the canvas's own scale. */
  readonly refImageHeight?: number;
  readonly widgetType?: string;
  readonly textDirection?: string;
}

/** The font size with which a text fills its box on a design image. A size read off the image has some say, but
 * never makes a label outgrow the box. */
export function calibrateFontSizeFromRefBox({
  text = "",
  boxW = 0,
  boxH = 0,
  rawFontSize = 0,
  canvasHeight = 720,
  refImageHeight = 0,
  widgetType = "text-label",
  textDirection = "horizontal",
}: ReferenceBox = {}): number {
  const scale = refImageHeight > 0 ? canvasHeight / refImageHeight : 1;
  const raw = rawFontSize > 0 ? rawFontSize * scale : 0;
  const size = (value: number, min: number, max: number) => clamp(round(value), min, max);

  const label = (byHeight: number, byWidth: number, widthSlack: number, heightSlack: number) => {
    let best = byHeight || raw || 20;
    if (byHeight > 0 && byWidth > 0) best = Math.min(byHeight, byWidth * widthSlack);
    if (raw > 0 && byHeight > 0)
      best = Math.min(byHeight * heightSlack, 0.72 * best + 0.28 * Math.min(raw, byHeight));
    return size(best, 10, 96);
  };
  const fitted = (byHeight: number, byWidth: number) => {
    const base = Math.min(byHeight, byWidth);
    return raw > 0 ? Math.min(base * 1.1, raw) : base;
  };

  if (textDirection === "vertical") {
    const { columns, longest } = columnsOf(text);
    if (widgetType === "text-label") {
      const byHeight = boxH > 0 ? boxH / (longest * 1.12) : 0;
      return label(byHeight, boxW > 0 ? boxW / (columns * 1.04) : 0, 1.16, 1.05);
    }
    const byHeight = boxH > 0 ? (boxH * 0.82) / longest : 18;
    return size(fitted(byHeight, boxW > 0 ? (boxW * 0.78) / columns : byHeight), 11, 64);
  }

  const em = estimateTextEmUnits(text);
  const isMeasured = boxW > 0 && em > 0.2;
  const byWidth = (share: number, otherwise: number) => (isMeasured ? (boxW * share) / em : otherwise);
  const byHeight = (share: number, otherwise: number) => (boxH > 0 ? boxH * share : otherwise);
  switch (widgetType) {
    case "text-label": {
      const lineHeight = boxH > 0 ? boxH / lineCount(text) : 0;
      return label(lineHeight * 0.84, isMeasured ? boxW / (em * 1.02) : 0, 1.12, 1.04);
    }
    case "title-banner": {
      const height = byHeight(0.48, 30);
      return size(fitted(height, byWidth(0.76, height)), 14, 72);
    }
    case "button": {
      const height = byHeight(0.46, 18);
      return size(fitted(height, byWidth(0.76, height)), 11, 48);
    }
    case "icon-button":
      return size(fitted(18, byWidth(0.95, 14)), 11, 24);
    default:
      return raw > 0 ? size(raw, 10, 72) : 16;
  }
}

function columnsOf(text: string | null) {
  const columns = splitVerticalTextColumns(text);
  return {
    columns: Math.max(1, columns.length),
    longest: Math.max(1, ...columns.map((column) => column.length)),
  };
}

const lineCount = (text: string | null) =>
  Math.max(1, (text ?? "").split("\n").filter((line) => line !== "").length);

export interface TextBoxOptions {
  readonly canvasWidth?: number | undefined;
  readonly canvasHeight?: number | undefined;
  /** Gives the box the very size that its text needs; otherwise it only grows. */
  readonly reorient?: boolean;
}

type LabelFields = Pick<
  UiWidget,
  "type" | "text" | "fontSize" | "textAlign" | "textDirection" | "x" | "y" | "w" | "h"
>;

/** Makes room for a label's text, in place. Other widgets keep their boxes. */
export function fitWidgetTextBoxForDirection<W extends Partial<LabelFields>>(
  widget: W,
  { canvasWidth, canvasHeight, reorient = false }: TextBoxOptions = {},
): W {
  const text = asText(widget.text).trim();
  if (widget.type !== "text-label" || text === "") return widget;

  const fontSize = Math.max(10, numberOr(widget.fontSize, 18));
  // A box on broken pixels would move the next time its document is read.
  const canvas = {
    w: Math.max(120, Math.floor(numberOr(canvasWidth, 1280))),
    h: Math.max(120, Math.floor(numberOr(canvasHeight, 720))),
  };
  const box = {
    x: numberOr(widget.x, 0),
    y: numberOr(widget.y, 0),
    w: numberOr(widget.w, 40),
    h: numberOr(widget.h, 32),
  };
  const ideal = (needed: number, room: number) => Math.min(room - 8, Math.max(24, Math.ceil(needed)));
  const within = (start: number, size: number, room: number) => clamp(round(start), 2, room - size - 2);
  const centred = (side: "w" | "h", size: number) =>
    within(box[side === "w" ? "x" : "y"] + box[side] / 2 - size / 2, size, canvas[side]);

  if (widget.textDirection === "vertical") {
    const { columns, longest } = columnsOf(text);
    const width = ideal(fontSize * columns * 1.3 + 8, canvas.w);
    const height = ideal(fontSize * longest * 1.18 + 8, canvas.h);
    const w = reorient ? width : Math.max(box.w, width);
    const h = reorient ? height : Math.max(box.h, height);
    return Object.assign(widget, { x: centred("w", w), y: centred("h", h), w, h });
  }

  const w = ideal(fontSize * Math.max(0.6, estimateTextEmUnits(text)) * 1.08 + 10, canvas.w);
  const h = ideal(fontSize * lineCount(text) * 1.26 + 4, canvas.h);
  if (reorient) return Object.assign(widget, { x: centred("w", w), y: centred("h", h), w, h });
  if (w > box.w) {
    const align = widget.textAlign || "center";
    if (align === "right") widget.x = Math.max(2, box.x + box.w - w);
    else widget.x = align === "center" ? centred("w", w) : clamp(box.x, 2, canvas.w - w - 2);
    widget.w = w;
  }
  if (h > box.h) Object.assign(widget, { y: centred("h", h), h });
  return widget;
}
