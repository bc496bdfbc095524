import { expect, test } from "vitest";
import type { UiWidget } from "../contract.ts";
import { replaceSplitLayer } from "./split-layer.ts";
import { normalizeWidget } from "./widget.ts";

const layer = (id: string, more: object = {}) => normalizeWidget({ id, name: id, type: "image", ...more });
const opens = (targetPageId: string) => ({ type: "open_page", targetPageId });
const fx = (effectId: string, trigger: string) => ({ effectId, trigger });

/** What a bar of currencies at 100, 100 is taken apart into, 200 wide and 40 high. */
const parts = [
  layer("plus", { type: "icon-button", x: 270, y: 110, w: 24, h: 24, zIndex: 22, action: opens("old") }),
  layer("plate", { type: "panel", x: 100, y: 100, w: 200, h: 40, zIndex: 2 }),
];
const place = { x: 100, y: 100, w: 200, h: 40 };

const replace = (split: object) => {
  const layers = [
    layer("above", { zIndex: 9 }),
    layer("caption", { zIndex: 8, parentId: "bar" }),
    layer("bar", { ...place, imageUrl: "/bar.png", zIndex: 2, ...split }),
    layer("below", { zIndex: 1 }),
  ];
  const replaced = replaceSplitLayer(layers, "bar", parts, place);
  const part = (id: string) => replaced.find((one) => one.id === id) as UiWidget;
  return { replaced, plate: part("plate"), plus: part("plus"), caption: part("caption") };
};

test("the parts of a layer lie where it lay and take over what was set by hand", () => {
  const { replaced, plate, plus, caption } = replace({
    opacity: 0.5,
    visible: false,
    parentId: "below",
    action: opens("shop"),
    effects: [fx("light", "always"), fx("burst", "click")],
    sounds: { click: { soundId: "coin", url: "/coin.wav" } },
  });
  expect(replaced.map(({ id, zIndex }) => [id, zIndex])).toEqual([
    ["below", 1],
    ["plate", 2],
    ["plus", 3],
    ["caption", 4],
    ["above", 5],
  ]);
  expect([plate, plus, caption].map(({ parentId }) => parentId)).toEqual(["below", "below", "plate"]);
  expect([plate, plus].map(({ opacity, visible }) => [opacity, visible])).toEqual(
    Array(2).fill([0.5, false]),
  );
  expect([plate, plus].map(({ effects }) => effects.map(({ effectId }) => effectId))).toEqual([
    ["light"],
    ["burst"],
  ]);
  expect([plate.action.type, plus.action.targetPageId, plus.sounds.click?.soundId]).toEqual([
    "none",
    "shop",
    "coin",
  ]);
  expect(replace({ imageUrl: "", opacity: 0.12 }).plate.opacity).toBe(1);
});

test("the parts follow a layer that was moved, resized and turned while it was taken apart", () => {
  const boxOf = ({ x, y, w, h, rotZ }: UiWidget) => [x, y, w, h, rotZ];
  const moved = replace({ x: 300, y: 50, w: 400 });
  expect([moved.plate, moved.plus].map(boxOf)).toEqual([
    [300, 50, 400, 40, 0],
    [640, 60, 48, 24, 0],
  ]);
  const turned = replace({ rotZ: 90 });
  // The button's middle was 82 to the right of the layer's and 2 below it.
  expect([turned.plate, turned.plus].map(boxOf)).toEqual([
    [100, 100, 200, 40, 90],
    [186, 190, 24, 24, 90],
  ]);
});

test("a button that is taken apart stays one, under its name", () => {
  const bare = [layer("icon", { w: 20, h: 20 }), layer("plate", { type: "panel", w: 200, h: 40 })];
  const made = (type: string) =>
    replaceSplitLayer([layer("go", { type })], "go", bare).map((part) => [part.name, part.type]);
  expect(made("button")).toEqual([
    ["icon", "image"],
    ["go", "button"],
  ]);
  expect(made("panel").at(-1)).toEqual(["plate", "panel"]);
});
