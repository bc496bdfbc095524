import type { Browser } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openBrowser, openClientPage } from "../../common/testing/pages.ts";
import type { FolderList, FrameCalls } from "../frame-calls.ts";

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());

type Frame = typeof globalThis & { frame: FrameCalls; answer: unknown };

/** The window's page over a small disk. */
const openFrame = () =>
  openClientPage(browser, {
    document: "platform/page/frame.html",
    before: () => {
      const disk: Record<string, FolderList> = {
        "/home": { path: "/home", parent: "/", folders: ["games", "music"], files: [] },
        "/home/games": {
          path: "/home/games",
          parent: "/home",
          folders: [],
          files: ["godot.exe", "other.exe"],
        },
      };
      const request = async (name: string, ...[folder, more]: string[]) => {
        if (name === "makeFolder") {
          const path = `${folder}/${more}`;
          disk[path] = { path, parent: folder ?? "", folders: [], files: [] };
          return path;
        }
        if (name === "list" && !disk[folder || "/home"]) throw new Error("文件夹不存在");
        return disk[folder || "/home"];
      };
      Object.assign(globalThis, { layer: { request } });
    },
  });

test("a message box answers the button's place, and closing it answers as told", async () => {
  const page = await openFrame();
  const ask = () =>
    page.evaluate(() => {
      const { frame } = globalThis as Frame;
      const question = {
        kind: "question",
        title: "退出",
        message: "确定要退出吗？",
        detail: "任务将会中断。",
      } as const;
      Object.assign(globalThis, {
        answer: frame.ask({ ...question, buttons: ["取消", "确认关闭"], standard: 1, cancel: 0 }),
      });
    });
  const answer = () => page.evaluate(() => (globalThis as Frame).answer);
  await ask();
  expect(await page.getByRole("dialog").innerText()).toContain("任务将会中断。");
  await page.keyboard.press("Enter");
  expect(await answer()).toBe(1);
  await ask();
  await page.keyboard.press("Escape");
  expect(await answer()).toBe(0);
  expect(page.errors).toEqual([]);
  await page.close();
});

test("the file dialog walks the folders, makes one, and answers the path", async () => {
  const page = await openFrame();
  const choose = (start: string, extensions?: string[]) =>
    page.evaluate(
      ([from, kinds]) => {
        const { frame } = globalThis as Frame;
        const question = { title: "选择根目录", start: from, ...(kinds && { extensions: kinds }) };
        Object.assign(globalThis, { answer: frame.choosePath(question) });
      },
      [start, extensions] as const,
    );
  const answer = () => page.evaluate(() => (globalThis as Frame).answer);
  await choose("/gone"); // starts where there is something to see
  await page.getByRole("button", { name: "games" }).click();
  await page.getByPlaceholder("新文件夹名称").fill("项目");
  await page.getByRole("button", { name: "新建文件夹" }).click();
  await expect.poll(() => page.getByLabel("位置").inputValue()).toBe("/home/games/项目");
  await page.getByRole("button", { name: "选择此文件夹" }).click();
  expect(await answer()).toBe("/home/games/项目");

  await choose("/home/games", ["exe"]);
  expect(await page.getByRole("button", { name: "打开" }).isDisabled()).toBe(true);
  await page.getByRole("button", { name: "godot.exe" }).click();
  await page.getByRole("button", { name: "打开" }).click();
  expect(await answer()).toBe("/home/games/godot.exe");
  await choose("/home");
  await page.evaluate(() => (globalThis as Frame).frame.dismiss());
  expect(await answer()).toBe(null);
  expect(page.errors).toEqual([]);
  await page.close();
});
