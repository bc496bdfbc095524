import {
  button,
  card,
  cards,
  close,
  layoutsOf,
  portraitTop,
  primary,
  resourceBar,
  slotGrid,
  tabBar,
  title,
  toggleRows,
} from "./definition.ts";

export const profileLayouts = layoutsOf({ screenType: "social-quest", subpageKind: "profile" }, [
  {
    id: "layout-profile-card-stats",
    name: "左玩家名片 + 右数据双卡与徽章条",
    controlMode: "point-click",
    genreTag: "玩家名片",
    aspectRatio: "16:9",
    description:
      "左边一张竖名片像证件一样站住，右边两张数据卡并肩摆开，一条徽章压在脚下；复制编号跟着名片走，编辑资料守在右下角。",
    buildWidgets: (W, H) => [
      title([32, 20, 340, 54], "左上档案标题", "旅人档案"),
      close([W - 76, 18, 48, 48]),
      card("w_player", [32, 88, 392, 492], "左侧玩家名片", "雾岛听风 · Lv.72", "avatar", {
        iconScale: 1.5,
        subtitle: "编号 8820 4163\n加入旅途第 611 天\n\n“路过的都是朋友。”",
        badge: "在线",
      }),
      tabBar("w_tabs", [448, 88, W - 480, 46], "右侧档案页签", "总览|探索|战斗|收藏"),
      card("w_explore", [448, 150, 392, 214], "右侧探索数据卡", "探索 · 九成地图已点亮", "compass", {
        subtitle: "宝箱 1,846\n传送点 212\n风物志 64 / 70",
      }),
      card("w_combat", [856, 150, W - 888, 214], "右侧战斗数据卡", "战斗 · 深塔第 36 层", "sword", {
        subtitle: "最高单次伤害 128,400\n世界首领 93 次\n常用队伍：风、水、岩",
      }),
      slotGrid("w_badges", [448, 380, W - 480, 200], "右侧徽章条", 6, 1, [
        "compass legendary 踏遍群岛",
        "crown legendary 深塔登顶",
        "sword epic 百战",
        "book epic 博闻",
        "heart rare 挚友",
        "star common 初行",
      ]),
      button("w_copy_id", [32, H - 100, 392, 64], "左下复制编号按钮", "复制编号", "users"),
      primary("w_edit", [W - 352, H - 100, 320, 64], "右下编辑资料按钮", "编辑资料", "avatar"),
    ],
  },
  {
    id: "layout-profile-achievement-wall",
    name: "通栏玩家横幅 + 六座奖杯墙",
    controlMode: "touch-landscape",
    genreTag: "荣誉奖杯墙",
    aspectRatio: "16:9",
    description:
      "人只占顶上一条横幅，其余整面墙都让给奖杯；六座分作两排，卡角写明有多少玩家拿到过，越少的越先看见。",
    buildWidgets: (W, H) => [
      card("w_header", [36, 20, W - 72, 124], "顶部玩家横幅", "夜航灯塔 · 奖杯 148 座", "trophy", {
        subtitle: "白金 6 · 金 22 · 银 47 · 铜 73",
        badge: "白金",
      }),
      tabBar("w_tabs", [36, 160, W - 72, 46], "奖杯墙上方分类页签", "最稀有|最近获得|主线|挑战"),
      ...cards("w_trophy", [36, 222, 392, 188], 3, 16, "中部奖杯", [
        ["钟楼不坠", "crown", "不落地通过钟楼全程", "0.4%"],
        ["一剑未收", "sword", "不用闪避击败守墓人", "1.2%"],
        ["长夜将尽", "star", "单次旅程连过七个黑夜", "2.6%"],
        ["万卷", "book", "读完旧图书馆每一页", "5.1%"],
        ["不速之客", "compass", "找到地图外的那座岛", "8.8%"],
        ["初见灯塔", "flag", "第一次点亮灯塔", "71%"],
      ]),
      button("w_share", [36, H - 90, 260, 56], "左下分享奖杯墙按钮", "分享这面墙", "users"),
      primary("w_edit", [W - 336, H - 90, 300, 56], "右下编辑陈列按钮", "调整陈列", "trophy"),
    ],
  },
  {
    id: "layout-profile-portrait-card",
    name: "竖屏店长名片 + 招牌展架 + 徽章柜",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏名片",
    aspectRatio: "9:16",
    description:
      "从上往下像走进一家店：先见店长，再看开店多少天，然后是四样招牌和一柜徽章，出门前左手分享、右手改名片。",
    buildWidgets: (W, H) => [
      ...portraitTop(W, H, "顶部名片标题", "店长名片"),
      card("w_player", [24, 96, W - 48, 400], "上方店长名片", "阿橘 · 五星店长", "avatar", {
        iconScale: 1.4,
        subtitle: "桂花巷 12 号「橘子晚餐」\n编号 300 517 92\n“今天的汤很好喝。”",
        badge: "营业",
      }),
      resourceBar(
        "w_stats",
        [24, 512, W - 48, 54],
        "名片下方三段经营数据",
        "开店 426 天|好评 9,120|菜谱 138",
      ),
      slotGrid("w_signature", [24, 582, W - 48, 214], "中部四样招牌展架", 4, 1, [
        "potion legendary 桂花汤",
        "heart epic 双拼饭",
        "star epic 星糖",
        "coin rare 铜锣烧",
      ]),
      slotGrid("w_badges", [24, 812, W - 48, 324], "下方徽章柜", 4, 2, [
        "crown legendary 满座百日",
        "flag epic 巷口第一",
        "users rare 常客百人",
        "book common 第一本菜谱",
      ]),
      button("w_share", [24, H - 112, 326, 70], "左下分享名片按钮", "分享名片", "users"),
      primary("w_edit", [370, H - 112, 326, 70], "右下编辑名片按钮", "编辑名片", "avatar", { fontSize: 18 }),
    ],
  },
  {
    id: "layout-profile-showcase-8heroes",
    name: "左主公名帖 + 右八将陈列柜",
    controlMode: "touch-landscape",
    genreTag: "武将陈列",
    aspectRatio: "16:9",
    description:
      "八名得意武将占去屏幕的大头，四个一排站成两列横队；主公自己退到左边一张名帖里，编号一点就能抄走去加好友。",
    buildWidgets: (W, H) => [
      title([32, 20, 340, 54], "左上名帖标题", "帐下诸将"),
      button("w_copy_id", [W - 384, 20, 288, 46], "顶部复制编号按钮", "编号 2271 0936", "scroll"),
      close([W - 76, 18, 48, 48]),
      card("w_player", [32, 88, 432, H - 208], "左侧主公名帖", "河东柳氏 · 柱国", "avatar", {
        iconScale: 1.4,
        subtitle: "幽州 · 第三赛季\n同盟「北风」副盟主\n“守城不出，出必克城。”",
        badge: "柱国",
      }),
      button("w_edit", [32, H - 102, 432, 66], "左下编辑名帖按钮", "编辑名帖与诸将", "avatar"),
      resourceBar("w_stats", [488, 88, W - 520, 52], "陈列柜上方三段战功", "势力 184万|攻城 73 座|胜率 68%"),
      slotGrid("w_heroes", [488, 156, W - 520, H - 192], "右侧八将陈列柜", 4, 2, [
        "hero legendary 红10级",
        "sword legendary 红8级",
        "flag legendary 红5级",
        "shield legendary 红3级",
        "bolt epic 满阶",
        "book epic 满阶",
        "heart epic 五阶",
        "compass epic 四阶",
      ]),
    ],
  },
  {
    id: "layout-profile-frame-title-customizer",
    name: "左实时预览 + 右头像框衣柜",
    controlMode: "touch-landscape",
    genreTag: "形象装扮",
    aspectRatio: "16:9",
    description:
      "左边始终是别人眼里的你，右边挑哪件，预览就换哪件；还没到手的也能先试，格子下面写着从哪里得来。",
    buildWidgets: (W, H) => [
      title([32, 20, 340, 54], "左上装扮标题", "形象装扮"),
      close([W - 76, 18, 48, 48]),
      card("w_preview", [32, 88, 424, H - 120], "左侧形象实时预览", "【听潮人】白露", "avatar", {
        iconScale: 1.6,
        subtitle: "头像框：珊瑚王冠\n聊天气泡：涨潮\n称号：听潮人",
        badge: "预览",
      }),
      tabBar("w_tabs", [480, 88, W - 512, 46], "右侧装扮分类页签", "头像框|称号|气泡|名片底图"),
      slotGrid("w_frames", [480, 150, W - 512, H - 264], "右侧头像框衣柜", 5, 3, [
        "crown legendary 珊瑚王冠",
        "star epic 繁星",
        "shield epic 铁卫",
        "heart rare 七夕",
        "flag common 新兵",
      ]),
      resourceBar("w_source", [480, H - 98, 448, 66], "衣柜下方获取来源条", "夏潮庆典兑换|已拥有 5/62"),
      primary("w_equip", [W - 304, H - 98, 272, 66], "右下佩戴按钮", "佩戴这件", "crown"),
    ],
  },
  {
    id: "layout-profile-combat-career-radar",
    name: "左生涯评级 + 右近期对局列表",
    controlMode: "kb-mouse",
    genreTag: "生涯战绩",
    aspectRatio: "16:9",
    description:
      "左边一个大评级先给结论，右边四个数字说明理由，再往下是最近四局的实录；不设按钮，页签换模式，点一局看回放。",
    buildWidgets: (W) => [
      title([32, 20, 300, 54], "左上生涯标题", "作战生涯"),
      tabBar("w_modes", [356, 20, W - 456, 46], "顶部对局模式页签", "排位|突击|爆破|自定义"),
      close([W - 76, 18, 48, 48]),
      card("w_rating", [32, 88, 420, 600], "左侧生涯评级卡", "A+ 精准型突击手", "trophy", {
        iconScale: 1.4,
        subtitle: "瞄准 92 · 走位 81\n支援 64 · 道具 73\n生存 77 · 指挥 58\n\n强过本段位 88% 的玩家",
        badge: "A+",
      }),
      resourceBar(
        "w_stats",
        [476, 88, W - 508, 52],
        "右上四段生涯数据",
        "胜率 57%|场均 21 杀|爆头 44%|MVP 138",
      ),
      ...toggleRows("w_match", [476, 156, W - 508, 124], 12, "右侧近期对局", [
        ["荒港 13 : 9", "24 杀 · 11 死 · 6 助 · 今天 21:40", "胜 MVP"],
        ["旧车站 8 : 13", "17 杀 · 15 死 · 4 助 · 今天 20:55", "负"],
        ["雪线 13 : 11", "19 杀 · 14 死 · 9 助 · 昨天 23:10", "胜"],
        ["荒港 13 : 2", "26 杀 · 5 死 · 3 助 · 昨天 22:36", "胜 MVP"],
      ]),
    ],
  },
  {
    id: "layout-profile-portrait-terminal-phone",
    name: "竖屏随身终端主屏",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏随身终端",
    aspectRatio: "9:16",
    description:
      "把档案做成一部手机的主屏：锁屏上是自己，通知里是借给好友的助战搭档，相册只留三张最想给人看的。",
    buildWidgets: (W, H) => [
      ...portraitTop(W, H, "顶部终端标题", "随身终端"),
      card("w_header", [24, 96, W - 48, 304], "上方锁屏身份卡", "林七 · 调查员二级", "avatar", {
        iconScale: 1.2,
        subtitle: "工号 TK-0719 · 信用等级 45\n签名：已读不回，正在加班",
        badge: "在线",
      }),
      card("w_support", [24, 416, W - 48, 272], "中部助战搭档卡", "助战搭档：信鸦 · Lv.80", "hero", {
        subtitle: "今天被好友借走 14 次\n收到友情点 280",
        badge: "助战",
      }),
      slotGrid("w_album", [24, 704, W - 48, 432], "下方三张相册", 3, 1, [
        "star legendary 天台日落",
        "heart epic 小队合影",
        "bolt epic 停电那夜",
      ]),
      button("w_edit", [24, H - 124, 280, 80], "左下编辑终端按钮", "换壁纸", "avatar"),
      primary("w_share", [324, H - 124, W - 348, 80], "右下分享终端按钮", "递出名片", "users", {
        fontSize: 19,
      }),
    ],
  },
  {
    id: "layout-profile-portrait-medal-dossier",
    name: "竖屏功勋卷宗 + 勋章大柜",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏功勋",
    aspectRatio: "9:16",
    description:
      "一份卷宗压在上面，下面是半屏高的勋章柜，空着的格子也留着位置，让人知道还缺哪几枚；底部整行用来重新摆放。",
    buildWidgets: (W, H) => [
      ...portraitTop(W, H, "顶部卷宗标题", "功勋卷宗"),
      card("w_dossier", [24, 96, W - 48, 324], "上方军官卷宗", "赫尔曼 · 第七舰队准将", "crown", {
        iconScale: 1.2,
        subtitle: "服役 1,204 天\n击沉 318 · 护航 96 · 救援 41\n最近授勋：北海破冰",
        badge: "准将",
      }),
      resourceBar("w_tally", [24, 436, W - 48, 52], "卷宗下方三段勋章统计", "金质 4|银质 11|铜质 23"),
      slotGrid("w_medals", [24, 504, W - 48, 632], "中央勋章柜", 4, 3, [
        "star legendary 北海破冰",
        "shield legendary 铁壁护航",
        "anvil epic 战地抢修",
        "compass epic 远洋万里",
        "heart rare 救援",
        "flag common 首航",
      ]),
      primary("w_arrange", [44, H - 124, W - 88, 80], "底部整理勋章按钮", "重新摆放勋章", "trophy", {
        fontSize: 19,
      }),
    ],
  },
  {
    id: "layout-profile-portrait-avatar-frame-wardrobe",
    name: "竖屏上试衣镜 + 下头像装扮",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏头像装扮",
    aspectRatio: "9:19.5",
    description:
      "长屏对半分：上面照镜子，下面开衣柜，十六格一页翻着挑；手指一直停在下半屏，抬眼就看到换上的样子。",
    buildWidgets: (W, H) => [
      ...portraitTop(W, H, "顶部衣柜标题", "头像衣柜"),
      card("w_preview", [24, 112, W - 48, 394], "上方头像预览镜", "团子 · 兔耳云朵框", "avatar", {
        iconScale: 1.5,
        subtitle: "春日限定 · 好友列表与聊天里都会看见",
        badge: "试戴",
      }),
      tabBar("w_tabs", [24, 522, W - 48, 48], "衣柜上方分类页签", "头像|头像框|挂件|背景"),
      slotGrid("w_wardrobe", [24, 586, W - 48, 804], "下方头像框衣柜", 4, 4, [
        "heart legendary 兔耳云朵",
        "star epic 晚安月亮",
        "gem rare 糖果雨",
        "flag common 入学纪念",
      ]),
      primary("w_save", [44, H - 150, W - 88, 86], "底部保存形象按钮", "就戴这个", "heart", { fontSize: 19 }),
    ],
  },
  {
    id: "layout-profile-portrait-battle-record-history",
    name: "竖屏对手名帖 + 近四场战报",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏对战履历",
    aspectRatio: "9:16",
    description:
      "打开的是别人的档案：上面看他是谁，中间三个数掂量实力，下面四场战报看他怎么赢怎么输，最后可以看阵容，也可以点个赞。",
    buildWidgets: (W, H) => [
      ...portraitTop(W, H, "顶部履历标题", "对战履历"),
      card("w_player", [24, 96, W - 48, 250], "上方玩家名帖", "南山有鹿 · 竞技场第 47 名", "hero", {
        subtitle: "Lv.118 · 盟会「鹿鸣」\n惯用后手反击",
        badge: "47",
      }),
      resourceBar("w_stats", [24, 362, W - 48, 52], "名帖下方三段胜负数据", "战力 96万|胜率 71%|连胜 8"),
      ...toggleRows("w_record", [24, 430, W - 48, 166], 14, "下方战报", [
        ["进攻「听雨轩主」", "3 回合全歼 · 名次升 5 位", "胜"],
        ["防守「白马银枪」", "撑满 15 回合 · 名次不变", "守住"],
        ["进攻「一叶知秋」", "第 9 回合落败 · 损失 2 名前排", "败"],
        ["防守「山外来客」", "第 6 回合反杀 · 获得 40 积分", "胜"],
      ]),
      button("w_defence", [24, H - 124, 300, 80], "左下查看防守阵容按钮", "看防守阵容", "shield"),
      primary("w_like", [344, H - 124, W - 368, 80], "右下点赞按钮", "赞一下 · 2,306", "heart", {
        fontSize: 19,
      }),
    ],
  },
]);
