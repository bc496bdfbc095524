import {
  button,
  card,
  chatBox,
  close,
  column,
  grid,
  layoutsOf,
  primary,
  progressBar,
  resourceBar,
  row,
  tabBar,
  title,
  toggleRow,
} from "./definition.ts";

export const socialLayouts = layoutsOf({ screenType: "social-quest", subpageKind: "social" }, [
  {
    id: "layout-social-guild-hall",
    name: "宗门大殿：左宗门名帖 + 右成员名册",
    controlMode: "kb-mouse",
    genreTag: "公会管理",
    aspectRatio: "16:9",
    description: "左边一张宗门名帖讲清是谁家，右边名册管人，四项宗门事务沿底边排成一行，领地战压在最右。",
    buildWidgets: (W, H) => [
      title([32, 20, 340, 54], "左上宗门标题", "青云宗 · 议事大殿"),
      resourceBar("w_res", [W - 460, 22, 428, 44], "右上贡献与资金栏", "贡献 4,280|资金 92万|成员 86", {
        moduleId: "currency-bar",
      }),
      card("w_guild_info", [32, 92, 384, H - 212], "左栏宗门名帖", "宗门 Lv.9 · 全服第 6", "shield", {
        iconScale: 1.35,
        subtitle: "今晚八点领地战，各峰准时集合。\n新弟子可到藏书阁领取入门功法。",
        badge: "招新",
      }),
      tabBar("w_tabs", [444, 92, W - 476, 44], "右栏名册页签", "成员 在线 32|入宗申请|宗门日志|外交"),
      ...column(
        152,
        86,
        [
          ["凌霄 · 在线", "传音 · 赠礼 · 邀请组队", "掌门"],
          ["墨白 · 在线", "传音 · 赠礼 · 邀请组队", "长老"],
          ["青衫 · 秘境中", "传音 · 观战", "精英"],
          ["小满 · 2 小时前", "传音 · 赠礼", "弟子"],
        ],
        ([member, actions, role], y, i) =>
          toggleRow(`w_mem_${i + 1}`, [444, y, W - 476, 74], `右栏成员 ${i + 1}`, member, {
            subtitle: actions,
            badge: role,
          }),
      ),
      button("w_act_1", [32, H - 98, 260, 64], "底部每日祈福按钮", "每日祈福", "heart", {
        moduleId: "mail-notice",
      }),
      button("w_act_2", [312, H - 98, 260, 64], "底部藏书阁按钮", "藏书阁", "scroll", {
        moduleId: "btn-skills",
      }),
      button("w_act_3", [592, H - 98, 260, 64], "底部贡献商店按钮", "贡献商店", "gem", {
        moduleId: "btn-shop",
      }),
      primary("w_act_4", [872, H - 98, W - 904, 64], "右下领地战按钮", "宗门领地战", "sword", {
        moduleId: "btn-dungeon",
      }),
    ],
  },
  {
    id: "layout-social-friends-chat",
    name: "左好友名单 + 右私聊窗与频道底栏",
    controlMode: "kb-mouse",
    genreTag: "好友私聊",
    aspectRatio: "16:9",
    description:
      "左边找人，右边说话；消息、动作、频道三层叠在右下角，键盘敲完字，鼠标几乎不用挪窝，左下角一次给所有人送礼。",
    buildWidgets: (W, H) => [
      title([32, 20, 340, 54], "左上好友标题", "好友 48/100"),
      ...column(
        88,
        105,
        [
          ["小舟", "在线 · 正在钓鱼", "密友"],
          ["白昼流星", "在线 · 深塔第 22 层", "在线"],
          ["不吃香菜", "忙碌 · 排位赛中", "对局中"],
          ["旧巷猫", "离线 · 3 小时前", "离线"],
          ["阿木木匠", "离线 · 昨天", "离线"],
        ],
        ([friend, doing, state], y, i) =>
          toggleRow(`w_friend_${i + 1}`, [32, y, 408, 92], `左侧好友 ${i + 1}`, friend, {
            subtitle: doing,
            badge: state,
          }),
      ),
      chatBox(
        "w_chat",
        [464, 88, W - 496, 432],
        "右侧私聊窗",
        "与 小舟 的对话\n小舟：西岸今天出金鳞鱼，来不来？\n我：饵还剩几个？\n小舟：管够，我在灯塔下等你。",
      ),
      button("w_invite", [464, 536, 170, 64], "聊天窗下方邀请组队按钮", "邀请组队", "users"),
      button("w_gift", [650, 536, 170, 64], "聊天窗下方赠礼按钮", "送一份礼", "heart"),
      primary("w_send", [836, 536, W - 868, 64], "聊天窗下方发送按钮", "发送", "chat"),
      primary("w_gift_all", [32, H - 104, 408, 68], "左下全部赠礼按钮", "给所有好友送体力", "heart"),
      tabBar("w_tabs", [464, H - 104, W - 496, 68], "右下聊天频道页签", "私聊|队伍|公会|世界"),
    ],
  },
  {
    id: "layout-social-team-lobby",
    name: "四人并排候场 + 右任务目标与队聊",
    controlMode: "touch-landscape",
    genreTag: "组队大厅",
    aspectRatio: "16:9",
    description:
      "四名队员像站上舞台一样并排候场，空着的席位最显眼；右栏上面说去打什么，下面商量怎么打，准备按钮压在最右。",
    buildWidgets: (W, H) => [
      title([32, 20, 340, 54], "左上组队标题", "出发前的营地"),
      resourceBar("w_room", [W - 432, 20, 400, 46], "右上房间信息条", "房间 7316|已准备 2/4"),
      ...row(
        32,
        226,
        [
          ["星野", "shield", "重盾卫士 · Lv.80\n语音已开", "队长"],
          ["阿澈", "sword", "双刀客 · Lv.78\n已准备", "就绪"],
          ["橙子汽水", "heart", "行医人 · Lv.80\n正在换装备", "换装"],
          ["空位", "users", "还缺一名远程\n点按邀请好友", "招人"],
        ],
        ([member, icon, details, state], x, i) =>
          card(`w_member_${i + 1}`, [x, 88, 210, 462], `左起第 ${i + 1} 个队员席位`, member, icon, {
            iconScale: 1.2,
            subtitle: details,
            badge: state,
          }),
      ),
      card("w_target", [944, 88, W - 976, 226], "右栏任务目标", "霜龙巢穴 · 困难", "flag", {
        subtitle: "建议战力 42,000\n限时 15 分钟 · 每日 3 次",
        badge: "困难",
      }),
      chatBox(
        "w_chat",
        [944, 330, W - 976, 220],
        "右栏队伍聊天",
        "队伍频道\n阿澈：我开怪，等盾先上\n星野：冰刺出来往左躲\n橙子汽水：药带够了",
      ),
      button("w_recruit", [32, H - 104, 210, 72], "左下世界招募按钮", "喊人来", "chat"),
      button("w_match", [258, H - 104, 210, 72], "底部自动匹配按钮", "自动补位", "users"),
      primary("w_ready", [944, H - 104, W - 976, 72], "右下准备按钮", "准备好了", "play"),
    ],
  },
  {
    id: "layout-social-guild-scene-hub",
    name: "宗门山谷实景 + 四座建筑热区",
    controlMode: "touch-landscape",
    genreTag: "宗门实景",
    aspectRatio: "16:9",
    description:
      "整屏就是宗门的山谷，四座建筑沿山路高低错落，点哪座进哪座；信息退到四角，聊天贴左下，日常捐献贴右下。",
    buildWidgets: (W, H) => [
      card("w_guild", [28, 18, 420, 92], "左上宗门名帖", "栖云谷 · 七级 · 41/50 人", "shield", {
        badge: "七级",
      }),
      resourceBar("w_res", [W - 458, 20, 360, 46], "右上宗门资源栏", "贡献 2,760|灵木 18万", {
        moduleId: "currency-bar",
      }),
      close([W - 76, 18, 48, 48]),
      card("w_training", [84, 196, 236, 164], "山谷左侧演武场热区", "演武场", "sword", {
        subtitle: "六名弟子正在切磋",
      }),
      card("w_alchemy", [404, 330, 236, 164], "山谷中路炼丹房热区", "炼丹房", "potion", {
        subtitle: "一炉丹药刚刚出火",
        badge: "可取",
      }),
      card("w_hall", [660, 124, 300, 214], "山谷高处议事厅热区", "议事厅", "crown", {
        iconScale: 1.3,
        subtitle: "谷主发起修桥投票\n还剩 5 小时",
        badge: "投票",
      }),
      card("w_beasts", [1000, 334, 236, 164], "山谷右侧灵兽园热区", "灵兽园", "heart", {
        subtitle: "小鹿饿了",
        badge: "喂食",
      }),
      chatBox(
        "w_chat",
        [28, H - 168, 420, 136],
        "左下宗门聊天",
        "宗门频道\n山雀：丹药好了，来两个人搬\n老松：今晚八点修桥，别迟到\n谷雨：我带木头",
        { moduleId: "chat-box" },
      ),
      button("w_members", [W - 624, H - 100, 180, 68], "底部成员按钮", "成员", "users"),
      button("w_war", [W - 428, H - 100, 180, 68], "底部宗门战按钮", "宗门战", "flag"),
      primary("w_donate", [W - 232, H - 100, 200, 68], "右下捐献按钮", "今日捐献", "coin"),
    ],
  },
  {
    id: "layout-social-support-mercenary-grid",
    name: "职业页签通栏 + 六名佣兵招牌",
    controlMode: "point-click",
    genreTag: "好友助战佣兵",
    aspectRatio: "16:9",
    description: "像酒馆里的佣兵告示板：先按职业翻一页，六块招牌同样大小，上面写着谁家的、多强、要多少佣金。",
    buildWidgets: (W, H) => [
      title([32, 20, 340, 54], "左上佣兵标题", "佣兵告示板"),
      resourceBar("w_res", [W - 458, 20, 360, 46], "右上友情点栏", "友情点 1,820|今日可雇 2", {
        moduleId: "currency-bar",
      }),
      close([W - 76, 18, 48, 48]),
      tabBar("w_classes", [32, 88, W - 64, 46], "通栏职业页签", "全部|前卫|近战|远程|治疗"),
      ...grid(
        3,
        [32, 411],
        [150, 233],
        [
          ["铁砧 布鲁诺", "shield", "好友 小舟 的前卫 · 战力 48,200", "免费"],
          ["无声 伊芙", "sword", "好友 白昼流星 的刺客 · 战力 51,600", "免费"],
          ["鹰眼 老柯", "compass", "公会 阿木 的弓手 · 战力 46,900", "60"],
          ["烛火 米娅", "heart", "好友 旧巷猫 的牧师 · 战力 44,100", "免费"],
          ["雷匠 托尔克", "bolt", "路人 北方来信 的法师 · 战力 53,800", "120"],
          ["红斗篷 莉莉", "star", "路人 半糖 的游侠 · 战力 47,300", "120"],
        ],
        ([mercenary, icon, owner, fee], x, y, i) =>
          card(`w_support_${i + 1}`, [x, y, 394, 217], `告示板第 ${i + 1} 名佣兵`, mercenary, icon, {
            subtitle: owner,
            badge: fee,
          }),
      ),
      button("w_mine", [32, H - 104, 260, 68], "左下我的佣兵按钮", "派出我的佣兵", "hero"),
      button("w_refresh", [308, H - 104, 220, 68], "底部刷新按钮", "换一批", "compass"),
      primary("w_gift_all", [W - 392, H - 104, 360, 68], "右下全部答谢按钮", "答谢所有雇主", "heart"),
    ],
  },
  {
    id: "layout-social-portrait-guild-palace",
    name: "竖屏公会宅院六间房",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏公会",
    aspectRatio: "9:16",
    description:
      "公会是一座两列三进的宅院，六间房各管一件事，红点替它招手；院门口挂着大家的聊天，门槛上放着红包和添砖按钮。",
    buildWidgets: (W, H) => [
      title([24, 24, W - 108, 54], "顶部公会标题", "甜瓜大院"),
      close([W - 74, 26, 50, 50]),
      card("w_guild", [24, 96, W - 48, 190], "上方公会门匾", "甜瓜大院 · 六级", "flag", {
        subtitle: "院长 西瓜太郎 · 成员 28/30 · 本周活跃第 12",
        badge: "六级",
      }),
      ...grid(
        2,
        [24, 344],
        [302, 239],
        [
          ["厨房", "potion", "一起熬汤，全员加体力", "开饭"],
          ["工坊", "anvil", "帮邻居修农具", "2单"],
          ["训练场", "sword", "稻草人今天又赢了", ""],
          ["菜园", "heart", "南瓜熟了三个", "可收"],
          ["杂货铺", "shop", "用贡献换稀有种子", ""],
          ["远征门", "compass", "周六晚打大野猪", "报名"],
        ],
        ([room, icon, news, badge], x, y, i) =>
          card(`w_room_${i + 1}`, [x, y, 328, 222], `宅院第 ${i + 1} 间 ${room}`, room, icon, {
            subtitle: news,
            badge,
          }),
      ),
      chatBox(
        "w_chat",
        [24, 1018, W - 48, 118],
        "下方公会聊天条",
        "大院闲聊\n豆包：谁动了我的南瓜\n西瓜太郎：汤里那个就是\n豆包：……好喝",
        { moduleId: "chat-box" },
      ),
      button("w_red_packet", [24, H - 124, 280, 80], "左下公会红包按钮", "抢红包", "coin"),
      primary("w_build", [324, H - 124, W - 348, 80], "右下建设公会按钮", "添一块砖", "anvil", {
        fontSize: 19,
      }),
    ],
  },
  {
    id: "layout-social-portrait-friends-gift",
    name: "竖屏好友名单 + 互赠体力",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏好友互赠",
    aspectRatio: "9:16",
    description:
      "每天只来一分钟的好友页：名单按谁送了礼排在前面，右侧开关一看就知道该收还是该回，右下角一键收齐再全部回赠。",
    buildWidgets: (W, H) => [
      title([24, 24, W - 108, 54], "顶部好友标题", "好友 36/60"),
      close([W - 74, 26, 50, 50]),
      tabBar("w_tabs", [24, 96, W - 48, 48], "名单上方分类页签", "好友|申请 2|推荐|屏蔽"),
      resourceBar("w_search", [24, 160, W - 48, 52], "名单上方搜索与收礼条", "搜索昵称或编号|今日已收 12/30"),
      ...column(
        228,
        185,
        [
          ["团子不粘牙", "刚刚上线 · 送来体力 ×5", "收下"],
          ["二月兰", "20 分钟前 · 送来体力 ×5", "收下"],
          ["大力水手", "在线 · 昨天收过你的礼", "回赠"],
          ["纸飞机", "2 小时前 · 已通关第 340 关", "赠送"],
          ["老船长", "6 天没来了", "喊回来"],
        ],
        ([friend, news, action], y, i) =>
          toggleRow(`w_friend_${i + 1}`, [24, y, W - 48, 168], `名单第 ${i + 1} 位好友`, friend, {
            subtitle: news,
            badge: action,
          }),
      ),
      button("w_recruit", [24, H - 124, 260, 80], "左下招募好友按钮", "邀请新朋友", "users"),
      primary("w_gift_all", [304, H - 124, W - 328, 80], "右下一键收送按钮", "一键收礼并回赠", "heart", {
        fontSize: 19,
      }),
    ],
  },
  {
    id: "layout-social-portrait-chat-channel",
    name: "竖屏六频道聊天流",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏聊天频道",
    aspectRatio: "9:19.5",
    description:
      "一条广播压顶，六个频道横着换，四张消息卡像对话气泡一样往下接；最底下按住说话，或者打字发送。",
    buildWidgets: (W, H) => [
      title([24, 40, W - 108, 54], "顶部聊天标题", "江湖茶馆"),
      close([W - 74, 42, 50, 50]),
      resourceBar(
        "w_broadcast",
        [24, 112, W - 48, 52],
        "上方全服广播条",
        "广播：落霞山庄今晚大宴宾客，来者有酒",
      ),
      tabBar("w_channels", [24, 180, W - 48, 48], "消息上方频道页签", "世界|本地|门派|队伍|私聊|系统"),
      ...column(
        244,
        290,
        [
          ["燕小乙", "avatar", "收二十年陈酿，价钱好说。\n有的直接来落霞山庄找我。", "世界"],
          ["青竹先生", "book", "说书第三回，今晚戌时开讲。\n上回说到，那人推开了门……", "世界"],
          ["无名刀客", "sword", "华山顶上缺一个对手。\n输了请你喝酒。", "约战"],
          ["卖花的阿芙", "heart", "捡到一只荷包，绣着一个「陆」字。\n是谁的？", "寻人"],
        ],
        ([speaker, icon, message, badge], y, i) =>
          card(`w_message_${i + 1}`, [24, y, W - 48, 272], `第 ${i + 1} 张消息卡`, speaker, icon, {
            subtitle: message,
            badge,
          }),
      ),
      button("w_voice", [24, H - 150, 240, 86], "左下按住说话按钮", "按住说话", "chat"),
      primary("w_send", [280, H - 150, W - 304, 86], "右下发送按钮", "发一句话", "mail", { fontSize: 19 }),
    ],
  },
  {
    id: "layout-social-portrait-guild-boss-war",
    name: "竖屏比分条 + 三座要塞战线",
    controlMode: "point-click",
    genreTag: "竖屏公会战",
    aspectRatio: "9:16",
    description:
      "比分压在最上面，三座要塞从敌方腹地到我方大门排成一条战线，哪座告急就点哪座；战况滚动条下面直接按出击。",
    buildWidgets: (W, H) => [
      title([24, 24, W - 108, 54], "顶部公会战标题", "红石峡谷战"),
      close([W - 74, 26, 50, 50]),
      progressBar("w_score", [24, 96, W - 48, 92], "上方双方比分条", "我方 晨星 18,460", {
        subtitle: "敌方 黑帆 15,920 · 剩 42 分钟",
      }),
      ...column(
        204,
        294,
        [
          ["敌方 炮台堡", "skull", "守军 6 人 · 城防 38%\n攻下得 4,000 分", "可攻"],
          ["中央 水晶矿", "gem", "双方各占一半 · 每分钟 +120 分\n我方 9 人正在争夺", "激战"],
          ["我方 晨星门", "shield", "守军 3 人 · 城防 71%\n两支敌军正在靠近", "告急"],
        ],
        ([fort, icon, state, badge], y, i) =>
          card(`w_fort_${i + 1}`, [24, y, W - 48, 276], `战线第 ${i + 1} 座要塞`, fort, icon, {
            iconScale: 1.2,
            subtitle: state,
            badge,
          }),
      ),
      resourceBar("w_war_log", [24, 1084, W - 48, 52], "下方战况滚动条", "刚刚：小熊软糖 击破炮台堡外墙"),
      button("w_log", [24, H - 124, 260, 80], "左下战斗记录按钮", "战斗记录", "scroll"),
      primary("w_attack", [304, H - 124, W - 328, 80], "右下出击按钮", "出击 · 剩 2 次", "sword", {
        fontSize: 19,
      }),
    ],
  },
  {
    id: "layout-social-portrait-coop-room",
    name: "竖屏三人并肩联机房",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏联机房间",
    aspectRatio: "9:16",
    description:
      "上面一张关卡卡说明去哪，下面三个人从头到脚并肩站着，谁还没准备好都写在卡角；设好连打次数，喊人或者开打。",
    buildWidgets: (W, H) => [
      title([24, 24, W - 108, 54], "顶部房间标题", "联机房 0428"),
      close([W - 74, 26, 50, 50]),
      card("w_target", [24, 96, W - 48, 250], "上方关卡目标", "烈焰工厂 · 第七关", "flag", {
        subtitle: "首领：熔炉巨人，怕水\n掉落：炽热齿轮、橙色图纸",
        badge: "噩梦",
      }),
      ...row(
        24,
        230,
        [
          ["我", "hero", "水枪手 · Lv.55\n战力 31,400", "房主"],
          ["饭团", "shield", "锅盖骑士 · Lv.53\n战力 29,800", "就绪"],
          ["等人加入", "users", "好友可直接进入", "空位"],
        ],
        ([player, icon, details, state], x, i) =>
          card(`w_seat_${i + 1}`, [x, 362, 212, 706], `左起第 ${i + 1} 个席位`, player, icon, {
            iconScale: 1.2,
            subtitle: details,
            badge: state,
          }),
      ),
      resourceBar("w_repeat", [24, 1084, W - 48, 52], "下方自动连打条", "自动连打 5 次|消耗体力 50"),
      button("w_shout", [24, H - 124, 260, 80], "左下喊人按钮", "喊人", "chat"),
      primary("w_start", [304, H - 124, W - 328, 80], "右下开打按钮", "开打", "play", { fontSize: 19 }),
    ],
  },
]);
