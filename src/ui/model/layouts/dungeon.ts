import { button, card, column, layoutsOf, portraitTop, primary, resourceBar } from "./definition.ts";

export const dungeonLayouts = layoutsOf({ screenType: "social-quest", subpageKind: "dungeon" }, [
  {
    id: "layout-dungeon-portrait-endless-tower",
    name: "竖屏无尽塔楼层卡 + 底部挑战按钮",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏爬塔",
    aspectRatio: "9:16",
    description:
      "楼层自上而下由高到低，当前层夹在未解锁与已通关之间，里程碑奖励钉在顶部，挑战按钮一直在拇指下。",
    buildWidgets: (W, H) => [
      ...portraitTop(W, H, "顶部塔名与层数", "通天塔 · 第 184 层"),
      resourceBar("w_milestone", [24, 94, W - 48, 50], "顶部里程碑奖励条", "200 层：自选红装|榜单与录像"),
      ...column(
        164,
        236,
        [
          [186, "玄冰巨灵", "推荐战力 24.5万 · 星琼 ×80"],
          [185, "双生剑傀", "推荐战力 23.8万 · 淬炼石 ×20"],
          [184, "焚心老祖", "推荐战力 23.2万 · 星琼 ×60"],
          [183, "铁面判官", "首通奖励已领取"],
        ],
        ([floor, guardian, reward], y) =>
          card(
            `w_tfl_${floor}`,
            [24, y, W - 48, 216],
            `楼层卡 ${floor} 层`,
            `${floor} 层 · ${guardian}`,
            iconOf(floor),
            {
              subtitle: reward,
              badge: floor > 184 ? "未解锁" : floor === 184 ? "当前" : "已通关",
            },
          ),
      ),
      button("w_daily_chest", [24, H - 122, 256, 78], "左下每日塔奖按钮", "每日塔奖", "gem"),
      primary("w_climb", [300, H - 122, W - 324, 78], "右下挑战当前层按钮", "挑战第 184 层", "bolt", {
        fontSize: 18,
      }),
    ],
  },
]);

const iconOf = (floor: number) => (floor > 184 ? "shield" : floor === 184 ? "sword" : "spark");
