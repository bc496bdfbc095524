import type { Browser } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openBrowser } from "../../common/testing/pages.ts";
import type { RecordedPage } from "../../common/testing/recorded-host.ts";
import { openRecordedPage } from "../testing/recorded-ui.ts";
import { USED } from "../testing/used-library.ts";

let browser: Browser;
let page: RecordedPage;
beforeAll(async () => {
  browser = await openBrowser();
  page = await openRecordedPage(browser, { library: USED });
});
afterAll(async () => {
  expect(page.errors).toEqual([]);
  await browser.close();
});

/** A choice that is marked once it was pressed. */
const pressed = (group: string) => (choice: string) =>
  [`[data-${group}-${choice}]`, [], `[data-${group}-${choice}][aria-pressed=true]`] as const;

/** Every control of the page: what is pressed before it, and what is there once it was pressed. */
const CONTROLS: readonly (readonly [control: string, before: readonly string[], then: string])[] = [
  ...["layouts", "templates", "favorites", "tasks", "archived", "trash", "projects"].map(
    (nav) => [`[data-nav=${nav}]`, [], `[data-nav=${nav}][aria-current=page]`] as const,
  ),
  ["#top-refresh-sources-btn", [], '#toast:has-text("已同步：")'],
  ["#filter-type-group [data-filter-type=shop]", [], "[data-filter-type=shop][aria-pressed=true]"],
  ["#filter-type-group [data-filter-type=all]", [], "[data-filter-type=all][aria-pressed=true]"],
  ["#filter-style-group [data-filter-style=cartoon]", [], "[data-filter-style=cartoon][aria-pressed=true]"],
  ["#filter-style-group [data-filter-style=all]", [], "[data-filter-style=all][aria-pressed=true]"],
  ["#empty-trash-btn", ["[data-nav=trash]"], "#delete-confirm-dialog[open]"],
  ["#delete-confirm-cancel", [], "#delete-confirm-dialog:not([open])"],
  ["#delete-confirm-close", ["#empty-trash-btn"], "#delete-confirm-dialog:not([open])"],
  ["[data-purge-id]", [], "#delete-confirm-dialog[open]"],
  ["#delete-confirm-submit", [], "#delete-confirm-dialog .field-error:not([hidden])"],
  ["[data-goto-layouts]", ["#delete-confirm-cancel", "[data-nav=templates]"], "[data-nav=layouts].selected"],
  ["#new-layout-btn", [], "#create-layout-dialog[open]"],
  ["#create-layout-submit-btn", [], '#toast:has-text("创建布局失败")'],
  ["[data-del-layout]", ["#create-layout-dialog .dialog-foot .quiet"], "#delete-confirm-dialog[open]"],
  ["[data-layout-top=main]", ["#delete-confirm-cancel"], "[data-layout-top=main][aria-pressed=true]"],
  ["[data-layout-screen=main-hud]", [], "[data-layout-screen=main-hud][aria-pressed=true]"],
  ["[data-layout-orient=portrait]", [], "[data-layout-orient=portrait][aria-pressed=true]"],
  ["[data-layout-ctrl=one-hand-portrait]", [], "[data-layout-ctrl=one-hand-portrait][aria-pressed=true]"],
  ["[data-layout-reset-filter]", [], "[data-layout-top=all][aria-pressed=true]"],
  ["[data-ui-task-filter=done]", ["[data-nav=tasks]"], "[data-ui-task-filter=done][aria-pressed=true]"],
  ["[data-delete-job]", [], "#delete-confirm-dialog[open]"],
  ["#pending-confirm-dismiss-btn", ["#delete-confirm-cancel"], "body:not(:has(.pending))"],

  ["#top-create-btn", [], "#create-ui-dialog[open]"],
  ["#wiz-qs-examples .chip", [], "[data-qs-preset=xianxia][aria-pressed=true]"],
  ...["screen=custom", "screen=main-hud", "orient=portrait", "group=art", "group=all"].map(pressed("qs")),
  ...["craft=pixel-2", "craft=cel", "craft=clay-craft", "preset=cyberpunk"].map(pressed("qs")),
  ["[data-qs-subpages=on]", [], "#wiz-qs-subpage-mode"],
  ["#wiz-include-login", [], "#wiz-login-prompt"],
  ["#wiz-pick-login-layout-btn", [], "#subpage-layout-picker-dialog[open]"],
  ["#subpage-picker-grid .layout", [], "#wiz-clear-login-layout-btn:not([hidden])"],
  ["#wiz-clear-login-layout-btn", [], "#wiz-clear-login-layout-btn[hidden]"],
  ["#wiz-pick-main-layout-btn", [], "#subpage-layout-picker-dialog[open]"],
  ["#subpage-picker-grid .layout", [], "#wiz-clear-main-layout-btn:not([hidden])"],
  ["#wiz-clear-main-layout-btn", [], "#wiz-clear-main-layout-btn[hidden]"],
  ["#wiz-quick-refmap-btn", [], "#wiz-refmap-picker-dialog[open]"],
  ["#wiz-refresh-maps-btn", [], '#toast:has-text("已同步：")'],
  ["[data-wiz-refmap=map-1]", [], '#toast:has-text("已选择参考地图")'],
  ["#wiz-advanced > summary", [], "#wiz-style-preview-canvas"],
  ["#wiz-clear-ref-btn", [], "#wiz-clear-ref-btn[hidden]"],
  ["#wiz-open-refmap-btn", [], "#wiz-refmap-picker-dialog[open]"],
  ["#wiz-layout-trigger", ["[data-wiz-refmap='']"], "#subpage-layout-picker-dialog[open]"],
  ["#subpage-picker-free-btn", [], "#subpage-layout-picker-dialog:not([open])"],
  ...["style=scifi", "picture=pixel", "grain='2'", "picture=smooth", "coloring=cel"].map(pressed("wiz")),
  ["#wiz-mod-clear-btn", [], '#wiz-cascade-note:has-text("包含 0 个功能部件")'],
  ["[data-wiz-mod=btn-inventory]", [], '#wiz-cascade-note:has-text("（行囊背包）")'],
  ["#wiz-add-return-btn", [], '#wiz-cascade-note:has-text("共 2 条")'],
  ["#wiz-mod-all-btn", [], '#wiz-cascade-note:has-text(" 等 ")'],
  ["#wiz-create-subpages", [], '#wiz-cascade-note:has-text("未开启")'],
  ["#wiz-mod-default-btn", [], '#wiz-cascade-note:has-text("包含 10 个")'],
  ["#wiz-create-layout-shortcut", [], "#create-layout-dialog[open]"],
  [
    "#wiz-create-only-btn",
    ["#create-layout-dialog .dialog-foot .quiet"],
    '#toast:has-text("创建 UI 工程失败")',
  ],
  ["#wiz-optimize-prompt-btn", [], '#toast:has-text("AI 分析失败")'],
  ["#wiz-create-ai-btn", [], "#wiz-step1-alert:not([hidden])"],
];

test("every control is there and does something", { timeout: 120_000 }, async () => {
  for (const [control, before, then] of CONTROLS) {
    for (const selector of before) await page.locator(selector).first().click();
    await page.locator(control).first().click();
    await page.waitForSelector(then, { state: "attached" });
  }
});
