import type { Page } from "playwright-core";
import type { Look } from "../../common/testing/look.ts";
import type { Bootstrap } from "./answers.ts";
import type { PickerOptions } from "./layouts/picker.ts";
import { openPickerPage } from "../testing/picker-page.ts";
import { NEW, openRecordedPage } from "../testing/recorded-ui.ts";
import { USED } from "../testing/used-library.ts";

const SIZES = [
  { width: 1500, height: 884 },
  { width: 1100, height: 584 },
];

type Then = (page: Page) => Promise<unknown>;

const look = (name: string, library: Bootstrap, then: Then): readonly Look[] =>
  SIZES.map((size) => ({
    name: `ui-${name}-${size.width}`,
    async open(browser) {
      const page = await openRecordedPage(browser, { library, ...size });
      await then(page);
      await page.waitForTimeout(400); // dialogs and toasts have come to rest, pictures have arrived
      return page;
    },
  }));

/** The view with the account's works in it, and without. */
const both = (name: string, then: Then): readonly Look[] => [
  ...look(name, USED, then),
  ...look(`${name}-empty`, { ...NEW, templates: [] }, then),
];

const picker = (name: string, options: PickerOptions, then: Then = async () => {}): readonly Look[] =>
  SIZES.map((size) => ({
    name: `ui-picker-${name}-${size.width}`,
    async open(browser) {
      const page = await openPickerPage(browser, options, size);
      await then(page);
      await page.waitForTimeout(400);
      return page;
    },
  }));

const nav =
  (id: string): Then =>
  (page) =>
    page.click(`[data-nav=${id}]`);

export const looks: readonly Look[] = [
  ...["projects", "layouts", "templates", "favorites", "archived", "trash", "tasks"].flatMap((id) =>
    both(id, nav(id)),
  ),
  ...look("tasks-all", USED, async (page) => {
    await nav("tasks")(page);
    await page.click("[data-ui-task-filter=all]");
  }),
  ...look("layouts-subpages", USED, async (page) => {
    await nav("layouts")(page);
    await page.click("[data-layout-top=subpage]");
  }),
  ...look("layouts-none", USED, async (page) => {
    await nav("layouts")(page);
    await page.fill("#search-input", "没有这样的布局");
  }),
  ...look("delete", USED, (page) => page.click("[data-trash-id] >> nth=2")),
  ...look("new-layout", USED, async (page) => {
    await nav("layouts")(page);
    await page.click("#new-layout-btn");
  }),

  ...picker("subpages", { title: "为「行囊背包」选择子页面布局" }),
  ...picker("chosen", {
    title: "为「行囊背包」选择子页面布局",
    initialCat: "inventory",
    selectedLayoutId: "uilayout-own",
  }),
  ...picker("main", { scope: "main", title: "选择主界面布局", wantPortrait: true }),
  ...picker("none", {}, (page) => page.fill("#subpage-picker-search", "没有这样的布局")),
];
