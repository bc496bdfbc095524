import fc from "fast-check";
import { PNG } from "pngjs";
import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openBrowser } from "../../common/testing/pages.ts";
import type { UiPage, UiProject, UiWidget } from "../contract.ts";
import { normalizeUiProject } from "../model/project.ts";
import { normalizeEffectBinding } from "../model/widget.ts";
import { anyDrawnWidget } from "../testing/documents.ts";
import { plain } from "../testing/stage-art.ts";
import { openStagePage, settled, type StagePage } from "../testing/stage-page.ts";
import type { Point } from "./projection.ts";
import type { UiStage } from "./stage.ts";

declare const stage: UiStage;
/** The canvas that the page made last. */
declare const made: HTMLCanvasElement;

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());

/** A stage that shows its canvas pixel by pixel and draws only when asked to. */
async function openStage(project: UiProject, more: StagePage = {}) {
  const page = await openStagePage(browser, { width: 640, height: 400, project, ...more });
  await settled(page);
  await page.evaluate(() => {
    stage.destroy();
    Object.assign(stage, { zoom: 1, panX: 0, panY: 0, showSafeArea: false });
  });
  return page;
}

/** The colours at these points after a new frame, as "rrggbb". */
const colorsAt = (page: Page, points: readonly Point[]): Promise<string[]> =>
  page.evaluate((places) => {
    stage.render();
    return places.map(({ x, y }) => {
      const [red = 0, green = 0, blue = 0] = stage.ctx.getImageData(x, y, 1, 1).data;
      return ((red << 16) | (green << 8) | blue).toString(16).padStart(6, "0");
    });
  }, points);

const documentOf = (widgets: readonly Partial<UiWidget>[], page: Partial<UiPage> = {}) =>
  normalizeUiProject({
    artStyle: "custom",
    pages: [{ id: "main", ...page, widgets: widgets as UiWidget[] }],
  });

test("whatever a document holds, it is drawn", { timeout: 90_000 }, async () => {
  const page = await openStage(documentOf([]));
  const look = fc.record({
    renderStyle: fc.constantFrom("pixel", "smooth"),
    artStyle: fc.constantFrom("guofeng", "cartoon"),
  });
  const farAway = [
    { id: "a", x: 1e306, rotY: 540, parentId: "b" },
    { id: "b", rotZ: 45, parentId: "a" },
    { parentId: "b" },
  ];
  const endless = [{ h: 1.2e308, rotX: 80 }];
  const smooth = { renderStyle: "smooth", artStyle: "guofeng" } as const;
  const document = fc.tuple(look, fc.array(anyDrawnWidget, { maxLength: 8 }));
  await fc.assert(
    fc.asyncProperty(document, fc.boolean(), async ([style, widgets], playtestMode) => {
      const project = normalizeUiProject({ ...style, pages: [{ widgets }] });
      const [hovered] = project.pages[0]?.widgets ?? [];
      const change = { project, activePageId: null, playtestMode, hoveredWidgetId: hovered?.id ?? null };
      await page.evaluate((fields) => {
        Object.assign(stage, fields);
        stage.render();
      }, change);
    }),
    {
      examples: [
        [[smooth, farAway], false],
        [[smooth, endless], false],
      ],
    },
  );
  await page.close();
});

test("what is no colour leaves a widget in its theme's", async () => {
  const panels = ["red", "", "linear-gradient(red, blue)"];
  const page = await openStage(
    documentOf(
      panels.map((bgColor, i) => ({ type: "panel", x: 20 + 120 * i, y: 20, w: 100, h: 100, bgColor })),
    ),
  );
  const [red, plainPanel, oddPanel] = await colorsAt(
    page,
    panels.map((_, i) => ({ x: 70 + 120 * i, y: 90 })),
  );
  expect([red, oddPanel]).toEqual(["ff0000", plainPanel]);
  await page.close();
});

test("a badge is as wide as its words", async () => {
  const card = { type: "card", x: 100, y: 100, w: 200, h: 100, badge: "一二三四五六" } as const;
  const page = await openStage(documentOf([card]));
  const [left] = await colorsAt(page, [{ x: 246, y: 98 }]);
  expect(left).toMatch(/^e.7470$/); // in the shadow of its words
  await page.close();
});

test("a frame that broke off leaves no clip or opacity to the next", async () => {
  const page = await openStage(
    documentOf([{ type: "panel", x: 20, y: 20, w: 100, h: 100, imageUrl: plain("ff0000") }]),
  );
  const before = await colorsAt(page, [
    { x: 60, y: 60 },
    { x: 300, y: 200 },
  ]);
  const failed = await page.evaluate(() => {
    const [widget] = stage.project?.pages[0]?.widgets ?? [];
    if (!widget) return "";
    const { nineSlice } = widget;
    Object.defineProperty(widget, "nineSlice", {
      configurable: true,
      get: () => {
        stage.ctx.globalAlpha = 0.1;
        throw new Error("broken");
      },
    });
    try {
      stage.render();
    } catch (error) {
      Object.defineProperty(widget, "nineSlice", { value: nineSlice });
      return String(error);
    }
    return "";
  });
  expect(failed).toContain("broken");
  expect(
    await colorsAt(page, [
      { x: 60, y: 60 },
      { x: 300, y: 200 },
    ]),
  ).toEqual(before);
  await page.close();
});

test("while the graphics hardware is away, a widget turned in space is drawn flat", async () => {
  const page = await openStage(documentOf([]));
  const tilted = documentOf([
    { type: "panel", x: 100, y: 100, w: 300, h: 200, rotY: 50, imageUrl: plain("ff0000") },
  ]);
  await page.evaluate((project) => {
    const create = document.createElement.bind(document);
    document.createElement = (name: string) => {
      const made = create(name);
      Object.assign(globalThis, { made });
      return made;
    };
    stage.setProject(project, null, { preserveView: true });
    stage.render();
  }, tilted);
  await settled(page);
  // Above the flat widget; the near edge reaches there in perspective.
  const places = [
    { x: 250, y: 200 },
    { x: 140, y: 92 },
  ];
  const [inSpace, flat] = [
    ["ff0000", "ff0000"],
    ["ff0000", expect.not.stringMatching("ff0000")],
  ];
  expect(await colorsAt(page, places)).toEqual(inSpace);
  const lose = await page.evaluateHandle(() => made.getContext("webgl")?.getExtension("WEBGL_lose_context"));
  const change = (to: "loseContext" | "restoreContext") =>
    lose.evaluate(async (extension, step) => {
      const event = step === "loseContext" ? "webglcontextlost" : "webglcontextrestored";
      const happened = new Promise((done) => made.addEventListener(event, done));
      extension?.[step]();
      await happened;
    }, to);
  await change("loseContext");
  expect(await colorsAt(page, places)).toEqual(flat);
  await change("restoreContext");
  expect(await colorsAt(page, places)).toEqual(inSpace);
  expect(page.errors).toEqual([]);
  await page.close();
});

test("a page lies on what it opens on, under its own dimming, and comes in with its transition", async () => {
  const covers = (id: string, color: string, page: Partial<UiPage>) => ({
    id,
    ...page,
    widgets: [{ type: "panel", x: 20, y: 20, w: 100, h: 100, imageUrl: plain(color) }],
  });
  const project = normalizeUiProject({
    artStyle: "custom",
    pages: [
      covers("main", "ff0000", { backgroundUrl: plain("ffffff"), backdropOpacity: 0 }),
      {
        id: "modal",
        role: "subpage",
        parentPageId: "main",
        displayMode: "modal",
        dimBackdrop: false,
        widgets: [],
      },
    ],
  });
  const page = await openStage(project, { pageId: "modal" });
  const at = [
    { x: 70, y: 70 },
    { x: 300, y: 200 },
  ];
  const show = (fields: Partial<UiStage>) => page.evaluate((next) => void Object.assign(stage, next), fields);
  await settled(page);
  const [faint, ground] = await colorsAt(page, at);
  expect(parseInt(faint?.slice(0, 2) ?? "", 16)).toBeCloseTo(0.45 * 255 + 0.55 * 0x18, -1);

  await show({ activePageId: "main" });
  expect(await colorsAt(page, at)).toEqual(["ff0000", ground]);

  const enterTime = await page.evaluate(() => performance.now());
  const entry = { pageId: "main", enterTime: enterTime + 1e6, transition: "slide-right" };
  await show({ playtestMode: true, playtestStack: [{ ...entry, pageId: "gone" }, entry] });
  expect(await colorsAt(page, at)).toEqual([expect.not.stringMatching("ff0000"), ground]);
  await show({ playtestStack: [{ ...entry, transition: "none" }] });
  expect(await colorsAt(page, at)).toEqual(["ff0000", ground]);
  await page.close();
});

function greenAtlas(): Buffer {
  const png = new PNG({ width: 40, height: 40 });
  for (let at = 0; at < png.data.length; at += 4) png.data.set([0, 255, 0, 255], at);
  return PNG.sync.write(png);
}

test("every effect and image is asked for once, and what fails stays away", async () => {
  const asked: string[] = [];
  const atlas = {
    packet: {
      duration: 1,
      canvas: [120, 120],
      layers: [{ duration: 1, atlases: [{ path: "a/1.png" }], frames: [{ page: 0, rect: [0, 0, 40, 40] }] }],
    },
    baseUrl: "/effects/",
  };
  const effect = (effectId: string) => ({
    effectId,
    kind: "atlas",
    trigger: "always",
    blend: "source-over",
    opacity: 1,
  });
  const box = { type: "panel", y: 100, w: 100, h: 100, imageUrl: "/missing.png" } as const;
  const project = documentOf([
    { ...box, x: 100, effects: [effect("fire"), effect("gone")] as UiWidget["effects"] },
    { ...box, x: 300, effects: [effect("fire")] as UiWidget["effects"], opacity: 0.2 },
  ]);
  const page = await openStage(project, {
    answer: ({ path }) => {
      if (path.endsWith(".mjs")) return undefined;
      asked.push(path);
      if (path === "/api/effect-manifest/fire") return { body: JSON.stringify(atlas) };
      return path === "/effects/a/1.png"
        ? { type: "image/png", body: greenAtlas() }
        : { status: 404, body: "" };
    },
  });
  await page.waitForFunction(() => {
    stage.render();
    return [...stage.atlasCache.values()].every(({ loading }) => !loading);
  });
  expect(
    await colorsAt(page, [
      { x: 150, y: 150 },
      { x: 350, y: 150 },
    ]),
  ).toEqual(["00ff00", "00ff00"]);
  expect(asked.filter((path) => path !== "/favicon.ico").toSorted()).toEqual([
    "/api/effect-manifest/fire",
    "/api/effect-manifest/gone",
    "/effects/a/1.png",
    "/missing.png",
  ]);
  Object.assign(atlas.packet, { parameters: { parts: { 0: { hidden: true } } } }); // its user goes on with it
  await page.evaluate(() => stage.renewEffects());
  expect(await colorsAt(page, [{ x: 150, y: 150 }])).not.toEqual(["00ff00"]);
  await page.close();
});

test("an effect that is tried out stays where it started, and is gone after its time", async () => {
  const page = await openStage(documentOf([{ x: 100, y: 100, w: 100, h: 100 }]));
  const placesAt = (effect: object, ages: readonly number[]) =>
    page.evaluate(
      ({ fx, ages: times }) => {
        const packet = { duration: 3, layers: [] };
        stage.atlasCache.set("fire", { loading: false, failed: false, packet, images: new Map() });
        const widget = structuredClone(stage.project?.pages[0]?.widgets[0]);
        stage.triggerPreviewEffect(widget, fx);
        if (widget) widget.x = 400;
        const since = stage.activeClickBursts[0]?.startedAt ?? 0;
        return times.map((age) => {
          stage.render(since + age);
          return stage.activeClickBursts.map(({ x, y }) => [x, y]);
        });
      },
      { fx: normalizeEffectBinding(effect), ages },
    );
  const seen = [[[150, 150]], [[150, 150]], []];
  expect(await placesAt({ effectId: "builtin-fx-click-burst" }, [0, 899, 900])).toEqual(seen);
  expect(await placesAt({ effectId: "fire", speed: 2 }, [0, 1699, 1700])).toEqual(seen); // three seconds long
  await page.close();
});

test("a sliced plate keeps its corners at any size", async () => {
  const corners = `<svg xmlns="http://www.w3.org/2000/svg" width="100" height="100"><rect width="100" height="100" fill="#00ff00"/>
    <path fill="#ff0000" d="M0 0h20v20H0zM80 0h20v20H80zM0 80h20v20H0zM80 80h20v20H80z"/></svg>`;
  const nineSlice = { enabled: true, left: 20, right: 20, top: 20, bottom: 20 };
  const plate = { type: "panel", imageUrl: "/corners.svg", nineSlice } as const;
  const project = documentOf([
    { ...plate, x: 20, y: 20, w: 400, h: 200 },
    { ...plate, x: 20, y: 250, w: 400, h: 100, nineSlice: { ...nineSlice, enabled: false } },
  ]);
  project.targetWidth = project.canvasWidth;
  const page = await openStage(project, {
    answer: ({ path }) => (path === "/corners.svg" ? { type: "image/svg+xml", body: corners } : undefined),
  });
  const across = [35, 45, 395, 405].map((x) => ({ x, y: 30 }));
  expect(await colorsAt(page, across)).toEqual(["ff0000", "00ff00", "00ff00", "ff0000"]);
  expect(await colorsAt(page, [{ x: 90, y: 260 }])).toEqual(["ff0000"]);
  await page.close();
});

test("what plays when a page opens is seen in a play-test, also before a button's icon", async () => {
  const box = { x: 100, y: 100, w: 100, h: 100 } as const;
  const glow = {
    effectId: "glow",
    kind: "image",
    imageUrl: plain("00ff00"),
    trigger: "open",
    blend: "source-over",
    opacity: 1,
  };
  const page = await openStage(
    documentOf([
      {
        ...box,
        id: "plate",
        type: "button",
        imageUrl: plain("ff0000"),
        effects: [glow] as UiWidget["effects"],
      },
      { ...box, type: "image", parentId: "plate", imageUrl: plain("0000ff"), zIndex: 5 },
    ]),
  );
  const colors = await page.evaluate(async (url) => {
    while (!stage.getImage(url)) await new Promise(requestAnimationFrame);
    const colorAt = (time: number) => {
      stage.render(time);
      return Array.from(stage.ctx.getImageData(150, 150, 1, 1).data.subarray(0, 3));
    };
    const edited = colorAt(performance.now());
    stage.enterPlaytest();
    const { enterTime = 0 } = stage.playtestStack[0] ?? {};
    return [edited, colorAt(enterTime + 300), colorAt(enterTime + 800)];
  }, glow.imageUrl);
  expect(colors).toEqual([
    [0, 0, 255],
    [0, 255, 0],
    [0, 0, 255],
  ]);
  await page.close();
});

test("under the pointer a button lights up in the form of its picture", async () => {
  const button = { id: "b", type: "button", x: 100, y: 100, w: 200, h: 80, showText: false } as const;
  const page = await openStage(documentOf([{ ...button, imageUrl: "/art/plate.svg" }]));
  const look = () =>
    colorsAt(page, [
      { x: 103, y: 103 }, // beside its round corner
      { x: 200, y: 140 },
    ]);
  const [corner, middle] = await look();
  await page.evaluate(() => (stage.hoveredWidgetId = "b"));
  const [cornerUnder, middleUnder] = await look();
  expect(cornerUnder).toBe(corner);
  expect(Number.parseInt(middleUnder ?? "", 16)).toBeGreaterThan(Number.parseInt(middle ?? "", 16));
  await page.close();
});
