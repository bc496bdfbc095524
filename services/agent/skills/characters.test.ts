import { expect, test } from "vitest";
import type { Job } from "../skill.ts";
import { characters } from "./characters.ts";

test("people look as they are called, in both languages", async () => {
  for (const [wish, look] of [
    ["女医生，白大褂", { outfit: "robe", weapon: "none" }],
    ["拿剑的公主", { weapon: "sword" }],
    ["机器人士兵", { outfit: "armor", headwear: "helm" }],
    ["a dark knight with horns", { outfit: "armor", headwear: "horns" }],
    ["pirate with a red coat", { headwear: "tricorn", colors: ["#b8323c", "#b04a3a", "#e0b850"] }],
  ] as const) {
    let written = "{}";
    await characters.work({
      prompt: `需求：\n角色名称：阿九\n${wish}`,
      say: async () => undefined,
      write: async (_, content) => void (written = String(content)),
    } as Pick<Job, "prompt" | "say" | "write"> as Job);
    expect([wish, JSON.parse(written)]).toMatchObject([wish, look]);
  }
});
