import { expect, test } from "vitest";
import { cropOrders, planLayers } from "./layer-plan.ts";

const planned = (entry: object, index = 0) =>
  planLayers([...Array.from({ length: index }, () => ({})), { ...entry }])[index];

for (const [what, entry, index, expected] of [
  ["nothing", {}, 5, { type: "panel", box: [0.3, 0.32, 0.18, 0.14], zIndex: 6 }],
  ["a box beyond the edge", { box: [0.99, 0.5, 0.3, 0.2] }, 0, { box: [0.985, 0.5, 0.015, 0.2] }],
  ["a box without width", { box: ["0.5", 0.5, 0.005, null] }, 0, { box: [0.5, 0.5, 0.012, 0.012] }],
  [
    "a text by its role",
    { type: "button", layerRole: "text" },
    0,
    { type: "text-label", isText: true, zIndex: 301 },
  ],
  ["an own order", { type: "card", zIndex: "7" }, 1, { zIndex: 7 }],
  ["a layer without a picture", { type: "card", noImage: true }, 0, { isText: true, zIndex: 101 }],
] as const)
  test(`an entry with ${what} gets its place`, () => {
    const layer = planned(entry, index);
    const box = layer?.box.map((value) => Math.round(value * 1e6) / 1e6);
    expect({ ...layer, box }).toMatchObject(expected);
  });

test("ids are sound and nobody's twice", () => {
  const ids = planLayers([{ id: "w_1" }, { id: "w_1" }, { id: "../x" }, {}]).map(({ id }) => id);
  expect(ids[0]).toBe("w_1");
  expect(ids.slice(1)).toEqual(
    [2, 3, 4].map((n) => expect.stringMatching(new RegExp(`^w-${n}-[0-9a-f]{4}$`))),
  );
});

test("a crop shows nothing of what lies over its layer", () => {
  const layers = planLayers([
    { id: "plate", box: [0.1, 0.1, 0.4, 0.2] },
    { id: "icon", type: "image", parentId: "plate", box: [0.1, 0.1, 0.1, 0.2] },
    // Under the icon in the list's order, but it belongs to it.
    { id: "dot", type: "panel", zIndex: 0, parentId: "icon", box: [0.15, 0.1, 0.05, 0.05] },
    { id: "name", type: "text-label", box: [0.3, 0.15, 0.4, 0.1] },
    { id: "cover", type: "card", box: [0.1, 0.1, 0.4, 0.19] },
    { id: "ring1", parentId: "ring2", box: [0.8, 0.8, 0.1, 0.1] },
    { id: "ring2", parentId: "ring1", box: [0.9, 0.9, 0.1, 0.1] },
  ]);
  const [plate, icon] = cropOrders(layers, layers.slice(0, 2), {
    dst: ({ id }) => `${id}.png`,
    pixel: 3,
    ratio: 2,
  });
  expect(plate).toEqual({
    id: "0",
    dst: "plate.png",
    box: [0.1, 0.1, 0.4, 0.2],
    cutout: false,
    maxSize: 768,
    square: false,
    eraseBoxes: [
      [0, 0, 0.25, 1],
      [0.125, 0, 0.125, 0.25],
      [0.5, 0.25, 0.5, 0.5],
    ],
    pixel: 3,
  });
  expect(icon).toMatchObject({ cutout: true, maxSize: 256, eraseBoxes: [[0.5, 0, 0.5, 0.25]] });
});
