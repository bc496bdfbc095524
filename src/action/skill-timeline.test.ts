/*
 * Builds small projects of 40 frames, computes their timeline or battle and compares single frames
 * with numbers worked out by hand. `skill` makes the project, `hit` its hits, and `compute` runs
 * `timelineData` against one shared character contract, two effects and one sound. The painting
 * functions are evaluated once, at load, and shared by the tests. The battle test bypasses
 * `compute` and hands its project straight to `computeBattlePreviewPayload`.
 */
import { runInThisContext } from "node:vm";
import { expect, test } from "vitest";
import { elementPose, newHitImpact, newProject, normalizeProject } from "./model/action-model.served.ts";
import { joinModules } from "./preview-script.ts";
import type { EffectFunctions, PackagedEffect } from "./skill-frames.ts";
import { computeBattlePreviewPayload, timelineData } from "./skill-timeline.ts";
import { discEffect, paintingModules } from "./testing/stage-page.ts";

/**
 * Evaluated in this context and not in a fresh one, so that the arrays and objects it returns have
 * the same prototypes as those of the tests.
 */
const functions = runInThisContext(joinModules(paintingModules())) as EffectFunctions;
const contract = {
  images: {},
  skins: [],
  actions: [{ name: "attack", duration: 0.5 }],
  bounds: [-50, 0, 50, 400],
};
const disc: PackagedEffect = {
  manifest: discEffect(),
  parameters: functions.normalizeParameters({ speed: 2 }),
  files: new Map([["atlas/disc.png", "effects/disc/0.png"]]),
  duration: 0.5,
};
const effects = new Map<string, PackagedEffect>([
  ["disc", disc],
  ["demo-spark", { demo: true, duration: 0.48 }],
]);
const sounds = new Map([["whoosh", { file: "audio/0.wav", duration: 0.2 }]]);

const hit = (id: string, frame: number, damage: number, stop = 0) => ({
  id,
  type: "hit",
  asset: "demo-spark",
  frame,
  damage,
  ...elementPose(0, -80),
  impact: { ...newHitImpact, stop },
});
/**
 * `more` comes last and replaces whole fields: a test that gives `characters` loses the hero set
 * here.
 */
const skill = (more: object) =>
  normalizeProject({
    ...newProject("skill"),
    frames: 40,
    characters: [{ id: "hero", asset: "role", action: "attack", start: 5, ...elementPose(300, 424) }],
    ...more,
  });
const compute = (given: object, packaged = effects) => {
  const project = skill(given);
  const [role] = project.characters;
  if (!role) throw new Error("no role");
  const { data, ...more } = timelineData(project, role, contract, packaged, sounds, functions);
  // Spreading runs the lazy frames to their end, so that the tests can index them.
  return { ...more, data: { ...data, frames: [...data.frames] } };
};

test("frames hold the character from its start on, and what hangs on it", () => {
  const event = {
    id: "e",
    type: "effect",
    asset: "disc",
    ...elementPose(60, -50),
    anchor: "actor",
    actor: "hero",
  };
  const { data } = compute({
    events: [
      { ...event, frame: 3 },
      { ...event, id: "f", frame: 30, opacity: 0 },
    ],
  });
  // The effect begins at frame 3, but its actor at 5, so frame 4 is still empty.
  expect(data.frames[4]).toEqual({});
  const fit = (540 * 0.72 * 0.78) / 400;
  expect(data.fit).toBeCloseTo(fit, 9);
  expect(data.characterOffset).toEqual([expect.closeTo(0), expect.closeTo(200 * fit)]);
  const { role, effects: layers } = data.frames[5] ?? {};
  expect(role).toMatchObject({ x: 0, y: expect.closeTo(-200 * fit, 5) as number, time: 0, sx: 1 });
  expect(layers).toMatchObject([
    {
      x: 60,
      y: -50,
      file: "effects/disc/0.png",
      rect: [256, 0, 128, 128],
      transform: [1, 0, 0, 1],
      add: true,
    },
  ]);
  // The first effect lasts 0.5 s, 15 frames at 30 fps, and is over; the second has no opacity and
  // leaves no layer.
  expect(data.frames[30]).not.toHaveProperty("effects");
  // 34 frames after its start the clip of 0.5 s has run out, and its time stays just short of the
  // end.
  expect(data.frames[39]?.role?.time).toBeCloseTo(0.499999, 6);
});

test("an effect keeps the colours, the glow and the blocks that its user gave it", () => {
  const bloom = { enabled: true, intensity: 1, threshold: 0.5, radius: 55, color: "#ff0000" };
  const parameters = { hue: 90, pixelSize: 4, bloom, parts: { disc: { saturation: 2 } } };
  const tuned = { ...disc, parameters: functions.normalizeParameters(parameters) };
  const event = {
    id: "e",
    type: "effect",
    asset: "disc",
    frame: 6,
    ...elementPose(60, -50),
    anchor: "stage",
  };
  const { data } = compute({ events: [event] }, new Map([["disc", tuned]]));
  expect(data.looks).toEqual([
    { tone: [90, 1, 1], glow: { threshold: 0.5, halo: expect.any(Array) as unknown, color: "#ff0000" } },
  ]);
  expect(data.looks[0]?.glow?.halo[1]).toEqual([expect.closeTo(0.48 * 48), 0.76]);
  expect(data.frames[6]?.effects).toMatchObject([{ look: 0, pixels: 4, tone: [0, 2, 1] }]);
});

test("a hit hangs on the dummy, an effect on the stage on nothing", () => {
  const stage = {
    id: "e",
    type: "effect",
    asset: "disc",
    frame: 10,
    ...elementPose(500, 200),
    anchor: "stage",
  };
  const { data, damage } = compute({
    events: [hit("late", 20, 5), stage, hit("first", 10, 7), hit("gone", 90, 1)],
  });
  // Positions count from the hero at (300, 424): 500 - 300 = 200 and 200 - 424 = -224.
  expect(data.frames[10]).toMatchObject({
    demo: [{ x: 410, y: -80, anchorX: 410, anchorY: 0, demo: "demo-spark", t: 0 }],
    effects: [{ x: 200, y: -224 }],
  });
  expect(data.frames[10]?.effects?.[0]).not.toHaveProperty("anchorX");
  expect(damage.map((event) => event.id)).toEqual(["first", "late"]);
});

test("cues say which part of a sound is heard", () => {
  const sound = (id: string, more: object) => ({ id, type: "audio", asset: "whoosh", frame: 3, ...more });
  const { audioCues } = compute({
    events: [sound("a", { trimIn: 3, trimOut: 9, speed: 2 }), sound("b", {}), sound("c", { muted: true })],
  });
  // At 30 fps, 3 / 30 = 0.1 and (9 - 3) / 30 = 0.2. Without `trimOut` the duration is 0, and the
  // muted sound gets no cue.
  expect(audioCues).toMatchObject([
    { frame: 3, trimStart: 0.1, trimDuration: 0.2, speed: 2 },
    { frame: 3, trimStart: 0, trimDuration: 0, speed: 1 },
  ]);
  expect(() => compute({ characters: [{ id: "hero", asset: "role", action: "none" }] })).toThrow(
    "角色缺少动作：none",
  );
});

test("the battle shows damage, stops and a dummy that leans away", () => {
  const events = [hit("a", 5, 400, 2), hit("b", 5, 60, 4), hit("c", 6, 60), hit("d", 7, 60)];
  const project = skill({ events, dummy: { x: 200, y: 424, hp: 500 } });
  const frames = [...computeBattlePreviewPayload(project, "0".repeat(32)).frames];
  // Two hits land on frame 5, and the longer stop wins: max(2, 4) = 4.
  expect(frames.map((frame) => frame.stop).filter(Boolean)).toEqual([4]);
  // 400 and 60 leave 40 of the 500, so the third hit takes 40 of its 60. The fourth takes nothing
  // and gets no label.
  expect(frames[7]?.dummy).toMatchObject({
    hp: 0,
    maxHp: 500,
    labels: [
      { damage: 400, x: -26 },
      { damage: 60, x: 0 },
      { damage: 40, x: 26 },
    ],
  });
  expect(frames[5]?.dummy?.rotation).toBe(-28);
  // The last hit is 32 frames old, about 1.07 s, and labels end at 0.82 s.
  expect(frames[39]?.dummy?.labels).toEqual([]);
  expect(() => computeBattlePreviewPayload(skill({}), "x")).toThrow("技能场景编号无效");
});
