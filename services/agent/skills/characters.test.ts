import { expect, test } from "vitest";
import { TEMPLATES } from "../../runtimes/characters/model/templates.ts";
import { promptFor } from "../../runtimes/characters/server/jobs.ts";
import type { Job } from "../skill.ts";
import { characters } from "./characters.ts";

const KING = TEMPLATES.find(({ name }) => name === "年轻国王")?.look;

test("people look as they are called, in both languages", async () => {
  for (const [wish, look] of [
    ["女医生，白大褂", { outfit: "robe", weapon: "none" }],
    ["拿剑的公主", { weapon: "sword" }],
    ["机器人士兵", { outfit: "armor", headwear: "helm" }],
    ["a dark knight with horns", { outfit: "armor", headwear: "horns" }],
    ["穿校服的高中女生", { outfit: "tunic", weapon: "none", headwear: "none", cape: false }],
    ["戴草帽的渔夫老爷爷", { outfit: "tunic", headwear: "tricorn", hairColor: "#eeeae0" }],
    ["green skin goblin with a dagger, no helmet", { skin: "#8ab06a", weapon: "dagger", headwear: "none" }],
    ["pirate with a red coat", { headwear: "tricorn", colors: ["#b8323c", "#e8e0d0", "#e0b84a"] }],
  ] as const) {
    let written = "{}";
    await characters.work({
      prompt: promptFor({ name: "阿九", notes: wish } as Parameters<typeof promptFor>[0], KING),
      say: async () => undefined,
      write: async (_, content) => void (written = String(content)),
    } as Pick<Job, "prompt" | "say" | "write"> as Job);
    expect([wish, JSON.parse(written)]).toMatchObject([wish, look]);
  }
});
