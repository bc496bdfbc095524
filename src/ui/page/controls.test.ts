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

/** Every control of the page: what is pressed before it, and what is there once it was pressed. */
const CONTROLS: readonly (readonly [control: string, before: readonly string[], then: string])[] = [
  ...["layouts", "templates", "favorites", "tasks", "archived", "trash", "projects"].map(
    (nav) => [`[data-nav=${nav}]`, [], `[data-nav=${nav}][aria-current=page]`] as const,
  ),
  ["#top-refresh-sources-btn", [], '#toast:has-text("已同步")'],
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
];

test("every control is there and does something", { timeout: 60_000 }, async () => {
  for (const [control, before, then] of CONTROLS) {
    for (const selector of before) await page.locator(selector).first().click();
    await page.locator(control).first().click();
    await page.waitForSelector(then, { state: "attached" });
  }
});
