import fc from "fast-check";
import { expect, test } from "vitest";
import { anyPage, anyProject, anyWidget } from "../testing/documents.ts";
import { normalizePage } from "./page.ts";
import { normalizePixelArtConfig, normalizeUiProject } from "./project.ts";
import { normalizeWidget } from "./widget.ts";

const runs = { numRuns: 300 };

/** Whether the name of a project was nothing but blanks. */
const isBlankName = (normalised: object): boolean =>
  "schema" in normalised && "name" in normalised && normalised.name === "";

test("a normalised document is data that lasts: normalised or stored again, nothing changes", () => {
  for (const [documents, normalize] of [
    [anyWidget, normalizeWidget],
    [anyPage, normalizePage],
    [anyProject, normalizeUiProject],
  ] as const)
    fc.assert(
      fc.property(documents as fc.Arbitrary<unknown>, (document) => {
        const before = structuredClone(document);
        const once = normalize(document);
        fc.pre(!isBlankName(once)); // the next time it counts as none
        expect(document).toStrictEqual(before);
        expect(JSON.parse(JSON.stringify(once))).toStrictEqual(once);
        expect(normalize(structuredClone(once))).toStrictEqual(once);
      }),
      runs,
    );
});

test("what lies in itself a thousand times is refused", () => {
  const deep = JSON.parse(`${'{"a":'.repeat(1000)}1${"}".repeat(1000)}`) as unknown;
  const chain = Array.from({ length: 1000 }, (_, at) => ({ id: `${at}`, parentId: `${at - 1}` }));
  for (const [project, message] of [
    [{ pages: [{ widgets: [{ props: deep }] }] }, "UI 工程的数据嵌套过深，无法读取"],
    [{ importedSounds: [deep] }, "UI 工程的数据嵌套过深，无法读取"],
    [{ pages: [{ widgets: chain }] }, "图层嵌套过深，最多 200 层"],
    [{ pages: [{ widgets: chain.toReversed() }] }, "图层嵌套过深，最多 200 层"],
  ] as const)
    expect(() => normalizeUiProject(project)).toThrow(message);
});

test("nothing at all gives a whole project", () => {
  for (const nothing of [{}, null, undefined, "text", []])
    expect(normalizeUiProject(nothing)).toMatchObject({
      schema: 1,
      id: expect.stringMatching(/^ui-[a-z0-9]{10}$/),
      name: "未命名 UI 工程",
      screenType: "main-hud",
      artStyle: "guofeng",
      artStyleLabel: "国风手绘",
      aspectRatio: "16:9",
      imageQuality: "2k",
      targetWidth: 1920,
      targetHeight: 1080,
      canvasWidth: 1280,
      canvasHeight: 720,
      controlMode: "touch-landscape",
      activePageId: "page_main",
      globalSounds: {
        hover: { volume: 0.45 },
        click: { volume: 0.72 },
        open: { volume: 0.65 },
        close: { volume: 0.6 },
      },
      pages: [{ id: "page_main", name: "主界面", role: "root", widgets: [] }],
    });
});

test("reads each field by its own rule", () => {
  const long = "名".repeat(100);
  const nine = Array.from("abcdefghi");
  const font = { id: "f", url: "/f.woff2" };
  for (const [input, output] of [
    [{ name: "   " }, { name: "" }],
    [{ name: "", schema: 1 }, { name: "未命名 UI 工程" }],
    [{ name: long }, { name: long.slice(0, 80) }],
    [{ pixelScale: 0 }, { pixelScale: 3 }],
    [{ pixelScale: 0.4 }, { pixelScale: 1 }],
    [{ pixelScale: 2.5 }, { pixelScale: 3 }],
    [{ pixelScale: [5] }, { pixelScale: 3 }],
    [{ globalTextScale: -1 }, { globalTextScale: 1 }],
    [{ globalTextScale: 0.2 }, { globalTextScale: 0.5 }],
    [{ backdropDim: null }, { backdropDim: 0 }],
    [{ backdropDim: 1 }, { backdropDim: 0.95 }],
    [{ canvasWidth: 200 }, { canvasWidth: 1280 }],
    [{ canvasWidth: 200.5 }, { canvasWidth: 200.5 }],
    [{ canvasWidth: "960" }, { canvasWidth: 960 }],
    [{ aspectRatio: "9:16" }, { controlMode: "one-hand-portrait", canvasWidth: 720, canvasHeight: 1280 }],
    [
      { aspectRatio: "custom", targetWidth: 1000, targetHeight: 3000 },
      { customWidth: 1000, customHeight: 3000, targetWidth: 1000, targetHeight: 3000 },
    ],
    [
      { artStyle: "constructor", imageQuality: "4K" },
      { artStyle: "guofeng", imageQuality: "4k" },
    ],
    [{ referenceImageUrl: "/a" }, { referenceImageUrls: ["/a"] }],
    [{ referenceImageUrls: ["", ...nine] }, { referenceImageUrls: nine.slice(0, 8) }],
    [{ customFonts: [{ id: "x" }, font] }, { customFonts: [{ ...font, name: "f", family: "f" }] }],
    [{ subpageKind: "?", name: "背包" }, { subpageKind: "" }],
    [{ subpageKind: "?", name: "背包", isLayout: true, screenType: "shop" }, { subpageKind: "inventory" }],
    [{ activePageId: "gone", pages: [{ id: "p" }] }, { activePageId: "p" }],
  ] as const)
    expect(normalizeUiProject(input), JSON.stringify(input)).toMatchObject(output);

  expect(
    normalizePixelArtConfig({
      palettePreset: "  ",
      paletteColors: 100,
      lightAngle: 44.5,
      outlineColor: "#ABCDEF",
      paletteHex: ["#abc", "#123456"],
    }),
  ).toMatchObject({
    palettePreset: "video-classic-32",
    paletteColors: 64,
    lightAngle: 45,
    outlineColor: "#ABCDEF",
    paletteHex: ["#123456"],
  });
});
