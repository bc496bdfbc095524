import fc from "fast-check";
import { expect, test } from "vitest";
import { normalizeProject } from "./normalize.ts";
import { wrapRotation } from "./numbers.ts";
import { demoProjects } from "./samples.ts";
import { defaultShaderAngle, normalizeShaderAngle } from "./shader-angle.ts";

const from = (fields: object) => normalizeProject({ id: "one", ...fields });

test("a project needs a valid id and nothing else", () => {
  for (const input of [undefined, null, {}, { id: "A" }, { id: "" }])
    expect(() => normalizeProject(input)).toThrow("动作项目编号无效");
  expect(from({})).toMatchObject({
    name: "未命名动作",
    fps: 30,
    frames: 72,
    scene: "bamboo",
    dummy: { x: 710, y: 424, hp: 500 },
    keyframeSpeed: 1,
    actionTracks: [],
  });
});

test("whatever comes in, a stored project comes back as it was", () => {
  // The second pass may still fill in a default dummy and drop a blank that a cut has left at a text's end.
  const store = (input: object) => normalizeProject(from({ ...input, id: "one" }));
  const fields = Object.keys(from({}));
  const anything = fc.record(
    Object.fromEntries(fields.map((field) => [field, fc.jsonValue({ maxDepth: 4 })])),
  );
  const check = (input: object) => {
    const stored = store(input);
    expect(JSON.stringify(normalizeProject(stored))).toBe(JSON.stringify(stored));
  };
  demoProjects().forEach(check);
  fc.assert(fc.property(anything, check));
});

for (const [name, input, expected] of [
  ["numeric text is no number", { fps: "24" }, { fps: 30 }],
  ["numbers are held in range", { fps: 0, frames: 5000 }, { fps: 1, frames: 1800 }],
  ["whole numbers are rounded", { fps: 59.6 }, { fps: 60 }],
  [
    "keys are sorted, a later one replaces its equal",
    { keyframes: [{ frame: 10, x: 1 }, { frame: 10, x: 2 }, { frame: 5 }, { frame: 9000 }] },
    { keyframes: [{ frame: 5 }, { frame: 10, x: 2 }, { frame: 7196 }] },
  ],
  [
    "colours are six digits",
    {
      keyframes: [
        { frame: 0, color: "#ABCDEF" },
        { frame: 1, color: "#fff" },
      ],
    },
    { keyframes: [{ color: "#abcdef" }, { color: "#ffffff" }] },
  ],
  [
    "an impact is whole and bounded",
    { events: [{ id: "h", type: "hit", impact: { stop: 70, shakePower: 50, recoilAngle: 3.6 } }] },
    { events: [{ impact: { flash: 0, shake: 0, recoil: 0, stop: 60, shakePower: 36, recoilAngle: 4 } }] },
  ],
  ["tags", { tags: ["  A", " b \t b ", "a", "B B", "", 7] }, { tags: ["A", "b b", "7"] }],
  [
    "a key plays one action of a character",
    {
      bindings: [
        { asset: "demo-fighter", key: "a", action: "横斩" },
        { asset: "demo-fighter", key: "A", action: "上挑" },
      ],
    },
    { bindings: [{ asset: "demo-fighter", key: "A", action: "上挑" }] },
  ],
] satisfies [string, object, object][])
  test(`repairs: ${name}`, () => expect(from(input)).toMatchObject(expected));

test("one character stays; what followed another follows it", () => {
  const project = from({
    characters: [
      { id: "bad", asset: "Upper" },
      { id: "a", asset: "role-a" },
      { id: "b", asset: "role-b" },
    ],
    events: ["b", "bad", "a"].map((actor, at) => ({ id: `e${at}`, type: "effect", anchor: "actor", actor })),
  });
  expect(project.characters.map((role) => role.id)).toEqual(["a"]);
  expect(project.characterLibrary).toEqual(["role-a", "role-b"]);
  expect(project.events.map((event) => event.type === "effect" && event.actor)).toEqual(["a", "bad", "a"]);
  expect(project.actionTracks.at(-1)).toMatchObject({ asset: "role-a", events: project.events });
});

test("libraries follow the events only where they must", () => {
  const events = [
    { id: "e", type: "effect", asset: "fx" },
    { id: "h", type: "hit", asset: "boom" },
    { id: "s", type: "audio", asset: "snd", x: 4, keyframes: [{ frame: 1 }] },
  ];
  expect(from({ events })).toMatchObject({ effectLibrary: ["fx", "boom"], audioLibrary: ["snd"] });
  const project = from({ events, effectLibrary: [], audioLibrary: [] });
  expect(project).toMatchObject({ effectLibrary: [], audioLibrary: ["snd"] });
  expect(project.events[2]).toMatchObject({ keyframes: [] });
  expect(project.events[2]).not.toHaveProperty("x");
});

test("angles", () => {
  const turns = [180, 540, -180, -540, 190, 359];
  expect(turns.map(wrapRotation)).toEqual([180, 180, -180, -180, -170, -1]);
  expect(normalizeShaderAngle({ x: 120 })).toEqual({ x: 85, y: 34, z: 0 });
  expect(normalizeShaderAngle(null)).toBeNull();
  expect(defaultShaderAngle("45")).toEqual({ x: 42, y: 45, z: 0 });
  expect(defaultShaderAngle("constructor")).toEqual({ x: 20, y: 34, z: 0 });
});
