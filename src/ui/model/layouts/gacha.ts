import {
  _iconDockCol,
  button,
  card,
  close,
  layoutsOf,
  primary,
  progressBar,
  resourceBar,
  slotGrid,
  tabBar,
} from "./definition.ts";

export const gachaLayouts = layoutsOf({ screenType: "shop", subpageKind: "gacha" }, [
  {
    id: "layout-shop-gacha-stage",
    name: "限定卡池祈愿舞台 + 单抽十连转化版式",
    controlMode: "touch-landscape",
    genreTag: "抽卡祈愿池",
    aspectRatio: "16:9",
    description:
      "海报占满舞台，左缘一列换卡池，保底进度、单抽和十连沿底边排成一行，视线从海报落下就到十连按钮。",
    buildWidgets: (W, H) => [
      ..._iconDockCol(
        [
          ["btn-gacha", "限定UP池", "spark"],
          ["btn-forge", "神兵池", "sword"],
          ["btn-character", "常驻池", "hero"],
          ["btn-shop", "星尘兑换", "gem"],
        ],
        28,
        92,
        92,
        92,
        14,
      ),
      resourceBar("w_res", [W - 420, 22, 392, 44], "右上祈愿券与星琼栏", "限定祈愿券 28|星琼 16,400", {
        moduleId: "currency-bar",
      }),
      card("w_stage", [146, 84, W - 178, H - 208], "中央限定角色海报", "限定 · 凌霄剑仙", "crown", {
        iconScale: 1.5,
        subtitle: "剩余 12 天 06 时\n再祈愿 22 次必得五星",
        badge: "UP",
      }),
      progressBar("w_pity", [146, H - 104, 460, 66], "底部保底进度与概率公示", "保底进度 68 / 90", {
        moduleId: "mail-notice",
        subtitle: "概率公示 · 祈愿记录",
      }),
      button("w_pull_1", [W - 536, H - 104, 236, 68], "底部单次祈愿按钮", "祈愿一次", "spark"),
      primary("w_pull_10", [W - 282, H - 104, 250, 68], "右下十连祈愿按钮", "祈愿十次", "crown"),
    ],
  },
  {
    id: "layout-gacha-portrait-wishlist-up",
    name: "竖屏心愿单三槽位 + 中央限定 UP 立绘 + 底部双抽钮",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏心愿单招募",
    aspectRatio: "9:16",
    description:
      "先在顶部三个心愿位里选人，中央立绘随之更换，两个抽取按钮落在拇指位，最底下一排页签切换卡池。",
    buildWidgets: (W, H) => [
      resourceBar("w_res", [24, 26, W - 108, 48], "顶部招募券与仙玉栏", "寻仙令 35|仙玉 12,400", {
        moduleId: "currency-bar",
      }),
      close([W - 74, 24, 50, 50]),
      slotGrid("w_wish_row", [24, 92, W - 48, 148], "上方三个心愿位", 3, 1, [
        "crown legendary 主心愿UP",
        "sword legendary 副心愿1",
        "heart legendary 副心愿2",
      ]),
      card("w_stage", [24, 258, W - 48, 748], "中央限定角色立绘", "瑶光仙子", "hero", {
        iconScale: 1.55,
        subtitle: "限定 UP · 五星概率提升",
        badge: "UP",
      }),
      button("w_pull1", [24, H - 236, 312, 96], "左下招募一次按钮", "招募一次\n寻仙令 ×1", "spark"),
      primary("w_pull10", [356, H - 236, W - 380, 96], "右下招募十次按钮", "招募十次\n寻仙令 ×10", "crown", {
        fontSize: 18,
      }),
      tabBar(
        "w_pool_tabs",
        [24, H - 114, W - 48, 68],
        "底部卡池页签",
        "限定UP池|常驻群英池|阵营契约池|友情招募",
      ),
    ],
  },
]);
