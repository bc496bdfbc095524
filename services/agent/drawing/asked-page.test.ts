import { expect, test } from "vitest";
import { asksFor, pageIn } from "./asked-page.ts";
import { pageKindOf } from "./pages.ts";

test("a brief asks for a page of a game, or for the game", () => {
  const kinds = {
    足球游戏的排行榜: "rank",
    设置界面: "settings",
    暂停菜单: "pause",
    "战斗胜利结算，机甲": "result",
    像素风勇者公会的任务面板: "quest",
    "soccer manager transfer market screen": "shop",
    "城市跑酷，要有金币和道具": "general",
    商店: "shop",
    贸易: "general",
    农场主界面: "general",
    背包客大冒险: "general",
  };
  const found = Object.keys(kinds).map((brief) => [brief, pageKindOf(pageIn(brief))]);
  expect(Object.fromEntries(found)).toEqual(kinds);
  expect(asksFor("暗黑 RPG 背包", "inventory")).toBe(true);
  expect(asksFor("跑酷，要有金币和道具", "inventory")).toBe(false);
  expect(asksFor("萌宠养成", "character")).toBe(false);
});
