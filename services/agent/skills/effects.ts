import type { PartRecipe } from "../../runtimes/effects/model/recipe.ts";
import { STARTER_RECIPES } from "../../runtimes/effects/model/starter-recipes.ts";
import type { Skill } from "../skill.ts";

/** Brightest, main and edge colour for what a wish may call them, and what flies there in place of fire. */
const COLORS: readonly (readonly [
  words: RegExp,
  matter: string,
  colors: readonly [string, string, string],
])[] = [
  [/冰|霜|雪|寒|蓝/, "霜", ["#ffffff", "#8fe0ff", "#2a72d0"]],
  [/火|焰|炎|熔|橙/, "火", ["#fff6d0", "#ff9a30", "#b02808"]],
  [/雷|电|黄|金/, "电", ["#ffffff", "#ffe27a", "#c88a18"]],
  [/毒|草|木|绿|治疗/, "叶", ["#f4ffe8", "#9cec7a", "#2f8f3c"]],
  [/暗|影|紫|魔/, "影", ["#ffffff", "#c48cff", "#5a1fb0"]],
  [/血|红/, "血", ["#fff0ec", "#ff5a5a", "#8f1020"]],
  [/粉|樱|桃/, "花", ["#ffffff", "#ff9ad0", "#b02a78"]],
  [/圣|光|白/, "光", ["#ffffff", "#fff0b8", "#d8a43a"]],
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

/** Where a wish goes on to how the effect ends. */
const ENDING = /收尾|最后|结尾|末尾|结束时|随后|然后|接着/;

type Starter = (typeof STARTER_RECIPES)[number];

function shapeOf(wish: string): Starter | undefined {
  const name = KINDS.find(([words]) => words.test(wish))?.[1];
  return STARTER_RECIPES.find((recipe) => recipe.name === name);
}

/** The parts of a shape that begins at `from` seconds and is over when it would be by itself. */
const partsOf = ({ parts, duration }: Starter, from: number) =>
  parts.map((part: Partial<PartRecipe>) => {
    const { start = 0 } = part;
    return { ...part, start: from + start, duration: part.duration ?? duration - start };
  });

/** Designs a game effect as a recipe: the shapes that the wish names, in its colours. */
export const effects: Skill = {
  fits: (prompt) => prompt.includes("recipe.json") && prompt.includes("需求："),
  async work(job) {
    const wish = job.prompt.slice(job.prompt.lastIndexOf("需求：") + 3);
    await job.say("正在挑选部件与配色。");
    const [start = "", end = ""] = wish.split(ENDING);
    const shape =
      shapeOf(start) ?? STARTER_RECIPES.find(({ name }) => name === "圣十字") ?? STARTER_RECIPES[0];
    const ending = shapeOf(end);
    const turn = shape.duration * 0.7; // the end begins while the rest fades
    const parts = [...partsOf(shape, 0), ...(ending ? partsOf(ending, turn) : [])];
    const rowOf = (text: string) => COLORS.find(([words]) => words.test(text));
    const named = wish.match(/.色/g)?.find(rowOf) ?? wish; // "紫色雷电" is no yellow one, and "角色" no colour
    const [, matter = "火", colors] = rowOf(named) ?? [];
    const recipe = {
      ...shape,
      duration: ending ? Math.round((turn + ending.duration) * 100) / 100 : shape.duration,
      seed: wish.length * 7919,
      parts: parts.map((part) => ({
        ...part,
        name: part.name?.replace(/[火焰热]/, matter),
        colors: colors ?? part.colors,
      })),
    };
    await job.write("recipe.json", JSON.stringify(recipe, null, 2));
    return `特效设计完成：${recipe.parts.length} 个部件，时长 ${recipe.duration} 秒。`;
  },
};
