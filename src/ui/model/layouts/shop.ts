import {
  button,
  card,
  cards,
  close,
  column,
  currencies,
  grid,
  layoutsOf,
  panel,
  portraitTop,
  primary,
  primaryIf,
  progressBar,
  resourceBar,
  slotGrid,
  tabBar,
  title,
  toggleRows,
} from "./definition.ts";

export const shopLayouts = layoutsOf({ screenType: "shop", subpageKind: "shop" }, [
  {
    id: "layout-shop-featured-grid",
    name: "左主推礼包 + 右三联商品橱窗",
    controlMode: "point-click",
    genreTag: "橱窗商城",
    aspectRatio: "16:9",
    description:
      "主推礼包像一块落地招牌立在左边，分类页签从它肩头伸出来，右边三件商品并排等人比价，每日赠礼和换货收在右下角。",
    buildWidgets: (W, H) => [
      title([32, 18, 320, 52], "左上商城标题", "旅人商城"),
      currencies([W - 512, 22, 468, 44], "右上三种货币栏", "金币 86,400|晶石 1,280|友情点 340"),
      card("w_featured", [32, 92, 332, H - 126], "左侧主推礼包招牌", "启程礼包", "crown", {
        moduleId: "btn-gacha",
        iconScale: 1.45,
        subtitle: "五星自选匣 ×1 · 祈愿券 ×10\n限购一次 · 晶石 680",
      }),
      tabBar("w_tabs", [312, 84, W - 356, 46], "货架上方分类页签", "本期精选|冒险补给|时装|友情兑换|折扣"),
      ...cards(
        "w_item",
        [392, 146, 268, H - 256],
        3,
        20,
        "右侧商品",
        [
          ["祈愿券十连包", "spark", "每周限购 2 次\n晶石 1,440", "9折"],
          ["晶石周卡", "gem", "连领七天，共 700\n30 元", "热卖"],
          ["续航药剂", "heart", "立刻恢复 120 体力\n晶石 50", "新"],
        ],
        { iconScale: 1.2 },
      ),
      button(
        "w_refresh",
        [W - 600, H - 96, 556, 62],
        "右下领赠礼并换货按钮",
        "领取每日赠礼，换一批商品",
        "spark",
      ),
    ],
  },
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
    id: "layout-shop-npc-bazaar",
    name: "左流浪商人立绘台词 + 右六格地摊",
    controlMode: "kb-mouse",
    genreTag: "流浪商人",
    aspectRatio: "16:9",
    description:
      "商人几乎与屏幕同高，台词就写在他身上；右边是他摆开的六格地摊，上方写明何时换货，脚下两个按钮一卖一换。",
    buildWidgets: (W, H) => [
      card("w_merchant", [36, 44, 380, H - 92], "左侧商人立绘与台词", "灰须老莫", "avatar", {
        iconScale: 1.45,
        subtitle: "“又是你啊，朋友。\n好货不等人，日落我就走。”",
      }),
      panel("w_timer", [444, 22, 360, 44], "地摊上方换货倒计时", "02:14:33 后收摊换货"),
      currencies([W - 420, 22, 384, 44], "右上钱袋栏", "金币 3,860|黑市币 12"),
      slotGrid("w_shelf", [444, 84, W - 480, H - 206], "右侧六格地摊货架", 3, 2, [
        "sword legendary 金币 2,400",
        "potion common 金币 60",
        "scroll epic 金币 880",
        "shield rare 金币 520",
        "gem epic 黑市币 8",
        "compass rare 已售出",
      ]),
      button("w_sell", [444, H - 104, 280, 56], "地摊下方卖出按钮", "卖出背包杂物", "bag", {
        moduleId: "btn-inventory",
      }),
      primary("w_reroll", [744, H - 104, W - 780, 56], "右下换货按钮", "花 100 金币换一批货", "coin"),
    ],
  },
  {
    id: "layout-shop-portrait-mall",
    name: "竖屏货币栏置顶 + 双列商品墙",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏日常商城",
    aspectRatio: "9:16",
    description:
      "不写标题，货币栏直接压顶；免费宝箱横在最前面，下面两列四张大卡只写名字和价钱，拇指位留给整行刷新。",
    buildWidgets: (W, H) => [
      currencies([24, 24, W - 48, 54], "顶部货币栏", "金币 12.6万|晶石 860|体力 74/120"),
      card("w_free_chest", [24, 94, W - 48, 170], "上方免费宝箱横幅", "每日免费宝箱", "bag", {
        moduleId: "btn-gacha",
        subtitle: "今天还能开 1 次，有机会开出史诗装备",
        badge: "免费",
      }),
      tabBar("w_tabs", [24, 280, W - 48, 50], "商品上方分类页签", "今日推荐|补给|装备|礼包"),
      ...grid(
        2,
        [24, 344],
        [346, 384],
        [
          ["祈愿券", "spark", "晶石 160", "8折"],
          ["闪电药水", "bolt", "晶石 50", "热卖"],
          ["晶石袋", "gem", "12 元", "双倍"],
          ["精钢剑匣", "sword", "金币 3.8万", "新"],
        ],
        ([item, icon, price, badge], x, y, i) =>
          card(`w_pmall_${i + 1}`, [x, y, 328, 364], `商品墙第 ${i + 1} 件`, item, icon, {
            subtitle: price,
            badge,
          }),
      ),
      primary("w_refresh", [44, H - 148, W - 88, 88], "底部刷新商品按钮", "免费刷新商品", "shop", {
        fontSize: 20,
      }),
    ],
  },
  {
    id: "layout-shop-sidebar-catalog",
    name: "左六门分店导航 + 促销横幅 + 八格货架",
    controlMode: "touch-landscape",
    genreTag: "大型商城",
    aspectRatio: "16:9",
    description:
      "六家分店竖排在左手边，换店不离手；右边上为促销横幅、下为八格货架，充值按钮与上新说明沿底边并排。",
    buildWidgets: (W, H) => [
      title([28, 18, 356, 52], "左上商城标题", "远征军需处"),
      currencies([W - 500, 22, 468, 44], "右上三种货币栏", "粮草 42万|金条 3,600|军功 1,150"),
      ...column(
        88,
        88,
        [
          ["特惠", "crown"],
          ["召集", "spark"],
          ["武将", "hero"],
          ["金条", "gem"],
          ["粮草", "coin"],
          ["杂货", "shop"],
        ],
        ([branch, icon], y, i) =>
          button(`w_snav_${i + 1}`, [28, y, 196, 74], `左侧${branch}分店`, branch, icon, primaryIf(i === 0)),
      ),
      card("w_promo", [248, 88, W - 280, 172], "右侧上方促销横幅", "开拔大礼 · 三日内有效", "flag", {
        subtitle: "橙将信物 ×30、加速令 ×50，比单买省六成",
        badge: "4折",
      }),
      slotGrid("w_goods", [248, 276, W - 280, H - 376], "右侧八格货架", 4, 2, [
        "hero legendary 金条 980",
        "scroll epic 金条 240",
        "bolt rare 金条 60",
        "shield epic 7折",
        "sword epic 金条 420",
        "potion common 粮草 2万",
        "book rare 军功 300",
        "anvil rare 售罄",
      ]),
      panel("w_note", [248, H - 82, 620, 50], "底部上新说明", "每天 05:00 上新，限购次数同时重置"),
      primary("w_topup", [W - 392, H - 84, 360, 54], "右下充值按钮", "充值金条", "gem"),
    ],
  },
  {
    id: "layout-shop-skin-boutique",
    name: "左时装清单 + 中央试衣镜 + 右购买小票",
    controlMode: "touch-landscape",
    genreTag: "时装试穿",
    aspectRatio: "16:9",
    description:
      "中央一面落地试衣镜占去近半屏，左边点一套就换一套，右边小票写清这套里有什么、省了多少，送人或买下就在票根处。",
    buildWidgets: (W, H) => [
      title([32, 18, 300, 52], "左上衣橱标题", "云裳衣铺"),
      currencies([W - 436, 20, 340, 44], "右上时装货币栏", "霓裳券 6|晶石 2,480"),
      close([W - 76, 18, 48, 48]),
      ...column(
        92,
        96,
        [
          ["霜夜宴会", "crown"],
          ["星砂学院", "spark"],
          ["赤焰行军", "sword"],
          ["晴川出游", "hero"],
        ],
        ([outfit, icon], y, i) =>
          button(
            `w_skin_item_${i + 1}`,
            [32, y, 276, 80],
            `左侧时装 ${outfit}`,
            outfit,
            icon,
            primaryIf(i === 0),
          ),
      ),
      card("w_try_on", [332, 92, 548, H - 120], "中央试衣镜", "霜夜宴会 · 试穿中", "hero", {
        iconScale: 1.55,
        subtitle: "左右滑动转身，双指放大看绣纹",
      }),
      card("w_pack", [904, 92, W - 936, H - 248], "右侧套装明细小票", "霜夜宴会全套", "bag", {
        subtitle: "头饰 · 长裙 · 披肩 · 舞步动作\n单买 2,180，成套 1,480\n还剩 5 天 12 时",
        badge: "7折",
      }),
      button("w_gift", [904, H - 140, 136, 112], "小票下方赠送按钮", "送人", "heart"),
      primary("w_buy", [1052, H - 140, W - 1084, 112], "右下购买按钮", "买下这套", "gem"),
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
      ...portraitTop(W, H, "顶部赛季标题", "山河赛季 · 战令"),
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
  {
    id: "layout-shop-portrait-npc-blackmarket",
    name: "竖屏黑市掮客半身像 + 九格暗柜",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏黑市",
    aspectRatio: "9:16",
    description:
      "掮客从上半屏探出身来说一句话，九格暗柜摊在他面前，价签、折扣和售罄一格一格看；全包与换货两个按钮守住底边。",
    buildWidgets: (W, H) => [
      currencies([24, 26, W - 108, 50], "顶部黑市货币栏", "信用点 18,400|暗码 36"),
      close([W - 74, 26, 50, 50]),
      card("w_merchant", [24, 94, W - 48, 352], "上方掮客半身像与台词", "义眼阿九", "avatar", {
        iconScale: 1.35,
        subtitle: "“别问来路，看价签。\n零点一过，这柜子就空了。”",
      }),
      slotGrid("w_shelf", [24, 464, W - 48, 644], "中央九格暗柜", 3, 3, [
        "gem legendary 暗码 24",
        "bolt epic 信用点 6,800",
        "shield rare 信用点 2,200",
        "sword epic 6折",
        "potion common 信用点 150",
        "scroll rare 售罄",
        "gear epic 信用点 5,400",
      ]),
      button("w_buy_all", [24, H - 148, 268, 88], "左下全部买下按钮", "整柜买下", "bag"),
      primary("w_refresh", [312, H - 148, W - 336, 88], "右下换货按钮", "换一柜货", "spark", {
        fontSize: 20,
      }),
    ],
  },
  {
    id: "layout-shop-portrait-vip-gem-topup",
    name: "竖屏贵宾进度 + 月卡横幅 + 六档充值双列",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏充值中心",
    aspectRatio: "9:19.5",
    description:
      "先看贵宾等级差多少，再看最划算的月卡，然后是六档金额排成两列，从小到大往下走，最底一行领取已到手的贵宾礼。",
    buildWidgets: (W, H) => [
      ...portraitTop(W, H, "顶部充值标题", "晶石充值"),
      progressBar("w_vip", [24, 110, W - 48, 54], "上方贵宾等级进度", "贵宾 6 级", {
        subtitle: "再充 320 晶石升到 7 级",
      }),
      card("w_month_card", [24, 180, W - 48, 216], "上方月卡横幅", "晶石月卡 · 30 元", "crown", {
        subtitle: "立得 300 晶石，之后每天再领 100\n已有 18 天，可续到 180 天",
        badge: "最省",
      }),
      ...grid(
        2,
        [24, 344],
        [414, 336],
        [
          ["60 晶石", "首充加送 60\n6 元"],
          ["300 晶石", "首充加送 300\n30 元"],
          ["680 晶石", "首充加送 680\n68 元"],
          ["1,280 晶石", "首充加送 1,280\n128 元"],
          ["3,280 晶石", "首充加送 3,280\n328 元"],
          ["6,480 晶石", "首充加送 6,480\n648 元"],
        ],
        ([amount, offer], x, y, i) =>
          card(`w_topup_${i + 1}`, [x, y, 328, 316], `第 ${i + 1} 档充值`, amount, "gem", {
            subtitle: offer,
            badge: "双倍",
          }),
      ),
      primary("w_rewards", [44, H - 136, W - 88, 82], "底部领取贵宾礼按钮", "领取 6 级贵宾礼", "crown", {
        fontSize: 20,
      }),
    ],
  },
  {
    id: "layout-shop-portrait-token-exchange",
    name: "竖屏代币分店 + 五行兑换清单",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏代币兑换",
    aspectRatio: "9:16",
    description:
      "一种代币一家店，换店后余额条随之换成那种代币；五行清单只比三件事：换什么、要多少、还剩几次，不够就从底部去赚。",
    buildWidgets: (W, H) => [
      ...portraitTop(W, H, "顶部兑换标题", "代币兑换所"),
      tabBar("w_tabs", [24, 94, W - 48, 48], "上方代币分店页签", "竞技场|远征|公会|庆典"),
      resourceBar("w_balance", [24, 156, W - 48, 50], "分店下方代币余额条", "竞技币 3,420|今日还可得 600", {
        moduleId: "currency-bar",
      }),
      ...toggleRows("w_tex", [24, 222, W - 48, 164], 20, "中部兑换项", [
        ["橙色英雄信物 ×10", "竞技币 1,200 · 本周还剩 2 次", "兑换"],
        ["突破石 ×5", "竞技币 400 · 本周还剩 5 次", "兑换"],
        ["竞技头像框「不败」", "竞技币 3,000 · 仅此一次", "兑换"],
        ["技能书自选箱", "竞技币 260 · 今日还剩 3 次", "兑换"],
        ["金币 ×10 万", "竞技币 80 · 不限次数", "兑换"],
      ]),
      primary("w_earn", [44, H - 132, W - 88, 82], "底部前往竞技场按钮", "去竞技场赚竞技币", "sword", {
        fontSize: 20,
      }),
    ],
  },
]);
