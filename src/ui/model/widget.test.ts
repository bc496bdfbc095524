import { expect, test } from "vitest";
import { normalizeNineSlice, normalizeWidget, wrapUiDeg180 } from "./widget.ts";

test("reads each field by its own rule", () => {
  for (const [input, output] of [
    [
      { w: 0, h: 0 },
      { w: 160, h: 64 },
    ],
    [
      { w: 10, h: -5 },
      { w: 24, h: 24 },
    ],
    [
      { x: 10.5, y: -10.5 },
      { x: 11, y: -10 },
    ],
    [
      { x: "1e999", w: "1e999", iconVariant: "1e999" },
      { x: 0, w: 160, iconVariant: 0 },
    ],
    [{ fontSize: "1e999", type: "panel" }, { fontSize: 72 }],
    [{ type: "title-banner" }, { fontSize: 30, fontWeight: "700" }],
    [{ zIndex: null }, { zIndex: 0 }],
    [{}, { zIndex: 5, type: "panel", name: "界面底板", fontId: "theme" }],
    [
      { rotX: 100, rotY: 270, rotZ: -180 },
      { rotX: 85, rotY: -90, rotZ: -180 },
    ],
    [
      { rotX: null, rotation3d: { x: 9, y: 8 }, rotation: 30 },
      { rotX: 0, rotY: 8, rotZ: 30 },
    ],
    [{ showText: false }, { textMode: "none", showText: false }],
    [
      { showText: false, textMode: "image" },
      { textMode: "image", showText: true },
    ],
    [{ fontId: "" }, { fontId: "" }],
    [{ id: "a", parentId: "a" }, { parentId: "" }],
    [{ id: "a".repeat(70), parentId: "a".repeat(66) }, { parentId: "" }],
    [{ action: { type: "open_page" } }, { action: { type: "open_page", targetPageId: "" } }],
    [
      { action: { type: "close_page", targetPageId: "p", transition: "?" } },
      { action: { targetPageId: "", transition: "scale-fade" } },
    ],
    [{ action: { type: "jump", targetPageId: "p" } }, { action: { type: "none", targetPageId: "" } }],
  ] as const)
    expect(normalizeWidget(input, 4), JSON.stringify(input)).toMatchObject(output);
});

test("keeps the first eight effects that name one", () => {
  const effects = Array.from({ length: 10 }, (_, i) => ({
    effectId: i % 5 === 4 ? "" : `e${i}`,
    trigger: "click",
    loop: true,
  }));
  const widget = normalizeWidget({ effects: [...effects, { effectId: "late" }] });
  expect(widget.effects.map(({ effectId }) => effectId)).toEqual([
    "e0",
    "e1",
    "e2",
    "e3",
    "e5",
    "e6",
    "e7",
    "e8",
  ]);
  expect(widget.effects[0]).toMatchObject({ loop: false, opacity: 0.92, scale: 1, color: "#ffe599" });
});

test("wraps a turn and keeps both ends", () => {
  for (const [degrees, wrapped] of [
    [180, 180],
    [-180, -180],
    [540, 180],
    [190, -170],
    [359.9996, 0],
    [12.34567, 12.346],
  ] as const)
    expect(wrapUiDeg180(degrees)).toBe(wrapped);
});

test("a nine-slice that is off and empty is none", () => {
  expect(normalizeNineSlice({ enabled: false })).toBeNull();
  expect(normalizeNineSlice({ left: 600 })).toEqual({
    enabled: true,
    left: 512,
    right: 0,
    top: 0,
    bottom: 0,
  });
});
