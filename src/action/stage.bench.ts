/*
 * Measures how long the stage takes to draw and to bake atlas effects in a real browser page.
 * `onStage` opens the page, builds a stage there and leaves it with its helpers on the page's
 * `globalThis`; then it runs `playFrames` or `bakeFrames` inside the page and brings back the
 * plain numbers. The entries of `benches` call it with a number of effects and round the results.
 * Each measurement gets a browser of its own, closed even if it fails.
 */
import type { Bench } from "../common/testing/bench.ts";
import { openBrowser } from "../common/testing/pages.ts";
import type { ActionAssetSummary } from "./contract.ts";
import { discAtlas, discEffect, openStagePage, type StageModules } from "./testing/stage-page.ts";

declare const modules: Promise<StageModules>;

const parameters = { bloom: { enabled: true, intensity: 1, threshold: 0.4, radius: 24, spread: 8 } };

/** Runs a measurement in a page that holds a stage and one atlas effect, `disc`. */
async function onStage<Result>(
  measure: (effects: number) => Promise<Result>,
  effects: number,
): Promise<Result> {
  const browser = await openBrowser();
  try {
    const page = await openStagePage(browser, (path) => {
      if (path === "/api/assets/disc") return { body: JSON.stringify(discEffect(1024, { parameters })) };
      if (path.startsWith("/assets/")) return { type: "image/png", body: discAtlas(1024, 4, [255, 160, 60]) };
      return undefined;
    });
    await page.evaluate(async () => {
      const { stage, model } = await modules;
      const find = <T extends HTMLElement>(id: string) => document.getElementById(id) as T;
      const made = new stage.Stage({
        stage: find("stage"),
        world: find("world"),
        backdrop: find<HTMLImageElement>("backdrop"),
        actors: find("actors"),
        ground: find<HTMLCanvasElement>("ground"),
        overlay: find<HTMLCanvasElement>("overlay"),
        gizmo: find("gizmo"),
        actorButton: find("actor-button"),
        objectHandle: find("object"),
        shadowHandle: find("shadow"),
        request: async (path) => (await fetch(path)).json() as Promise<unknown>,
        notice: (text) => console.error(text),
        // Reads `pace` when called, not now: it is declared after the stage, so a call during
        // construction would throw.
        isAnimating: () => pace.live,
        coarseGlow: true,
      });
      const pace = { live: true };
      const assets = new Map([
        ["disc", { id: "disc", kind: "effect", name: "disc", duration: 1 } as ActionAssetSummary],
      ]);
      // Ten waves of `count` effects, one every 30 frames. With 8, events 0 to 7 start at frame 0,
      // 8 to 15 at frame 30 and the last at 270, spread over x from 150 to 780. With 0 the list is
      // empty and nothing is divided.
      const project = (count: number) =>
        model.normalizeProject({
          id: "p",
          frames: 300,
          events: Array.from({ length: count * 10 }, (_, index) => ({
            id: `e${index}`,
            type: "effect",
            asset: "disc",
            frame: Math.floor(index / count) * 30,
            x: 150 + (index % count) * 90,
            y: 250,
            color: "#88ccff",
          })),
        });
      // The measurement arrives in the page as source text and sees no variables of this closure,
      // so what it needs has to be global.
      Object.assign(globalThis, { made, assets, project, model, pace });
    });
    return await page.evaluate(measure, effects);
  } finally {
    await browser.close();
  }
}

/**
 * Types for the globals that `onStage` sets in the page. `playFrames` and `bakeFrames` may use
 * these and browser features, but no other value of this module, such as `rounded`.
 */
declare const made: InstanceType<StageModules["stage"]["Stage"]>;
declare const assets: Map<string, ActionAssetSummary>;
declare const project: (count: number) => ReturnType<StageModules["model"]["newProject"]>;
declare const model: StageModules["model"];
/** Whether the stage believes that it plays. */
declare const pace: { live: boolean };

/** 300 frames one after another, each on an animation frame of its own: as playback draws them, and as a still picture
 * of each is drawn. */
async function playFrames(effects: number) {
  const played = project(effects);
  // Awaited before the clock starts, so that preparing does not count as drawing.
  await made.prepareFrames(played, 0, assets, 10);
  const times = { live: [] as number[], still: [] as number[] };
  // Both kinds draw the same frame in turn, so a slow spell of the machine touches both alike.
  for (let frame = 0; frame < played.frames; frame++)
    for (const kind of ["live", "still"] as const) {
      pace.live = kind === "live";
      await new Promise((done) => requestAnimationFrame(done));
      const started = performance.now();
      made.draw(played, frame, assets, null, null, (item) => model.objectPoseAt(item, frame));
      times[kind].push(performance.now() - started);
    }
  const facts = (values: number[]) => {
    // Without a comparison, `sort` would order the numbers as text, with 10 before 9.
    values.sort((a, b) => a - b);
    // Of 300 sorted times, 150 stands at the middle, and 285 has 95 of 100 below it.
    return { median: values[150] ?? 0, slow: values[285] ?? 0 };
  };
  return { ...facts(times.live), still: facts(times.still) };
}

/** The longest time that baking keeps the page from painting. */
async function bakeFrames(effects: number): Promise<{ longest: number; total: number }> {
  const started = performance.now();
  let [last, longest] = [started, 0];
  const baked = made.bakeEffects(project(effects), assets, new AbortController().signal, () => {
    last = performance.now();
  });
  let running = true;
  // A timer that keeps setting itself again. It cannot run while baking holds the thread, so the
  // gap between two ticks shows the pause, including the timer's own small delay.
  const watch = () => {
    longest = Math.max(longest, performance.now() - last);
    last = performance.now();
    if (running) setTimeout(watch);
  };
  setTimeout(watch);
  // The frames are closed at once, as they are not drawn here and would hold their memory.
  for (const frame of await baked) frame?.close();
  running = false;
  return { longest, total: performance.now() - started };
}

const rounded = (value: number) => Number(value.toFixed(2));

export const benches: readonly Bench[] = [
  {
    name: "one frame of playback, 8 tinted and glowing atlas effects",
    unit: "ms",
    goals: { "8 effects, 95 of 100": 16 },
    async run() {
      // The awaits run one after the other, so the two browsers never compete for the machine.
      const [full, empty] = [await onStage(playFrames, 8), await onStage(playFrames, 0)];
      return {
        "8 effects, median": rounded(full.median),
        "8 effects, 95 of 100": rounded(full.slow),
        "the same as still pictures, median": rounded(full.still.median),
        "the same as still pictures, 95 of 100": rounded(full.still.slow),
        "no effect, median": rounded(empty.median),
      };
    },
  },
  {
    name: "baking 300 frames",
    unit: "ms",
    goals: { "longest pause": 16 },
    async run() {
      const { longest, total } = await onStage(bakeFrames, 2);
      return { "longest pause": rounded(longest), "all frames": rounded(total) };
    },
  },
];
