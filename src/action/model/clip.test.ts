import { expect, test } from "vitest";
import type { ClipFields } from "../contract.ts";
import { clipRange, sourceTime, trimClip } from "./clip.ts";

// The sample fighter's first action: 0.93 s, 27.9 source frames at 30 frames a second.
for (const [name, item, duration, expected] of [
  ["whole", {}, 0.93, { first: 0, end: 27.9, total: 27.9, length: 28 }],
  ["at double speed", { speed: 2 }, 0.93, { length: 14 }],
  ["trimmed at both ends", { trimIn: 5, trimOut: 20 }, 0.93, { first: 5, end: 20, length: 15 }],
  ["of unknown length", {}, 0, { total: 1, length: 1 }],
] satisfies [string, ClipFields, number, object][])
  test(`a clip's range, ${name}`, () => {
    const range = clipRange(item, duration, 30);
    for (const [field, value] of Object.entries(expected))
      expect(range[field as keyof typeof range], field).toBeCloseTo(value as number, 9);
  });

for (const [name, item, elapsed, hold, expected] of [
  ["inside the clip", {}, 27, false, 0.9],
  ["after its end", {}, 28, false, null],
  ["after its end, held", {}, 28, true, 0.929999],
  ["held at a trimmed end", { trimOut: 20 }, 40, true, 19 / 30],
  ["before its start", {}, -1, true, null],
] satisfies [string, ClipFields, number, boolean, number | null][])
  test(`a source's moment ${name}`, () => {
    const time = sourceTime(item, 0.93, 30, elapsed, hold);
    if (expected === null) expect(time).toBeNull();
    else expect(time).toBeCloseTo(expected, 9);
  });

for (const [name, item, edge, target, expected] of [
  ["the head stops where the source begins", { trimIn: 6 }, "start", 2, { start: 4, trimIn: 0 }],
  ["the same at double speed", { trimIn: 6, speed: 2 }, "start", 2, { start: 7, trimIn: 0 }],
  ["the tail is cut", {}, "end", 20, { start: 10, trimOut: 10 }],
  ["the tail stops where the source ends", {}, "end", 100, { start: 10, trimOut: null }],
] satisfies [string, ClipFields, string, number, object][])
  test(`trimming: ${name}`, () => {
    expect(trimClip(item, 10, 0.93, 30, 1800, edge, target)).toMatchObject(expected);
  });
