import {
  _iconDockCol,
  button,
  card,
  cards,
  close,
  column,
  layoutsOf,
  portraitTop,
  primary,
  primaryIf,
  progressBar,
  resourceBar,
  tabBar,
  title,
  toggleRow,
  toggleRows,
} from "./definition.ts";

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
  {
    id: "layout-rank-dual-season-ladder",
    name: "赛季横幅 + 全服好友双榜并列",
    controlMode: "kb-mouse",
    genreTag: "赛季双天梯",
    aspectRatio: "16:9",
    description:
      "两张榜并排比着看：左边全服前四遥不可及，右边好友前四就在身旁；赛季还剩几天、自己第几，都写在顶上那条横幅里。",
    buildWidgets: (W, H) => [
      card("w_season", [32, 20, W - 64, 112], "顶部赛季横幅", "第九赛季 · 你在全服第 3,512 名", "trophy", {
        subtitle: "钻石二段 · 再赢 3 场晋级 · 剩 19 天",
        badge: "S9",
      }),
      tabBar("w_modes", [32, 148, W - 64, 46], "横幅下方模式页签", "单排|双排|组排|全年总榜"),
      ...toggleRows("w_global", [32, 210, 596, 86], 14, "左侧全服名次", [
        ["1 · 风从北来", "王者 2,840 分", "卫冕"],
        ["2 · Kestrel", "王者 2,795 分", "升 3"],
        ["3 · 半截粉笔", "王者 2,761 分", "降 1"],
        ["4 · 雨天别打伞", "王者 2,744 分", "新上榜"],
      ]),
      ...toggleRows("w_friend", [652, 210, 596, 86], 14, "右侧好友名次", [
        ["1 · 小舟", "大师 1,920 分", "领先你"],
        ["2 · 我", "钻石二段 1,644 分", "我"],
        ["3 · 不吃香菜", "钻石三段 1,602 分", "追赶中"],
        ["4 · 旧巷猫", "铂金一段 1,488 分", "休赛"],
      ]),
      button("w_rewards", [32, H - 104, 280, 68], "左下赛季奖励按钮", "赛季奖励", "gem"),
      primary("w_worship", [W - 352, H - 104, 320, 68], "右下膜拜榜首按钮", "膜拜榜首", "heart"),
    ],
  },
  {
    id: "layout-rank-portrait-ladder",
    name: "竖屏三人领奖台 + 第四名起长榜",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏领奖台",
    aspectRatio: "9:16",
    description:
      "三张卡搭成领奖台，冠军高出一头；台下从第四名往后数，自己的名次像脚灯一样贴在最底，不用翻就知道差多远。",
    buildWidgets: (W, H) => [
      ...portraitTop(W, H, "顶部榜单标题", "糖果杯排行"),
      tabBar("w_boards", [24, 96, W - 48, 48], "领奖台上方榜单页签", "本周|好友|同城|总榜"),
      card("w_top2", [24, 204, 208, 248], "领奖台左侧亚军", "蓝莓挞", "avatar", {
        subtitle: "第 2 名\n186,400 分",
        badge: "银",
      }),
      card("w_top1", [250, 164, 220, 288], "领奖台中央冠军", "焦糖布丁", "crown", {
        iconScale: 1.35,
        subtitle: "第 1 名\n204,900 分",
        badge: "金",
      }),
      card("w_top3", [488, 214, 208, 238], "领奖台右侧季军", "抹茶卷", "avatar", {
        subtitle: "第 3 名\n179,250 分",
        badge: "铜",
      }),
      ...toggleRows(
        "w_prk",
        [24, 470, W - 48, 122],
        14,
        "下方名次",
        [
          ["4 · 咸口月饼", "171,800 分 · 用时 4 天", "升 2"],
          ["5 · 汽水没气了", "168,020 分 · 用时 5 天", "降 1"],
          ["6 · 棉花糖云", "166,700 分 · 用时 3 天", "新上榜"],
          ["7 · 半糖主义", "160,340 分 · 用时 6 天", "不变"],
          ["8 · 冰粉加山楂", "158,990 分 · 用时 5 天", "升 5"],
        ],
        4,
      ),
      progressBar("w_my_rank", [24, H - 120, W - 48, 86], "最底部我的名次", "我 · 第 46 名 · 92,600 分", {
        subtitle: "再得 1,150 分超过第 45 名",
      }),
    ],
  },
  {
    id: "layout-rank-list-player-preview",
    name: "左榜单目录 + 中名次 + 右玩家立像",
    controlMode: "kb-mouse",
    genreTag: "玩家立像榜",
    aspectRatio: "16:9",
    description:
      "三栏从窄到宽又收回来：左边换榜，中间比名次，右边立着被选中的那个人；自己那张卡垫在名次底下，随时对照。",
    buildWidgets: (W, H) => [
      title([32, 20, 340, 54], "左上榜单标题", "江湖百晓榜"),
      close([W - 76, 18, 48, 48]),
      ...column(
        88,
        124,
        [
          ["战力", "sword"],
          ["轻功", "bolt"],
          ["财富", "coin"],
          ["声望", "star"],
          ["藏书", "book"],
        ],
        ([board, icon], y, i) =>
          button(`w_board_${i + 1}`, [32, y, 208, 110], `左栏${board}榜`, board, icon, primaryIf(i === 0)),
      ),
      ...toggleRows("w_rank", [264, 88, 600, 112], 14, "中栏名次", [
        ["1 · 沈孤舟", "战力 128.4万 · 听雪楼", "榜首"],
        ["2 · 花半夏", "战力 126.9万 · 百草谷", "差 1.5万"],
        ["3 · 独臂老陈", "战力 121.0万 · 无门无派", "独行"],
        ["4 · 小僧不吃肉", "战力 119.7万 · 灵台寺", "升 6"],
      ]),
      card(
        "w_my_rank",
        [264, H - 122, 600, 96],
        "中栏底部我的名次",
        "我 · 第 873 名 · 战力 64.2万",
        "avatar",
        {
          badge: "升 21",
        },
      ),
      card("w_preview", [888, 88, W - 920, 514], "右栏选中玩家立像", "沈孤舟", "hero", {
        iconScale: 1.5,
        subtitle: "听雪楼 · 楼主\n惯用「寒江一剑」\n已守榜首 41 天",
        badge: "榜首",
      }),
      primary("w_worship", [888, H - 102, W - 920, 76], "右下膜拜按钮", "抱拳行礼", "heart"),
    ],
  },
  {
    id: "layout-rank-boss-damage-milestone",
    name: "左伤害榜 + 右首领与里程奖励",
    controlMode: "point-click",
    genreTag: "首领伤害榜",
    aspectRatio: "16:9",
    description:
      "首领占去右边大半屏，血量之外写着你离下一档奖励还差多少；左边是这一轮打得最狠的四个人，和你自己最好的一次。",
    buildWidgets: (W, H) => [
      title([32, 20, 340, 54], "左上伤害榜标题", "讨伐 · 深渊蠕龙"),
      tabBar("w_scopes", [396, 20, W - 496, 46], "顶部榜单范围页签", "本队|公会|全服"),
      close([W - 76, 18, 48, 48]),
      ...toggleRows("w_damage", [32, 88, 400, 112], 14, "左侧伤害名次", [
        ["1 · 火药桶", "单次 4,820万 · 爆破队", "第一档"],
        ["2 · 月下独酌", "单次 4,655万 · 雷击队", "第一档"],
        ["3 · 胖达不胖", "单次 4,210万 · 流血队", "第二档"],
        ["4 · 七号信箱", "单次 3,984万 · 雷击队", "第二档"],
      ]),
      card(
        "w_my_record",
        [32, H - 122, 400, 96],
        "左下我的最好成绩",
        "我 · 第 38 名 · 单次 2,716万",
        "sword",
        {
          badge: "三档",
        },
      ),
      card("w_tiers", [456, 88, W - 488, 514], "右侧首领与里程奖励", "深渊蠕龙 · 剩余 41%", "skull", {
        iconScale: 1.5,
        subtitle: "第三档 2,000万 · 已达成\n第二档 3,000万 · 还差 284万\n第一档 4,500万 · 限定坐骑「小蠕」",
        badge: "41%",
      }),
      primary("w_retry", [456, H - 102, W - 488, 76], "右下再战按钮", "再打一次 · 今日剩 2 次", "bolt"),
    ],
  },
  {
    id: "layout-rank-guild-prestige-hall",
    name: "三大公会旗台 + 后续名次与本会席位",
    controlMode: "point-click",
    genreTag: "公会声望殿",
    aspectRatio: "16:9",
    description:
      "三面会旗横贯全屏，中间那面升得最高；往后的公会一行一席，自家公会钉在底边，旁边就是回家的门。",
    buildWidgets: (W, H) => [
      title([32, 18, 340, 52], "左上声望殿标题", "群星议事厅"),
      close([W - 76, 18, 48, 48]),
      card("w_top2", [32, 88, 380, 214], "旗台左侧第 2 名公会", "白塔学会", "book", {
        subtitle: "声望 91,240 · 会长 灰羽\n本周攻克遗迹 14 座",
        badge: "第二",
      }),
      card("w_top1", [432, 80, 416, 222], "旗台中央第 1 名公会", "黎明舰队", "crown", {
        iconScale: 1.2,
        subtitle: "声望 98,705 · 会长 罗盘\n连续六周居首",
        badge: "第一",
      }),
      card("w_top3", [868, 88, 380, 214], "旗台右侧第 3 名公会", "铁匠兄弟会", "anvil", {
        subtitle: "声望 87,660 · 会长 大锤\n本周新增成员 9 人",
        badge: "第三",
      }),
      ...toggleRows(
        "w_gl_row",
        [32, 318, W - 64, 84],
        16,
        "下方公会名次",
        [
          ["4 · 南港商会", "声望 80,130 · 会长 金算盘", "升 2"],
          ["5 · 夜莺剧团", "声望 78,450 · 会长 返场三次", "不变"],
          ["6 · 雪线巡逻队", "声望 77,980 · 会长 热可可", "降 1"],
        ],
        4,
      ),
      resourceBar(
        "w_my_guild",
        [32, H - 100, W - 320, 64],
        "左下本会名次条",
        "第 27 名 · 橘子汽水社|声望 41,900|距第 26 名 620",
      ),
      primary("w_enter", [W - 272, H - 100, 240, 64], "右下进入本会按钮", "回公会大厅", "flag"),
    ],
  },
  {
    id: "layout-rank-portrait-king-statue-worship",
    name: "竖屏榜首雕像 + 居中膜拜按钮",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏王者雕像",
    aspectRatio: "9:16",
    description:
      "榜首不进名单，而是立成一尊雕像；膜拜按钮放在雕像脚下、屏幕正中，名单从第二名开始，自己的名牌钉在最底。",
    buildWidgets: (W, H) => [
      ...portraitTop(W, H, "顶部王者榜标题", "本周武神"),
      card("w_statue", [24, 96, W - 48, 352], "上方榜首雕像", "铁骨 · 第 1 名", "trophy", {
        iconScale: 1.6,
        subtitle: "擂台 112 连胜 · 已受膜拜 8,640 次",
        badge: "武神",
      }),
      primary("w_worship", [44, 466, W - 88, 78], "雕像脚下膜拜按钮", "膜拜，领 50 晶石", "heart", {
        fontSize: 19,
      }),
      ...toggleRows(
        "w_stat_row",
        [24, 562, W - 48, 124],
        16,
        "下方名次",
        [
          ["2 · 雁回时", "擂台 87 连胜", "挑战者"],
          ["3 · 醉卧沙场", "擂台 79 连胜", "升 1"],
          ["4 · 玉面书生", "擂台 75 连胜", "降 2"],
          ["5 · 灶王爷", "擂台 70 连胜", "升 8"],
        ],
        2,
      ),
      card("w_my_rank", [24, H - 156, W - 48, 120], "最底部我的名牌", "我 · 第 209 名", "avatar", {
        subtitle: "擂台 6 连胜 · 再胜 2 场进前 200",
        badge: "升 9",
      }),
    ],
  },
  {
    id: "layout-rank-portrait-multi-tab-tower",
    name: "竖屏五榜页签 + 里程碑 + 爬塔长榜",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏爬塔榜",
    aspectRatio: "9:19.5",
    description:
      "榜单照着塔的样子从高往低排，最高一层在最上面；里程碑卡说全服爬到了哪，自己那张卡守在塔脚，全页没有按钮要按。",
    buildWidgets: (W, H) => [
      ...portraitTop(W, H, "顶部爬塔榜标题", "无尽塔"),
      tabBar("w_boards", [24, 112, W - 48, 48], "上方五个榜单页签", "总层数|火|水|风|速通"),
      card("w_milestone", [24, 178, W - 48, 222], "上方全服里程碑", "全服首次抵达 300 层", "flag", {
        iconScale: 1.2,
        subtitle: "昨夜 23:51，由「最后一根火柴」点亮\n所有人可领纪念灯 ×1",
        badge: "首通",
      }),
      ...toggleRows("w_tower", [24, 418, W - 48, 146], 14, "下方名次", [
        ["1 · 最后一根火柴", "300 层 · 火系队 · 4 分 12 秒", "首通"],
        ["2 · 石头记", "298 层 · 岩系队 · 5 分 40 秒", "升 1"],
        ["3 · 夏至未至", "297 层 · 风系队 · 3 分 58 秒", "降 1"],
        ["4 · 潜水钟", "291 层 · 水系队 · 6 分 03 秒", "不变"],
        ["5 · 一盏小灯", "288 层 · 火系队 · 4 分 47 秒", "升 11"],
        ["6 · 灰鸽子", "286 层 · 风系队 · 4 分 20 秒", "降 2"],
      ]),
      card("w_my_rank", [24, H - 178, W - 48, 128], "最底部我的层数", "我 · 164 层 · 第 5,027 名", "avatar", {
        subtitle: "超过 71% 的登塔者",
        badge: "升 86",
      }),
    ],
  },
  {
    id: "layout-rank-portrait-arena-tier-rewards",
    name: "竖屏竞技段位 + 名次奖励梯",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏竞技段位",
    aspectRatio: "9:16",
    description:
      "五行名单读起来是一架奖励梯，每一档写明守住能拿什么；自己的积分紧贴在按钮上方，看完差距就去决斗。",
    buildWidgets: (W, H) => [
      ...portraitTop(W, H, "顶部竞技场标题", "黄沙竞技场"),
      card("w_arena", [24, 96, W - 48, 260], "上方赛季段位卡", "角斗士三阶", "shield", {
        iconScale: 1.3,
        subtitle: "本季剩 5 天 · 结算时按段位发奖\n升到二阶可得限定披风",
        badge: "三阶",
      }),
      ...toggleRows("w_tier", [24, 374, W - 48, 126], 16, "中部奖励档", [
        ["第 1 名 · 沙之母", "晶石 ×3,000 与称号「不败」", "榜首"],
        ["第 2–10 名", "晶石 ×2,000 · 守线 3,910 分", "冠军档"],
        ["第 11–100 名", "晶石 ×1,200 · 守线 3,420 分", "大师档"],
        ["第 101–500 名", "晶石 ×800 · 守线 2,980 分", "你在这"],
        ["第 501 名以后", "晶石 ×400", "参与档"],
      ]),
      resourceBar(
        "w_my_score",
        [24, 1084, W - 48, 52],
        "按钮上方我的积分条",
        "第 318 名|3,104 分|今日剩 4 场",
      ),
      button("w_shop", [24, H - 124, 260, 80], "左下竞技商店按钮", "竞技商店", "shop"),
      primary("w_duel", [304, H - 124, W - 328, 80], "右下决斗按钮", "寻找对手", "sword", { fontSize: 19 }),
    ],
  },
  {
    id: "layout-rank-portrait-guild-war-standings",
    name: "竖屏公会联赛积分与晋级线",
    controlMode: "point-click",
    genreTag: "竖屏公会联赛",
    aspectRatio: "9:16",
    description:
      "五支公会按积分上下排开，前四张卡角都挂着晋级；自家那张换了图标，在名单里认得出，又在最底下单独算清下一场要赢多少。",
    buildWidgets: (W, H) => [
      ...portraitTop(W, H, "顶部联赛标题", "北区公会联赛"),
      tabBar("w_groups", [24, 96, W - 48, 48], "积分榜上方分组页签", "甲组|乙组|淘汰赛"),
      ...cards("w_standing", [24, 160, W - 48, 166], 1, 14, "中部公会名次", [
        ["1 · 钢铁薄荷", "crown", "5 胜 0 负 · 15 分 · 净胜 42", "晋级"],
        ["2 · 夜行列车", "crown", "4 胜 1 负 · 12 分 · 净胜 27", "晋级"],
        ["3 · 橘子汽水社", "spark", "3 胜 2 负 · 9 分 · 净胜 6", "晋级"],
        ["4 · 河马保护协会", "crown", "3 胜 2 负 · 9 分 · 净胜 2", "晋级"],
        ["5 · 凌晨四点", "shield", "1 胜 4 负 · 3 分 · 净胜 -31", ""],
      ]),
      card("w_my_guild", [24, H - 216, W - 48, 176], "最底部本会形势", "橘子汽水社 · 暂居第 3", "flag", {
        subtitle: "周六 20:00 对阵 河马保护协会\n打平即可出线",
        badge: "本会",
      }),
    ],
  },
]);
