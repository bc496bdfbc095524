import type { Browser } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { openBrowser } from "../../../../common/testing/pages.ts";
import { refuse, type RecordedPage } from "../../../../common/testing/recorded-host.ts";
import { ZipArchive } from "../../../../common/zip-archive.ts";
import { DEFAULT_PSD_NAMING_RULE, parsePsdBinary } from "../../../export/ui-psd-export.served.ts";
import { dungeon, openEditorPage } from "../../../testing/editor-page.ts";
import { NEW, openRecordedPage } from "../../../testing/recorded-ui.ts";
import { sanitizeExportFilename } from "./exports.ts";
import { previewNames } from "./naming-preview.ts";
import { psdNamingSummaryText } from "./naming-rule.ts";

let browser: Browser;
let page: RecordedPage;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());
afterEach(async () => {
  expect(page.errors).toEqual([]);
  await page.close();
});

async function openMenu(item: string, options?: Parameters<typeof openEditorPage>[1]): Promise<void> {
  page = await openEditorPage(browser, options);
  await page.hover("#save-project-btn");
  await page.click(item);
}

const toast = () => page.locator("#toast").innerText();

test("every way out gives a file under the interface's name", async () => {
  const project = { ...dungeon(), name: "山海/问道" };
  const zip = "POST /api/projects/ui-dungeon/export-godot";
  await openMenu("#export-project-btn", { project, answers: { [zip]: refuse("缺少导出器") } });
  const download = async (button: string) => {
    const [file] = await Promise.all([page.waitForEvent("download"), page.click(button)]);
    return file;
  };
  const nameOf = async (button: string) => (await download(button)).suggestedFilename();
  expect(await nameOf("#do-export-psd-btn")).toBe("山海_问道-主界面.psd");
  await expect.poll(toast).toBe("✓ 已导出带图层 PSD：「山海_问道-主界面.psd」");
  const all = await download("#do-export-all-psd-btn");
  expect(all.suggestedFilename()).toBe("山海_问道-PSD分层包.zip");
  const archive = await ZipArchive.open(await all.path());
  expect(archive.entries.map((entry) => entry.name)).toEqual([
    "01-主界面.psd",
    "02-登录启动页.psd",
    "03-组队邀请.psd",
  ]);
  for (const entry of archive.entries)
    expect(parsePsdBinary(await archive.read(entry)).layers.at(0)?.name).toContain("画布底色");
  archive.close();
  await expect.poll(toast).toBe("✓ 已导出全部 3 个页面的分层 PSD 包！");
  expect(await nameOf("#do-export-png-btn")).toBe("山海_问道-主界面.png");
  expect(await nameOf("#do-export-json-btn")).toBe("山海_问道.ui.json");
  await page.click("#do-export-godot-btn");
  await expect.poll(toast).toBe("导出 Godot ZIP 失败：导出失败");
});

test("an export to Godot names the effects and sounds that it lacks", async () => {
  await openMenu("#export-project-btn");
  const headers = { "X-Tovik-Left-Out": encodeURIComponent("「旧火焰」") };
  await page.route("**/export-godot", (route) => route.fulfill({ headers, body: "zip" }));
  await Promise.all([page.waitForEvent("download"), page.click("#do-export-godot-btn")]);
  await expect.poll(toast).toContain("缺少特效或声音「旧火焰」");
});

test("pages of one interface are not drawn like another that was opened meanwhile", async () => {
  const project = dungeon();
  for (const { id, widgets } of project.pages)
    if (id === "page_login") Object.assign(widgets[0] ?? {}, { imageUrl: "/late.png" });
  const other = { ...dungeon(), id: "ui-other" };
  page = await openRecordedPage(browser, {
    library: { ...NEW, projects: [project, other] },
    answers: {
      "GET /api/projects/ui-dungeon": { project },
      "GET /api/projects/ui-other": { project: other },
    },
  });
  await page.locator("[data-open-id=ui-dungeon]").first().click();
  await page.hover("#save-project-btn");
  await page.click("#export-project-btn");
  const late = page.hold("/late.png");
  await page.click("#do-export-all-psd-btn");
  await late.asked;
  await page.keyboard.press("Escape");
  await page.locator("[data-nav=projects]").click();
  await page.locator("[data-open-id=ui-other]").first().click();
  await page.waitForSelector("#ui-canvas");
  await late.answer({});
  await expect.poll(toast).toBe("导出全部页面 PSD 失败：已打开另一个界面，请重新导出");
});

test("a naming rule shows at once what it makes of the names, and is kept", async () => {
  await openMenu("#export-project-btn");
  await page.click("#psd-naming-toggle");
  const exported = () => page.locator(".naming-preview li b").allInnerTexts();
  await expect.poll(async () => (await exported())[1]).toBe("玩家头像框");
  await page.locator("#psd-pattern").fill("{page}");
  await page.locator(".chip", { hasText: "{index}" }).click();
  await expect.poll(() => page.locator("#psd-pattern").inputValue()).toBe("{page}_{index}");
  await expect.poll(exported).toContain("主界面_01");
  await expect.poll(() => page.locator("#psd-naming-badge").innerText()).toBe("自定义 · {page}_{index}");
  await page.locator(".naming-presets select").selectOption("engine_prefix");
  await expect
    .poll(() => page.locator("#psd-naming-badge").innerText())
    .toBe("游戏程序规范 · {typePrefix}_{name}");
  const kept = () => page.sent("PUT /api/remembered").at(-1)?.tovik_ui_psd_naming_rule_v1;
  await expect.poll(kept).toMatchObject({ preset: "engine_prefix", subSeparator: "_" });
});

test("the whole interface becomes pixel art while editing waits, and is taken back in one step", async () => {
  const run = "/api/projects/ui-dungeon/pixelate";
  await openMenu("#open-perfect-pixel-btn");
  const working = page.hold(run);
  await page.click("#upx-apply-btn");
  expect(await working.asked).toMatchObject({
    scope: "project",
    pixelScale: 2,
    paletteColors: 32,
    lightAngle: -45,
  });
  await page.keyboard.press("Control+Z");
  await expect
    .poll(() => page.locator(".canvas-editor").evaluate((editor) => (editor as HTMLElement).inert))
    .toBe(true);
  const project = { ...dungeon(), renderStyle: "pixel" };
  await working.answer({ project, stats: { processedAssets: 9, touchedWidgets: 16, nineSliceCount: 4 } });
  await expect.poll(toast).toBe("✓ 已完成 UI 完美像素化（自动九宫格 4 个）");
  await expect.poll(() => page.locator("#upx-state").innerText()).toBe("已启用完美像素 · 2px 点阵");
  await expect.poll(() => page.locator("#unsaved-badge").isVisible()).toBe(false);
  await page.keyboard.press("Control+Z");
  await expect.poll(() => page.locator("#upx-state").innerText()).toBe("当前：高清平滑 UI");

  // What is answered for a document that was left doesn't take the place of another one.
  const late = page.hold(run);
  await page.click("#upx-apply-btn");
  await late.asked;
  await page.keyboard.press("Escape");
  await page.locator("[data-nav=projects]").click();
  await page.locator("[data-open-id=ui-dungeon]").first().click();
  await page.locator("#project-name-input").fill("别的名字");
  await late.answer({ project });
  await expect.poll(toast).toContain("已完成 UI 完美像素化");
  await expect.poll(() => page.locator("#project-name-input").inputValue()).toBe("别的名字");
});

test("names of files and rules stay short and valid", () => {
  for (const [raw, name] of [
    ["///", "_"],
    ["   ", "tovik-ui"],
    ["a:b\t c", "a_b_ c"],
    ["长".repeat(100), "长".repeat(80)],
  ] as const)
    expect(sanitizeExportFilename(raw, "tovik-ui")).toBe(name);
  const custom = (pattern: string) =>
    psdNamingSummaryText({ ...DEFAULT_PSD_NAMING_RULE, preset: "custom", pattern });
  expect(custom("x".repeat(26))).toBe(`自定义 · ${"x".repeat(26)}`);
  expect(custom("x".repeat(27))).toBe(`自定义 · ${"x".repeat(24)}…`);
  const [empty] = dungeon().pages.map((one) => ({ ...one, widgets: [] }));
  const preview = (backgroundUrl: string) =>
    previewNames(DEFAULT_PSD_NAMING_RULE, dungeon(), empty && { ...empty, backgroundUrl }, true).map(
      ({ name }) => name,
    );
  expect(preview("")).toEqual(["画布底色", "开始游戏", "开始游戏 · 底板", "开始游戏 · 文字", "背包入口"]);
  expect(preview("/a.png")).toEqual(["画布底色", "界面背景图"]);
});
