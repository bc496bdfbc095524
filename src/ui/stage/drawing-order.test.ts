/*
 * Checks how a page's layers become an order of drawing: which widgets a turned one gathers into
 * its group, where that group stands, and which buttons hold their effects back. Two tests compare
 * small pages with results written out by hand. The last takes random links between six widgets
 * and checks only that none is lost, doubled or wrongly shown.
 */
import fc from "fast-check";
import { expect, test } from "vitest";
import type { UiWidget } from "../contract.ts";
import { isWidgetEffectivelyVisible } from "../model/layer-tree.ts";
import { normalizePage } from "../model/page.ts";
import { drawingOrder, isGroup, layersOf, waitingEffects, type Drawn } from "./drawing-order.ts";

const pageOf = (...widgets: Partial<UiWidget>[]) => normalizePage({ widgets });

/** Groups as lists that begin with their root's id and a colon. */
const told = (drawn: readonly Drawn[]): unknown[] =>
  drawn.map((one) => (isGroup(one) ? [`${one.root.id}:`, ...told(one.members)] : one.id));

test("a turned widget takes what lies in it along, to the place of the lowest of them", () => {
  const page = pageOf(
    { id: "below", zIndex: 1 },
    { id: "outer", zIndex: 5, rotZ: 10 },
    { id: "between", zIndex: 3 },
    { id: "leaf", zIndex: 2, parentId: "flat" },
    { id: "flat", zIndex: 6, parentId: "outer" },
    { id: "inner", zIndex: 7, rotY: 10, parentId: "flat" },
    { id: "deep", zIndex: 7, parentId: "inner" },
    { id: "hidden", zIndex: 0, parentId: "outer", visible: false },
    { id: "alone", zIndex: 9, rotX: 10 },
  );
  // The group stands before "between" because its lowest visible member, "leaf", has zIndex 2
  // against 3. "hidden" has 0 but does not count, or the group would come before "below". "alone"
  // is turned yet holds nothing, so it stays a plain widget.
  expect(told(layersOf(page).drawn)).toEqual([
    "below",
    ["outer:", "leaf", "outer", "flat", ["inner:", "inner", "deep"]],
    "between",
    "alone",
  ]);
});

test("what shines before a button waits for its last layer, and on a panel for none", () => {
  const effects = [{ effectId: "builtin-fx-shimmer" }] as UiWidget["effects"];
  const page = pageOf(
    { id: "dialog", zIndex: 1, type: "panel", effects },
    { id: "plate", zIndex: 2, type: "button", parentId: "dialog", effects },
    { id: "icon", zIndex: 3, type: "image", parentId: "plate", rotZ: 10 },
    { id: "mark", zIndex: 4, type: "image", parentId: "icon" },
    { id: "text", zIndex: 5, type: "text-label", parentId: "dialog" },
    { id: "alone", zIndex: 6, type: "button", effects },
  );
  const waiting = Array.from(waitingEffects(layersOf(page).drawn), ([last, buttons]) => [
    told([last]),
    told(buttons),
  ]);
  // "plate" waits for the whole group of "icon", since a group is drawn as one. "dialog" is no
  // button, and nothing inside "alone" comes after it, so neither waits.
  expect(waiting).toEqual([[[["icon:", "icon", "mark"]], ["plate"]]]);
});

test("every visible widget is drawn once, whatever the links between them", () => {
  // Parents are drawn from the same six ids, so a widget may lie in itself or in a circle.
  const id = fc.constantFrom("a", "b", "c", "d", "e", "f");
  const widget = fc.record({
    parentId: fc.oneof(id, fc.constant("")),
    zIndex: fc.integer({ min: 0, max: 3 }),
    visible: fc.boolean(),
    rotZ: fc.constantFrom(0, 0, 20),
  });
  fc.assert(
    fc.property(fc.array(widget, { minLength: 6, maxLength: 6 }), (fields) => {
      const page = pageOf(...fields.map((field, i) => ({ ...field, id: "abcdef"[i] ?? "" })));
      const drawn = drawingOrder(layersOf(page)).map((one) => one.id);
      const visible = page.widgets.filter((one) => isWidgetEffectivelyVisible(one, page));
      // Both sides are sorted, so the order is not compared, but a widget drawn twice would make
      // the lists differ.
      expect(drawn.toSorted()).toEqual(visible.map((one) => one.id).toSorted());
    }),
  );
});
