import { card, close, layoutsOf, primary, progressBar, slotGrid, tabBar, title } from "./definition.ts";

export const shopLayouts = layoutsOf({ screenType: "shop", subpageKind: "shop" }, [
  {
    id: "layout-shop-battle-pass",
    name: "赛季通行证 / 战令上下双轨奖励横滑版式",
    controlMode: "touch-landscape",
    genreTag: "赛季战令Pass",
    aspectRatio: "16:9",
    description:
      "普通与典藏两条奖励轨上下并行，等级和解锁按钮在顶部一行说完，右栏始终亮着终极大奖，领取按钮就在大奖脚下。",
    buildWidgets: (W, H) => [
      title([32, 20, 356, 58], "左上赛季标题", "山河赛季", { subtitle: "剩余 26 天" }),
      progressBar("w_lv_bar", [412, 22, 480, 54], "顶部战令等级条", "战令 Lv.34", {
        moduleId: "hp-mp-bar",
        subtitle: "本周经验 7,200 / 10,000",
      }),
      primary("w_unlock", [W - 344, 22, 312, 54], "右上解锁典藏按钮", "解锁典藏战令", "crown"),
      tabBar(
        "w_tabs",
        [32, 94, 620, 42],
        "奖励轨上方页签",
        "等级奖励双轨|每日战令任务|本周挑战|战令兑换商店",
        {
          moduleId: "btn-quest",
        },
      ),
      slotGrid("w_tracks", [32, 152, W - 376, H - 268], "中央双轨奖励格", 6, 2, [
        "coin common Lv.31",
        "gem rare Lv.32",
        "scroll rare Lv.33",
        "spark epic Lv.34",
        "bag rare Lv.35",
        "crown legendary Lv.40",
        "gem epic 典藏31",
        "spark epic 典藏32",
        "sword legendary 典藏33",
        "crown legendary 典藏34",
      ]),
      card("w_grand", [W - 324, 94, 292, H - 210], "右栏终极大奖预览", "绝版时装 · 山河令", "hero", {
        moduleId: "btn-character",
        iconScale: 1.35,
        subtitle: "典藏战令 Lv.60 解锁\n附赠专属出场动作",
        badge: "Lv.60",
      }),
      primary("w_claim_all", [W - 324, H - 98, 292, 64], "右下一键领取按钮", "一键领取", "spark"),
    ],
  },
  {
    id: "layout-shop-portrait-battle-pass",
    name: "竖屏赛季通行证 / 战令左右双轨纵向领奖商城",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏赛季战令",
    aspectRatio: "9:16",
    description:
      "等级与解锁优惠合成一张横幅，奖励按等级自上而下排成三列格子，拇指往下滑就是往后升级，底部整行按钮一次领完。",
    buildWidgets: (W, H) => [
      title([24, 24, W - 108, 54], "顶部赛季标题", "山河赛季 · 战令"),
      close([W - 74, 26, 50, 50]),
      card("w_lv_card", [24, 94, W - 48, 172], "顶部等级与解锁横幅", "战令 Lv.27", "crown", {
        subtitle: "解锁典藏战令，补领 26 级奖励",
        badge: "优惠",
      }),
      tabBar("w_tabs", [24, 284, W - 48, 48], "中部战令页签", "双轨等级奖励|每日活跃任务|战令兑换所"),
      slotGrid("w_tracks", [24, 350, W - 48, H - 484], "中央纵向奖励格", 3, 5, [
        "coin common Lv.26普通",
        "gem epic 典藏×200",
        "spark legendary 祈愿券×2",
        "potion rare Lv.27普通",
        "sword legendary 自选红装",
        "crown legendary 限定称号",
      ]),
      primary("w_claim", [44, H - 114, W - 88, 74], "底部一键领取按钮", "一键领取全部奖励", "spark", {
        fontSize: 20,
      }),
    ],
  },
]);
