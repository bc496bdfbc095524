import { estimateTextEmUnits } from "../model/text-layout.ts";
import type { WidgetDefinition } from "../model/layouts/definition.ts";

// How large the stage draws the texts of a widget that has no artwork yet. Most texts shrink to fit; some run on.

/** Below this, in canvas units, a text is a smudge: 16 pixels on a full-HD screen. */
const READABLE = 11;

interface DrawnText {
  readonly text: string;
  readonly size: number;
  readonly room: number;
  /** Where its middle stands, from the top of the widget. */
  readonly y?: number;
}

const icon = (base: number, scale = 1, most = Number.POSITIVE_INFINITY) =>
  Math.min(most, Math.round(base * scale));

/** One line, as a canvas draws it. */
const line = (text = "") => text.replaceAll("\n", " ");

function drawnTexts(widget: WidgetDefinition): readonly DrawnText[] {
  const { type, text, subtitle = "", badge = "", w, h, iconScale = 1, variant } = widget;
  const size = widget.fontSize ?? (type === "title-banner" ? 30 : type === "icon-button" ? 13 : 16);
  const small = Math.max(11, Math.round(0.75 * size));
  switch (type) {
    case "title-banner":
      return [
        { text, size, room: w - 88 },
        { text: subtitle, size: Math.max(11, Math.round(0.42 * size)), room: w - 48 },
      ];
    case "button": {
      if (!widget.iconKey) return [{ text: line(text), size, room: w - 20 }];
      const drawn = icon(Math.min(48, 0.58 * h), iconScale, Math.round(0.92 * h));
      const lead = Math.max(24, Math.round(0.72 * drawn) + 10);
      return [{ text: line(text), size, room: w - lead - Math.round(0.6 * drawn) - 12 }];
    }
    case "icon-button":
      return [{ text, size, room: w + 10 }];
    case "resource-bar": {
      const values = text.split("|");
      const drawn = icon(Math.min(22, 0.48 * h), iconScale);
      const start = Math.max(14, Math.round(0.75 * drawn) + 5) + Math.round(0.65 * drawn) + 12;
      return values.map((value) => ({ text: value, size, room: w / values.length - start }));
    }
    case "tab-bar": {
      const tabs = text.split("|");
      return tabs.map((tab) => ({ text: tab, size, room: (w - 8 * (tabs.length - 1)) / tabs.length - 16 }));
    }
    case "card": {
      const drawn = icon(Math.min(0.36 * h, 0.44 * w), iconScale, Math.round(0.72 * Math.min(w, h)));
      return [
        { text, size, room: w - 24, y: 32 + drawn },
        ...subtitle
          .split("\n")
          .map((part, i) => ({ text: part, size: 12, room: w - 24, y: 56 + drawn + 19 * i })),
      ];
    }
    case "toggle-row":
      return [
        { text, size, room: w - 120 },
        { text: line(subtitle), size: small, room: w - 120 },
        { text: badge, size: 13, room: 74 },
      ];
    case "quest-tracker":
      return [
        { text, size, room: w - 48, y: 24 },
        { text: line(subtitle), size: small + 1, room: w - 28, y: 58 },
      ];
    case "progress-bar":
      if (variant === "boss") return [{ text: `${text} ${subtitle}`, size, room: w - 32, y: 16 }];
      return [
        { text, size, room: w - 20, y: 16 },
        { text: subtitle, size: size - 1, room: w - 20, y: 37 },
      ];
    case "minimap":
      return [{ text, size: 11.5, room: w - 16 }];
    case "chat-box":
      return text.split("\n").map((part, i) => ({ text: part, size, room: w - 24, y: 20 + 25 * i }));
    case "avatar": {
      const portrait = Math.min(Math.round(Math.min(0.62 * w, h - 6)), icon(h - 14, iconScale));
      const room = w - portrait - 24;
      return [
        { text, size, room },
        { text: subtitle, size: small, room },
      ];
    }
    case "text-label":
      return text.split("\n").map((part) => ({ text: part, size, room: w + 4 }));
    default:
      return [];
  }
}

/** Texts of a widget that nobody could read, each with the reason. */
export function unreadableTexts(widget: WidgetDefinition): string[] {
  const { type, id, h } = widget;
  const complaints = drawnTexts(widget).flatMap(({ text, size, room, y = h / 2 }) => {
    if (text.trim() === "") return [];
    const drawn = Math.min(size, room / estimateTextEmUnits(text));
    if (drawn < READABLE) return [`${id}: "${text}" shrinks to ${drawn.toFixed(1)}`];
    return y + drawn / 2 > h ? [`${id}: "${text}" runs out of its ${h} high box at ${Math.round(y)}`] : [];
  });
  if (type === "chat-box" && widget.text.split("\n").length > 4)
    complaints.push(`${id}: shows four lines only`);
  if (type === "slot-grid") complaints.push(...crowdedSlots(widget));
  return complaints;
}

function crowdedSlots({ id, w, props }: WidgetDefinition): string[] {
  const { cols, items } = props as { cols: number; items: readonly { count: string }[] };
  const cell = (w - 24 - 8 * (cols - 1)) / cols;
  return items
    .filter(({ count }) => estimateTextEmUnits(count) * 10 > cell - 8)
    .map(({ count }) => `${id}: "${count}" is wider than its slot`);
}
