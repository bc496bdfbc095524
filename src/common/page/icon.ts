import { svg, type SVGTemplateResult } from "lit-html";

/** A symbol of the look, drawn beside text that says the same. */
export const icon = (name: string, size: "small" | "" | "large" = ""): SVGTemplateResult =>
  svg`<svg class=${`icon ${size}`.trim()} aria-hidden="true"><use href=${`#i-${name}`}></use></svg>`;
