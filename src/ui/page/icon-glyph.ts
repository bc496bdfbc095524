import { svg, type SVGTemplateResult } from "lit-html";
import { ICON_GLYPHS } from "../model/ui-model.served.ts";

/** One of the drawn icons that layers can carry; an unknown key gives a spark. */
export function renderSvgGlyphHtml(iconKey: string, color = "#76c8e8", size = 28): SVGTemplateResult {
  const path = Object.hasOwn(ICON_GLYPHS, iconKey)
    ? ICON_GLYPHS[iconKey as keyof typeof ICON_GLYPHS]
    : ICON_GLYPHS.spark;
  return svg`<svg viewBox="0 0 24 24" width=${size} height=${size} fill=${color} aria-hidden="true"><path d=${path}></path></svg>`;
}
