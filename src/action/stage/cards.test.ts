import type { Browser } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openBrowser } from "../../common/testing/pages.ts";
import type { EffectSummary } from "../contract.ts";
import { discAtlas, discEffect, openStagePage, type StageModules } from "../testing/stage-page.ts";
import { cardTiming } from "../../common/stage/card-timing.ts";
import { PreviewCache } from "../../common/page/preview-cache.ts";

declare const modules: Promise<StageModules>;

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());

for (const [duration, speed, frames, delay] of [
  [0.4, 1, 6, 90],
  [1, 1, 9, 110],
  [2, 1, 18, 110],
  [5, 1, 27, 110],
  [1, 2, 6, 90],
] as const)
  test(`${duration} s at speed ${speed} make ${frames} pictures of ${delay} ms`, () => {
    const timing = cardTiming(duration, speed);
    expect([timing.times.length, timing.delay]).toEqual([frames, delay]);
    expect(timing.times.at(-1)).toBeLessThan(duration);
  });

test("the oldest previews make room, a replaced one keeps its place", () => {
  const cache = new PreviewCache(3, 100);
  for (const key of ["a", "b", "c", "a", "d"]) cache.store(key, new Blob(["x".repeat(20)]));
  expect(["a", "b", "c", "d"].map((key) => Boolean(cache.get(key)))).toEqual([false, true, true, true]);
  cache.store("big", new Blob(["x".repeat(90)]));
  expect(["c", "d", "big"].map((key) => Boolean(cache.get(key)))).toEqual([false, false, true]);
});

/** Stands for the encoder: answers one picture, and behind it what it was asked. */
const encoder = `const gif = atob("R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7");
const frames = [];
onmessage = ({ data }) => {
  if (data.type === "frame") frames.push([data.width, data.height, data.delay, new Uint8Array(data.pixels).slice(0, 4).join()]);
  const bytes = data.type === "finish" ? new TextEncoder().encode(JSON.stringify(frames)) : undefined;
  postMessage({ bytes: bytes && new Uint8Array([...Uint8Array.from(gif, (c) => c.charCodeAt(0)), ...bytes]) });
};`;

test("cards take the host's animation, draw what has none, and say what can't be shown", async () => {
  const asked: string[] = [];
  const page = await openStagePage(browser, (path) => {
    asked.push(path);
    if (path === "/action-card-gif-worker.js") return { type: "text/javascript", body: encoder };
    if (path === "/api/effects/gif/stored")
      return {
        type: "image/gif",
        body: Buffer.from("R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7", "base64"),
      };
    if (path.startsWith("/api/effects/")) return { status: 204, body: "" };
    if (path === "/api/assets/disc") return { body: JSON.stringify(discEffect(64)) };
    if (path === "/assets/disc/atlas/disc.png")
      return { type: "image/png", body: discAtlas(64, 4, [255, 160, 60]) };
    return undefined;
  });
  const seen = await page.evaluate(async () => {
    const { cards } = await modules;
    const list = document.createElement("div");
    document.body.replaceChildren(list);
    const effects = new cards.EffectCards(list);
    const results = new Map<string, string>();
    for (const [id, runtimeType] of [
      ["stored"],
      ["disc"],
      ["demo-spark"],
      ["shader", "realtime-shader-v1"],
    ]) {
      const box = list.appendChild(document.createElement("div"));
      box.style.height = "20px";
      const summary = {
        id,
        runtimeType,
        kind: "effect",
        name: id,
        duration: 0.48,
      } as unknown as EffectSummary;
      effects.observe(box, summary);
      while (!box.querySelector("img") && box.textContent !== "预览暂不可用")
        await new Promise((done) => setTimeout(done, 10));
      const image = box.querySelector("img");
      results.set(id ?? "", image ? await (await fetch(image.src)).text() : box.textContent);
    }
    const characters = new cards.CharacterCards(list);
    const box = list.appendChild(document.createElement("div"));
    box.innerHTML = '<span class="card-preview-hint">正在载入角色…</span>';
    characters.observe(box, {
      id: "demo-fighter",
      kind: "character",
      name: "示例剑客",
      source: "",
      actions: [],
    });
    const hint = box.querySelector("span");
    while (!hint?.hidden) await new Promise((done) => setTimeout(done, 10));
    const { alt, naturalWidth, naturalHeight } = box.querySelector("img") ?? {};
    return { results: [...results], portrait: [alt, naturalWidth, naturalHeight] };
  });
  const framesOf = (text: string) => JSON.parse(text.slice(text.indexOf("[["))) as unknown[][];
  const results = Object.fromEntries(seen.results);
  expect(framesOf(results.disc ?? "")).toHaveLength(9);
  expect(framesOf(results["demo-spark"] ?? "")).toHaveLength(6);
  expect(framesOf(results["demo-spark"] ?? "")[0]).toEqual([216, 144, 90, "21,27,24,255"]);
  expect(results.shader).toBe("预览暂不可用");
  expect(asked).not.toContain("/api/assets/stored");
  expect(seen.portrait).toEqual(["示例剑客 预览", 360, 240]);
  expect(page.errors).toEqual([]);
  await page.close();
});
