import { expect, test } from "vitest";
import { resolveUiImageSpec } from "../../model/image-spec.ts";
import { conceptParams } from "./params.ts";

test.for([
  ["游戏名：九霄问道，修仙", "九霄问道"],
  ["【核心玩法】塔防", "塔防"],
  ["你好，请帮我设计一个武侠手游的主界面", "武侠手游的主界面"],
  ["做一个有背包、任务按钮的武侠主界面", "武侠主界面"],
  ["参考这张图做一个背包页面", "背包页面"],
  ["根据参考图，16:9横屏，做菜比赛", "做菜比赛"],
  ["老师好，我想做钓鱼游戏，要有背包按钮，名字叫《江边老钓》", "江边老钓"],
  ["给女儿做一个认字游戏", "认字游戏"],
  ["你的名字", "你的名字"],
  ["按摩店大亨", "按摩店大亨"],
  ["你画我猜", "你画我猜"],
  ["武侠主界面，玩家的名字是白色的", "武侠主界面"],
  ["想要画风可爱的农场游戏", "想要画风可爱的农场游戏"],
  ["一个人的末日", "一个人的末日"],
  ["2.5D射击", "2.5D射击"],
  ["参考图一", "未命名 UI 界面"],
] as const)("%s: a design is called after what its brief asks for", ([prompt, name]) => {
  const layouts = { layout: undefined, loginLayout: undefined, wantsLoginPage: false };
  expect(conceptParams({ prompt }, layouts, resolveUiImageSpec({})).name).toBe(name);
});
