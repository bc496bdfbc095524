import { expect, test } from "vitest";
import {
  getWidgetAncestors,
  getWidgetDescendants,
  isWidgetEffectivelyLocked,
  isWidgetEffectivelyVisible,
  moveWidgetInLayerTree,
  recalcPageLayerZIndices,
  resolveGroupSelectTarget,
  translateWidgetWithDescendants,
  type Layer,
} from "./layer-tree.ts";

/** "B2 <A hidden" is layer B at height 2 in A, hidden. */
const layersOf = (...rows: readonly string[]): Layer[] =>
  rows.map((row) => {
    const [head = "", ...rest] = row.split(" ");
    return {
      id: head.slice(0, 1),
      zIndex: Number(head.slice(1)),
      parentId: rest.find((word) => word.startsWith("<"))?.slice(1) ?? "",
      visible: !rest.includes("hidden"),
      locked: rest.includes("locked"),
      x: 0,
      y: 0,
    };
  });
const ids = (layers: readonly Layer[]) => layers.map(({ id }) => id).join("");
const stack = (layers: readonly Layer[]) => layers.map(({ id, zIndex }) => `${id}${zIndex}`).join(" ");

test("reads the tree, through circles and past layers that are gone", () => {
  const layers = layersOf("A1", "B2 <A", "C3 <B", "D4 <A", "X5 <Y", "Y6 <X", "Z7 <?");
  expect(ids(getWidgetAncestors("C", layers))).toBe("BA");
  expect(ids(getWidgetDescendants("A", layers))).toBe("BDC");
  expect(ids(getWidgetAncestors("X", layers))).toBe("Y");
  expect(getWidgetAncestors("Z", layers)).toEqual([]);
});

test("a layer is hidden and locked with the groups around it", () => {
  const layers = layersOf("A1 hidden", "B2 <A", "C3 locked", "D4 <C", "E5 <D");
  expect(isWidgetEffectivelyVisible("B", layers)).toBe(false);
  expect(isWidgetEffectivelyLocked("E", layers)).toBe(true);
  expect([isWidgetEffectivelyVisible("?", layers), isWidgetEffectivelyLocked("?", layers)]).toEqual([
    false,
    false,
  ]);
});

test("moves a group as one", () => {
  const layers = layersOf("A1", "B2 <A locked", "C3");
  expect(translateWidgetWithDescendants(layers, "A", 0.4, -0.4)).toEqual([]);
  expect(ids(translateWidgetWithDescendants(layers, "A", 1.5, -1.5))).toBe("AB");
  expect(layers.map(({ x, y }) => [x, y])).toEqual([
    [2, -1],
    [2, -1],
    [0, 0],
  ]);
  expect(ids(translateWidgetWithDescendants(layers, "A", 1, 1, { includeChildren: false }))).toBe("A");
});

test("a click selects the group first, then what is in it", () => {
  const layers = layersOf("A1", "B2 <A", "C3 <B", "D4 <B", "E5", "L6 locked", "M7 <L");
  const click = (id: string, selectedWidgetId = "", groupSelect = true) =>
    resolveGroupSelectTarget(
      layers.find((layer) => layer.id === id),
      layers,
      { selectedWidgetId, groupSelect },
    )?.id;
  expect([click("C"), click("C", "A"), click("C", "E")]).toEqual(["A", "A", "A"]);
  expect([click("C", "B"), click("C", "D"), click("M"), click("C", "", false)]).toEqual(["B", "C", "M", "C"]);
  expect(resolveGroupSelectTarget(null, layers)).toBeNull();
});

test("numbers layers as the tree stacks them", () => {
  for (const [rows, expected] of [
    [["A5", "B30", "C1 <B"], "A10 B11 C12"],
    [["T50", "P20", "Q20"], "T12 P11 Q10"],
    [["X1 <Y", "Y2 <X"], "X10 Y11"],
  ] as const) {
    const layers = layersOf(...rows);
    expect(recalcPageLayerZIndices(layers)).toBe(layers);
    expect(stack(layers)).toBe(expected);
  }
  const circle = layersOf("X1 <Y", "Y2 <X");
  recalcPageLayerZIndices(circle);
  expect(circle.map(({ parentId }) => parentId)).toEqual(["", "X"]);
});

test("hangs a layer elsewhere", () => {
  for (const [id, options, expected] of [
    ["D", { targetId: "A", position: "before" }, "A10 B12 C11 D13 E14"],
    ["E", { targetId: "C", position: "after" }, "A10 B13 C12 E11 D14"],
    ["D", { targetId: "A" }, "A10 B12 C11 D13 E14"],
    ["A", { position: "root-top" }, "D10 E11 A12 B14 C13"],
    ["E", { position: "root-bottom" }, "E10 A11 B13 C12 D14"],
    ["A", { targetId: "B" }, "cycle"],
    ["A", { targetId: "A" }, "self"],
    ["A", { targetId: "?", position: "after" }, "target_not_found"],
    ["?", {}, "not_found"],
    ["", {}, "empty"],
  ] as const) {
    const layers = layersOf("A1", "B3 <A", "C2 <A", "D4", "E5");
    const before = stack(layers);
    const move = moveWidgetInLayerTree(layers, id, options);
    const name = `${id} ${JSON.stringify(options)}`;
    if (move.moved) {
      const found = layers.toSorted((a, b) => (a.zIndex ?? 0) - (b.zIndex ?? 0));
      const wanted = expected.split(" ").toSorted((a, b) => Number(a.slice(1)) - Number(b.slice(1)));
      expect(stack(found), name).toBe(wanted.join(" "));
    } else expect([move.reason, stack(layers)], name).toEqual([expected, before]);
  }
});
