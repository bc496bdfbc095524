import { html, svg, type SVGTemplateResult, type TemplateResult } from "lit-html";

/** A symbol of the look, drawn beside text that says the same. */
export const icon = (name: string, size: "small" | "" | "large" = ""): SVGTemplateResult =>
  svg`<svg class=${`icon ${size}`.trim()} aria-hidden="true"><use href=${`#i-${name}`}></use></svg>`;

/** A sign that belongs to a fixed text: the text keeps it, the eye sees the symbol. */
export const glyph = (sign: string, name: string, size: "small" | "" = "small"): TemplateResult =>
  html`<span class="glyph">${sign}${icon(name, size)}</span>`;
