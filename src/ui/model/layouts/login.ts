import {
  _iconDockCol,
  button,
  card,
  column,
  iconButton,
  layoutsOf,
  mail,
  panel,
  primary,
  questTracker,
  row,
  settings,
  tabBar,
  textLabel,
  thumbDock,
  title,
} from "./definition.ts";

// A project that takes one of these over leads to its main page whatever reads like a start: "开始", "进入", "冒险" …
// So other controls do without such words, and the start does without those of settings, notices and accounts.

const logo = (...banner: Parameters<typeof title>) => ({ ...title(...banner), id: "w_logo" });

export const loginLayouts = layoutsOf({ screenType: "title-screen" }, [
  {
    id: "layout-builtin-dark-title",
    name: "中轴对称史诗主标题启动页",
    controlMode: "point-click",
    genreTag: "暗黑史诗启动",
    aspectRatio: "16:9",
    description:
      "标题、开始和继续落在同一条中轴上，越往下越窄，视线自然沉到按钮；公告与设置退到右上角，版本号压在左下，四周全部留黑。",
    buildWidgets: (W, H) => [
      logo([W / 2 - 300, Math.round(H * 0.16), 600, 120], "中轴游戏主标题", "烬土王座", {
        subtitle: "火已熄灭，王座犹温",
        fontSize: 36,
      }),
      mail([W - 172, 24, 62, 68], "右上公告入口", "公告"),
      settings([W - 92, 24, 62, 68], "右上设置入口"),
      primary("w_start", [W / 2 - 170, Math.round(H * 0.56), 340, 62], "中轴开始按钮", "开始游戏", "spark", {
        fontSize: 20,
      }),
      button(
        "w_continue",
        [W / 2 - 130, Math.round(H * 0.56) + 74, 260, 50],
        "中轴继续按钮",
        "继续上次的篝火",
        "flag",
      ),
      textLabel("w_version", [30, H - 48, 320, 24], "左下版本号", "Ver 1.0.3 · 适龄提示 16+", {
        fontSize: 13,
        textAlign: "left",
      }),
    ],
  },
  {
    id: "layout-title-left-menu-console",
    name: "左置菜单 + 右侧主视觉主机单机启动页",
    controlMode: "gamepad",
    genreTag: "主机单机启动",
    aspectRatio: "16:9",
    description:
      "标题与菜单贴着左缘排成一列，继续旅程单独加高放在最上，手柄一按就能接着玩；右侧三分之二完整留给主视觉。",
    buildWidgets: (_W, H) => [
      logo([64, 64, 420, 112], "左上游戏标题", "远星回声", {
        subtitle: "第七深空站 · 失联第 412 天",
        fontSize: 34,
      }),
      primary("w_m1", [64, 232, 280, 76], "左侧菜单 继续旅程", "继续旅程", "play", { fontSize: 20 }),
      ...column(
        328,
        62,
        [
          ["新游戏", "spark"],
          ["读取存档", "book", "btn-inventory"],
          ["设置", "gear", "btn-settings"],
          ["更新说明", "scroll", "mail-notice"],
        ],
        ([label, icon, moduleId], y, i) =>
          button(`w_m${i + 2}`, [64, y, 280, 50], `左侧菜单 ${label}`, label, icon, moduleId && { moduleId }),
      ),
      textLabel("w_hint", [64, H - 60, 400, 26], "左下手柄操作提示", "Ⓐ 确认    Ⓑ 取消    ↑↓ 选择", {
        fontSize: 14,
        textAlign: "left",
      }),
    ],
  },
  {
    id: "layout-title-mobile-server-login",
    name: "手游选服条 + 右侧工具列一键登录页",
    controlMode: "touch-landscape",
    genreTag: "手游选服登录",
    aspectRatio: "19.5:9",
    description:
      "标题居中压在主视觉上方，选服条和进入按钮叠在底部中央，账号、公告与设置收进右侧工具列，左上角放适龄提示。",
    buildWidgets: (W, H) => [
      iconButton("w_age", [48, 24, 68, 74], "左上适龄提示", "16+", "shield"),
      logo([Math.round(W / 2 - 250), 48, 500, 86], "顶部游戏标题", "云海问剑录", {
        subtitle: "一剑一人一江湖",
      }),
      ..._iconDockCol(
        [
          ["player-avatar", "账号", "avatar"],
          ["mail-notice", "公告", "mail"],
          ["btn-settings", "设置", "gear"],
        ],
        W - 118,
        86,
        66,
        74,
        14,
      ),
      button(
        "w_server",
        [Math.round(W / 2 - 210), H - 178, 420, 50],
        "底部选服条",
        "推荐 · 青云一区（点此换区）",
        "compass",
        { moduleId: "btn-worldmap" },
      ),
      primary(
        "w_enter",
        [Math.round(W / 2 - 170), H - 112, 340, 66],
        "底部进入游戏按钮",
        "进入游戏",
        "spark",
      ),
    ],
  },
  {
    id: "layout-title-portrait-casual",
    name: "竖屏休闲 / 独立游戏大拇指启动页",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏休闲启动",
    aspectRatio: "9:16",
    description:
      "上半屏是大标题和今天的主角，点主角就能换人；下半屏全部归拇指：一个整行的大按钮，底下四个圆润的小入口。",
    buildWidgets: (W, H) => [
      logo([60, 88, W - 120, 168], "上半屏大标题", "云朵团子", {
        subtitle: "今天也要蹦得很高",
        fontSize: 36,
      }),
      card("w_hero", [130, 304, W - 260, 548], "中央今日主角展示", "草莓团子", "hero", {
        moduleId: "btn-character",
        iconScale: 1.6,
        subtitle: "二段跳 +1\n点一下换个团子",
        badge: "新",
      }),
      primary("w_play", [40, H - 360, W - 80, 108], "拇指区开始大按钮", "开始闯关", "play", { fontSize: 22 }),
      ...thumbDock(
        [
          ["btn-rank", "好友排行", "trophy"],
          ["mail-notice", "签到有礼", "mail"],
          ["btn-shop", "皮肤小铺", "shop"],
          ["btn-settings", "设置", "gear"],
        ],
        H - 220,
        112,
      ),
    ],
  },
  {
    id: "layout-title-save-slots",
    name: "多存档槽位选择 / 角色创建入口页",
    controlMode: "kb-mouse",
    genreTag: "存档角色选择",
    aspectRatio: "16:9",
    description:
      "三张等高的存档卡并排站在正中，空槽就是建新角色的入口；先在中间选，再到右下读取，设置远远放在左下不会误点。",
    buildWidgets: (W, H) => [
      logo([W / 2 - 230, 28, 460, 76], "顶部游戏标题", "雾港手记"),
      ...row(
        108,
        364,
        [
          ["灯塔看守人", "avatar", "第 5 章 · 沉船湾\n完成 62%\n昨天 22:14", "最近"],
          ["见习医师", "heart", "第 2 章 · 雨巷诊所\n完成 18%\n三天前", "自动"],
          ["空存档", "star", "选一个身份\n写下第一页手记", "新建"],
        ],
        ([name, icon, progress, badge], x, i) =>
          card(`w_save_${i + 1}`, [x, 132, 336, 396], `中央存档卡 ${i + 1}`, name, icon, {
            ...(i === 0 && { moduleId: "btn-character" }),
            iconScale: 1.2,
            subtitle: progress,
            badge,
          }),
      ),
      button("w_set", [108, H - 112, 190, 58], "左下设置按钮", "设置", "gear", { moduleId: "btn-settings" }),
      primary("w_enter", [W - 448, H - 120, 340, 74], "右下读取按钮", "读取选中的手记", "book", {
        fontSize: 20,
      }),
    ],
  },
  {
    id: "layout-title-split-account-box",
    name: "横屏左主视觉徽标 + 右悬浮账号选服登录框",
    controlMode: "kb-mouse",
    genreTag: "端游账号登录",
    aspectRatio: "16:9",
    description:
      "左边是徽标与主视觉，右边一列登录框从账号、选服到登录一路向下，键盘回车就能走完；最新公告留在左下，不挡登录。",
    buildWidgets: (W, H) => [
      logo([48, 48, 440, 116], "左上游戏徽标", "九州风云", { subtitle: "天下三分，此刻落子", fontSize: 34 }),
      questTracker("w_notice", [48, H - 124, 440, 84], "左下最新公告", "公告 · 新赛季「北境」开启", "mail", {
        moduleId: "mail-notice",
        subtitle: "周四 10:00 停机维护，预计两小时",
      }),
      card("w_account", [W - 444, 96, 396, 252], "右侧登录框账号卡", "账号登录", "avatar", {
        subtitle: "手机号　138 **** 6021\n密　码　••••••••••\n记住账号 · 忘记密码？",
      }),
      button("w_server", [W - 444, 364, 396, 56], "右侧登录框选服条", "洛阳三区 · 流畅（换区）", "compass", {
        moduleId: "btn-worldmap",
      }),
      primary("w_enter_btn", [W - 444, 436, 396, 80], "右侧登录框登录按钮", "登录游戏", "play", {
        fontSize: 22,
      }),
      button("w_set", [W - 444, 564, 396, 48], "右侧登录框下方设置按钮", "画面与声音设置", "gear", {
        moduleId: "btn-settings",
      }),
    ],
  },
  {
    id: "layout-title-portrait-server-mmorpg",
    name: "竖屏仙侠/MMO右上工具列 + 底部选服启动页",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏仙侠选服",
    aspectRatio: "9:16",
    description:
      "工具列和适龄提示贴着上缘两角，大标题落在它们下方，中段整片留给云海；选服、进入、忠告自下而上叠在拇指旁。",
    buildWidgets: (W, H) => [
      iconButton("w_age", [24, 24, 72, 82], "左上适龄提示", "12+", "shield"),
      logo([70, 336, W - 140, 152], "上半屏大标题", "太虚问道", {
        subtitle: "御风万里，不过一念",
        fontSize: 36,
      }),
      ..._iconDockCol(
        [
          ["player-avatar", "账号", "avatar"],
          ["mail-notice", "公告", "mail"],
          ["btn-settings", "设置", "gear"],
        ],
        W - 96,
        24,
        72,
        82,
        14,
      ),
      button(
        "w_server",
        [40, H - 284, W - 80, 58],
        "底部整行选服条",
        "推荐 · 云梦一区（点此换区）",
        "compass",
        {
          moduleId: "btn-worldmap",
        },
      ),
      primary("w_start", [90, H - 208, W - 180, 104], "底部进入大按钮", "踏入仙途", "spark", {
        fontSize: 22,
      }),
      textLabel(
        "w_legal",
        [40, H - 72, W - 80, 44],
        "底部健康游戏忠告",
        "抵制不良游戏，拒绝盗版游戏。注意自我保护，谨防受骗上当。\n适度游戏益脑，沉迷游戏伤身。合理安排时间，享受健康生活。",
        { fontSize: 13 },
      ),
    ],
  },
  {
    id: "layout-title-portrait-anime-kv",
    name: "竖屏全面屏沉浸看板 KV + 极简触屏唤醒页",
    controlMode: "one-hand-portrait",
    genreTag: "二次元看板启动",
    aspectRatio: "9:19.5",
    description:
      "三分之二的屏幕只有主视觉，两个小入口守着上角；标题、账号条和唤醒按钮在下方收成一束，一次轻触就走。",
    buildWidgets: (W, H) => [
      mail([24, 44, 68, 76], "左上公告入口", "公告"),
      settings([W - 92, 44, 68, 76], "右上设置入口"),
      logo([90, H - 460, W - 180, 108], "下部游戏标题", "星愿邮差", {
        subtitle: "把愿望送到天亮之前",
        fontSize: 34,
      }),
      panel("w_account", [170, H - 328, W - 340, 48], "标题下方已登录账号条", "已登录 · 阿澈（切换账号）", {
        moduleId: "player-avatar",
      }),
      primary("w_tap_start", [40, H - 252, W - 80, 96], "底部整行唤醒按钮", "轻触屏幕 · 开始", "spark", {
        fontSize: 20,
      }),
    ],
  },
  {
    id: "layout-title-portrait-save-cards",
    name: "竖屏三存档卡片纵列 + 继续旅程单机启动页",
    controlMode: "point-click",
    genreTag: "竖屏单机存档",
    aspectRatio: "9:16",
    description:
      "三段旅程自上而下像明信片一样叠开，每张写着走到哪里、走了多久；底部左边小、右边大，设置不会抢走继续的手。",
    buildWidgets: (W, H) => [
      logo([60, 36, W - 120, 100], "顶部游戏标题", "雪线之上", { subtitle: "一个人，一头牦牛" }),
      ...column(
        168,
        284,
        [
          ["第七站 · 冰塔林", "compass", "海拔 5,210 米 · 行走 86 天\n昨晚 23:40", "最近"],
          ["第三站 · 经幡垭口", "flag", "海拔 4,380 米 · 行走 31 天\n上周日", "手动"],
          ["空白明信片", "mail", "从山脚的客栈出发", "空"],
        ],
        ([place, icon, journey, badge], y, i) =>
          card(`w_psave_${i + 1}`, [24, y, W - 48, 256], `存档卡 ${i + 1}`, place, icon, {
            ...(i === 0 && { moduleId: "btn-character" }),
            iconScale: 1.2,
            subtitle: journey,
            badge,
          }),
      ),
      button("w_set", [24, H - 148, 208, 92], "左下设置按钮", "设置", "gear", { moduleId: "btn-settings" }),
      primary("w_go", [256, H - 148, W - 280, 92], "右下继续按钮", "继续旅程", "play", { fontSize: 22 }),
    ],
  },
  {
    id: "layout-title-portrait-faction-create",
    name: "竖屏四大门派职业切换 + 创角命名启动页",
    controlMode: "one-hand-portrait",
    genreTag: "竖屏创角选派",
    aspectRatio: "9:16",
    description:
      "门派页签压在立绘头顶，换派就换人；立绘占去大半屏，看够了再往下起名、出发，一条直线走完创角。",
    buildWidgets: (W, H) => [
      logo([24, 24, W - 132, 68], "顶部创角标题", "择一门，入江湖"),
      settings([W - 88, 22, 64, 72], "右上设置入口"),
      tabBar("w_factions", [24, 112, W - 48, 72], "顶部门派切换页签", "听雪剑派|百草谷|天工阁|照影楼"),
      card("w_hero", [24, 204, W - 48, 696], "中央门派立绘展示", "听雪剑派 · 剑客", "sword", {
        moduleId: "btn-character",
        iconScale: 1.6,
        subtitle: "身法 ★★★★★　护体 ★★\n以快破巧，见血封喉\n上手难度：中等",
        badge: "推荐",
      }),
      panel("w_name", [24, H - 264, W - 48, 68], "底部角色起名栏", "起个名字：顾长风　⚄ 换一个"),
      primary("w_create_enter", [24, H - 176, W - 48, 100], "底部创建按钮", "创建并踏入江湖", "flag", {
        fontSize: 22,
      }),
    ],
  },
]);
