import type { Skill } from "../skill.ts";
import { titleOf } from "./title.ts";

const KINDS: readonly (readonly [words: RegExp, name: string, category: string, sound: string])[] = [
  [/剑|刀|斩|挥|sword/i, "利刃挥斩", "slash", "razor-sharp steel sword slash with a fast air whoosh"],
  [/命中|打|击|hit/i, "命中反馈", "impact", "tight heavy combat hit with a punchy low transient"],
  [/火|爆|fire/i, "火焰爆燃", "explosion", "roaring fire burst with crackling embers"],
  [/冰|雪|ice/i, "冰晶碎裂", "magic", "crystalline ice shatter with a cold airy tail"],
  [/按钮|界面|ui|screen/i, "界面确认", "ui", "crisp jade-like interface confirmation chime"],
  [/风|水|地图|map|环境/i, "环境氛围", "water", "gentle outdoor ambience with wind and distant water"],
  [/门|宝箱|机关/, "机关开启", "mechanism", "ancient stone mechanism grinding open with a latch click"],
];

/** Fills in the requests for the cloud's sound and music service. */
export const audioPlans: Skill = {
  fits: (prompt) => prompt.includes("Suno V6"),
  async work({ prompt }) {
    const wish = prompt.slice(prompt.lastIndexOf("】") + 1).trim() || "游戏素材";
    if (!prompt.includes('"items"'))
      return JSON.stringify({
        title: `${titleOf(wish, 12)} · 主题`,
        category: /战|斗/.test(prompt) ? "史诗战斗" : "游戏配乐",
        style: "cinematic game orchestral theme, expressive strings and woodwinds, warm low end, 96 bpm",
        negative_tags: "vocals, singing, speech",
        prompt: "[Intro]\n[Main Theme]\n[Development]\n[Climax]\n[Outro]",
        summary: `围绕「${wish.slice(0, 40)}」展开的循环主题。`,
      });
    const asked = prompt.slice(prompt.lastIndexOf('"items"'));
    const found = KINDS.filter(([words]) => words.test(asked));
    const items = (found.length > 0 ? found : KINDS.slice(0, 3)).map(([, name, category, sound]) => ({
      name,
      category,
      type: category === "water" ? "loop" : "one-shot",
      tags: [name.slice(0, 2)],
      purpose: `「${wish.slice(0, 30)}」中的${name}`,
      prompt: `${sound}, clean studio game audio, natural dynamics, no speech, no music`,
    }));
    const wanted = prompt.includes("恰好包含 1 条") ? 1 : Number(/(\d) ?条/.exec(wish)?.[1]) || 6;
    return JSON.stringify({
      summary: `为「${wish.slice(0, 40)}」规划的音效。`,
      items: items.slice(0, wanted),
    });
  },
};
