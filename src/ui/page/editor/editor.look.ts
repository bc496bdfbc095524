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

/** What else the editor shows on its way, by what is pressed. */
const STATES = [
  ["palette", ["[data-left-tab=widgets]"]],
  ["play", ["#playtest-btn"]],
  ["subpage", [".row.page.sub .page-open"]],
  ["menu", []],
] as const;

const states = STATES.map(([name, presses]): Look => ({
  name: `ui-canvas-${name}`,
  async open(browser) {
    const page = await openEditorPage(browser);
    for (const press of presses) await page.click(press);
    if (name === "menu") await page.hover("#save-project-btn");
    await page.waitForTimeout(400);
    return page;
  },
}));

/** Dialogs that the save menu opens, by their items. */
const DIALOGS = [
  ["export", "#export-project-btn", "#psd-naming-toggle"],
  ["pixel", "#open-perfect-pixel-btn", undefined],
] as const;

const dialogs = DIALOGS.map(([name, item, more]): Look => ({
  name: `ui-canvas-${name}`,
  async open(browser) {
    const page = await openEditorPage(browser);
    await page.hover("#save-project-btn");
    await page.click(item);
    if (more) await page.click(more);
    await page.waitForTimeout(300);
    return page;
  },
}));

const canvases = SIZES.flatMap(([size, width, height]) =>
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

export const looks: readonly Look[] = [...canvases, ...states, ...dialogs];
