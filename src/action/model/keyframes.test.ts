import { expect, test } from "vitest";
import type { PoseKeyframe } from "../contract.ts";
import { moveClipStart, moveKeyframe, transformAt } from "./keyframes.ts";
import { effectDrawOrder, orderTracks } from "./order.ts";
import { demoFrostProject } from "./samples.ts";
import { elementPose } from "./pose.ts";

const key = (frame: number, pose: Partial<PoseKeyframe> = {}): PoseKeyframe => ({
  frame,
  ...elementPose(0, 0),
  ...pose,
});

for (const [name, start, requested, frames, range, expected] of [
  ["no key passes frame 0", 10, 0, [4, 60], {}, 6],
  ["no key passes the last frame", 10, 1790, [1700], {}, 109],
  ["without keys it is free", 10, 1790, [], {}, 1790],
  ["a minimum holds", 40, 30, [], { minimum: 35 }, 35],
] satisfies [string, number, number, number[], object, number][])
  test(`moving a clip: ${name}`, () => {
    const keys = frames.map((frame) => key(frame));
    expect(moveClipStart(start, requested, keys, 1, range)).toBe(expected);
  });

test("a key moves to a free frame, stays at its own, and yields to another", () => {
  const keys = [key(5), key(20)];
  expect(moveKeyframe(keys, 0, 20)).toEqual({ keys, frame: 5, moved: false, conflict: true });
  expect(moveKeyframe(keys, 0, 5.2)).toEqual({ keys, frame: 5, moved: false, conflict: false });
  const moved = moveKeyframe([key(20)], 0, 15, {}, 2);
  expect(moved).toMatchObject({ frame: 15, moved: true, keys: [{ frame: 30 }] });
  const passed = moveKeyframe(keys, 0, 30);
  expect(passed.keys.map((one) => one.frame)).toEqual([20, 30]);
  expect(keys[0]?.frame, "the given list is left alone").toBe(5);
});

test("a pose turns the shorter way, mixes colours and holds at both ends", () => {
  const keys = [key(0, { rotation: 170, color: "#000000" }), key(10, { rotation: -170, color: "#ffffff" })];
  const at = (position: number) => transformAt(keys, position, elementPose(0, 0));
  expect(at(5)).toMatchObject({ rotation: 180, color: "#808080" });
  expect(at(2.5).rotation).toBe(175);
  expect(at(-4).rotation).toBe(170);
  expect(at(99).color).toBe("#ffffff");
});

test("the first row of the timeline is drawn on top, unlisted ones below", () => {
  const [effect] = demoFrostProject().events.filter((event) => event.type === "effect");
  if (!effect) throw new Error("no effect in the sample");
  const events = ["a", "b", "c"].map((id) => ({ ...effect, id }));
  const drawn = effectDrawOrder({ events, trackOrder: ["effect:b", "effect:a"] });
  expect(drawn.map((event) => event.id)).toEqual(["c", "a", "b"]);
  expect(orderTracks([3, 1, 2], undefined, String)).toEqual([3, 1, 2]);
});
