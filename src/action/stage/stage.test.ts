import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openBrowser } from "../../common/testing/pages.ts";
import type { ActionAssetSummary, ActionProject } from "../contract.ts";
import { discAtlas, discEffect, openStagePage, type StageModules } from "../testing/stage-page.ts";

/** What the page's own script leaves for the checks below. */
interface Bench {
  stage: InstanceType<StageModules["stage"]["Stage"]>;
  model: StageModules["model"];
  project: ActionProject;
  assets: Map<string, ActionAssetSummary>;
  notices: string[];
  draw(frame: number, selection?: { type: string; id: string }): void;
  /** The overlay's colour at a point, as [red, green, blue, alpha]. */
  pixel(x: number, y: number): number[];
  settled(frame: number): Promise<unknown>;
}
declare const bench: Bench;
declare const modules: Promise<StageModules>;

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());

/** A stage with one disc effect at frame 10, standing at (400, 200). */
async function openStage(
  routes: (path: string) => { status?: number; type?: string; body: string | Buffer },
) {
  const page = await openStagePage(browser, (path) =>
    path.startsWith("/api/") || path.startsWith("/assets/") ? routes(path) : undefined,
  );
  await page.evaluate(async () => {
    const { stage: loaded, model } = await modules;
    const find = <T extends HTMLElement>(id: string) => document.getElementById(id) as T;
    const notices: string[] = [];
    const stage = new loaded.Stage({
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
      request: async (path) => {
        const answer = await fetch(path);
        if (!answer.ok) throw new Error("请求失败");
        return answer.json();
      },
      notice: (text) => notices.push(text),
    });
    const project = model.normalizeProject({
      id: "p",
      frames: 60,
      events: [{ id: "e", type: "effect", asset: "disc", name: "光盘", frame: 10, x: 400, y: 200 }],
    });
    const summary = { id: "disc", kind: "effect", name: "光盘", duration: 1 } as ActionAssetSummary;
    const assets = new Map([[summary.id, summary]]);
    const draw = (frame: number, selection?: { type: string; id: string }) =>
      stage.draw(project, frame, assets, null, selection, (item) => model.objectPoseAt(item, frame));
    const settled = async (frame: number) => {
      for (;;) {
        const status = stage.frameLoading(project, frame, assets);
        if (!status?.wait || status.failed) return status;
        await new Promise((done) => setTimeout(done, 10));
      }
    };
    const pixel = (x: number, y: number) => [
      ...(find<HTMLCanvasElement>("overlay").getContext("2d")?.getImageData(x, y, 1, 1).data ?? []),
    ];
    Object.assign(globalThis, { bench: { stage, model, project, assets, notices, draw, pixel, settled } });
  });
  return page;
}

const served = (path: string) =>
  path === "/api/assets/disc"
    ? { body: JSON.stringify(discEffect()) }
    : { type: "image/png", body: discAtlas(512, 4, [255, 160, 60]) };

const closeClean = async (page: Page & { errors: string[] }) => {
  expect(page.errors).toEqual([]);
  await page.close();
};

test("an effect shows once it has loaded, is tinted without losing its shape, and can be boxed", async () => {
  const page = await openStage(served);
  const seen = await page.evaluate(async () => {
    bench.draw(10);
    const before = bench.pixel(400, 200);
    const first = bench.stage.frameLoading(bench.project, 10, bench.assets);
    const status = await bench.settled(10);
    bench.draw(10, { type: "effect", id: "e" });
    const plain = bench.pixel(400, 200);
    const box = (document.getElementById("object") as HTMLElement).style;
    const boxed = [box.left, box.width, bench.stage.objectPose];
    Object.assign(bench.project.events[0] ?? {}, { color: "#00ff00" });
    bench.draw(10);
    return {
      before,
      first,
      status,
      plain,
      boxed,
      green: bench.pixel(400, 200),
      outside: bench.pixel(600, 200),
    };
  });
  expect(seen.before).toEqual([0, 0, 0, 0]);
  expect(seen.first).toMatchObject({ names: ["光盘"], wait: true, metadata: true });
  expect(seen.status).toBeNull();
  expect(seen.plain[0]).toBeGreaterThan(60);
  expect(seen.boxed).toEqual([expect.stringMatching(/^41\.66/), "25%", { basis: null }]);
  expect(seen.green[0]).toBe(0);
  expect(seen.green[1]).toBeCloseTo(seen.plain[1] ?? 0, -1);
  expect(seen.green[3]).toBe(seen.plain[3]);
  expect(seen.outside).toEqual([0, 0, 0, 0]);
  await closeClean(page);
});

test("an effect in coarse pixels keeps to the same ones wherever it stands", async () => {
  const packet = JSON.stringify(discEffect(512, { parameters: { pixelSize: 8 } }));
  const page = await openStage((path) => (path === "/api/assets/disc" ? { body: packet } : served(path)));
  const torn = await page.evaluate(async () => {
    await bench.settled(10);
    return [400, 403].map((x) => {
      Object.assign(bench.project.events[0] ?? {}, { x, color: "#88ccff" });
      bench.draw(10);
      const [left, top] = [x - (x % 8), 200];
      const corners = [0, 7].flatMap((right) => [0, 7].map((down) => bench.pixel(left + right, top + down)));
      return new Set(corners.map(String)).size;
    });
  });
  expect(torn).toEqual([1, 1]);
  await closeClean(page);
});

test("an effect that can't be used is told once and left out", async () => {
  const broken = { ...discEffect(), layers: [{ atlases: 5 }] };
  const page = await openStage((path) =>
    path === "/api/assets/disc" ? { body: JSON.stringify(broken) } : served(path),
  );
  const seen = await page.evaluate(async () => {
    const status = await bench.settled(10);
    bench.draw(10);
    return [status, bench.notices.length];
  });
  expect(seen).toMatchObject([{ failed: true }, 1]);
  await closeClean(page);
});

test("what failed is named and loads when it is tried again, what has changed loads anew", async () => {
  const broken = new Set(["/api/assets/disc", "/assets/disc/atlas/disc.png"]);
  const page = await openStage((path) => (broken.delete(path) ? { status: 500, body: "{}" } : served(path)));
  const seen = await page.evaluate(async () => {
    const retried = async () => {
      const status = await bench.settled(10);
      bench.stage.retryEffects(["disc"]);
      return status;
    };
    const renewed = (isChanged: boolean) => {
      bench.stage.renew(() => isChanged);
      return bench.stage.frameLoading(bench.project, 10, bench.assets)?.metadata;
    };
    const status = [await retried(), await retried(), await bench.settled(10)];
    return [...status, renewed(false), renewed(true), await bench.settled(10), bench.notices];
  });
  expect(seen).toMatchObject([
    { failed: true, issues: ["disc"], total: 0 },
    { failed: true, issues: ["disc"], total: 1, ready: 0 },
    null,
    undefined,
    true,
    null,
    ["特效载入失败：请求失败", "图集载入失败：atlas/disc.png"],
  ]);
  await closeClean(page);
});

test("baked frames hold what live drawing shows, and an abort lets go of them", async () => {
  const page = await openStage(served);
  const seen = await page.evaluate(async () => {
    const frames = await bench.stage.bakeEffects(
      bench.project,
      bench.assets,
      new AbortController().signal,
      () => {},
    );
    const filled = frames.flatMap((frame, index) => (frame ? [index] : []));
    await bench.settled(20);
    bench.draw(20);
    const live = bench.pixel(410, 210);
    const displayItem = <T>(item: T) => item;
    bench.stage.draw(bench.project, 20, bench.assets, null, null, displayItem, frames[20]);
    const baked = bench.pixel(410, 210);
    bench.stage.draw(bench.project, 20, bench.assets, null, null, displayItem, null);
    const none = bench.pixel(410, 210);

    const closed: ImageBitmap[] = [];
    const close = Reflect.get(ImageBitmap.prototype, "close") as () => void;
    ImageBitmap.prototype.close = function () {
      closed.push(this);
      close.call(this);
    };
    const abort = new AbortController();
    const busy = bench.stage.bakeEffects(bench.project, bench.assets, abort.signal, () =>
      abort.abort("enough"),
    );
    const reason: unknown = await busy.then(
      () => "finished",
      (error: unknown) => error,
    );
    const size = [frames[20]?.width, frames[20]?.height];
    return { filled, size, live, baked, none, reason, closed: closed.length > 0 };
  });
  expect(seen.filled).toEqual(Array.from({ length: 30 }, (_, index) => index + 10));
  expect(seen.size).toEqual([720, 405]);
  for (const [index, value] of seen.live.entries()) expect(seen.baked[index]).toBeCloseTo(value, -1.5);
  expect(seen.none).toEqual([0, 0, 0, 0]);
  if (seen.reason !== "finished") expect(seen).toMatchObject({ reason: "enough", closed: true });
  await closeClean(page);
});

test("a coarse glow looks like the exact one", async () => {
  const page = await openStagePage(browser);
  const shades = await page.evaluate(async () => {
    const { bloom } = await modules;
    const paint = bloom.createBloomPass();
    const source = new OffscreenCanvas(960, 540);
    const drawing = source.getContext("2d");
    if (!drawing) throw new Error("No canvas");
    drawing.fillStyle = "#ffc080";
    for (const [x, y, side] of [
      [300, 200, 90],
      [520, 230, 6],
      [940, 500, 40], // up to the edge
    ] as const)
      drawing.fillRect(x, y, side, side);
    const glowOf = (coarse: boolean) => {
      const target = new OffscreenCanvas(960, 540).getContext("2d");
      if (!target) throw new Error("No canvas");
      target.fillRect(0, 0, 960, 540);
      const settings = { enabled: true, intensity: 1, threshold: 0.4, radius: 24, spread: 8 };
      paint(target, source, settings, "none", undefined, coarse);
      return target.getImageData(0, 0, 960, 540).data;
    };
    const [exact, coarse] = [glowOf(false), glowOf(true)];
    const differences = exact.map((value, at) => Math.abs(value - (coarse[at] ?? 0)));
    return {
      most: differences.reduce((a, b) => Math.max(a, b), 0),
      brightest: exact.reduce((a, b, at) => (at % 4 === 3 ? a : Math.max(a, b)), 0),
    };
  });
  expect(shades.brightest).toBeGreaterThan(150);
  expect(shades.most).toBeLessThanOrEqual(5);
  await closeClean(page);
});

test("a glow is whole, however little of the picture is light", async () => {
  const page = await openStagePage(browser);
  const seen = await page.evaluate(async () => {
    const { bloom } = await modules;
    const paint = bloom.createBloomPass();
    const settings = { enabled: true, intensity: 3, threshold: 0.5, radius: 40, spread: 10 };
    /** Squares of light on a surface that the glow is made from in full size. */
    const glowOf = (squares: readonly (readonly [x: number, y: number, side: number])[]) => {
      const [source, target] = [new OffscreenCanvas(360, 240), new OffscreenCanvas(360, 240)];
      const [drawing, painted] = [source.getContext("2d"), target.getContext("2d")];
      if (!drawing || !painted) throw new Error("No canvas");
      drawing.fillStyle = "#ffffff";
      for (const [x, y, side] of squares) drawing.fillRect(x, y, side, side);
      paint(painted, source, settings);
      return painted.getImageData(40, 20, 280, 200).data;
    };
    const square = [150, 90, 60] as const;
    const alone = glowOf([square]);
    // Specks in the corners, whose own glow ends before it comes into view, keep the whole surface in use.
    const amongOthers = glowOf([square, [0, 0, 1], [359, 239, 1]]);
    return {
      lit: alone.filter((value) => value > 0).length,
      different: alone.filter((value, at) => value !== amongOthers[at]).length,
    };
  });
  expect(seen.lit).toBeGreaterThan(4 * 100 * 100); // beyond the square
  expect(seen.different).toBe(0);
  await closeClean(page);
});
