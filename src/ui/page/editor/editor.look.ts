import type { Look } from "../../../common/testing/look.ts";
import { openEditorPage } from "../../testing/editor-page.ts";

const SIZES = [
  ["large", 1500, 884],
  ["small", 1100, 584],
] as const;

/** What is selected, by the name of its layer. */
const SELECTED = [
  ["nothing", undefined],
  ["layer", "开始挑战按钮"],
  ["group", "活动面板"],
] as const;

export const looks: readonly Look[] = SIZES.flatMap(([size, width, height]) =>
  SELECTED.map(([what, layer]): Look => ({
    name: `ui-canvas-${what}-${size}`,
    async open(browser) {
      const page = await openEditorPage(browser, { width, height });
      if (layer) await page.locator(".layer", { hasText: layer }).first().click({ button: "right" });
      return page;
    },
  })),
);
