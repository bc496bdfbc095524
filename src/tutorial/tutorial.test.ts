import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openBrowser, openClientPage } from "../common/testing/pages.ts";

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());

/** A page as a workshop's host serves it: the dialog alone is there, and a button that opens it. `missing` can't be
 * had. */
async function openWorkshop(enabled?: readonly string[], missing = "no file"): Promise<Page> {
  const page = await openClientPage(browser, {
    document: "audio/page/audio-editor.html",
    answer: ({ path }) =>
      path === "/audio-editor.html"
        ? {
            type: "text/html; charset=utf-8",
            body: `<script src="/tutorial/tutorial-modal.js"></script>
              <button data-tovik-tutorial="audio"><b>使用教程</b></button>`,
          }
        : path.includes(missing)
          ? { status: 404, body: "" }
          : undefined,
  });
  await page.clock.install();
  await page.evaluate((ids) => {
    const told: string[] = [];
    Object.assign(globalThis, { told, ...(ids && { __tovikEnabledSystemIds: ids }) });
    addEventListener("tovik-tutorial-open", (event) =>
      told.push((event as CustomEvent<{ workshopId: string }>).detail.workshopId),
    );
    addEventListener("tovik-tutorial-close", () => told.push("closed"));
  }, enabled);
  return page;
}

const open = (page: Page, ...asked: string[]) =>
  page.evaluate(([id, chapter]) => (globalThis as any).TovikTutorial.open(id, chapter), asked);
const told = (page: Page) => page.evaluate("told");
const texts = (page: Page, selector: string) => page.locator(selector).allInnerTexts();
const heading = (page: Page) => page.innerText(".tovik-tut-head h3");
const step = async (page: Page) => (await page.innerText(".tut-caption .num")).slice(0, 1);

test("tabs are the workshops that the user has, and the one asked for where nobody knows", async () => {
  const five = ["UI工坊", "特效工坊", "角色工坊", "动作工坊", "音频工坊"];
  for (const [enabled, asked, tabs, active] of [
    [["action", "ui"], "action", ["UI工坊", "动作工坊"], "action"],
    [["action", "ui"], "audio", ["UI工坊", "动作工坊"], "ui"],
    [undefined, "none", five, "effects"],
    [["planning"], "audio", five, "audio"],
    [[], "map", [...five, "地图工坊"], "map"],
  ] as const) {
    const page = await openWorkshop(enabled);
    await open(page, asked);
    await expect.poll(() => texts(page, ".tovik-tut-tabs button")).toEqual(tabs);
    await expect.poll(() => told(page)).toEqual([active]);
    await page.close();
  }
});

test("a button opens its workshop, and a chapter can be asked for by id or title", async () => {
  const page = await openWorkshop();
  await page.click("text=使用教程");
  await page.waitForSelector(".tovik-tut-backdrop[open]");
  await expect.poll(() => page.innerText(".tovik-tut-toc h3")).toBe("音频工坊 · 功能目录");
  const [, second = ""] = await texts(page, ".tovik-tut-toc .row");
  await open(page, "audio", "create-sfx");
  const title = await heading(page);
  expect(second).toContain(title);
  await open(page, "audio", title);
  await expect.poll(() => heading(page)).toBe(title);
  await page.click("text=← 上一节");
  await expect.poll(() => heading(page)).not.toBe(title);
  await open(page, "audio", "no such chapter");
  await expect.poll(() => page.getAttribute(".tovik-tut-toc .row >> nth=0", "aria-current")).toBe("true");
  await expect.poll(() => told(page)).toEqual(["audio", "audio", "audio", "audio"]);
  await expect.poll(() => page.locator("link[data-tovik-tut-css]").count()).toBe(1);
  await page.close();
});

test("a script that can't be had fails every opening and shows nothing", async () => {
  const page = await openWorkshop(undefined, "tutorial-data.js");
  for (let times = 0; times < 2; times++)
    await expect(open(page, "audio")).rejects.toThrow(
      "无法加载教程脚本: http://localhost/tutorial/tutorial-data.js",
    );
  await page.click("text=使用教程");
  await expect.poll(() => page.locator("dialog").count()).toBe(0);
  await page.evaluate("TovikTutorial.close()");
  await expect.poll(() => told(page)).toEqual(["closed"]);
  await page.close();
});

test("the search reads lessons and keys of the open workshop, but no markers", async () => {
  const page = await openWorkshop();
  await open(page, "action");
  const search = page.locator(".tovik-tut-top input");
  await search.fill(" CTRL + z ");
  await expect.poll(() => search.inputValue()).toBe(" CTRL + z ");
  await expect.poll(() => texts(page, ".tovik-tut-found h3")).toEqual(["找到 2 个相关功能章节"]);
  await expect.poll(() => page.locator(".tovik-tut-toc .is-hit").count()).toBe(2);
  // It stands in a tip of one chapter and among the keys of the other.
  await expect.poll(() => texts(page, ".tovik-tut-result .tut-hit b")).toHaveLength(1);
  await page.click("text=查看完整章节 → >> nth=1");
  await expect
    .poll(async () => [await search.inputValue(), await heading(page)])
    .toEqual(["", "保存并导出技能包"]);

  const marker = await page.evaluate(
    () => (globalThis as any).TovikTutorialData.byId.action.screenshots[0].callouts[0].text,
  );
  await search.fill(marker);
  await expect
    .poll(() => texts(page, ".tovik-tut-content h3"))
    .toEqual([`在「动作工坊」中未找到包含“${marker}”的说明`]);
  await page.click(".tovik-tut-tabs >> text=音频工坊");
  await expect
    .poll(async () => [await search.inputValue(), await heading(page)])
    .toEqual(["", "认识音频工坊"]);
  await page.close();
});

test("the demonstration goes on a full while after each change, and rests while paused or out of sight", async () => {
  const page = await openWorkshop();
  await open(page, "audio");
  await page.clock.runFor(3800);
  await expect.poll(() => step(page)).toBe("2");
  await page.clock.runFor(3000);
  await page.click("[title=下一步]");
  await page.clock.runFor(3000);
  await expect.poll(() => step(page)).toBe("3");
  await page.clock.runFor(800);
  await expect.poll(() => step(page)).toBe("4");
  await page.click("text=暂停");
  await page.click(".chip >> nth=4");
  await page.clock.runFor(8000);
  await expect.poll(() => step(page)).toBe("5");
  await page.click("text=自动演示");
  await page.clock.runFor(3800);
  await expect.poll(() => step(page)).toBe("1");
  await page.click("[title=上一步]");
  await expect.poll(() => step(page)).toBe("5");
  await page.click(".tovik-tut-toc .row >> nth=1");
  await page.clock.runFor(8000);
  await page.click(".tovik-tut-toc .row >> nth=0");
  await expect.poll(() => step(page)).toBe("5");
  await page.close();
});

test("Escape and the darkened surface close the picture first, then the lessons; whoever closes them, it is told", async () => {
  const page = await openWorkshop();
  const layers = () =>
    page.evaluate(() =>
      [...document.querySelectorAll("dialog")].filter(({ open }) => open).map(({ className }) => className),
    );
  await open(page, "action");
  await page.click(".tut-marker >> nth=0");
  await expect.poll(() => layers()).toEqual(["tovik-tut-backdrop", "tovik-tut-lightbox"]);
  await page.keyboard.press("Escape");
  await expect.poll(() => layers()).toEqual(["tovik-tut-backdrop"]);
  await page.keyboard.press("Escape");
  await expect.poll(() => layers()).toEqual([]);

  await open(page, "action");
  await page.click(".tut-picture");
  await page.mouse.click(5, 500);
  await expect.poll(() => layers()).toEqual(["tovik-tut-backdrop"]);
  await page.hover(".tovik-tut-head h3");
  await page.mouse.down();
  await page.mouse.move(5, 500);
  await page.mouse.up(); // marked a text
  await expect.poll(() => layers()).toEqual(["tovik-tut-backdrop"]);
  await page.mouse.click(5, 500);
  await expect.poll(() => told(page)).toEqual(["action", "closed", "action", "closed"]);

  await open(page, "action");
  await page.evaluate(() => document.querySelector("dialog")?.close());
  await page.waitForFunction("told.length === 6");
  await expect.poll(() => page.isVisible(".tovik-tut-panel")).toBe(false);
  await page.close();
});

test("each demonstration draws its step alone, with the hand in the middle beyond the last", async () => {
  const page = await openWorkshop();
  await open(page);
  const drawn = await page.evaluate(() => {
    const { TovikTutorialAnimations: all } = globalThis as any;
    const [slash, pipeline] = [/tut-mock-slash/, /tut-mock-pipeline/].map(
      (part) => (text: string) => part.test(text),
    );
    return {
      same: Object.values<any>(all).every((draw) => draw(2) === draw(2) && draw(2) !== draw(3)),
      beyond: Object.values<any>(all).every((draw) => /data-x="50" data-y="50"/.test(draw(7))),
      slash: [0, 1, 2].map((step) => slash!(all.effects(step))),
      pipeline: [1, 2, 3].map((step) => pipeline!(all.skeleton(step))),
    };
  });
  expect(drawn).toEqual({
    same: true,
    beyond: true,
    slash: [true, false, true],
    pipeline: [false, true, false],
  });
  await page.close();
});
