import { expect, test } from "vitest";
import { haloPasses, keepHighlights } from "./bloom.ts";

const bloom = { enabled: true, intensity: 1, threshold: 0.5, radius: 11 };

test("only light pixels glow, softly cut out, in the tint if there is one", () => {
  const dark = Uint8ClampedArray.of(90, 90, 90, 255, 255, 255, 255, 0);
  expect(keepHighlights(dark, 0.5)).toBe(false);
  const light = Uint8ClampedArray.of(255, 255, 255, 200, 155, 155, 155, 200);
  expect(keepHighlights(light, 0.5, [255, 170, 0])).toBe(true);
  expect([...light]).toEqual([255, 170, 0, 200, 200, 133, 0, 97]);
});

test("a spread adds two wide passes, and none is drawn at more than full strength", () => {
  expect(haloPasses({ ...bloom, spread: "4" }, 1100).map(([blur]) => blur)).toEqual([
    expect.closeTo(15.95),
    expect.closeTo(5.28),
  ]);
  const passes = haloPasses({ ...bloom, intensity: 3, spread: 10 }, 1100);
  expect(passes.map(([, alpha]) => alpha)).toEqual([expect.closeTo(0.72), 1, 1, 1]);
});
