/*
 * Checks the preview renderer on a real canvas: every drawing runs inside one shared browser page
 * and comes back as a PNG data URL. The PNG is decoded here into raw pixels and cut into the part
 * above the caption and the rows holding it. The tests then compare bytes, so any single differing
 * pixel makes two pictures unequal.
 */
import { PNG } from "pngjs";
import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openBrowser } from "../../common/testing/pages.ts";
import { openPreviewPage } from "../testing/preview-page.ts";
import type * as previews from "./art-style-preview.ts";

/**
 * Has no value in this module. Only the callback given to page.evaluate uses it, and that runs in
 * the browser page, where a global of this name must exist.
 */
declare const preview: typeof previews;

let browser: Browser;
let page: Page;
beforeAll(async () => {
  browser = await openBrowser();
  page = await openPreviewPage(browser);
});
// The browser is still undefined if opening it failed, and the optional call keeps teardown from
// adding a second error.
afterAll(() => browser?.close());

type Options = previews.ArtStylePreview & { readonly hasReference?: boolean };

/**
 * 174 divides by both 2 and 3, so the cut never splits a square of coarse pixels.
 */
const CAPTION_AT = 174;

/** The picture above its caption, and the rest. */
async function draw(options: Options) {
  const url = await page.evaluate(async ({ hasReference, ...given }) => {
    const refImage = new Image();
    refImage.src = `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><rect width="9" height="9" fill="red"/></svg>`;
    await refImage.decode();
    const canvas = document.createElement("canvas");
    // A wrong width on purpose: the size check below passes only if the renderer sets 360 by 204
    // itself.
    canvas.width = 7;
    preview.renderArtStylePresetPreview(canvas, { ...given, refImage: hasReference ? refImage : null });
    return canvas.toDataURL();
  }, options);
  const { width, height, data } = PNG.sync.read(Buffer.from(url.slice(url.indexOf(",") + 1), "base64"));
  expect([width, height]).toEqual([360, 204]);
  return { above: data.subarray(0, CAPTION_AT * 360 * 4), caption: data.subarray(CAPTION_AT * 360 * 4) };
}

/**
 * Red, green and blue without alpha. For (200, 100) the bytes start at (100 * 360 + 200) * 4 =
 * 144800.
 */
const pixelAt = (picture: Buffer, x: number, y: number) => [
  ...picture.subarray((y * 360 + x) * 4, (y * 360 + x) * 4 + 3),
];

test("paints an unknown style like the first one, under its own name", async () => {
  // Plain objects inherit a member called "constructor", so this id also catches a lookup that
  // reaches the prototype.
  const [known, unknown, plain] = [
    await draw({}),
    await draw({ artStyle: "constructor" }),
    await draw({ artStyle: "custom" }),
  ];
  expect(unknown.above.equals(known.above)).toBe(true);
  expect(unknown.caption.equals(known.caption)).toBe(false);
  expect(plain.above.equals(known.above)).toBe(false);
});

test("shows the reference picture only in the style that follows it", async () => {
  // The point (200, 100) lies outside all frames of the mock screen, so only the backdrop shows
  // there.
  const [red = 0, green = 0] = pixelAt(
    (await draw({ artStyle: "custom", hasReference: true })).above,
    200,
    100,
  );
  expect(red).toBeGreaterThan(100);
  expect(green).toBeLessThan(60);
  const [without, ignored] = [
    await draw({ artStyle: "scifi" }),
    await draw({ artStyle: "scifi", hasReference: true }),
  ];
  expect(ignored.above.equals(without.above)).toBe(true);
});

test("paints surfaces by the colouring style", async () => {
  const faces = await Promise.all(
    ["cel", "soft", "painterly", "brush", "flat", "auto", "unheard-of"].map((coloringStyle) =>
      draw({ coloringStyle }),
    ),
  );
  const [cel, soft, painterly, , , auto, unknown] = faces.map(({ above }) => above.toString("base64"));
  expect(painterly).toBe(soft);
  expect(unknown).toBe(auto);
  // Strings are compared because a Set would tell Buffers apart by identity, even with equal
  // bytes.
  expect(
    new Set([cel, soft, auto, ...faces.slice(3, 5).map(({ above }) => above.toString("base64"))]).size,
  ).toBe(5);
});

test("makes pixels of the grain, but not of the caption", async () => {
  /** Whether every square of this many pixels has one colour. */
  const isCoarse = (picture: Buffer, grain: number) => {
    for (let at = 0; at < picture.length / 4; at++) {
      const [x, y] = [at % 360, Math.floor(at / 360)];
      // Top left pixel of the square: with grain 3, (5, 4) is compared with (3, 3), index 1083.
      const first = (y - (y % grain)) * 360 + x - (x % grain);
      if (picture.readUInt32LE(at * 4) !== picture.readUInt32LE(first * 4)) return false;
    }
    return true;
  };
  for (const [pixelScale, grain] of [
    [2, 2],
    [3, 3],
    [7, 3],
  ] as const) {
    const { above, caption } = await draw({ renderStyle: "pixel", pixelScale });
    expect([isCoarse(above, grain), isCoarse(caption, grain)]).toEqual([true, false]);
  }
  // A smooth picture must fail the check, which shows that isCoarse can tell the two apart.
  expect(isCoarse((await draw({})).above, 2)).toBe(false);
});
