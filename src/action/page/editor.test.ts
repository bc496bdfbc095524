import { expect, test, vi } from "vitest";
import type { ActionAssetSummary, EffectEvent } from "../contract.ts";
import { newProject } from "../model/action-model.served.ts";
import { Editor } from "./editor.ts";

test("edits and assets make a project as long as its content; drawing it changes nothing", () => {
  const hook = vi.fn();
  const editor = new Editor({ pause: hook, edited: hook, stateChanged: hook, render: hook, notice: hook });
  const project = newProject();
  const slash = { id: "slash", type: "effect", asset: "slash", name: "", frame: 10 } as EffectEvent;
  const asset = { id: "slash", kind: "effect", name: "新月斩", duration: 5 } as ActionAssetSummary;
  editor.open(project);
  editor.update(() => project.events.push(slash));
  expect(project.frames).toBeLessThan(5 * project.fps);

  editor.assets = new Map([["slash", asset]]);
  expect(project.frames).toBe(10 + 5 * project.fps);
  editor.assets = new Map(); // the effect is gone, but its name and length are known
  expect([slash.name, editor.durationFor(slash), project.frames]).toEqual([
    "新月斩",
    5,
    10 + 5 * project.fps,
  ]);

  editor.assets = new Map([["slash", asset]]);
  Object.assign(project, { frames: 7 });
  slash.sourceDuration = 1;
  editor.render();
  expect(editor.durationFor(slash)).toBe(5);
  expect([project.frames, slash.sourceDuration]).toEqual([7, 1]);
});
