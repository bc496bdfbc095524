import { expect, test } from "vitest";
import { promptFor } from "../../runtimes/characters/server/choreograph.ts";
import type { Job } from "../skill.ts";
import { choreography } from "./choreography.ts";

const asked = (wish: string) => choreography.work({ prompt: promptFor(wish, { torso: 0 }) } as Job);

test("ordinary motions are composed as they are called, and nothing else is taken for one", async () => {
  const wishes = {
    飞踢: 0.88,
    "draw the bow and shoot": 1.15,
    "draw the sword": 1.22,
    "a single kick": 0.88,
    转身挥剑: 1.36,
    点头三次: 1.24,
    慢慢地点头: 1.24,
    跳起来转一圈: 1,
    "get ready to push": 1.12,
  };
  const found = await Promise.all(
    Object.keys(wishes).map(async (wish) => [wish, JSON.parse(await asked(wish)).duration] as const),
  );
  expect(Object.fromEntries(found)).toEqual(wishes);
  expect(await asked("帅气一点")).toContain("没有认出要做的动作");
});
