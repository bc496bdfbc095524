import { expect, test } from "vitest";
import type { ActionEvent } from "../contract.ts";
import { demoProjects, elementPose } from "./action-model.served.ts";
import { changeEventRate, changeFrameRate } from "./frame-rate.ts";

const seconds = (fps: number) => (frame: number | null | undefined) => (frame ?? 0) / fps;

test("everything stays at its second in another frame rate, and plays the same part of its source", () => {
  for (const project of demoProjects()) {
    const [role] = project.characters;
    if (!role) throw new Error("no role");
    Object.assign(role, { trimIn: 3, trimOut: 12 });
    project.keyframes = [0, 6].map((frame) => ({ frame, ...elementPose(frame, 0) }));
    const moments = () => {
      const at = seconds(project.fps);
      return [
        at(role.trimIn),
        at(role.trimOut),
        ...project.keyframes.map((key) => at(key.frame)),
        ...project.events.map((event) => at(event.frame)),
        ...project.events.flatMap((event) => (event.type === "hit" ? [at(event.impact?.stop)] : [])),
      ];
    };
    const before = moments();
    changeFrameRate(project, project.fps * 2);
    expect(moments()).toEqual(before);
    changeFrameRate(project, project.fps / 2);
    expect(moments()).toEqual(before);
  }
});

test("an event comes into another project with its length", () => {
  const event = { type: "audio", frame: 10, trimIn: 5, trimOut: 20 } as ActionEvent;
  changeEventRate(event, 30, 60);
  expect(event).toMatchObject({ frame: 20, trimIn: 10, trimOut: 40 });
});
