import type { Skill } from "../skill.ts";
import { designSound } from "./sounds/design.ts";
import { UNMET, unmetIn } from "./sounds/parts.ts";
import { refineSound } from "./sounds/refine.ts";

const WISH = "【用户需求】";

/** Designs layered sounds for the audio workshop. */
export const sounds: Skill = {
  fits: (prompt) => prompt.includes("【可用现代物理建模合成器】"),
  async work(job) {
    const { prompt } = job;
    const wish = prompt.slice(prompt.lastIndexOf(WISH) + WISH.length).trim();
    await job.say("我先确定起手、主体与尾音各由哪一层承担。");
    const current = /【当前已有配方[^】]*】\n(.+)\n/.exec(prompt)?.[1];
    if (!current) return JSON.stringify(designSound(wish, prompt), null, 2);
    const refined = refineSound(JSON.parse(current), wish.replace(UNMET, ""), prompt);
    return JSON.stringify({ ...refined, notes: refined.notes + unmetIn(wish) }, null, 2);
  },
};
