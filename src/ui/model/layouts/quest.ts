import { card, column, layoutsOf, primary, slotGrid, tabBar, title, toggleRow } from "./definition.ts";

export const questLayouts = layoutsOf({ screenType: "social-quest", subpageKind: "quest" }, [
  {
    id: "layout-quest-journal-split",
    name: "左任务清单 + 右剧情详情双栏任务志",
    controlMode: "point-click",
    genreTag: "剧情任务志",
    aspectRatio: "16:9",
    description: "左栏挑任务，右栏读故事；奖励横排在故事下面，看完正好按下右下角的前往按钮。",
    buildWidgets: (W, H) => [
      title([32, 20, 300, 54], "左上任务志标题", "江湖任务志"),
      tabBar("w_tabs", [356, 24, W - 388, 46], "顶部任务分类页签", "主线 3|支线 8|日常 5|奇遇 2"),
      ...column(
        96,
        94,
        [
          ["【主线】竹林寻隐", "青石桥东 · 距离 240 米"],
          ["【支线】护送药商", "商队在驿站等候"],
          ["【日常】采集灵草", "已采满，可以交付"],
          ["【奇遇】残卷之谜", "还差两页残卷"],
        ],
        ([quest, state], y, i) =>
          toggleRow(`w_qitem_${i + 1}`, [32, y, 440, 82], `左栏任务 ${i + 1}`, quest, {
            subtitle: state,
            badge: i === 0 ? "追踪中" : i === 2 ? "可领取" : "进行中",
          }),
      ),
      card("w_detail", [500, 96, W - 532, 316], "右栏任务剧情与目标", "竹林寻隐", "scroll", {
        iconScale: 1.25,
        subtitle:
          "隐士避世十年，只留下半局残棋。\n长老说，能解此局的人才见得到他。\n目标：拜访青石桥东的长老 0/1",
        badge: "三章",
      }),
      slotGrid(
        "w_rewards",
        [500, 428, W - 532, 150],
        "右栏任务奖励格",
        5,
        1,
        ["spark epic ×3", "coin common 2万", "gem rare ×40", "sword legendary ×1"],
        { moduleId: "btn-inventory" },
      ),
      primary("w_go", [W - 344, H - 98, 312, 64], "右下前往目标按钮", "立即前往", "compass", {
        moduleId: "btn-worldmap",
      }),
    ],
  },
]);
