import type { Look } from "../../../common/testing/look.ts";
import { handOn, openEditorPage } from "../../testing/editor-page.ts";

const SIZES = [
  ["large", 1500, 884],
  ["small", 1100, 584],
] as const;

/** Where the right button is pressed. */
const SELECTED = [
  ["nothing", undefined],
  ["layer", { x: 640, y: 520, inside: true }],
  ["group", { x: 640, y: 300 }],
] as const;

export const looks: readonly Look[] = SIZES.flatMap(([size, width, height]) =>
  SELECTED.map(([what, pressed]): Look => ({
    name: `ui-canvas-${what}-${size}`,
    async open(browser) {
      const page = await openEditorPage(browser, { width, height });
      if (!pressed) return page;
      const { x, y } = (await handOn(page)).at(pressed.x, pressed.y);
      if ("inside" in pressed) await page.keyboard.down("Control");
      await page.mouse.click(x, y, { button: "right" });
      await page.keyboard.up("Control");
      await page.waitForTimeout(700); // the row has stopped flashing
      return page;
    },
  })),
);
