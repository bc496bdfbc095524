import { STARTER_RECIPES } from "../../runtimes/effects/model/starter-recipes.ts";
import type { Skill } from "../skill.ts";

/** Brightest, main and edge colour for what a wish may call them. */
const COLORS: readonly (readonly [words: RegExp, colors: readonly [string, string, string]])[] = [
  [/冰|霜|雪|寒|蓝/, ["#ffffff", "#8fe0ff", "#2a72d0"]],
  [/火|焰|炎|熔|橙/, ["#fff6d0", "#ff9a30", "#b02808"]],
  [/雷|电|黄|金/, ["#ffffff", "#ffe27a", "#c88a18"]],
  [/毒|草|木|绿|治疗/, ["#f4ffe8", "#9cec7a", "#2f8f3c"]],
  [/暗|影|紫|魔/, ["#ffffff", "#c48cff", "#5a1fb0"]],
  [/血|红/, ["#fff0ec", "#ff5a5a", "#8f1020"]],
  [/粉|樱|桃/, ["#ffffff", "#ff9ad0", "#b02a78"]],
  [/圣|光|白/, ["#ffffff", "#fff0b8", "#d8a43a"]],
];

const KINDS: readonly (readonly [words: RegExp, recipe: string])[] = [
  [/回旋|旋转|环绕/, "赤焰回旋"],
  [/斩|刀|剑|劈/, "新月斩"],
  [/碎|裂/, "破甲碎裂"],
  [/爆|炸/, "爆裂火球"],
  [/雷|闪电/, "落雷"],
  [/治疗|恢复|愈/, "愈合之风"],
  [/盾|护/, "守护之盾"],
  [/阵|符|召唤/, "霜环"],
  [/弹|箭|飞/, "魔法飞弹"],
  [/命中|打击|受击/, "重击火花"],
];

/** Designs a game effect as a recipe: the shape that the wish names, in its colours. */
export const effects: Skill = {
  fits: (prompt) => prompt.includes("recipe.json") && prompt.includes("需求："),
  async work(job) {
    const wish = job.prompt.slice(job.prompt.lastIndexOf("需求：") + 3);
    await job.say("正在挑选部件与配色。");
    const name = KINDS.find(([words]) => words.test(wish))?.[1] ?? "圣十字";
    const shape = STARTER_RECIPES.find((recipe) => recipe.name === name) ?? STARTER_RECIPES[0];
    const colors = COLORS.find(([words]) => words.test(wish))?.[1];
    const recipe = {
      ...shape,
      seed: wish.length * 7919,
      parts: shape.parts.map((part) => ({ ...part, colors: colors ?? part.colors })),
    };
    await job.write("recipe.json", JSON.stringify(recipe, null, 2));
    return `特效设计完成：${recipe.parts.length} 个部件，时长 ${shape.duration} 秒。`;
  },
};
