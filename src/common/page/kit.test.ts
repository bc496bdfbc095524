import { build } from "esbuild";
import { readFile } from "node:fs/promises";
import path from "node:path";
import { PNG } from "pngjs";
import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { openBrowser } from "../testing/pages.ts";
import type { api, post } from "./host.ts";
import type { html, render } from "lit-html";
import type { repeat } from "lit-html/directives/repeat.js";
import type { ask } from "./ask.ts";
import type { initTruncatedTextTip } from "./text-tip.ts";
import type { toast } from "./toast.ts";

interface Kit {
  api: typeof api;
  post: typeof post;
  ask: typeof ask;
  toast: typeof toast;
  html: typeof html;
  render: typeof render;
  repeat: typeof repeat;
  initTruncatedTextTip: typeof initTruncatedTextTip;
}
declare const kit: Kit;

let browser: Browser;
let page: Page;
let script = "";
beforeAll(async () => {
  browser = await openBrowser();
  const built = await build({
    stdin: {
      resolveDir: import.meta.dirname,
      contents: `export * from "./host.ts"; export * from "./ask.ts"; export * from "./toast.ts";
        export * from "./text-tip.ts"; export { html, render } from "lit-html";
        export { repeat } from "lit-html/directives/repeat.js";`,
    },
    bundle: true,
    write: false,
    format: "iife",
    globalName: "kit",
  });
  script = built.outputFiles[0]?.text ?? "";
});
afterAll(() => browser.close());

beforeEach(async () => {
  page = await browser.newPage();
  const symbols = await readFile(path.join(import.meta.dirname, "icons.svg"), "utf8");
  await page.route("http://host.test/**", async (route) => {
    const { pathname } = new URL(route.request().url());
    if (pathname === "/") return route.fulfill({ contentType: "text/html", body: symbols });
    if (pathname === "/late") return; // never answered
    if (pathname === "/half") return route.fulfill({ contentType: "application/json", body: '{"name":"' });
    if (pathname === "/file") return route.fulfill({ contentType: "text/plain", body: "bytes" });
    if (pathname === "/echo") return route.fulfill({ json: { got: route.request().postDataJSON() } });
    if (pathname === "/gone")
      return route.fulfill({ status: 404, json: { error: "任务不存在", code: "GONE" } });
    return route.fulfill({ status: 502, contentType: "text/html", body: "<p>" });
  });
  await page.goto("http://host.test/");
  await page.addStyleTag({ content: await readFile(path.join(import.meta.dirname, "kit.css"), "utf8") });
  await page.addScriptTag({ content: script });
});

test("the host's answers and refusals reach the caller", async () => {
  expect(
    await page.evaluate(async () => {
      const refusal = (url: string, signal?: AbortSignal) =>
        kit
          .api(url, { signal: signal ?? null })
          .catch((error: Error & { status: number; code?: string }) => [
            error.message,
            error.status,
            error.code,
          ]);
      return [
        await kit.post("/echo", { name: "图" }),
        await (await kit.api<Response>("/file")).text(),
        await refusal("/gone"),
        await refusal("/broken"),
        await refusal("/half"),
        await refusal("/late", AbortSignal.timeout(20)),
        await kit.api("/late", { signal: AbortSignal.abort("left") }).catch((reason: unknown) => reason),
      ];
    }),
  ).toEqual([
    { got: { name: "图" } },
    "bytes",
    ["任务不存在", 404, "GONE"],
    ["请求失败 (502)", 502, undefined],
    ["工坊没有回应，请稍后重试", 0, undefined],
    ["工坊没有回应，请稍后重试", 0, undefined],
    "left", // nobody waits for it any more: no failure
  ]);
});

test("a message lies above the dialog that is open, and goes", async () => {
  await page.evaluate(() => kit.toast("first"));
  const answer = page.evaluate(() =>
    kit.ask({
      title: "删除动作",
      text: "确定要删除吗？",
      answers: [
        { id: "no", label: "取消", kind: "quiet" },
        { id: "yes", label: "删除", kind: "danger" },
      ],
    }),
  );
  await page.getByRole("dialog").waitFor();
  expect(await page.evaluate(() => document.activeElement?.textContent?.trim())).toBe("取消");
  await page.evaluate(() => kit.toast("second", { ms: 60_000, tone: "good" }));
  const message = page.getByRole("status");
  await expect.poll(() => message.evaluate((element) => getComputedStyle(element).opacity)).toBe("1");
  // Its paper keeps its colour: the dialog's dark backdrop does not lie over it.
  const picture = PNG.sync.read(await message.screenshot());
  const middle = (picture.height >> 1) * picture.width * 4;
  expect([...picture.data.subarray(middle + 12, middle + 15)]).toEqual([0xe9, 0xe6, 0xdc]);
  expect(await message.innerText()).toBe("second");
  await page.evaluate(() => kit.toast("third", { ms: 1 }));
  await message.waitFor({ state: "hidden" });

  await page.getByRole("button", { name: "删除" }).click();
  expect(await answer).toBe("yes");
  expect(await page.getByRole("dialog").count()).toBe(0);
});

test("a dialog that is just closed gives no answer", async () => {
  const answer = page.evaluate(async () =>
    String(await kit.ask({ title: "退出", text: "", answers: [{ id: "go", label: "好", kind: "primary" }] })),
  );
  await page.getByRole("dialog").waitFor();
  await page.keyboard.press("Escape");
  expect(await answer).toBe("undefined");
});

test("a clipped text is shown whole right below it", async () => {
  await page.evaluate(() => {
    kit.initTruncatedTextTip(".clipped");
    const text = document.createElement("p");
    text.className = "clipped";
    text.textContent = "刀光掠过的瞬间，剑鸣与衣袂声一起落下";
    text.style.cssText =
      "position: absolute; left: 40px; top: 200px; width: 90px; overflow: hidden; white-space: nowrap";
    document.body.append(text);
  });
  const text = page.locator(".clipped");
  await text.hover();
  const [tip, place] = [await page.getByRole("tooltip").boundingBox(), await text.boundingBox()];
  expect([tip?.x, (tip?.y ?? 0) - (place?.y ?? 0) - (place?.height ?? 0)]).toEqual([
    40,
    expect.closeTo(8, 0),
  ]);
  await page.mouse.move(600, 10);
  await page.getByRole("tooltip").waitFor({ state: "hidden" });
});

test("a list leaves nothing in the page of the rows that have gone", async () => {
  const counts = await page.evaluate(() => {
    const list = document.createElement("ul");
    return [[], [1, 2, 3], []].map((rows) => {
      const row = (each: number) => kit.html`<li>${each}</li>`;
      kit.render(
        kit.repeat(rows, (each) => each, row),
        list,
      );
      return list.childNodes.length;
    });
  });
  expect(counts[2]).toBe(counts[0]);
});
