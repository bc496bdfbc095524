/*
 * Builds a one-line summary from a layout's orientation, aspect ratio, optional kind and the
 * number of widgets on its first page, showing 16:9 for a missing ratio and 0 for missing pages.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import type { UiProject } from "../contract.ts";
import { getLayoutOrientation } from "../model/ui-model.served.ts";
import { signOf, unseenSign } from "./signs.ts";

/** A chosen layout in a line. */
export function layoutSummary(layout: UiProject, kindSign = "", kind = ""): TemplateResult {
  const isPortrait = getLayoutOrientation(layout) === "portrait";
  return html`${isPortrait ? signOf("portrait", "▯") : signOf("landscape", "▭")}${isPortrait ? "竖屏模板" : "横屏模板"}
    · ${layout.aspectRatio || "16:9"}${kind ? html` · ${unseenSign(kindSign)}${kind}` : nothing} ·
    ${layout.pages[0]?.widgets.length ?? 0} 个区块部件`;
}
