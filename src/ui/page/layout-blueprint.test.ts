/*
 * Checks the blueprint by its pixels, drawn in a real browser. One browser and one page serve all
 * the tests; draw and guide run the renderer inside that page, bring the picture back as a data
 * URL and decode it with pngjs. The tests then compare single colours, whole pixel buffers or
 * picture sizes, so a change of constants in the renderer can shift the expected numbers here.
 */
import { PNG } from "pngjs";
import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openBrowser } from "../../common/testing/pages.ts";
import { openPreviewPage } from "../testing/preview-page.ts";
import type * as blueprint from "./layout-blueprint.ts";

/**
 * Only a type on this side: the value is a global of the browser page, so it can be used just
 * inside functions given to page.evaluate.
 */
declare const preview: typeof blueprint;

let browser: Browser;
let page: Page;
beforeAll(async () => {
  browser = await openBrowser();
  page = await openPreviewPage(browser);
});
// The browser is still undefined if opening it failed, hence the optional call.
afterAll(() => browser?.close());

const widget = { type: "button", x: 100, y: 100, w: 600, h: 300, text: "" } as const;
const layoutOf = (...widgets: readonly object[]) =>
  ({ artStyle: "guofeng", pages: [{ widgets }] }) as unknown as blueprint.BlueprintLayout;

async function draw(layout: blueprint.BlueprintLayout | null, options: blueprint.BlueprintOptions = {}) {
  const url = await page.evaluate(
    ([given, how]) => {
      // A new canvas for each drawing, so nothing carries over between compared pictures.
      const canvas = document.createElement("canvas");
      preview.renderLayoutBlueprintCanvas(canvas, given, how);
      return canvas.toDataURL();
    },
    [layout, options] as const,
  );
  return PNG.sync.read(Buffer.from(url.slice(url.indexOf(",") + 1), "base64"));
}

test("outlines blocks by what they do", async () => {
  const open = { type: "open_page", targetPageId: "p" };
  for (const [block, strongest] of [
    [widget, "red"], // the art style's gold
    [{ ...widget, action: open }, "blue"],
    [{ ...widget, action: { ...open, targetPageId: "" } }, "red"],
    [{ ...widget, action: open, variant: "primary" }, "green"],
    [{ ...widget, type: "title-banner" }, "green"],
  ] as const) {
    const { width, height, data } = await draw(layoutOf(block));
    expect([width, height]).toEqual([320, 186]);
    // The middle of the block's left side: the artboard stands at (14, 12), 0.2278 of its size.
    const at = (Math.round(12 + 250 * 0.2278) * width + Math.round(14 + 100 * 0.2278)) * 4;
    // Four bytes a pixel, of which alpha is left out.
    const [red = 0, green = 0, blue = 0] = data.subarray(at, at + 3);
    expect(Math.max(red, green, blue), JSON.stringify(block)).toBe({ red, green, blue }[strongest]);
  }
});

test("draws what can be seen at its size", async () => {
  const thumbnail = { width: 116, height: 66, showLabels: false };
  const isSame = async (a: object, b: object, options?: blueprint.BlueprintOptions) => {
    const [one, other] = [await draw(layoutOf(a), options), await draw(layoutOf(b), options)];
    return one.data.equals(other.data);
  };
  // Columns are held to 2 to 8 and rows to 2 to 6, so 12 by 1 draws as 8 by 2.
  const slots = { ...widget, type: "slot-grid", props: { cols: 12, rows: 1 } };
  expect(await isSame(slots, { ...slots, props: { cols: 8, rows: 2 } })).toBe(true);
  expect(await isSame(slots, { ...widget, type: "panel" })).toBe(false);
  // At thumbnail scale 0.061 the 47-unit-high cells come to under 3 pixels, and the grid is left
  // out.
  expect(await isSame({ ...slots, h: 120 }, { ...widget, type: "panel", h: 120 }, thumbnail)).toBe(true);

  expect(
    await isSame({ ...widget, text: "一二三四五六七八九十甲" }, { ...widget, text: "一二三四五六七八" }),
  ).toBe(true);
  expect(await isSame({ ...widget, text: "一" }, { ...widget, text: "二" })).toBe(false);
  expect(await isSame({ ...widget, text: "一" }, { ...widget, text: "二" }, thumbnail)).toBe(true);

  const skills = { ...widget, type: "skill-bar" };
  // Without a list of skills, four slots are drawn.
  expect(await isSame(skills, { ...skills, props: { skills: [1, 2, 3, 4] } })).toBe(true);
  expect(await isSame(skills, { ...skills, props: { skills: [1, 2, 3] } })).toBe(false);
  // Both scales end at the skill bar's own limit of 1.25.
  expect(await isSame({ ...skills, iconScale: 5 }, { ...skills, iconScale: 2.2 })).toBe(true);
});

test("stands in for a missing layout, and pictures a given one for the agent", async () => {
  expect((await draw(null)).data.equals((await draw({})).data)).toBe(false);
  const guide = (layout: blueprint.BlueprintLayout | null) =>
    page.evaluate((given) => preview.renderLayoutGuideDataUrl(given), layout);
  expect(await guide(null)).toBe("");
  // The longer cases round 295.4 to 295 and raise 180 to the least height, 240.
  for (const [canvasWidth, canvasHeight, size] of [
    [1280, 720, "640 360"],
    [720, 1280, "360 640"],
    [1024, 1024, "640 640"],
    [1560, 720, "640 295"],
    [2560, 720, "640 240"],
  ] as const) {
    const url = await guide({ canvasWidth, canvasHeight });
    const { width, height } = PNG.sync.read(Buffer.from(url.replace("data:image/png;base64,", ""), "base64"));
    expect(`${width} ${height}`).toBe(size);
  }
});
