import { byId } from "./by-id.ts";

// What kinds of screens there are and how layouts are sorted. Pages show the rows in this order.

interface Choice {
  readonly id: string;
  readonly name: string;
  readonly icon: string;
  readonly desc: string;
}

export interface LayoutControlMode extends Choice {
  readonly short: string;
}

export const LAYOUT_CONTROL_MODES = [
  {
    id: "touch-landscape",
    name: "横屏触控手游",
    short: "横屏触控",
    icon: "📱",
    desc: "高频按钮贴合下沿与右侧拇指区，中央留出大视野",
  },
  {
    id: "dual-stick",
    name: "横屏双摇杆动作",
    short: "双摇杆",
    icon: "🕹",
    desc: "左下移动摇杆 + 右下扇形普攻技能盘，四角排布状态与雷达",
  },
  {
    id: "one-hand-portrait",
    name: "竖屏单手操作",
    short: "竖屏单手",
    icon: "👆",
    desc: "9:16 竖屏构图，核心交互集中在下半屏单手大拇指热区",
  },
  {
    id: "kb-mouse",
    name: "PC 键鼠多栏",
    short: "PC 键鼠",
    icon: "⌨",
    desc: "底部数字/QWER快捷栏与多栏高密度信息面板，适合端游与独立游戏",
  },
  {
    id: "point-click",
    name: "点选指令 / 策略",
    short: "点选策略",
    icon: "🎯",
    desc: "回合指令菜单、棋盘战棋或大沙盘点选，强调状态条与行动序清晰度",
  },
  {
    id: "drag-drop",
    name: "拖拽交互（卡牌/背包）",
    short: "拖拽交互",
    icon: "🃏",
    desc: "底部手牌扇区、装备纸娃娃槽位或布阵备战席，便于拖拽放置",
  },
  {
    id: "gamepad",
    name: "手柄 / 主机沉浸",
    short: "手柄主机",
    icon: "🎮",
    desc: "大面积无遮挡沉浸视野，适配十字键/肩键焦点切换与轮盘菜单",
  },
] as const satisfies readonly LayoutControlMode[];

export type ControlMode = (typeof LAYOUT_CONTROL_MODES)[number]["id"];

export const LAYOUT_CONTROL_MODE_BY_ID = byId<LayoutControlMode>(LAYOUT_CONTROL_MODES);

export interface UiScreenType extends Choice {
  readonly defaultModules: readonly string[];
  /** The name of the main page. */
  readonly defaultTitle: string;
  /** Whether libraries offer the type as a filter. */
  readonly hasLayoutPack: boolean;
}

/** The first one stands in for an unknown id. */
export const UI_SCREEN_TYPES: readonly [UiScreenType, ...UiScreenType[]] = [
  {
    id: "main-hud",
    name: "主城 / 大厅界面",
    icon: "⌂",
    desc: "MMORPG 四角环绕、二次元看板立绘、全面屏养成、竖屏放置挂机与主机沉浸大厅",
    defaultModules: [
      "player-avatar",
      "currency-bar",
      "minimap-widget",
      "quest-tracker",
      "btn-character",
      "btn-inventory",
      "btn-shop",
      "btn-quest",
      "btn-skills",
      "btn-settings",
    ],
    defaultTitle: "主城大厅",
    hasLayoutPack: true,
  },
  {
    id: "battle-hud",
    name: "即时战斗 / 射击 / MOBA",
    icon: "⚔",
    desc: "双摇杆 ARPG、PC 键鼠快捷栏、MOBA 峡谷指挥台、FPS 四角极简与竖屏割草战斗",
    defaultModules: [
      "player-avatar",
      "hp-mp-bar",
      "boss-bar",
      "skill-bar",
      "joystick",
      "btn-inventory",
      "btn-settings",
    ],
    defaultTitle: "战斗界面",
    hasLayoutPack: true,
  },
  {
    id: "turn-card-hud",
    name: "回合制 / 卡牌 / 战棋",
    icon: "🃏",
    desc: "经典左右回合指令、桌面三段式卡牌对战、SRPG 战棋战术、自走棋备战席与竖屏回合卡牌",
    defaultModules: [
      "player-avatar",
      "hp-mp-bar",
      "boss-bar",
      "skill-bar",
      "btn-skills",
      "btn-inventory",
      "btn-settings",
    ],
    defaultTitle: "对局界面",
    hasLayoutPack: true,
  },
  {
    id: "slg-sim-hud",
    name: "策略 SLG / 模拟经营 / 肉鸽地图",
    icon: "🗺",
    desc: "SLG 大沙盘四边统筹、城市经营顶底工具栏、RTS 底部指挥台、肉鸽节点树与竖屏经营店铺",
    defaultModules: [
      "currency-bar",
      "minimap-widget",
      "quest-tracker",
      "btn-worldmap",
      "btn-shop",
      "btn-quest",
      "btn-settings",
    ],
    defaultTitle: "经营沙盘",
    hasLayoutPack: true,
  },
  {
    id: "title-screen",
    name: "标题启动 / 登录选服",
    icon: "✦",
    desc: "中轴对称史诗标题、左菜单右原画主机启动、手游选服登录、竖屏大按钮启动与多存档槽位页",
    defaultModules: ["title-banner", "start-menu", "mail-notice", "btn-settings"],
    defaultTitle: "游戏启动页",
    hasLayoutPack: true,
  },
  {
    id: "inventory",
    name: "背包 / 角色 / 装备养成",
    icon: "🎒",
    desc: "左纸娃娃右网格双栏、左页签中网格右详情三栏、角色属性突破、技能树装配与竖屏叠层背包",
    defaultModules: ["title-banner", "currency-bar", "inventory-panel", "btn-forge"],
    defaultTitle: "行囊与角色",
    hasLayoutPack: true,
  },
  {
    id: "shop",
    name: "商城 / 抽卡祈愿 / 战令",
    icon: "💎",
    desc: "抽卡祈愿舞台、横幅多列标准商城、赛季战令双轨奖励、NPC 坊市交易与竖屏特惠商城",
    defaultModules: ["title-banner", "currency-bar", "shop-panel", "btn-gacha"],
    defaultTitle: "商城与祈愿",
    hasLayoutPack: true,
  },
  {
    id: "social-quest",
    name: "任务 / 副本秘境 / 社交排行",
    icon: "📜",
    desc: "双栏任务日志、副本章节出征、荣耀前三排行榜、公会宗门大厅与竖屏日常活跃悬赏",
    defaultModules: [
      "title-banner",
      "currency-bar",
      "quest-tracker",
      "btn-dungeon",
      "btn-rank",
      "btn-social",
    ],
    defaultTitle: "任务与秘境",
    hasLayoutPack: true,
  },
  {
    id: "custom",
    name: "自由拼装界面",
    icon: "⊞",
    desc: "自由挑选需要的功能部件与子页面，从零定制专属游戏界面",
    defaultModules: ["title-banner", "btn-inventory", "btn-settings"],
    defaultTitle: "自定义界面",
    hasLayoutPack: false,
  },
];

export const UI_SCREEN_TYPE_BY_ID = byId<UiScreenType>(UI_SCREEN_TYPES);

export const LAYOUT_TOP_CATEGORIES = [
  {
    id: "login",
    name: "登录页",
    icon: "✦",
    desc: "游戏启动标题页、联网选服登录、多存档槽位与创角入口版式（横屏 5 套 · 竖屏 5 套）",
  },
  {
    id: "main",
    name: "主页面",
    icon: "⌂",
    desc: "主城大厅、看板展示大厅、放置挂机主页、策略 SLG 沙盘与模拟经营核心主页版式（每类横屏 5 套 · 竖屏 5 套）",
  },
  {
    id: "subpage",
    name: "子页面",
    icon: "📑",
    desc: "即时战斗、回合卡牌战棋、背包、设置、商店、角色、技能、任务、抽卡、副本、锻造、大地图、档案、邮件、社交与排行榜等二级界面版式（每类横屏 5 套 · 竖屏 5 套）",
  },
] as const satisfies readonly Choice[];

export const LAYOUT_TOP_CATEGORY_BY_ID = byId<Choice>(LAYOUT_TOP_CATEGORIES);

export interface SubpageLayoutKind extends Choice {
  readonly short: string;
  /** The screen type under which layouts of the kind are filed. */
  readonly screenType: string;
}

export const SUBPAGE_LAYOUT_KINDS = [
  {
    id: "battle-action",
    name: "即时战斗 / 动作射击 / MOBA",
    short: "即时战斗",
    icon: "⚔",
    screenType: "battle-hud",
    desc: "双摇杆 ARPG、键鼠技能栏、MOBA 峡谷、FPS 四角极简与竖屏弹幕割草/塔防/跑酷战斗",
  },
  {
    id: "battle-turn",
    name: "回合制 / 卡牌对战 / 战棋",
    short: "回合战棋",
    icon: "🃏",
    screenType: "turn-card-hud",
    desc: "左右对峙回合指令、桌面卡牌 DBG、战棋网格战术、自走棋备战席与竖屏回合卡牌对局",
  },
  {
    id: "inventory",
    name: "背包 / 行囊",
    short: "背包",
    icon: "🎒",
    screenType: "inventory",
    desc: "装备纸娃娃双栏、三栏高密详情、全宽大网格仓库与竖屏叠层背包",
  },
  {
    id: "settings",
    name: "系统设置",
    short: "设置",
    icon: "⚙",
    screenType: "social-quest",
    desc: "左导航右选项列表、顶页签双列卡片、键位手柄映射与竖屏弹窗/分组设置",
  },
  {
    id: "shop",
    name: "商店 / 商城",
    short: "商店",
    icon: "💎",
    screenType: "shop",
    desc: "推荐大图+货架、左分店多列商城、NPC坊市黑市、赛季战令双轨与竖屏特惠商城",
  },
  {
    id: "character",
    name: "角色养成",
    short: "角色",
    icon: "⚔",
    screenType: "inventory",
    desc: "英雄切换突破面板、环绕装备槽属性台、命座编队与竖屏角色培养页",
  },
  {
    id: "skills",
    name: "技能 / 功法",
    short: "技能",
    icon: "⚡",
    screenType: "inventory",
    desc: "分支技能树拓扑、流派连招装配台、功法心法周天槽与竖屏技能升级页",
  },
  {
    id: "quest",
    name: "任务 / 悬赏",
    short: "任务",
    icon: "📜",
    screenType: "social-quest",
    desc: "双栏剧情任务志、悬赏公告板卡片墙、五档活跃宝箱与竖屏日常悬赏",
  },
  {
    id: "gacha",
    name: "抽卡 / 祈愿",
    short: "抽卡",
    icon: "✦",
    screenType: "shop",
    desc: "限定 UP 祈愿舞台、专武定轨心愿单、十连结算阵与竖屏招募祭坛",
  },
  {
    id: "dungeon",
    name: "副本 / 秘境",
    short: "副本",
    icon: "🔥",
    screenType: "social-quest",
    desc: "章节横滑大卡片、世界首领讨伐、纵向推图卷轴与无尽爬塔阶梯挑战",
  },
  {
    id: "forge",
    name: "锻造 / 强化",
    short: "锻造",
    icon: "⚒",
    screenType: "inventory",
    desc: "锻造铁砧属性对比、宝石镶嵌词条洗练、五合一熔炉与竖屏强化工坊",
  },
  {
    id: "worldmap",
    name: "世界大地图",
    short: "大地图",
    icon: "🗺",
    screenType: "social-quest",
    desc: "大地图视窗+地标传送、大洲节点探索进度、游历派遣与竖屏雷达沙盘",
  },
  {
    id: "profile",
    name: "个人档案",
    short: "档案",
    icon: "🪪",
    screenType: "social-quest",
    desc: "名片战绩双栏、荣誉成就勋章陈列墙、头像框装扮与竖屏个人名片卡",
  },
  {
    id: "mail",
    name: "邮件 / 公告",
    short: "邮件",
    icon: "✉",
    screenType: "social-quest",
    desc: "左清单右正文附件双栏、活动海报公告中心、战报信箱与竖屏收件箱",
  },
  {
    id: "social",
    name: "社交 / 公会",
    short: "社交",
    icon: "👥",
    screenType: "social-quest",
    desc: "公会宗门大殿管理、好友私聊双栏、四人组队备战室与竖屏公会内景",
  },
  {
    id: "rank",
    name: "排行榜",
    short: "排行",
    icon: "👑",
    screenType: "social-quest",
    desc: "冠亚季军荣耀领奖台、赛季段位双列天梯、首领伤害榜与竖屏荣耀榜单",
  },
] as const satisfies readonly SubpageLayoutKind[];

export type SubpageKind = (typeof SUBPAGE_LAYOUT_KINDS)[number]["id"];

export const SUBPAGE_LAYOUT_KIND_BY_ID = byId<SubpageLayoutKind>(SUBPAGE_LAYOUT_KINDS);

export const MAIN_LAYOUT_SCREEN_TYPES: ReadonlySet<string> = new Set(["main-hud", "slg-sim-hud"]);

export const SUBPAGE_LAYOUT_SCREEN_TYPES: ReadonlySet<string> = new Set([
  "battle-hud",
  "turn-card-hud",
  "inventory",
  "shop",
  "social-quest",
]);
