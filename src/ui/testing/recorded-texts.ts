import type { Painting } from "../../common/stage/surface.ts";
import type { UiProject } from "../contract.ts";
import { normalizeUiProject } from "../model/project.ts";
import { styleThemeFor } from "../model/themes.ts";
import type { View } from "../stage/view.ts";

export interface RecordedText {
  readonly text: string;
  readonly x: number;
  readonly y: number;
  readonly size: number;
  readonly align: string;
  /** How wide its outline is; 0 without one. */
  readonly outline: number;
  readonly turned: boolean;
}

const isFont = (font: string) => /^\d/.test(font);

/** What painters use of a page, for those that run without one. */
export const standIns = {
  CSS: { supports: (_: string, font: string) => isFont(font) },
  Path2D: class {},
};

/** Draws on a context that writes down its texts and takes a letter for as wide as it is high. */
export function recordTexts(draw: (context: Painting) => void): RecordedText[] {
  const texts: RecordedText[] = [];
  const saved: (typeof place)[] = [];
  let place = { x: 0, y: 0, turned: false };
  let [font, outline] = ["", 0];
  const size = () => Number(/([\d.]+)px/.exec(font)?.[1]);
  const context = {
    get font() {
      return font;
    },
    set font(wanted) {
      if (isFont(wanted)) font = wanted;
    },
    lineWidth: 0,
    textAlign: "start",
    save: () => void saved.push(place),
    restore: () => void (place = saved.pop() ?? place),
    translate: (x: number, y: number) => void (place = { ...place, x: place.x + x, y: place.y + y }),
    rotate: () => void (place = { ...place, turned: true }),
    measureText: (text: string) => ({ width: text.length * size() }),
    strokeText: () => void (outline = context.lineWidth),
    fillText(text: string, x: number, y: number) {
      const at = { x: place.x + x, y: place.y + y, turned: place.turned };
      texts.push({ text, ...at, size: size(), align: context.textAlign, outline });
      outline = 0;
    },
    createLinearGradient: () => ({ addColorStop: () => {} }),
    createRadialGradient: () => ({ addColorStop: () => {} }),
  };
  const shapes = () => {};
  draw(
    new Proxy(context, { get: (known, name) => Reflect.get(known, name) ?? shapes }) as unknown as Painting,
  );
  return texts;
}

/** A view of a document whose pictures have not loaded yet. */
export const viewFor = (document: Partial<UiProject> = {}): View => {
  const project = normalizeUiProject(document);
  const nothing = () => null;
  return {
    project,
    theme: styleThemeFor(project.artStyle),
    isPixel: false,
    scale: 1,
    playtestMode: false,
    _suppressEditIndicators: false,
    _captureFilter: "",
    _insideTextDraw: false,
    getImage: nothing,
    ensureAtlasEffect: nothing,
  } as unknown as View;
};
