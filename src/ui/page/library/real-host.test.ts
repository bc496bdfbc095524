import type { Browser } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openBrowser } from "../../../common/testing/pages.ts";
import { openUi } from "../../testing/open-ui.ts";

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());

test("with its own host: projects and layouts are marked, put away, brought back and deleted", async () => {
  const { host, call } = await openUi();
  const project = { pages: [{ id: "page_main", widgets: [{ id: "a" }] }] };
  for (const name of ["一", "二", "三"]) await call("/api/projects", { ...project, name });
  await call("/api/templates", { ...project, name: "模板" });

  const page = await browser.newPage({ extraHTTPHeaders: { "X-Tovik-Client-Token": host.token ?? "" } });
  const errors: string[] = [];
  page.on("pageerror", (error) => errors.push(String(error)));
  await page.goto(host.url ?? "");
  const steps = [
    ["[data-fav-id]", "", { projects: 3, favorites: 1 }],
    ["[data-trash-id]", "keep", { projects: 2, favorites: 0, trash: 1 }],
    ["[data-nav=trash]", "", {}],
    ["[data-restore-id]", "", { projects: 3, favorites: 1, trash: 0 }],
    ["[data-nav=projects]", "", {}],
    ["[data-trash-id]", "delete", { projects: 2, favorites: 0 }],
    ["[data-trash-id]", "keep", { projects: 1, trash: 1 }],
    ["[data-nav=trash]", "", {}],
    ["[data-purge-id]", "delete", { projects: 1, trash: 0 }],
    ["[data-nav=templates]", "", {}],
    ["[data-trash-id]", "keep", { templates: 0, trash: 1 }],
    ["[data-nav=trash]", "", {}],
    ["#empty-trash-btn", "delete", { projects: 1, templates: 0, trash: 0 }],
    ["[data-nav=layouts]", "", { layouts: 190 }],
    ["[data-edit-layout]", "", { layouts: 191 }],
  ] as const;
  for (const [control, answer, counts] of steps) {
    await page.locator(control).first().click();
    if (answer === "keep") await page.click("#delete-confirm-dialog .check");
    if (answer) await page.click("#delete-confirm-submit");
    for (const [nav, count] of Object.entries(counts))
      await page.waitForSelector(`[data-count=${nav}]:text-is("${count}")`, { state: "attached" });
    if (answer) await page.waitForSelector("#delete-confirm-dialog", { state: "hidden" });
  }
  const { body } = await call("/api/bootstrap");
  expect(body).toMatchObject({ projects: [{}], templates: [], prefs: { favorites: [], trashed: [] } });
  expect(body.layouts[0]).toMatchObject({
    isBuiltinLayout: false,
    name: `${body.layouts[1].name}（自定义副本）`,
  });
  expect(errors).toEqual([]);
});
