import { expect, test } from "vitest";
import { haloPasses } from "../model/glow.ts";
import { keepHighlights } from "./bloom.ts";

const bloom = { enabled: true, intensity: 1, threshold: 0.5, radius: 11 };

const row = (...data: number[]) => ({ data: Uint8ClampedArray.from(data), width: 2 });

test("only light pixels glow, softly cut out, in the tint if there is one", () => {
  expect(keepHighlights(row(90, 90, 90, 255, 255, 255, 255, 0), 0.5)).toBeUndefined();
  const light = row(255, 255, 255, 200, 155, 155, 155, 200);
  expect(keepHighlights(light, 0.5, [255, 170, 0])).toEqual({ x: 0, y: 0, width: 2, height: 1 });
  expect([...light.data]).toEqual([255, 170, 0, 200, 200, 133, 0, 97]);
});

test("the part that glows is no larger than its pixels", () => {
  const picture = { data: new Uint8ClampedArray(6 * 5 * 4), width: 6 };
  for (const [x, y] of [
    [4, 1],
    [2, 3],
  ] as const)
    picture.data.fill(255, (y * 6 + x) * 4, (y * 6 + x + 1) * 4);
  expect(keepHighlights(picture, 0.5)).toEqual({ x: 2, y: 1, width: 3, height: 3 });
});

test("a spread adds two wide passes, and none is drawn at more than full strength", () => {
  expect(haloPasses({ ...bloom, spread: "4" }, 1100).map(([blur]) => blur)).toEqual([
    expect.closeTo(15.95),
    expect.closeTo(5.28),
  ]);
  const passes = haloPasses({ ...bloom, intensity: 3, spread: 10 }, 1100);
  expect(passes.map(([, alpha]) => alpha)).toEqual([expect.closeTo(0.72), 1, 1, 1]);
});
