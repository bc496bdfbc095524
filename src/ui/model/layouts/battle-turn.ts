import { button, layoutsOf, panel, primary, questTracker, resourceBar, slotGrid } from "./definition.ts";

export const battleTurnLayouts = layoutsOf({ screenType: "turn-card-hud", subpageKind: "battle-turn" }, [
  {
    id: "layout-turn-autobattler",
    name: "自走棋备战席 + 羁绊与战况双侧栏",
    controlMode: "drag-drop",
    genreTag: "自走棋备战",
    aspectRatio: "16:9",
    description:
      "棋盘占据中央，左侧列出已激活的羁绊，右侧是各家战况，底部备战席横向铺开，升级与刷新叠在左下角随手可点。",
    buildWidgets: (W, H) => [
      panel(
        "w_stage_bar",
        [Math.round(W / 2 - 190), 16, 380, 42],
        "顶部阶段与倒计时",
        "第 3-2 回合 · 备战 24 秒",
      ),
      resourceBar("w_gold", [W - 368, 16, 344, 42], "右上金币与人口栏", "金币 42|人口 7/8|连胜 3", {
        moduleId: "currency-bar",
      }),
      questTracker("w_synergy", [20, 92, 204, 260], "左侧羁绊列表", "羁绊 3 组", "crown", {
        subtitle: "剑宗 4 · 灵狐 2 · 雷修 2",
      }),
      questTracker("w_players", [W - 212, 88, 192, 270], "右侧玩家战况", "战况 · 第 2 名", "avatar", {
        moduleId: "btn-rank",
        subtitle: "青衫 82 · 墨白 64",
      }),
      button("w_lvl_btn", [20, H - 156, 176, 58], "左下购买经验按钮", "买经验 4", "spark"),
      primary("w_roll_btn", [20, H - 86, 176, 62], "左下刷新招募按钮", "刷新 2", "coin", {
        moduleId: "btn-shop",
      }),
      slotGrid("w_bench", [214, H - 162, W - 238, 138], "底部备战席", 5, 2, [
        "hero legendary 5费",
        "sword epic 4费",
        "bolt rare 3费",
        "shield common 1费",
        "spark rare 3费",
      ]),
    ],
  },
]);
