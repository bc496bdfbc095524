import { expect, test } from "vitest";
import type { HitImpact } from "../../common/model/skill-hit.ts";
import type { ActionProject, HitEvent } from "../contract.ts";
import { starterAssets } from "./catalog.ts";
import { hitFeedbackAt, hitsAt, hitStopBetween, newHitImpact } from "./hits.ts";
import { newProject } from "./normalize.ts";
import { elementPose } from "./pose.ts";
import { demoProjects } from "./samples.ts";
import { timelineLength } from "./timeline.ts";

const hit = (frame: number, damage: number, impact: Partial<HitImpact> = {}): HitEvent => ({
  id: `hit-${frame}-${damage}`,
  type: "hit",
  asset: "demo-spark",
  name: "",
  frame,
  ...elementPose(0, 0),
  damage,
  impact: { ...newHitImpact, ...impact },
});

const fight = (hp: number, events: HitEvent[], frames = 50): ActionProject => {
  const project = newProject("fight");
  return { ...project, frames, events, dummy: { ...project.dummy, hp } };
};

test("hits take what is left of the dummy, in order of frame", () => {
  const project = fight(100, [hit(9, 30), hit(4, 80), hit(4, 80)]);
  const { hp, hits } = hitsAt(project, 20);
  expect([hp, ...hits.map((one) => one.damage)]).toEqual([0, 80, 20, 0]);
  expect(hitsAt(fight(100, [{ ...hit(4, 80), hidden: true }]), 20)).toEqual({ hp: 100, hits: [] });
});

for (const [name, previous, next, expected] of [
  ["the earliest frame and its longest hold", 4, 20, { frame: 5, length: 4 }],
  ["what was passed does not stop again", 5, 20, { frame: 9, length: 1 }],
  ["across the loop's end", 45, 6, { frame: 5, length: 4 }],
  ["not yet reached after the loop", 45, 3, null],
  ["from the last frame on", 49, 5, { frame: 5, length: 4 }],
  ["from beyond a shortened timeline", 70, 3, null],
] satisfies [string, number, number, object | null][])
  test(`hit-stop: ${name}`, () => {
    const project = fight(500, [hit(5, 10, { stop: 2 }), hit(5, 20, { stop: 4 }), hit(9, 10, { stop: 1 })]);
    expect(hitStopBetween(project, previous, next)).toEqual(expected);
  });

for (const [frame, flash, shakeX, shakeY, recoil] of [
  [13, 0, 0, 0, 0],
  [14, 1, 8, 2.0327, 14],
  [14.5, 0.8333, -7.4286, undefined, undefined],
  [15, 0.6667, -6.8571, -0.4868, 10.7188],
  [17, 0, -4.5714, undefined, undefined],
  [21, 0, 0, 0, 0.2188],
  [22, 0, 0, 0, 0],
] as const)
  test(`feedback at frame ${frame} of a hit at 14`, () => {
    const { hits } = hitsAt(fight(500, [hit(14, 10)]), frame);
    const felt = hitFeedbackAt(hits, frame);
    for (const [field, value] of Object.entries({ flash, shakeX, shakeY, recoil }))
      if (value !== undefined) expect(felt[field as keyof typeof felt], field).toBeCloseTo(value, 4);
  });

test("the dummy leans away from the attacker, and shakes add up to a limit", () => {
  const two = [hit(14, 1, { shakePower: 36 }), hit(14, 2, { shakePower: 36 })];
  const { hits } = hitsAt(fight(500, two), 14);
  expect(hitFeedbackAt(hits, 14, -1)).toMatchObject({ shakeX: 36, recoil: -28 });
});

test("the samples last, hurt and stop as designed, and are new at every call", () => {
  const durations = new Map(
    starterAssets.flatMap((asset) => ("duration" in asset ? [[asset.id, asset.duration]] : [])),
  );
  const fighter = starterAssets.find((asset) => asset.kind === "character");
  const seen = demoProjects().map((project) => {
    const frames = timelineLength(project, (item) =>
      "type" in item
        ? (durations.get(item.asset) ?? 0)
        : (fighter?.actions.find((action) => action.name === item.action)?.duration ?? 0),
    );
    return [project.id, frames, hitsAt(project, frames).hp, hitStopBetween(project, -1, frames - 1)];
  });
  expect(seen).toEqual([
    ["sample-blade", 39, 380, null],
    ["sample-thunder", 59, 420, { frame: 18, length: 3 }],
    ["sample-frost", 49, 260, { frame: 23, length: 2 }],
    ["sample", 29, 380, null],
  ]);
  demoProjects()[0]?.events.splice(0);
  expect(demoProjects()[0]?.events).toHaveLength(5);
});
