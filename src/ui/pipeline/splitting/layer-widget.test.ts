import { expect, test } from "vitest";
import { planLayers } from "./layer-plan.ts";
import { layerWidget, leaveClosingToButtons, type LayerArt, type PageLook } from "./layer-widget.ts";

const DRAWN = { imageUrl: "/part.png", iconUrl: "", textImageUrl: "", isCropped: false };
const CROPPED = { ...DRAWN, isCropped: true };
const IMAGE = { textRenderMode: "image" } as const;

const LOOK = {
  canvas: { width: 1280, height: 720 },
  theme: {},
  textRenderMode: "text",
  isSubpage: false,
} as const;

const widget = (entry: object, art: Partial<LayerArt> = {}, page: Partial<PageLook> = {}) => {
  const [layer = expect.fail("there is one")] = planLayers([{ ...entry }]);
  return layerWidget(layer, { ...DRAWN, ...art }, { ...LOOK, ...page });
};

for (const [what, made, expected] of [
  [
    "an own button keeps its text",
    widget({ type: "button", text: "出发" }),
    { textMode: "text", layerRole: "button" },
  ],
  [
    "a cropped button shows it already",
    widget({ type: "button", text: "出发" }, CROPPED),
    { textMode: "none" },
  ],
  [
    "a card without text doesn't write its name",
    widget({ type: "card", name: "底板", text: "" }),
    { textMode: "none" },
  ],
  ["a number is a text", widget({ type: "text-label", text: 0 }), { text: "0", textMode: "text" }],
  [
    "baked text is not drawn again",
    widget({ type: "button", text: "出发", textBakedInArt: true }),
    { textMode: "none" },
  ],
  [
    "a text without picture stays a text",
    widget({ layerRole: "wordart", text: "九霄" }, {}, IMAGE),
    { type: "text-label", textMode: "text", layerRole: "text" },
  ],
  [
    "without a role it was meant as word art",
    widget({ type: "text-label", text: "九霄" }, {}, IMAGE),
    { layerRole: "wordart" },
  ],
  ["a large panel is a frame", widget({ box: [0, 0, 0.5, 0.4] }), { type: "panel", layerRole: "frame" }],
  ["a smaller one a plate", widget({ box: [0, 0, 0.4, 0.4] }), { layerRole: "plate" }],
  ["so is one in a box that is none", widget({ box: ["x", 0, 0.9, 0.9] }), { layerRole: "plate" }],
  [
    "a type that nobody knows is a panel",
    widget({ type: "constructor" }),
    { type: "panel", layerRole: "plate" },
  ],
  [
    "the way back closes a sub-page",
    widget({ type: "icon-button", name: "返回上级" }, {}, { isSubpage: true }),
    {
      iconKey: "close",
      action: { type: "close_page" },
      sounds: { click: { soundId: "builtin-sfx-close-soft" } },
    },
  ],
  [
    "on a main page it is a button",
    widget({ type: "icon-button", name: "返回上级" }),
    { iconKey: "spark", action: { type: "none" }, sounds: { click: { soundId: "builtin-sfx-click-jade" } } },
  ],
] as const)
  test(what, () => expect(made).toMatchObject(expected));

test("the icon of a button that says something else doesn't close the page", () => {
  const layers = planLayers([
    { id: "again", type: "button", text: "" },
    { type: "image", name: "返回图标", parentId: "again" },
    { type: "text-label", text: "重新开始", parentId: "again" },
    { id: "corner", type: "icon-button", text: "" },
    { type: "image", name: "关闭图标", parentId: "corner" },
    { id: "leave", type: "button", text: "取消" },
    { type: "image", name: "关闭图标", parentId: "leave" },
  ]);
  const widgets = layers.map((layer) => layerWidget(layer, DRAWN, { ...LOOK, isSubpage: true }));
  leaveClosingToButtons(layers, widgets);
  const closing = widgets.flatMap(({ parentId, action }) => (action.type === "none" ? [] : parentId));
  expect(closing).toEqual(["corner", "leave"]);
});
