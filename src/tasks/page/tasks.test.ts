import type { Browser } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { openBrowser } from "../../common/testing/pages.ts";
import { refuse, type RecordedPage } from "../../common/testing/recorded.ts";
import { LARGE, openQueue } from "../testing/open-pages.ts";
import { sampleReport, sampleTasks, wholeDesign } from "../testing/sample-report.ts";

let browser: Browser;
let page: RecordedPage;
beforeAll(async () => void (browser = await openBrowser()));
afterAll(() => browser.close());
afterEach(async () => {
  expect(page.errors).toEqual([]);
  await page.close();
});

const card = (name: string) => page.locator(".task-card", { has: page.locator(`h3:text-is("${name}")`) });
const flat = (text: string) => text.split(/\s+/).join(" ");
const tab = async () => flat(await page.innerText(".queue-filters [aria-selected=true]"));
const workshop = async () => flat(await page.innerText(".chip[aria-pressed=true]"));
const feedback = () => page.innerText(".queue-filters [role=status]");
const operations = async () => (await page.asked("operateTask")).map(([, operation]) => operation);
const answer = { ok: true, message: "好了", snapshot: sampleReport() };

test("text that is being typed stays, with its caret, while tasks change around it", async () => {
  page = await openQueue(browser);
  await card("竹林炼丹小院").locator('button:has-text("改词重绘")').click();
  const field = page.locator(".task-redraw textarea");
  await field.fill("夜里的竹林");
  await field.press("ArrowLeft");
  const tasks = sampleTasks();
  await page.push("tasks", sampleReport([...tasks.slice(4), ...tasks.slice(0, 3)]));
  await field.pressSequentially("小");
  await expect.poll(() => field.inputValue()).toBe("夜里的竹小林");
  await expect.poll(() => tab()).toBe("全部待办 9");
  await page.click("#task-queue-title");
  await expect.poll(() => card("剑雨").count()).toBe(0); // shown as soon as the field is left
  await expect.poll(() => field.inputValue()).toBe("夜里的竹小林");
});

test("a design is drawn again with what was changed, and a refused description is not lost", async () => {
  page = await openQueue(browser, LARGE, sampleReport(), {}, { operateTask: refuse("服务器连接暂时中断") });
  const rewrite = card("竹林炼丹小院").locator('button:has-text("改词重绘")');
  const field = page.locator(".task-redraw textarea");
  await rewrite.click();
  await page.getByLabel("画风").focus();
  await page.getByLabel("画风").selectOption("复古粗像素");
  await expect.poll(() => page.getByLabel("笔触").inputValue()).toBe("pixel:3");
  await field.fill("雪夜的竹林");
  await page.click("text=按新描述重新绘制");
  await expect.poll(feedback).toBe("服务器连接暂时中断");
  await expect
    .poll(() => operations())
    .toEqual([
      {
        action: "regen_map",
        system: "map",
        id: "map-concept-1",
        payload: {
          prompt: "雪夜的竹林",
          renderStyle: "pixel",
          coloringStyle: "cel",
          surfaceMaterial: "crisp-pixel",
          pixelScale: 3,
          stylePresetId: "pixel-16",
          artStyle: "pixel-cozy",
          artStyleLabel: "复古粗像素",
          stylePrompt:
            "复古粗像素——经典 16-bit 复古像素画风：清晰方形大颗粒点阵、精炼明快调色板与利落像素深色描边",
        },
      },
    ]);
  await rewrite.click();
  await expect.poll(() => field.inputValue()).toBe("雪夜的竹林");
  expect(await field.evaluate((text) => text === document.activeElement)).toBe(true);
  const accepted = sampleTasks().map((task) => ({ ...task, actionCapabilities: {} }));
  await page.click("#task-queue-title");
  await page.push("tasks", sampleReport(accepted));
  await expect.poll(() => field.count()).toBe(0);
});

test("chosen sub-pages go on together with the options; a double click sends one request", async () => {
  const undrawn = sampleTasks().map((task) => ({
    ...task,
    subItems: task.subItems.map((item) => ({ ...item, hasPreview: false })),
  }));
  page = await openQueue(browser, LARGE, sampleReport(undrawn), {}, { operateTask: answer });
  const design = card("修仙宗门大厅 · 第二版");
  await design.waitFor();
  await page.push("tasks", sampleReport()); // drawn while the queue is open: chosen all the same
  await design.getByLabel("商店").uncheck();
  await design.getByLabel("启用 AI 拆件质检复核").check();
  await design.getByLabel("文字拆分方式").selectOption("image");
  await page.push("tasks", sampleReport());
  await design.locator("text=确认所选子页并拆件").dblclick();
  await expect.poll(feedback).toBe("好了");
  await expect
    .poll(() => operations())
    .toEqual([
      {
        action: "confirm_ui_subpages",
        system: "ui",
        id: "ui-pages-1",
        payload: {
          skipSplit: false,
          selectedSubpageIds: ["bag"],
          decomposeOptions: { textRenderMode: "image", review: true },
        },
      },
    ]);
});

test("a design that couldn't be taken apart is opened as it is", async () => {
  const design = wholeDesign();
  page = await openQueue(browser, LARGE, sampleReport([design]), {}, { operateTask: answer });
  await page.click("text=跳过拆件直接打开");
  const skipped = { action: "confirm_ui", system: "ui", id: design.id, payload: { skipSplit: true } };
  await expect.poll(() => operations()).toEqual([skipped]);
});

test("a task that waits for a weapon offers the choice after the workshop asked for it", async () => {
  const [character] = sampleTasks().filter((task) => task.system === "skeleton");
  const ready = character && { ...character, skeletonMeta: { weaponPending: false, hasFiles: false } };
  page = await openQueue(
    browser,
    LARGE,
    sampleReport(ready ? [ready] : []),
    {},
    {
      operateTask: { ok: false, weaponChoiceRequired: true },
    },
  );
  await page.click("text=装配试作进入验收");
  await expect.poll(feedback).toContain("独立武器尚未标定握点");
  await expect
    .poll(() => page.locator(".task-foot .btn").allInnerTexts())
    .toEqual(expect.arrayContaining([expect.stringContaining("沿用当前武器进入验收")]));
});

test("opens at the task that was asked for", async () => {
  const done = sampleReport().recentCompleted[0];
  page = await openQueue(browser, LARGE, sampleReport(), { focusKey: done?.key });
  await expect.poll(() => tab()).toBe("近期完成 3");
  await expect.poll(() => card(done?.name ?? "").getAttribute("data-focused")).toBe("");
  await page.click('.chip:has-text("音频工坊")');
  await page.keyboard.press("Escape");
  await page.push("openQueue", {});
  await page.waitForSelector("#client-queue-dialog[open]");
  await expect.poll(async () => [await tab(), await workshop()]).toEqual(["全部待办 10", "音频工坊 1"]);
  await page.push("openTask", { system: "effects", id: "effect-ice" });
  await expect.poll(workshop).toBe("全部工坊 10");
  await expect(card("寒冰护盾").isVisible()).resolves.toBe(true);
});

test("pictures are asked for once, and again when their task has changed", async () => {
  page = await openQueue(browser);
  await page.waitForSelector(".task-thumb img");
  const asked = (await page.asked("taskMedia")).length;
  await page.push("tasks", sampleReport());
  expect(await page.asked("taskMedia")).toHaveLength(asked);
  const tasks = sampleTasks().map((task) => ({ ...task, previewToken: "later" }));
  await page.push("tasks", sampleReport(tasks));
  await expect.poll(() => page.locator("text=加载预览…").count()).toBe(0); // the old one stays until then
  await expect.poll(() => page.asked("taskMedia")).toHaveLength(2 * asked);
});

test("a sound that comes after the queue has closed is not played", async () => {
  const sound = { ok: true, kind: "audio", mime: "audio/wav", dataUrl: "data:audio/wav;base64,UklGRg==" };
  page = await openQueue(browser, LARGE, sampleReport(), {}, { taskMedia: sound });
  await page.click('[role=tab]:has-text("近期完成")');
  const played = await page.evaluate(async () => {
    let count = 0;
    HTMLMediaElement.prototype.play = async () => {
      count++;
    };
    const button = [...document.querySelectorAll("button")].find((one) => one.innerText.includes("试听"));
    const answered = () => new Promise((resolve) => setTimeout(resolve, 100));
    button?.click();
    await answered();
    button?.click(); // stops it
    button?.click();
    document.querySelector("#client-queue-dialog")?.dispatchEvent(new Event("close"));
    await answered();
    return count;
  });
  expect(played).toBe(1);
});

test("deleting asks first, keeps the files when told so, and shows a refusal", async () => {
  page = await openQueue(browser, LARGE, sampleReport(), {}, { operateTask: refuse("任务仍在排队或运行中") });
  await card("寒冰护盾").locator("text=删除任务").click();
  const dialog = page.locator("#client-task-delete-dialog");
  await expect
    .poll(() => dialog.innerText())
    .toContain("即将删除【特效工坊】任务「寒冰护盾」。请确认清理方式：");
  await dialog.getByLabel("删除相关文件").uncheck();
  await dialog.locator("text=确认删除").last().click();
  await expect.poll(() => dialog.locator("[role=alert]").innerText()).toBe("任务仍在排队或运行中");
  await page.answer({ operateTask: answer });
  await dialog.locator("text=确认删除").last().click();
  await expect.poll(feedback).toBe("已删除任务「寒冰护盾」（关联过程文件已归档保留）");
  await expect
    .poll(async () => (await operations()).at(-1))
    .toMatchObject({ payload: { confirmed: true, deleteFiles: false } });
});

test("a whole project is queued at once, and its heading folds", async () => {
  page = await openQueue(browser, LARGE, sampleReport(), {}, { operateTask: { never: true } });
  await page.locator('button:has-text("本工程入队")').first().click();
  await page.locator('button:has-text("未完成全部入队")').click(); // one at a time
  await expect
    .poll(() => operations())
    .toMatchObject([{ action: "enqueue_all", payload: { system: "ui", parentId: "ui-sect" } }]);
  const group = page.locator(".queue-project").first();
  await expect.poll(() => group.locator(".task-card").count()).toBe(3);
  await group.locator(".queue-project-name").click();
  await expect.poll(() => group.locator(".task-card").count()).toBe(0);
});

test("whoever closes the power-off's countdown stops it", async () => {
  const off = { enabled: false, phase: "off", remainingSeconds: 0, totalSeconds: 60, message: "" };
  page = await openQueue(browser, LARGE, sampleReport(), {}, { autoShutdown: off });
  const counting = { enabled: true, phase: "countdown", remainingSeconds: 42 } as const;
  const dialog = page.locator("#client-auto-shutdown-dialog[open]");
  await page.push("tasks", sampleReport([], counting));
  await dialog.waitFor();
  await page.push("tasks", sampleReport([], { phase: "off" })); // the hall closes it itself
  await expect.poll(() => dialog.count()).toBe(0);
  await expect.poll(() => page.asked("autoShutdown")).toEqual([]);
  await page.push("tasks", sampleReport([], counting));
  await dialog.waitFor();
  await page.keyboard.press("Escape");
  await expect.poll(() => page.innerText("#toast")).toBe("已取消自动关机");
  await expect.poll(() => page.asked("autoShutdown")).toEqual([["autoShutdown", { action: "cancel" }]]);
});
