import type { Browser } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openBrowser, openClientPage } from "../../common/testing/pages.ts";
import { demoThunderProject } from "../model/action-model.served.ts";
import { previewOf } from "../testing/stage-page.ts";

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());

test("the preview plays once to its end and holds on the hit", async () => {
  const project = { ...demoThunderProject(), frames: 30 };
  const script = await previewOf(project);
  const page = await openClientPage(browser, {
    document: "action/page/battle-preview.html",
    answer: ({ path: asked }) =>
      asked === "/battle-preview.js" ? { type: "text/javascript", body: script } : undefined,
  });
  const seen = await page.evaluate(async () => {
    const counter = document.getElementById("frame");
    const play = document.getElementById("play");
    const shown = new Map<string, number>();
    play?.click();
    while (play?.textContent === "暂停") {
      const now = performance.now();
      await new Promise((done) => requestAnimationFrame(done));
      const frame = counter?.textContent ?? "";
      shown.set(frame, (shown.get(frame) ?? 0) + performance.now() - now);
    }
    return [...shown];
  });
  expect(seen.at(-1)?.[0]).toBe("29 / 29");
  const held = seen.find(([frame]) => frame === "18 / 29")?.[1] ?? 0;
  expect(held, "three frames of hit-stop").toBeGreaterThan(80);
  expect(page.errors).toEqual([]);
  await page.close();
});
