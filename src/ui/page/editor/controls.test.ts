import type { Browser } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openBrowser } from "../../../common/testing/pages.ts";
import type { RecordedPage } from "../../../common/testing/recorded-host.ts";
import type { UiProject } from "../../contract.ts";
import { handOn, openEditorPage } from "../../testing/editor-page.ts";
import { TINY_FONT } from "../../testing/tiny-font.ts";

let browser: Browser;
let page: RecordedPage;
beforeAll(async () => {
  browser = await openBrowser();
  page = await openEditorPage(browser, {
    answers: {
      "POST /api/layouts": (layout: UiProject) => ({ layout: { ...layout, id: "uilayout-1" } }),
      "POST /api/templates": (template: UiProject) => ({ template: { ...template, id: "uitpl-1" } }),
      "POST /api/projects/ui-dungeon/upload-font": {
        font: { id: "font-1", name: "书法", family: "TovikCustom_font_1", url: "/font.ttf" },
      },
      "POST /api/projects/ui-dungeon/upload-asset": {
        url: "/api/ui-assets/title.png",
        width: 300,
        height: 80,
      },
    },
  });
});
afterAll(async () => {
  expect(page.errors).toEqual([]);
  await browser.close();
});

const says = (text: string) => `#toast:has-text("${text}")`;
const start = '[data-layer="start"]';

/** Every control of the canvas editor itself: what is done before it, and what is there once it was pressed. */
const CONTROLS: readonly (readonly [control: string, then: string, ...before: string[]])[] = [
  ["#toggle-safe-area-btn", "#toggle-safe-area-btn[aria-pressed=false]"],
  ["#toggle-grid-btn", "#toggle-grid-btn[aria-pressed=true]"],
  ["#toggle-snap-btn", "#toggle-snap-btn[aria-pressed=false]"],
  ["#toggle-group-select-btn", says("已切换为「直接点选子元素」")],
  ["#zoom-in-btn", '#zoom-label:has-text("53%")'],
  ["#zoom-out-btn", '#zoom-label:has-text("45%")'],
  ["#zoom-fit-btn", '#zoom-label:has-text("45%")'],
  ["[data-left-tab=media]", "#left-pane-media"],
  ["[data-left-tab=widgets]", "#left-pane-widgets"],
  ['.palette-item:has-text("主行动按钮")', says("已添加「主行动按钮」")],
  ['.palette-item:has-text("主行动按钮")', '.layer.selected:has-text("主行动按钮_2")'],
  ["#undo-btn", '#widget-layer-list:not(:has-text("主行动按钮_2"))'],
  ["#redo-btn", '#widget-layer-list:has-text("主行动按钮_2")'],
  [start, `${start}.selected`],
  ["#qb-text-dir", says("✓ 已切换为竖排文字"), `menu:${start}`],
  ["#qb-toggle-text", says("已去掉该按钮的叠加文字")],
  ["#qb-toggle-text", says("已恢复显示该按钮的叠加文字")],
  ["#qb-icon-larger", '#qb-icon-scale-label:has-text("110%")'],
  ["#qb-icon-scale-label", says("已将此部件图标大小比例重置为 100%")],
  ["#qb-focus-rot3d", "#insp-rotz-num:focus"],
  ["#qb-dup", '.layer.selected:has-text("开始挑战按钮_2")'],
  ["#qb-select-parent", '[data-layer="board"].selected'],
  ["#qb-edit-text", "#inline-text-editor"],
  ["#inline-text-cancel", "#widget-quickbar"],
  ["#qb-del", "#delete-confirm-dialog[open]"],
  ["#delete-confirm-submit", '.layer[aria-level="1"]:has-text("开始挑战按钮_2")'], // its group has gone
  ["#insp-textmode-none", says("已去掉此部件画布叠加文字"), start],
  ["#insp-textmode-image", "#insp-ai-wordart-btn"],
  ["#insp-clear-wordart-btn", "#insp-textmode-text[aria-pressed=true]"],
  ["#insp-sync-font-all-btn", says("✓ 已统一将全工程 3 个页面")],
  ["#insp-variant-icon-btn", says("配色只用于内置图标"), 'summary:has-text("图标与大小比例")'],
  ["#insp-icon-scale-reset", says("已恢复 100% 默认图标比例")],
  ["[data-rot-preset=iso]", "#insp-rot3d-reset:enabled"],
  ["#insp-rot3d-reset", "#insp-rot3d-reset:disabled"],
  ['[title="移除特效"]', '#insp-effects-list:has-text("暂未挂载特效")'],
  ["#proj-calibrate-text-btn", says("✓ 已按参考框 1:1 等比校准")],
  ["#proj-global-text-scale-reset", says("已恢复 100% 标准统一字号比例")],
  ["#layer-collapse-all", '#layer-collapse-all:has-text("全部展开")'],
  ["#layer-collapse-all", '#layer-collapse-all:has-text("一键收缩")'],
  ["#layer-float-collapse", "#layer-float.collapsed"],
  ["#layer-float-close", '#zoom-label:has-text("63%")'], // the page takes the room
  ["#layer-float-toggle", "#layer-float:not([hidden], .collapsed)"],
  ['.page-open:has-text("组队邀请")', "#subpage-edit-hud", "[data-left-tab=pages]"],
  ["#subpage-back-main-btn", '.page[aria-current]:has-text("主界面")'],
  ["[aria-label='删除页面「组队邀请」']", "#delete-confirm-dialog[open]"],
  ["#delete-confirm-submit", says("已删除子页面「组队邀请」")],
  [
    "#save-layout-btn",
    says("已提取无画风纯结构骨架存入「UI 布局库」：「九曜地宫 · 主界面 · 布局骨架」！"),
    "hover:#save-project-btn",
  ],
  ["#save-template-btn", says("已存入「UI 工程库」：「九曜地宫 · 主界面」"), "hover:#save-project-btn"],
  ["#save-project-btn", says("UI 工程已保存")],
  ["#back-to-library-btn", ".library-main:not([hidden])"],
];

test("every control is there and does what it says", { timeout: 120_000 }, async () => {
  for (const [control, then, ...before] of CONTROLS) {
    for (const step of before) {
      const [, how = "click", selector = step] = /^(hover|menu):(.*)$/.exec(step) ?? [];
      const target = page.locator(selector).first();
      if (how === "hover") await target.hover();
      else await target.click({ button: how === "menu" ? "right" : "left" });
    }
    await page.locator(control).first().click();
    await page.waitForSelector(then, { state: "attached" }).catch((cause: unknown) => {
      throw new Error(`${control} doesn't lead to ${then}`, { cause });
    });
  }
});

test("fonts and pictures of texts come from the user's own files", async () => {
  page.answer({
    "GET /api/projects/ui-dungeon": { project: page.sent("PUT /api/projects/ui-dungeon").at(-1) },
  });
  await page.locator("[data-open-id=ui-dungeon]").first().click();
  const { x, y } = (await handOn(page)).at(1208, 640);
  await page.mouse.click(x, y);
  const file = (name: string, mimeType: string, buffer = Buffer.from("data")) => ({ name, mimeType, buffer });
  await page.setInputFiles("#upload-font-file-input", file("损坏.ttf", "font/ttf"));
  await page.waitForSelector(says("导入字体失败：请提供有效的 TTF / OTF / WOFF / WOFF2 字体文件"));
  await page.setInputFiles("#upload-font-file-input", file("书法.ttf", "font/ttf", TINY_FONT));
  await page.waitForSelector(says("✓ 已导入自定义字体「书法」并应用！"));
  await expect.poll(() => page.locator("#insp-font-select").inputValue()).toBe("font-1");
  await page.setInputFiles("#upload-wordart-file-input", file("标题.png", "image/png"));
  await page.waitForSelector(says("✓ 已上传透明图片文字并替换到组件"));
  await expect
    .poll(() => page.locator("img.thumb.wide").getAttribute("src"))
    .toBe("/api/ui-assets/title.png");
});

test("keys are for the canvas after a click on a button, and for the button that was reached by them", async () => {
  const grid = page.locator("#toggle-grid-btn");
  const isOn = () => grid.getAttribute("aria-pressed");
  const before = await isOn();
  const x = page.locator("#insp-x");
  const place = Number(await x.inputValue());
  await grid.click();
  await expect.poll(isOn).not.toBe(before);
  await page.keyboard.press("Space"); // which pans
  await page.keyboard.press("ArrowRight");
  await expect.poll(() => x.inputValue()).toBe(String(place + 1));
  expect(await isOn()).not.toBe(before);
  await page.click("#insp-textmode-text");
  const shadow = page.locator("#insp-textshadow");
  const hasShadow = await shadow.isChecked();
  await page.click("label:has(#insp-textshadow)");
  await page.keyboard.press("Space");
  expect(await shadow.isChecked()).toBe(!hasShadow);
  await page.click("#playtest-btn");
  await page.keyboard.press("Enter");
  await page.click("#playtest-exit-btn"); // which is still there
  await page.click("[data-layer=bag]");
  await page.click("#save-project-btn"); // its menu has arrows of its own
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("ArrowRight");
  await expect.poll(() => x.inputValue()).toBe(String(place + 2));
  await grid.focus();
  await page.keyboard.press("Tab");
  await page.keyboard.press("Shift+Tab");
  await page.keyboard.press("Space");
  await expect.poll(isOn).toBe(before);
});

test("keys are for the canvas after a choice from an opened list, and for a list that was reached by them", async () => {
  const role = page.locator("#insp-layer-role");
  const [x, before] = [page.locator("#insp-x"), await role.inputValue()];
  const place = Number(await x.inputValue());
  await role.click();
  await page.keyboard.press("ArrowDown"); // within the list that the browser has opened
  await page.keyboard.press("Enter");
  await expect.poll(() => role.inputValue()).not.toBe(before);
  const chosen = await role.inputValue();
  await page.keyboard.press("ArrowRight");
  await expect.poll(() => x.inputValue()).toBe(String(place + 1));
  expect(await role.inputValue()).toBe(chosen);
  await role.focus();
  for (const _ of [1, 2]) await page.keyboard.press("ArrowUp");
  await expect.poll(() => role.evaluate((list) => list === document.activeElement)).toBe(true);
});

test("the names of the parts that can be added are seen whole", async () => {
  await page.click("[data-left-tab=widgets]");
  const [row, name] = await Promise.all(
    [".palette-item", ".palette-item strong"].map((one) => page.locator(one).first().boundingBox()),
  );
  if (!row || !name) throw new Error("Nothing can be added");
  expect(name.y).toBeGreaterThan(row.y);
  expect(name.y + name.height).toBeLessThan(row.y + row.height);
});
