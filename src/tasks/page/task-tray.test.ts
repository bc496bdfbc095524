import type { Browser } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { openBrowser } from "../../common/testing/pages.ts";
import { refuse, type RecordedPage } from "../../common/testing/recorded.ts";
import { openTray } from "../testing/open-pages.ts";
import { sampleReport, sampleTasks, wholeDesign } from "../testing/sample-report.ts";

let browser: Browser;
let page: RecordedPage;
beforeAll(async () => void (browser = await openBrowser()));
afterAll(() => browser.close());
afterEach(async () => {
  expect(page.errors).toEqual([]);
  await page.close();
});

const tab = () => page.getAttribute(".tray-tab", "aria-label");
const selected = () => page.textContent("[aria-selected=true]").then((text) => text?.trim().slice(0, 3));
/** By key: a mouse opens the tray as it comes, and its press closes it again where that took long. */
const open = () => page.press(".tray-tab", "Enter");

test("the closed tab tells how much runs, waits and is left over", async () => {
  page = await openTray(browser, false);
  const text = async () => (await page.innerText(".tray-tab")).split(/\s+/).join(" ");
  await expect.poll(() => text()).toBe("任 0/5");
  const tasks = sampleTasks();
  await page.push("tasks", sampleReport(tasks));
  await expect
    .poll(async () => [await text(), await tab()])
    .toEqual(["2 2/5 +2排", "全局并行任务 2 / 5，排队 2 · 未完成 6"]);
  await page.push("tasks", sampleReport(tasks.filter((task) => task.needsAction)));
  await expect
    .poll(async () => [await text(), await tab()])
    .toEqual(["待 0/5 +3", "全局并行任务 0 / 5，待确认 3"]);
  const six = tasks.slice(0, 6).map((task) => ({ ...task, bucket: "running" as const, active: true }));
  await page.push("tasks", sampleReport(six)); // one goes on after it gave its place back
  await expect.poll(async () => [await text(), await tab()]).toEqual(["6 5/5", "全局并行任务 5 / 5"]);
  await page.push("tasks", "nonsense");
  await expect.poll(() => text()).toBe("任 0/5");
});

test("a failed task says why, and Escape closes the tray", async () => {
  page = await openTray(browser);
  await open();
  await page.push("tasks", sampleReport(sampleTasks().filter(({ error }) => error)));
  await expect.poll(() => page.getAttribute(".tray-name", "title")).toBe("图标边缘没有透明");
  await page.keyboard.press("Escape");
  await page.waitForSelector(".tray-panel", { state: "detached" });
});

test("an empty tab gives way to one with tasks, unless the user chose it", async () => {
  page = await openTray(browser);
  const tasks = sampleTasks();
  await open();
  await page.push("tasks", sampleReport(tasks));
  await expect.poll(() => selected()).toBe("进行中");
  await page.push("tasks", sampleReport(tasks.slice(2)));
  await expect.poll(() => selected()).toBe("排队中");
  await page.click('[role=tab]:has-text("进行中")');
  await page.push("tasks", sampleReport(tasks.slice(2)));
  await expect.poll(() => selected()).toBe("进行中");
  await page.click('button:has-text("查看 2 条排队中任务")');
  await expect.poll(() => selected()).toBe("排队中");
});

test("a task takes one operation at a time and tells what came of it", async () => {
  page = await openTray(browser, true, { operateTask: { ok: true, message: "已停止" } });
  await open();
  await page.push("tasks", sampleReport());
  const card = page.locator(".tray-card").first();
  await card.locator('button:has-text("停止")').dblclick();
  await expect.poll(() => page.innerText("[role=status]")).toBe("已停止");
  await expect
    .poll(() => page.asked("operateTask"))
    .toEqual([["operateTask", { action: "stop", system: "ui", id: "ui-design-1", payload: {} }]]);
  await page.answer({ operateTask: refuse("该角色任务已不在运行中") });
  await card.locator('button:has-text("停止")').click();
  await expect.poll(() => page.innerText("[role=status]")).toBe("该角色任务已不在运行中");
});

test("a card opens its task in the hall, by mouse and by keyboard", async () => {
  page = await openTray(browser);
  await open();
  await page.push("tasks", sampleReport());
  await page.forget();
  await page
    .locator(".tray-card")
    .first()
    .click({ position: { x: 120, y: 60 } });
  await expect
    .poll(() => page.asked("openQueue", "expand"))
    .toMatchObject([
      ["expand", false],
      ["openQueue", { statusFilter: "running", focusKey: "ui:ui-design-1" }],
    ]);
  await open();
  await page.forget();
  await page.keyboard.press("Escape");
  await expect
    .poll(() => page.asked())
    .toEqual([
      ["expand", false],
      ["leave", null], // keys are for the workshop again
    ]);
  await open();
  await page.locator(".tray-name").first().press("Enter");
  await expect.poll(() => page.asked("openQueue")).toHaveLength(1);
});

test("what a task offers depends on the places that are free", async () => {
  page = await openTray(browser);
  await open();
  const [left] = sampleTasks().filter((task) => task.id === "map-expand-1");
  const buttons = async (running: number) => {
    await page.push("tasks", { ...sampleReport(left ? [left] : []), running });
    return page.locator(".tray-card .btn").allInnerTexts();
  };
  await expect.poll(() => buttons(0)).toEqual(["继续"]);
  await expect.poll(() => buttons(2)).toEqual(["继续", "排队"]);
  await expect.poll(() => buttons(5)).toEqual(["加入排队"]);
  await expect.poll(() => page.innerText(".tray-group")).toContain("北侧山门");
  await page.push("tasks", sampleReport([wholeDesign()]));
  await expect.poll(() => page.locator(".tray-card .btn").allInnerTexts()).toEqual(["继续", "跳过拆件"]);
});

test("the power-off can be switched on, and its countdown stopped", async () => {
  const armed = { enabled: true, phase: "waiting_task", remainingSeconds: 0, message: "" };
  page = await openTray(browser, true, { autoShutdown: armed });
  await open();
  await page.push("tasks", sampleReport([]));
  await page.click("text=完成后自动关机");
  await expect.poll(() => page.isChecked("[role=switch]")).toBe(true);
  await expect.poll(() => page.innerText("[role=status]")).toBe("已开启自动关机（待命：启动任务完成后关机）");
  await page.push("tasks", sampleReport([], { enabled: true, phase: "countdown", remainingSeconds: 9 }));
  await expect.poll(() => page.innerText(".tray-power")).toContain("所有任务已完成，将在 9 秒后自动关机");
  await page.click('button:has-text("取消关机")');
  await expect
    .poll(() => page.asked("autoShutdown"))
    .toEqual([
      ["autoShutdown", { action: "set", enabled: true }],
      ["autoShutdown", { action: "cancel" }],
    ]);
});
