/*
 * Drives the picker in a real browser and checks its filter counts, what its opener receives and
 * its preview. The tests share one browser, while open gets a page for each test and adds helpers
 * that press buttons and read what is drawn. Expectations are polled where drawing may lag behind
 * the action.
 */
import type { Browser } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openBrowser } from "../../../common/testing/pages.ts";
import { openPickerPage } from "../../testing/picker-page.ts";
import type { PickerOptions } from "./picker.ts";

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());

async function open(options: PickerOptions) {
  const page = await openPickerPage(browser, options);
  // Waits for an animation frame inside the page, giving a drawing caused by a click the time to
  // happen.
  const drawn = () => page.evaluate(() => new Promise((done) => requestAnimationFrame(done)));
  return {
    page,
    press: async (selector: string) => {
      await page.click(selector);
      await drawn();
    },
    /** What the rows of filters count. */
    counts: async (of: "cats" | "orients" | "ctrls") => {
      await drawn();
      const texts = await page.locator(`#subpage-picker-${of} .count`).allTextContents();
      return texts.map(Number);
    },
    text: async (selector: string) =>
      (await page.locator(selector).textContent())?.replace(/\s+/g, " ").trim(),
    // The free card has no "layout" class, so it isn't counted.
    cards: () => page.locator("#subpage-picker-grid .layout").count(),
  };
}

test("the filters count within what the others leave", async () => {
  const { page, press, counts, text, cards } = await open({ scope: "subpage" });
  // The picker opens on landscape here: the categories count 81, while the orientation row shows
  // 161 = 81 + 80.
  await expect.poll(async () => (await counts("cats")).slice(0, 3)).toEqual([81, 5, 5]);
  await expect.poll(() => counts("orients")).toEqual([161, 81, 80]);
  await expect.poll(() => page.isHidden("#subpage-picker-reset-btn")).toBe(true);
  await press("[data-subpicker-cat=inventory]");
  await expect.poll(() => counts("orients")).toEqual([11, 6, 5]);
  await press("[data-picker-ctrl=drag-drop]");
  await expect.poll(() => counts("cats")).toContain(81); // control modes don't count there
  await expect
    .poll(() => text("#picker-hint"))
    .toBe("已按当前屏幕方向自动筛选横屏模板（共 3 套），悬停预览结构、点击即选");
  // Resetting goes to all orientations, not back to the landscape it opened with. That is why the
  // reset button, hidden at first, is visible afterwards.
  await press("#subpage-picker-reset-btn");
  await expect
    .poll(() => text("#picker-hint"))
    .toBe("匹配 161 套布局（横屏 81 · 竖屏 80），悬停预览结构、点击即选");
  await expect.poll(() => cards()).toBe(161);
  await expect.poll(() => page.isVisible("#subpage-picker-reset-btn")).toBe(true);
  // Only portrait layouts have this word among their search words, so landscape drops to 0.
  await page.fill("#subpage-picker-search", "竖版");
  await expect.poll(() => counts("orients")).toEqual([80, 0, 80]);

  // Without a layout of one's own that fits, the category for them is gone.
  await page.fill("#subpage-picker-search", "");
  await press("[data-subpicker-cat=custom]");
  await expect.poll(() => cards()).toBe(1);
  await page.fill("#subpage-picker-search", "竖版");
  // Called for the frame it waits for; the numbers aren't needed.
  await counts("cats");
  await expect.poll(() => page.getAttribute("[data-subpicker-cat=all]", "aria-pressed")).toBe("true");
});

test("a choice closes the picker and reaches its opener once", async () => {
  const { page, press } = await open({});
  // Grows over the cases, which share a page. Comparing the whole list each time also reveals a
  // choice that was reported twice.
  const all: unknown[] = [];
  for (const [name, options, choose, chosen] of [
    ["a card", {}, "[data-subpicker-layout=uilayout-own]", "uilayout-own"],
    ["the free card", { selectedLayoutId: "uilayout-own" }, "[data-subpicker-layout=free]", null],
    ["the preview", { selectedLayoutId: "uilayout-own" }, "#subpage-picker-apply-hover-btn", "uilayout-own"],
    ["no layout", { selectedLayoutId: "uilayout-own" }, "#subpage-picker-free-btn", null],
    ["a layout that is gone", { selectedLayoutId: "gone" }, ".free", null],
  ] as const) {
    await page.pick(options);
    await press(choose);
    expect(await page.locator("dialog[open]").count(), name).toBe(0);
    // The table writes null for free composition, where the opener gets undefined.
    all.push(chosen ?? undefined);
    expect(await page.chosen(), name).toEqual(all);
  }
  expect(page.errors).toEqual([]);
});

test("what is pointed at is shown large; just closing chooses nothing", async () => {
  const { page, text } = await open({ scope: "main", wantPortrait: true, preferScreenType: "slg-sim-hud" });
  await expect
    .poll(() => page.locator("#subpage-picker-grid > h3").first().textContent())
    .toContain("策略 SLG");
  // Nothing is selected or pointed at yet, so the preview shows free composition.
  await expect.poll(() => text(".picker-preview h3")).toBe("✦ AI 自由构图（不锁定布局）");
  const card = page.locator("#subpage-picker-grid .layout").first();
  await card.hover();
  await page.waitForSelector(".layout.hovered");
  expect(await text(".picker-preview h3")).toBe(await card.locator(".cut").first().textContent());
  await expect.poll(() => text(".picker-preview .badge")).toBe("▯ 竖屏模板 · 9:16");
  await page.keyboard.press("Escape");
  await expect.poll(() => page.locator("dialog[open]").count()).toBe(0);
  // An empty list proves that Escape closed the dialog without reporting a choice.
  expect(await page.chosen()).toEqual([]);
});
