import { expect, test } from "vitest";
import type { CharacterSummary } from "../contract.ts";
import { newProject, normalizeProject } from "./normalize.ts";
import { demoProject, demoThunderProject } from "./samples.ts";
import { timelineLength } from "./timeline.ts";
import { placeCharacter, switchAction } from "./tracks.ts";

const character = (id: string, ...names: string[]): CharacterSummary => ({
  id,
  kind: "character",
  name: id,
  source: "角色工坊",
  actions: names.map((name) => ({ name, duration: 1 })),
});

test("each action keeps its own timeline", () => {
  const project = demoThunderProject();
  const before = structuredClone({ events: project.events, frames: project.frames });
  expect(switchAction(project, { name: "上挑", duration: 0.8 })).toBe(false);
  expect(switchAction(project, { name: "待机", duration: 3 })).toBe(true);
  expect(project).toMatchObject({ events: [], frames: 90, characters: [{ action: "待机", start: 0 }] });
  switchAction(project, { name: "上挑", duration: 0.8 });
  expect(project).toMatchObject({ ...before, characters: [{ start: 6 }] });
});

test("a character takes the place of the one on stage and gets its own timeline back", () => {
  const project = demoProject();
  const old = project.characters[0];
  expect(placeCharacter(project, character("demo-fighter", "待机"), 5)).toBe(old);
  const hero = placeCharacter(project, character("hero", "idle", "big_attack"), 5);
  expect(hero).toMatchObject({ id: "example-role", x: 296, action: "big_attack", start: 0 });
  expect(project.events).toEqual([]);
  placeCharacter(project, character("demo-fighter", "待机", "横斩"), 5);
  expect(project.characters[0]?.action).toBe("横斩");
  expect(project.events).toHaveLength(2);
  expect(project.characterLibrary).toEqual(["demo-fighter", "hero"]);
});

test("the first character keeps what is already on the timeline", () => {
  const project = { ...newProject(), events: demoProject().events };
  placeCharacter(project, character("hero", "skill1"), 40);
  expect(project).toMatchObject({ frames: 70, characters: [{ start: 40, x: 296, y: 424 }] });
  expect(project.events).toHaveLength(2);
});

test("the timeline is as long as its content", () => {
  const unknown = () => 0;
  expect(timelineLength(newProject(), unknown)).toBe(1);
  const hit = { id: "h", type: "hit", frame: 100, impact: { recoil: 8, stop: 60 } };
  expect(timelineLength(normalizeProject({ id: "p", events: [hit] }), unknown)).toBe(108);
  const late = { id: "s", type: "audio", frame: 1790 };
  expect(timelineLength(normalizeProject({ id: "p", events: [late] }), () => 5)).toBe(1800);
});
