import { _iconDockCol, card, layoutsOf, progressBar, title, toggleRow } from "./definition.ts";

export const rankLayouts = layoutsOf({ screenType: "social-quest", subpageKind: "rank" }, [
  {
    id: "layout-social-podium-leaderboard",
    name: "冠亚季军领奖台 + 左侧榜单切换列",
    controlMode: "point-click",
    genreTag: "荣耀领奖台",
    aspectRatio: "16:9",
    description:
      "冠军居中抬高，亚军季军分立两旁，名次从台下往后数；左缘一列换榜，自己的名次始终压在最底一行。",
    buildWidgets: (W, H) => [
      title([32, 20, 300, 54], "左上榜单标题", "风云榜"),
      ..._iconDockCol(
        [
          ["btn-rank", "综合战力", "crown"],
          ["btn-dungeon", "秘境速通", "bolt"],
          ["btn-social", "宗门战力", "shield"],
          ["btn-gacha", "图鉴收藏", "sword"],
        ],
        32,
        96,
        108,
        92,
        14,
      ),
      card("w_top2", [172, 112, 332, 224], "领奖台左侧亚军", "第 2 名 · 墨白", "avatar", {
        moduleId: "player-avatar",
        iconScale: 1.2,
        subtitle: "战力 286万 · 听雪楼",
        badge: "榜眼",
      }),
      card("w_top1", [524, 82, 364, 254], "领奖台中央冠军", "第 1 名 · 凌霄", "crown", {
        moduleId: "btn-character",
        iconScale: 1.4,
        subtitle: "战力 312万 · 青云宗",
        badge: "状元",
      }),
      card("w_top3", [908, 112, 332, 224], "领奖台右侧季军", "第 3 名 · 昭华", "hero", {
        iconScale: 1.2,
        subtitle: "战力 274万 · 落星海",
        badge: "探花",
      }),
      toggleRow("w_list_4", [172, 356, W - 204, 72], "榜单第 4 名", "4 · 青衫 · 战力 268万", {
        subtitle: "青云宗 · Lv.120",
        badge: "赞 982",
      }),
      toggleRow("w_list_5", [172, 440, W - 204, 72], "榜单第 5 名", "5 · 小满 · 战力 261万", {
        subtitle: "听雪楼 · Lv.119",
        badge: "赞 874",
      }),
      progressBar("w_my_rank", [172, H - 96, W - 204, 66], "底部我的名次", "我的名次 1,284 · 超过 92% 玩家", {
        subtitle: "周日 24:00 结算本周奖励",
      }),
    ],
  },
]);
