/*
 * Pins the estimates that stand in for measuring a font: columns, direction, width in em, font
 * size and label box. Expected values follow from the factors in the code, so changing a factor
 * changes them. Most cases vary one field of a base label, to show which condition tips the
 * result.
 */
import { expect, test } from "vitest";
import {
  calibrateFontSizeFromRefBox,
  estimateTextEmUnits,
  fitWidgetTextBoxForDirection,
  inferWidgetTextDirection,
  splitVerticalTextColumns,
} from "./text-layout.ts";

test("splits vertical text into columns", () => {
  // One character a line is read as a single column, while a longer line makes every line a
  // column. Blanks inside a line stay.
  for (const [text, columns] of [
    ["背包", ["背包"]],
    ["天\n地\n人", ["天地人"]],
    ["天地\n玄黄", ["天地", "玄黄"]],
    [" \n ", []],
    ["天 地", ["天 地"]],
    [null, []],
  ] as const)
    expect(splitVerticalTextColumns(text).map((column) => column.join(""))).toEqual(columns);
});

test("reads a direction off a label's shape", () => {
  const label = { type: "text-label", text: "天地人", w: 40, h: 120 };
  // The base label passes each test for vertical text. The variants fail one each: 50 is less than
  // 1.45 × 40 = 58, 80 is wider than 78, and eleven characters are over ten. Single-character
  // lines decide without a type or box.
  for (const [widget, direction] of [
    [label, "vertical"],
    [{ ...label, h: 50 }, "horizontal"],
    [{ ...label, w: 80, h: 200 }, "horizontal"],
    [{ ...label, text: "一二三四五六七八九十甲" }, "horizontal"],
    [{ ...label, text: "abc" }, "horizontal"],
    [{ ...label, type: "panel" }, "horizontal"],
    [{ ...label, textDirection: "horizontal" }, "horizontal"],
    [{ text: "天\n地" }, "vertical"],
    [undefined, "horizontal"],
  ] as const)
    expect(inferWidgetTextDirection(widget), JSON.stringify(widget)).toBe(direction);
});

test("estimates widths", () => {
  // "Hello" is 5 × 0.58, and a blank adds 0.34. Of several lines the widest counts.
  for (const [text, width] of [
    ["一二三四五六七八九十", 10],
    ["Hello", 2.9],
    ["a b", 1.5],
    ["天\n天地", 2],
    ["", 0],
  ] as const)
    expect(estimateTextEmUnits(text)).toBeCloseTo(width);
});

test("sizes text by its box on a design", () => {
  const label = { text: "天地玄黄", boxW: 200, boxH: 40 };
  // The label's height allows 40 × 0.84 = 33.6. A raw 60 on an image twice as high counts as 30
  // and pulls that to 0.72 × 33.6 + 0.28 × 30 ≈ 32.6; a raw 900 is capped at 33.6 and changes
  // nothing.
  for (const [box, size] of [
    [label, 34],
    [{ ...label, rawFontSize: 60, refImageHeight: 1440 }, 33],
    [{ ...label, rawFontSize: 900 }, 34],
    [{ text: "一\n二\n三\n四\n五\n六", boxH: 75 }, 11],
    [{ widgetType: "button" }, 18],
    [{ widgetType: "icon-button" }, 14],
    [{ widgetType: "card" }, 16],
    [{ widgetType: "card", rawFontSize: 100 }, 72],
    [{ text: "天地", boxW: 30, boxH: 70, textDirection: "vertical" }, 31],
  ] as const)
    expect(calibrateFontSizeFromRefBox(box), JSON.stringify(box)).toBe(size);
});

test("makes room for a label's text", () => {
  const label = { type: "text-label", text: "天地玄黄", fontSize: 20, x: 100, y: 100, w: 60, h: 20 } as const;
  // The function writes into its argument, hence the copies. Four em need 20 × 4 × 1.08 + 10 =
  // 96.4, so 97, and the box grows about its centre.
  expect(fitWidgetTextBoxForDirection({ ...label })).toMatchObject({ x: 82, y: 95, w: 97, h: 30 });
  expect(fitWidgetTextBoxForDirection({ ...label, textAlign: "right" })).toMatchObject({ x: 63, w: 97 });
  expect(fitWidgetTextBoxForDirection({ ...label, w: 120, h: 40 })).toMatchObject({
    x: 100,
    y: 100,
    w: 120,
    h: 40,
  });
  const upright = { ...label, text: "天地玄\n宇宙洪", textDirection: "vertical" } as const;
  // Two columns of three: 20 × 2 × 1.3 + 8 = 60 wide, 20 × 3 × 1.18 + 8 = 78.8, so 79 high.
  expect(fitWidgetTextBoxForDirection({ ...upright }, { reorient: true })).toMatchObject({
    x: 100,
    y: 71,
    w: 60,
    h: 79,
  });
  // Centring would give 681, but the box must end 2 above the canvas's bottom: 720 − 79 − 2 = 639.
  expect(fitWidgetTextBoxForDirection({ ...upright, y: 710 }, { reorient: true })).toMatchObject({ y: 639 });
  expect(fitWidgetTextBoxForDirection({ ...label, type: "button" })).toMatchObject({ w: 60 });
});
