import { expect, test } from "vitest";
import { initialState } from "../state.ts";
import { saveJson } from "../stored.ts";
import { loadUiQuickStartPrefs, matchBrief, QS_UI_EXAMPLES } from "./quick-start.ts";
import type { Wizard } from "./state.ts";

const withWizard = (changes: Partial<Wizard>) => {
  const state = initialState();
  return { ...state, wiz: { ...state.wiz, ...changes } };
};

test("each example finds its screen, its style and its orientation", () => {
  const found = QS_UI_EXAMPLES.map((prompt) => {
    const state = withWizard({ prompt });
    const { screenType, quickPreset, aspectRatio } = { ...state.wiz, ...matchBrief(state) };
    return [prompt, screenType, quickPreset, aspectRatio];
  });
  expect(found).toEqual([
    ["仙侠手游主城大厅", "main-hud", "xianxia", "16:9"],
    ["赛博朋克射击游戏战斗 HUD", "battle-hud", "cyberpunk", "16:9"],
    ["Q版萌系消除游戏标题页", "title-screen", "q-cute", "16:9"],
    ["暗黑魔幻 RPG 背包界面", "inventory", "epic-fantasy", "16:9"],
    ["像素风农场经营主界面", "slg-sim-hud", "cozy-farm", "16:9"],
    ["科幻机甲抽卡商城", "shop", "space-scifi", "16:9"],
    ["竖屏和风卡牌游戏主界面", "main-hud", "wafuu", "9:16"],
  ]);
});

test.for([
  ["武侠游戏主界面，有背包、任务、公会、排行榜按钮", "main-hud"],
  ["做一个有背包、任务、公会按钮的主界面", "main-hud"],
  ["射击游戏主界面，有血条、技能栏、摇杆和公会", "battle-hud"],
  ["射击游戏的界面，要有背包、任务这几个按钮", "battle-hud"],
  ["武侠背包界面，可返回主界面", "inventory"],
  ["科幻抽卡，界面干净一点", "shop"],
] as const)("%s: the page that is asked for, not those that it leads to", ([prompt, screenType]) => {
  expect(matchBrief(withWizard({ prompt, screenType: "title-screen" })).screenType).toBe(screenType);
});

test("words choose only what the user hasn't", () => {
  const prompt = "竖屏赛博朋克背包";
  for (const [name, changes, chosen] of [
    ["nothing chosen", {}, ["screenType", "quickPreset", "aspectRatio"]],
    ["a screen by hand", { screenManual: true }, ["quickPreset", "aspectRatio"]],
    ["an orientation by hand", { orientManual: true }, ["screenType", "quickPreset"]],
    ["a style by hand", { quickPresetManual: true }, ["screenType", "aspectRatio"]],
    ["a map leads the style", { referenceMapKey: "map" }, ["screenType", "aspectRatio"]],
    ["words that say nothing", { prompt: "好看一点" }, []],
  ] as const) {
    const changed = matchBrief(withWizard({ prompt, ...changes }));
    expect(
      ["screenType", "quickPreset", "aspectRatio"].filter((key) => key in changed),
      name,
    ).toEqual(chosen);
  }
});

test("only what is still known comes back from the last design", () => {
  const stored = (prefs: object) => {
    saveJson("tovik-ui-quick-start", prefs);
    return loadUiQuickStartPrefs(false);
  };
  expect(stored({ preset: "cyberpunk", pixelScale: 5, aspectRatio: "custom", screenType: "gone" })).toEqual({
    ...stored({ preset: "cyberpunk" }),
    pixelScale: 3,
  });
  expect(stored({ preset: "gone", aspectRatio: "9:16", screenType: "shop" })).toMatchObject({
    quickPreset: "xianxia",
    aspectRatio: "9:16",
    screenType: "shop",
  });
});
