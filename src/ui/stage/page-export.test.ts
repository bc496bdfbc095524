/*
 * Checks the page exports pixel by pixel in a real browser. The stage's PNG, the merged image in
 * its PSD, the PSD's layers laid over each other and the editor's canvas are brought into the same
 * RGBA form and compared with pixelmatch. Other tests read the PSD back to check the names, places
 * and flags of its layers. All tests share one browser, but open their own pages in it.
 */
import pixelmatch from "pixelmatch";
import { PNG } from "pngjs";
import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openBrowser } from "../../common/testing/pages.ts";
import { parsePsdBinary, type ReadPsdLayer } from "../export/psd-reader.ts";
import { normalizeUiProject } from "../model/project.ts";
import { finishedGame, finishedPage, turnedGroups } from "../testing/stage-documents.ts";
import { openStagePage, type StagePage } from "../testing/stage-page.ts";
import type { UiStage } from "./stage.ts";

declare const stage: UiStage;

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
// The browser is still undefined here if opening it failed.
afterAll(() => browser?.close());

/** A small stage: it draws on while it exports. */
const openStage = (document: StagePage = {}) =>
  openStagePage(browser, { width: 320, height: 240, ...document });

async function exportPsd(page: Page, pageId = "") {
  const url = await page.evaluate(async (id) => {
    // When getPageById finds no page, exportPagePsdBytes falls back to the active one.
    const bytes = await stage.exportPagePsdBytes(stage.getPageById(id));
    // What evaluate returns has to be serialized on its way out of the browser, so the bytes
    // travel as a base64 data URL and are decoded after its comma.
    return new Promise<string>((resolve) => {
      const reader = new FileReader();
      reader.onload = () => resolve(reader.result as string);
      reader.readAsDataURL(new Blob([bytes]));
    });
  }, pageId);
  return parsePsdBinary(Buffer.from(url.slice(url.indexOf(",") + 1), "base64"));
}

async function pictureOf(page: Page, draw: () => string): Promise<PNG> {
  const url = await page.evaluate(draw);
  return PNG.sync.read(Buffer.from(url.replace("data:image/png;base64,", ""), "base64"));
}

const exportPng = (page: Page) => pictureOf(page, () => stage.exportPngDataUrl());

function opaque(rgb: Uint8Array): Uint8Array {
  // Filling with 255 first makes each pixel opaque; the loop then sets only the colours. The
  // second pixel moves from byte 3 to byte 4.
  const rgba = new Uint8Array((rgb.length / 3) * 4).fill(255);
  for (let from = 0, to = 0; from < rgb.length; from += 3, to += 4)
    rgba.set(rgb.subarray(from, from + 3), to);
  return rgba;
}

/** Lays the layers over each other, as the program that opens the file does. */
function flatten(layers: readonly ReadPsdLayer[], width: number, height: number): Uint8ClampedArray {
  // Starts as opaque white. Floats keep the fractions between layers, so that rounding happens
  // just once, at the end.
  const canvas = new Float32Array(width * height * 4).fill(255);
  for (const { rgba, left, top, width: w, opacity, visible } of layers)
    for (let at = 0; visible && rgba && at < rgba.length; at += 4) {
      // Finds the layer's pixel on the canvas. In a layer 4 wide at left 10, top 5, byte 24 is
      // pixel 6, so row 1, column 2; on a canvas 320 wide that is (6 * 320 + 12) * 4 = 7728.
      const to = ((top + Math.floor(at / 4 / w)) * width + left + ((at / 4) % w)) * 4;
      // Both factors run from 0 to 255, hence the square: a solid pixel in a layer of opacity 128
      // gets an alpha of about 0.5.
      const alpha = ((rgba[at + 3] ?? 0) * opacity) / 255 ** 2;
      for (let channel = to; channel < to + 3; channel++)
        canvas[channel] = (canvas[channel] ?? 0) * (1 - alpha) + (rgba[at + channel - to] ?? 0) * alpha;
    }
  return new Uint8ClampedArray(canvas); // which rounds
}

/** Without the outermost pixels, where the editor's canvas has its border. */
function inside(png: PNG): Buffer {
  const [width, height] = [png.width - 2, png.height - 2];
  const cut = new PNG({ width, height });
  PNG.bitblt(png, cut, 1, 1, width, height);
  return cut.data;
}

test(
  "shows a game's pages alike on canvas, in pictures and merged images",
  { timeout: 120_000 },
  async () => {
    const project = finishedGame();
    const { canvasWidth: width, canvasHeight: height } = project;
    // At zoom 1 and without panning, a canvas pixel lies on the same pixel of the picture.
    const fields = { zoom: 1, panX: 0, panY: 0, showSafeArea: false };
    const page = await openStagePage(browser, { project, width, height, fields });
    await page.evaluate(() => stage.destroy()); // it would draw all the while
    for (const { id } of project.pages) {
      const { compositeRgb } = await exportPsd(page, id);
      // The PNG shows the active page, while the PSD above is asked for by id.
      await page.evaluate((pageId) => stage.setActivePage(pageId), id);
      const png = await exportPng(page);
      const merged = opaque(compositeRgb);
      // The two are drawn by the same means, so not even the slightest difference is allowed. The
      // id tells which page failed.
      expect(pixelmatch(png.data, merged, undefined, width, height, { threshold: 0 }), id).toBe(0);
      // The stage no longer draws by itself, so it is rendered by hand right before the canvas is
      // read.
      const canvas = await pictureOf(page, () => {
        stage.render();
        return stage.canvas.toDataURL();
      });
      // includeAA makes pixelmatch count differences at smoothed edges too, which it would
      // otherwise ignore.
      const options = { threshold: 0.05, includeAA: true };
      const differing = pixelmatch(inside(png), inside(canvas), undefined, width - 2, height - 2, options);
      expect(differing, id).toBe(0);
    }
    // Guards against a loop that passes because it had few or no pages to compare.
    expect(project.pages).toHaveLength(20);
  },
);

test("shows the same pixels in the picture, the merged image and the layers", async () => {
  for (const [project, threshold] of [
    [finishedPage("layout-char-equip-ring-stats"), 0.05],
    [turnedGroups(), 0.15], // where turned edges cross, each layer has its own
  ] as const) {
    const page = await openStage({ project });
    const { layers, compositeRgb, width, height } = await exportPsd(page);
    const png = await exportPng(page);
    expect([width, height]).toEqual([png.width, png.height]);
    const merged = opaque(compositeRgb);
    expect(pixelmatch(png.data, merged, undefined, width, height, { threshold: 0 })).toBe(0);
    // Layers store rounded colours and opacities, so laying them over each other can't match
    // exactly and needs some tolerance.
    const differing = pixelmatch(flatten(layers, width, height), merged, undefined, width, height, {
      threshold,
      includeAA: true,
    });
    expect(differing).toBe(0);
    await page.close();
  }
});

const label = (id: string, more: object = {}) => ({
  id,
  type: "text-label",
  name: id,
  text: id,
  x: 40,
  y: 40,
  w: 200,
  h: 60,
  ...more,
});

const twoPages = () =>
  normalizeUiProject({
    referenceMapImageUrl: "/art/wide.svg",
    showReferenceMapBackdrop: true,
    pages: [
      { id: "main", widgets: [label("标题"), label("隐藏", { visible: false, y: 200 })] },
      {
        id: "sub",
        role: "subpage",
        parentPageId: "main",
        backgroundUrl: "/art/plate.svg",
        backdropOpacity: 0.5,
        widgets: [label("图", { type: "image", imageUrl: "/art/tall.svg", textMode: "none" })],
      },
    ],
  });

test("puts what lies below the widgets on locked layers, and waits for pictures that nobody has seen yet", async () => {
  const page = await openStage({ project: twoPages() });
  // Puts each layer in one string, from the bottom to the top, so that a failure reads as a plain
  // list.
  const below = ({ layers }: Awaited<ReturnType<typeof exportPsd>>) =>
    layers.map(({ name, visible, opacity, locked }) => [name, visible, opacity, locked].join(" "));
  expect(below(await exportPsd(page, "main"))).toEqual([
    "画布底色 true 255 true",
    "参考地图底图 true 255 true",
    "标题 true 255 false",
    "隐藏 false 255 false",
  ]);
  // The main page is the active one, so the pictures of this page have to be loaded by the export
  // itself.
  const modal = await exportPsd(page, "sub");
  // The ground is hidden because this page counts as modal. The opacities are those of
  // page-export.ts as bytes: 0.62 * 255 = 158.1 gives 158, and 0.5 * 255 = 127.5 gives 128.
  expect(below(modal)).toEqual([
    "画布底色 (参考) false 255 true",
    "参考地图底图 false 255 true",
    "弹窗半透明遮罩 true 158 true",
    "界面背景图 true 128 true",
    "图 true 255 false",
  ]);
  // The tall picture fills the box's height from 40 to 100 and keeps its proportions: 34 wide,
  // centred on x = 140.
  expect(modal.layers[4]).toMatchObject({ left: 123, top: 40, right: 157, bottom: 100 });
});

test("finds an effect where it plays, also far from its widget", async () => {
  const effects = [{ effectId: "builtin-fx-aura", kind: "builtin", offsetX: 400, offsetY: 200 }];
  const widgets = [label("光", { type: "image", textMode: "none", effects })];
  const page = await openStage({ project: normalizeUiProject({ pages: [{ widgets }] }) });
  const aura = (await exportPsd(page)).layers.find(({ blendKey }) => blendKey === "lddg");
  expect(aura).toMatchObject({ name: "光 · UI 特效", opacity: 235 });
  // The widget's centre at 140 plus the offset of 400 puts the effect around 540. In steps of 20
  // its edges are 22 and 32, so about 440 and 640, which leaves room for small changes at the rim.
  expect([aura?.left, aura?.right].map((x) => Math.round((x ?? 0) / 20))).toEqual([22, 32]);
});

test("leaves out what only helps editing", async () => {
  const button = { id: "b", type: "button", text: "背包", x: 300, y: 300, w: 160, h: 60 };
  const marked = {
    ...button,
    action: { type: "open_page", targetPageId: "main" },
  };
  const placeholder = { id: "fx", type: "effect-layer", x: 40, y: 40, w: 200, h: 100 };
  const fields = { selectedWidgetId: "b", hoveredWidgetId: "b", showGrid: true };
  const picture = async (widgets: readonly unknown[], set = {}) => {
    const page = await openStage({
      project: normalizeUiProject({ pages: [{ id: "main", widgets }] }),
      fields: set,
    });
    return (await exportPng(page)).data;
  };
  // Selection, hover, grid, the button's action and the empty effect layer must not change a
  // single byte of the picture.
  expect((await picture([marked, placeholder], fields)).equals(await picture([button]))).toBe(true);
});

test("says what is missing", async () => {
  const page = await openStage();
  expect(await page.evaluate(() => stage.exportPngDataUrl())).toBe("");
  await expect(exportPsd(page)).rejects.toThrow("当前没有可导出的 UI 工程");
  // An empty project gets past the check for a project and fails at the one for a page.
  await page.evaluate(() => stage.setProject({ pages: [] } as never));
  await expect(exportPsd(page)).rejects.toThrow("当前没有可导出的 UI 页面");
});
