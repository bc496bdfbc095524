import {
  _iconDockCol,
  button,
  card,
  cards,
  close,
  currencies,
  grid,
  layoutsOf,
  panel,
  portraitTop,
  primary,
  primaryIf,
  progressBar,
  row,
  slotGrid,
  tabBar,
  title,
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
      currencies([W - 420, 22, 392, 44], "右上祈愿券与星琼栏", "限定祈愿券 28|星琼 16,400"),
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
    id: "layout-gacha-multi-banner-cards",
    name: "顶部三池并排 + 左大海报 + 右心愿兑换栏",
    controlMode: "point-click",
    genreTag: "多卡池召唤",
    aspectRatio: "16:9",
    description:
      "三个卡池在顶上并排亮着，点哪个海报就换哪张；右栏交代这期想要谁、概率多少、多余的碎片能换什么，底边从保底读到十连。",
    buildWidgets: (W, H) => [
      title([28, 18, 330, 52], "左上召唤标题", "星门召唤"),
      currencies([W - 420, 20, 392, 44], "右上召唤券栏", "星门券 28|星屑 16,400"),
      ...row(
        28,
        414,
        [
          ["限定 · 苍炎骑士", "crown"],
          ["武装 · 碎星长枪", "sword"],
          ["常驻 · 群星集结", "spark"],
        ],
        ([pool, icon], x, i) =>
          button(`w_pool_${i + 1}`, [x, 82, 396, 58], `顶部卡池 ${i + 1}`, pool, icon, primaryIf(i === 0)),
      ),
      card("w_banner", [28, 156, 868, 432], "左侧当期卡池海报", "苍炎骑士 · 莱恩", "crown", {
        iconScale: 1.55,
        subtitle: "限定概率提升\n剩余 9 天 14 时",
        badge: "UP",
      }),
      card("w_wish", [912, 156, W - 940, 284], "右栏心愿卡", "本期心愿：莱恩", "heart", {
        subtitle: "歪一次，下次五星必是他\n点按更换心愿",
        badge: "1/1",
      }),
      button("w_rates", [912, 456, W - 940, 58], "右栏概率公示按钮", "概率与记录", "book"),
      button("w_exchange", [912, 530, W - 940, 58], "右栏碎片兑换按钮", "星屑兑换", "gem", {
        moduleId: "btn-shop",
      }),
      progressBar("w_pity", [28, H - 104, 682, 68], "底部保底进度", "距五星保底还差 22 次", {
        subtitle: "已召唤 68 / 90",
      }),
      button("w_pull_1", [W - 542, H - 104, 244, 68], "底部单次召唤按钮", "召唤一次", "spark"),
      primary("w_pull_10", [W - 280, H - 104, 252, 68], "右下十连召唤按钮", "召唤十次", "crown"),
    ],
  },
  {
    id: "layout-gacha-portrait-summon",
    name: "竖屏通顶海报 + 保底条 + 双抽按钮",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏角色召唤",
    aspectRatio: "9:16",
    description:
      "海报从页签一直垂到大半屏，先让人看够角色；保底、概率和心愿单压成薄薄两行，抽取按钮留在拇指最顺的地方。",
    buildWidgets: (W, H) => [
      currencies([24, 24, W - 48, 50], "顶部召唤券栏", "召唤券 17|晶石 9,260"),
      tabBar("w_pools", [24, 88, W - 48, 48], "海报上方卡池页签", "限定|武器|常驻|新手"),
      card("w_poster", [24, 150, W - 48, 774], "中央通顶角色海报", "潮汐歌者 · 澜音", "hero", {
        iconScale: 1.65,
        subtitle: "限定登场，六月三十日止\n每十次必得四星以上",
        badge: "UP",
      }),
      progressBar("w_pity", [24, 940, W - 48, 54], "海报下方保底进度", "再召唤 31 次必得五星", {
        subtitle: "59 / 90",
      }),
      button("w_rates", [24, 1008, 328, 60], "保底下方概率按钮", "概率公示", "book"),
      button("w_wishes", [368, 1008, W - 392, 60], "保底下方心愿单按钮", "心愿单 2/3", "heart"),
      button("w_pull_1", [24, H - 176, 328, 104], "左下召唤一次按钮", "召唤一次", "spark"),
      primary("w_pull_10", [368, H - 176, W - 392, 104], "右下召唤十次按钮", "召唤十次", "crown", {
        fontSize: 20,
      }),
    ],
  },
  {
    id: "layout-gacha-weapon-epitomized-path",
    name: "左定轨目标 + 右神兵海报",
    controlMode: "touch-landscape",
    genreTag: "神兵定轨",
    aspectRatio: "16:9",
    description:
      "左边窄栏钉住想要的那一件神兵和离它还差几步，右边海报铺满其余屏幕；记录对着目标，两个锻铸按钮对着海报。",
    buildWidgets: (W, H) => [
      title([32, 18, 316, 52], "左上神兵池标题", "天工铸兵"),
      currencies([W - 436, 20, 340, 44], "右上铸兵券栏", "铸兵帖 14|灵石 7,800"),
      close([W - 76, 18, 48, 48]),
      card("w_target", [32, 90, 316, H - 216], "左栏定轨目标", "已定轨：听雨剑", "sword", {
        subtitle: "命定值 1 / 2\n再得一次别的五星兵器，\n下一件必是听雨剑\n更换目标会清零",
        badge: "定轨",
      }),
      card("w_poster", [372, 88, W - 404, H - 214], "右侧神兵海报", "听雨剑 · 裂云弓", "spark", {
        iconScale: 1.5,
        subtitle: "两件神兵概率同时提升\n剩余 16 天",
        badge: "UP",
      }),
      button("w_history", [32, H - 104, 316, 68], "左下铸兵记录按钮", "铸兵记录", "scroll"),
      button("w_pull_1", [W - 522, H - 104, 220, 68], "底部铸一次按钮", "铸一次", "anvil"),
      primary("w_pull_10", [W - 284, H - 104, 252, 68], "右下铸十次按钮", "铸十次", "crown"),
    ],
  },
  {
    id: "layout-gacha-ten-pull-result-10",
    name: "居中标题 + 十连结果 5×2 阵列",
    controlMode: "point-click",
    genreTag: "十连结果",
    aspectRatio: "16:9",
    description:
      "十张结果同样大小排成两行，好坏只凭卡角等级说话；左下角用来分享，右下角用来决定：收下，或者再来十次。",
    buildWidgets: (W, H) => [
      title([Math.round(W / 2 - 320), 18, 640, 60], "顶部居中结果标题", "十连结果", {
        subtitle: "2 张传说 · 1 张史诗 · 7 张普通",
      }),
      ...grid(
        5,
        [40, 244],
        [94, 248],
        [
          ["白夜女王", "crown"],
          ["逐星旅人", "star"],
          ["见习书记", "book"],
          ["城门卫士", "shield"],
          ["花庭医师", "heart"],
          ["荒原向导", "compass"],
          ["配药学徒", "potion"],
          ["佣兵剑士", "sword"],
          ["巡礼旗手", "flag"],
          ["雷鸣哨兵", "bolt"],
        ],
        ([name, icon], x, y, i) =>
          card(`w_res10_${i + 1}`, [x, y, 224, 232], `结果第 ${i + 1} 张`, name, icon, {
            subtitle: i < 2 ? "★★★★★ 首次获得" : i === 4 ? "★★★★ 首次获得" : "★★★ 转为星屑 ×15",
            badge: i < 2 ? "SSR传说" : i === 4 ? "SR史诗" : "R",
          }),
      ),
      button("w_share", [40, H - 104, 224, 68], "左下分享结果按钮", "晒出结果", "users"),
      button("w_confirm", [W - 528, H - 104, 224, 68], "底部确认并返回按钮", "全部收下", "bag"),
      primary("w_again", [W - 288, H - 104, 248, 68], "右下再来十次按钮", "再来十次", "spark"),
    ],
  },
  {
    id: "layout-gacha-faction-wishlist-pool",
    name: "阵营页签置顶 + 左心愿名单 + 右阵营海报",
    controlMode: "point-click",
    genreTag: "阵营心愿招募",
    aspectRatio: "16:9",
    description:
      "先选阵营再选人：页签顶替标题，左边大卡是头号心愿，下面一条五格名单按先后排好，右边海报随阵营换旗。",
    buildWidgets: (W, H) => [
      tabBar("w_factions", [32, 18, 720, 48], "左上阵营页签", "王庭|荒原|海国|夜巡"),
      currencies([W - 506, 20, 410, 44], "右上招募券栏", "招募令 22|晶石 5,140"),
      close([W - 76, 18, 48, 48]),
      card("w_wish", [32, 88, 460, 330], "左侧头号心愿卡", "头号心愿：银冠公主", "heart", {
        iconScale: 1.2,
        subtitle: "招到五星时，先从名单里挑\n本阵营还可再选 1 人",
        badge: "4/5",
      }),
      slotGrid("w_wish_row", [32, 434, 460, 162], "左侧五格心愿名单", 5, 1, [
        "crown legendary 首选",
        "sword legendary 次选",
        "shield epic 三选",
        "star epic 四选",
      ]),
      card("w_poster", [512, 88, W - 544, 508], "右侧阵营海报", "王庭征召", "crown", {
        iconScale: 1.5,
        subtitle: "本周王庭角色概率翻倍\n周一 05:00 轮到荒原",
        badge: "翻倍",
      }),
      button("w_switch", [32, H - 104, 220, 68], "左下更换心愿按钮", "更换心愿", "users"),
      button("w_pull_1", [W - 518, H - 104, 220, 68], "底部招募一次按钮", "招募一次", "flag"),
      primary("w_pull_10", [W - 282, H - 104, 250, 68], "右下招募十次按钮", "招募十次", "crown"),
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
      currencies([24, 26, W - 108, 48], "顶部招募券与仙玉栏", "寻仙令 35|仙玉 12,400"),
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
  {
    id: "layout-gacha-portrait-10pull-reveal",
    name: "竖屏十连揭晓 2×5 卡阵",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏十连揭晓",
    aspectRatio: "9:16",
    description:
      "两列五行从上往下翻，最好的牌总在最上面，翻到哪里都知道还剩几张；看完拇指正落在收下与再抽之间。",
    buildWidgets: (W, H) => [
      title([36, 28, W - 72, 60], "顶部揭晓标题", "招募揭晓"),
      ...grid(
        2,
        [28, 340],
        [108, 198],
        [
          ["赤霄剑主", "crown"],
          ["断水刀客", "sword"],
          ["回春圣手", "heart"],
          ["玄铁力士", "shield"],
          ["藏书小吏", "book"],
          ["镖局旗手", "flag"],
          ["炼药童子", "potion"],
          ["寻路游侠", "compass"],
          ["戏法艺人", "spark"],
          ["打铁学徒", "anvil"],
        ],
        ([name, icon], x, y, i) =>
          card(`w_p10c_${i + 1}`, [x, y, 324, 182], `揭晓第 ${i + 1} 张`, name, icon, {
            subtitle: i < 2 ? "绝世 · 新加入" : i < 4 ? "名家 · 新加入" : "江湖客 · 化作侠义 ×10",
            badge: i < 2 ? "SSR!" : i < 4 ? "SR" : "R",
          }),
      ),
      button("w_confirm", [28, H - 160, 292, 92], "左下收下按钮", "收入门下", "users"),
      primary("w_again", [340, H - 160, W - 368, 92], "右下再招十次按钮", "再招十次", "spark", {
        fontSize: 18,
      }),
    ],
  },
  {
    id: "layout-gacha-portrait-banner-stack",
    name: "竖屏三幅卡池横幅叠放",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏卡池总览",
    aspectRatio: "9:19.5",
    description:
      "不急着抽，先挑池子：三幅横幅从限定到常驻依次叠下来，剩余时间写在各自身上，攒下的碎片从最底一行换成东西。",
    buildWidgets: (W, H) => [
      ...portraitTop(W, H, "顶部卡池总览标题", "今日卡池"),
      currencies([24, 112, W - 48, 52], "上方三种抽取券栏", "限定券 12|武器券 5|常驻券 33"),
      ...cards(
        "w_pban",
        [24, 180, W - 48, 368],
        1,
        24,
        "中部卡池横幅",
        [
          ["限定角色 · 极光信使", "crown", "剩余 6 天\n已抽 44 次，再抽 46 次必得", "限定"],
          ["专属武器 · 北境长弓", "sword", "剩余 6 天\n可指定一件", "UP"],
          ["常驻 · 旅途相遇", "star", "长期开放\n首个五星任选", "常驻"],
        ],
        { iconScale: 1.4 },
      ),
      primary("w_exchange", [44, H - 180, W - 88, 92], "底部碎片兑换按钮", "去碎片商店兑换", "gem", {
        fontSize: 20,
      }),
    ],
  },
  {
    id: "layout-gacha-portrait-chest-altar",
    name: "竖屏里程宝箱 + 开箱祭坛 + 底部喜讯",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏开宝箱",
    aspectRatio: "9:16",
    description:
      "祭坛上只放一口箱子，开得越多，顶上四口里程箱亮得越多；两个开箱按钮落在拇指位，别人的喜讯在它们脚下滚过。",
    buildWidgets: (W, H) => [
      ...portraitTop(W, H, "顶部开箱标题", "龙窟宝箱"),
      slotGrid("w_milestones", [24, 94, W - 48, 156], "上方四口里程宝箱", 4, 1, [
        "bag common 10次",
        "bag rare 30次",
        "bag epic 60次",
        "crown legendary 100次",
      ]),
      card("w_altar", [24, 266, W - 48, 760], "中央开箱祭坛", "赤龙宝箱", "spark", {
        iconScale: 1.55,
        subtitle: "可能开出传说坐骑与龙鳞甲\n累计已开 47 次",
        badge: "热门",
      }),
      button("w_open_1", [24, H - 216, 312, 96], "左下开一次按钮", "开一次\n钥匙 ×1", "bag"),
      primary("w_open_10", [356, H - 216, W - 380, 96], "右下开十次按钮", "开十次\n钥匙 ×10", "crown", {
        fontSize: 18,
      }),
      panel("w_news", [24, H - 94, W - 48, 54], "最底部喜讯滚动条", "恭喜 踏雪寻梅 开出传说坐骑"),
    ],
  },
]);
