/*
 * Turns the chosen modules of a main page into widget drafts with positions, sample texts, sounds
 * and actions. The page is measured once, and that result goes to a builder for each panel or bar
 * and then to the dock, which lays out the function buttons in rows. Builders don't see each
 * other's output: they only ask which modules are chosen and shift by fixed distances. Changing
 * the size of one widget can therefore require new offsets in its neighbours.
 */
import type { UiWidgetAction } from "../contract.ts";
import { builtinEffect } from "./effects.ts";
import type { UiImageSpec } from "./image-spec.ts";
import type { UiScreenType } from "./screens.ts";
import { builtinSound } from "./sounds.ts";
import { SAMPLE_ITEMS } from "./subpage.ts";
import { round } from "./values.ts";
import { UI_WIDGET_MODULE_BY_ID } from "./widget-modules.ts";

/**
 * Loose on purpose of its values: the compiler doesn't check a draft's fields against the widget
 * contract, so a misspelt key goes unnoticed here.
 */
type Draft = Readonly<Record<string, unknown>>;

interface MainPage {
  readonly name: string;
  readonly mapName: string;
  readonly screen: UiScreenType;
  readonly isTitleScreen: boolean;
  readonly spec: UiImageSpec;
  /** Module ids. */
  readonly chosen: readonly string[];
  /**
   * Asked with a module id, which needn't be the module being built: the quest tracker asks for
   * the action of "btn-quest".
   */
  readonly actionOf: (moduleId: string) => UiWidgetAction;
}

/** A group for each chosen module, from back to front. Their order doesn't follow the order of choice. */
export function mainPageWidgets(page: MainPage): Draft[] {
  // The table's key order decides the result, so a module chosen twice still gives one group, and
  // an id without a group is passed over here.
  const { chosen, actionOf } = page;
  const measured = measure(page);
  const modules = Object.entries(GROUPS).filter(([moduleId]) => chosen.includes(moduleId));
  // The widget is spread last, so its own action wins over the one of its module. The three start
  // menu buttons set none and all share the module's action. The dock comes last, in front of the
  // groups.
  return [
    ...modules.flatMap(([moduleId, build]) =>
      build(measured).map((widget) => ({ moduleId, action: actionOf(moduleId), ...widget })),
    ),
    ...dock(measured),
  ];
}

/** With the safe area of its screen, in canvas units. */
function measure(page: MainPage) {
  const { safeInset, canvasWidth: W, canvasHeight: H, width, height, isPortrait } = page.spec;
  // Insets are given on the scale of the spec's width and height. An inset of 48 at width 2560 is
  // 24 on a canvas 1280 wide. Zero counts as unset and becomes 24 before scaling; the floor of 1
  // avoids division by zero.
  const across = (inset: number) => round(((inset || 24) * W) / Math.max(1, width));
  const down = (inset: number) => round(((inset || 24) * H) / Math.max(1, height));
  // The lower limit applies after scaling: the fallback of 24 at width 2560 shrinks to 12 on a
  // canvas of 1280 and is raised to 16.
  const left = Math.max(16, across(safeInset.left));
  const right = Math.max(16, across(safeInset.right));
  return {
    ...page,
    W,
    H,
    isPortrait,
    left,
    top: Math.max(14, down(safeInset.top)),
    right,
    bottom: Math.max(16, down(safeInset.bottom)),
    inner: W - left - right,
    pick: (portrait: number, landscape: number) => (isPortrait ? portrait : landscape),
    // Lets a builder make room for a neighbour. The mail button, 62 wide, starts 142 + 74 from the
    // right margin when there is a minimap, which leaves 12 units between them, and 68 from it
    // otherwise.
    has: (moduleId: string) => page.chosen.includes(moduleId),
  };
}

type Measured = ReturnType<typeof measure>;

/**
 * One object shared by many widgets, so it must not be changed in place. The two helpers below
 * build a new sound for each call, because volume and pitch differ.
 */
const hover = builtinSound("builtin-sfx-hover-soft", 0.45);
const jadeClick = (volume: number, pitch = 1) => builtinSound("builtin-sfx-click-jade", volume, pitch);
const openSound = (volume: number) => builtinSound("builtin-sfx-open-scroll", volume);

/**
 * Builders by module id. Later keys are drawn over earlier ones, so the place of a new entry
 * matters. Function buttons, whose ids begin with "btn-", are left to the dock. The offsets encode
 * neighbours' heights: the avatar is 74 high, so the bar under it starts at 84, or at 8 when there
 * is no avatar.
 */
const GROUPS: Readonly<Record<string, (page: Measured) => readonly Draft[]>> = {
  "player-avatar": ({ left, top, pick }) => [
    {
      id: "w_avatar",
      type: "avatar",
      name: "玩家头像与等级",
      text: "青衫剑客",
      subtitle: "Lv.60 · 战力 18.6万",
      badge: "60",
      iconKey: "avatar",
      x: left,
      y: top,
      w: pick(248, 264),
      h: 74,
      sounds: { hover, click: jadeClick(0.72) },
    },
  ],
  "hp-mp-bar": ({ left, top, pick, has }) => [
    {
      id: "w_hp_mp",
      type: "progress-bar",
      name: "生命 / 灵力条",
      text: "HP 8420 / 10000",
      subtitle: "MP 3600 / 4200",
      x: left,
      y: top + (has("player-avatar") ? 84 : 8),
      w: pick(250, 284),
      h: 54,
      props: { hp: 0.84, mp: 0.76 },
    },
  ],
  "title-banner": ({ name, screen, isTitleScreen, isPortrait, left, top, inner, W, H, has }) => {
    // An upright page has both in one line: across all of it, the title would lie under the currencies.
    const isBesideCurrencies = isPortrait && has("currency-bar") && !has("player-avatar") && !isTitleScreen;
    // Reserves the currency bar's 360 and a gap of 12. With a canvas of 720 and margins of 24, the
    // title is 672 - 372 = 300 wide and ends at 324, and the bar starts at 336. With an avatar the
    // bar moves down to top + 84, below the title, so nothing is reserved.
    const upright = inner - (isBesideCurrencies ? 360 + 12 : 0);
    // Landscape takes 40% of the width up to 480, a limit already reached at 1280, where 40% would
    // be 512.
    const w = isPortrait ? upright : Math.min(480, round(W * 0.4));
    return [
      {
        id: "w_title",
        type: "title-banner",
        name: "界面主标题",
        text: name || screen.defaultTitle,
        subtitle: isTitleScreen ? "T O V I K   U I   S T U D I O" : "双击可直接修改界面标题文字",
        iconKey: "crown",
        x: isBesideCurrencies ? left : round((W - w) / 2),
        y: isTitleScreen ? round(H * 0.16) : top + 4,
        w,
        h: isTitleScreen ? 96 : 62,
        fontSize: isTitleScreen ? 38 : 26,
        anchor: "top-center",
        effects: [builtinEffect("builtin-fx-sparkle", "#ffe599")],
      },
    ];
  },
  "currency-bar": ({ isPortrait, left, top, right, inner, W, pick, has }) => {
    const w = pick(Math.min(360, inner), 340);
    // The values are written once and used twice: joined with "|" as the widget's text, and whole
    // in its props.
    const items = [
      { label: "金币", val: "128,400", icon: "coin" },
      { label: "灵石", val: "6,850", icon: "gem" },
      { label: "体力", val: "120/160", icon: "bolt" },
    ];
    // In landscape the bar leaves 154 for the minimap, its 142 and a gap of 12. At width 1280 with
    // a margin of 24, the bar runs from 762 to 1102 and the minimap starts at 1114. The left
    // margin is the limit when space runs out.
    return [
      {
        id: "w_currency",
        type: "resource-bar",
        name: "货币与体力栏",
        text: items.map(({ val }) => val).join("|"),
        iconKey: "coin",
        x: Math.max(left, W - right - (!isPortrait && has("minimap-widget") ? 154 : 0) - w),
        y: top + (isPortrait && has("player-avatar") ? 84 : 8),
        w,
        h: 44,
        anchor: "top-right",
        props: { items },
        sounds: { click: jadeClick(0.7, 1.05) },
      },
    ];
  },
  "minimap-widget": ({ mapName, top, right, W }) => [
    {
      id: "w_minimap",
      type: "minimap",
      name: "小地图雷达",
      text: mapName || "翠竹溪村",
      subtitle: "X:128  Y:64",
      iconKey: "compass",
      x: W - right - 142,
      y: top,
      w: 142,
      h: 142,
      anchor: "top-right",
      sounds: { click: openSound(0.7) },
    },
  ],
  "mail-notice": ({ isPortrait, left, top, right, W, has }) => [
    {
      id: "w_mail",
      type: "icon-button",
      name: "邮件与公告",
      text: "邮件",
      badge: "3",
      iconKey: "mail",
      x: Math.max(left, W - right - (has("minimap-widget") ? 142 + 74 : 68)),
      y: top + (!isPortrait && has("currency-bar") ? 60 : 8),
      w: 62,
      h: 66,
      anchor: "top-right",
      sounds: { hover, click: jadeClick(0.72) },
    },
  ],
  "boss-bar": ({ isPortrait, top, inner, W, has }) => {
    // Landscape stops at 520, since 44% of 1280 would be 563. Portrait uses nearly the full inner
    // width, which is why it has to start lower when the player's avatar and bars are there.
    const w = isPortrait ? inner - 20 : Math.min(520, round(W * 0.44));
    return [
      {
        id: "w_boss",
        type: "progress-bar",
        name: "Boss 血条横幅",
        text: "妖王 · 九尾玄狐",
        subtitle: "×12 管血 · 狂暴阶段",
        iconKey: "skull",
        variant: "boss",
        x: round((W - w) / 2),
        y: top + (isPortrait && has("player-avatar") ? 172 : 14), // not over the player
        w,
        h: 60,
        anchor: "top-center",
        props: { hp: 0.68, mp: 0.45 },
      },
    ];
  },
  "quest-tracker": ({ isPortrait, left, top, H, pick, actionOf }) => [
    {
      id: "w_quest_tracker",
      type: "quest-tracker",
      name: "任务追踪栏",
      text: "主线 · 寻访竹林隐士",
      subtitle: "前往青石桥东侧与长老对话 (1/2)",
      iconKey: "flag",
      x: left,
      y: isPortrait ? top + 160 : round(H * 0.3),
      w: pick(250, 254),
      h: 102,
      anchor: "middle-left",
      action: actionOf("btn-quest"),
    },
  ],
  "chat-box": ({ left, bottom, inner, H, pick }) => [
    {
      id: "w_chat",
      type: "chat-box",
      name: "聊天频道框",
      text: "[世界] 剑客阿笑：翠竹秘境组队来奶妈！\n[宗门] 掌门师姐：今晚八点宗门会武开启",
      iconKey: "chat",
      x: left,
      y: H - bottom - pick(194, 112),
      w: pick(inner, 330),
      h: 96,
      anchor: "bottom-left",
    },
  ],
  // The offset from the bottom includes the widget's own height: 156 - 136 leaves 20 units above
  // the margin. The skill bar is placed in the same way, with 146 - 132 = 14.
  joystick: ({ left, bottom, H }) => [
    {
      id: "w_joystick",
      type: "joystick",
      name: "虚拟摇杆",
      text: "移动",
      iconKey: "dpad",
      x: left + 22,
      y: H - bottom - 156,
      w: 136,
      h: 136,
      anchor: "bottom-left",
    },
  ],
  "skill-bar": ({ right, bottom, W, H, pick }) => {
    // Needed twice, as the width and to align the right edge with the margin.
    const w = pick(290, 340);
    return [
      {
        id: "w_skills",
        type: "skill-bar",
        name: "技能快捷键栏",
        text: "普攻|流云斩|御剑诀|九天雷|大招",
        iconKey: "bolt",
        x: W - right - w,
        y: H - bottom - 146,
        w,
        h: 132,
        anchor: "bottom-right",
        props: {
          skills: [
            { name: "流云斩", key: "Q", iconKey: "sword", cd: "" },
            { name: "御剑诀", key: "E", iconKey: "spark", cd: "3s" },
            { name: "雷霆破", key: "R", iconKey: "bolt", cd: "" },
            { name: "护体盾", key: "F", iconKey: "shield", cd: "8s" },
          ],
        },
        sounds: { click: jadeClick(0.78, 1.08) },
      },
    ];
  },
  "start-menu": ({ W, H }) =>
    [
      { id: "w_start_play", text: "开始冒险", iconKey: "play", variant: "primary" },
      { id: "w_start_continue", text: "继续旅程", iconKey: "scroll" },
      { id: "w_start_server", text: "区服 · 青云一区", iconKey: "compass" },
    ].map((button, i) => ({
      ...button,
      type: "button",
      name: button.text,
      x: round((W - 264) / 2),
      y: round(H * 0.56) + 62 * i,
      w: 264,
      h: 50,
      fontSize: 18,
      anchor: "center",
      sounds: { hover, click: builtinSound("builtin-sfx-confirm-chime", 0.8) },
      effects: i === 0 ? [builtinEffect("builtin-fx-shimmer")] : [],
    })),
  "inventory-panel": ({ left, top, bottom, inner, H, pick }) => [
    {
      id: "w_inv_panel",
      type: "slot-grid",
      name: "背包道具网格",
      x: left,
      y: top + 88,
      w: inner,
      h: Math.max(260, H - top - bottom - 96),
      props: { cols: pick(4, 6), rows: 4, items: SAMPLE_ITEMS.slice(0, 4) },
    },
  ],
  "shop-panel": ({ left, top, inner, pick }) => {
    const columns = pick(2, 3);
    // The gaps are taken off before dividing, and rounding down keeps the row inside the margins:
    // an inner width of 1232 gives (1232 - 32) / 3 = 400, and 672 in two columns gives 328.
    const w = Math.floor((inner - 16 * (columns - 1)) / columns);
    const offers = [
      ["绝版时装匣", "star"],
      ["传说神兵箱", "sword"],
      ["月卡特权", "gem"],
    ];
    // Cards fill row by row. In portrait the third one, with i = 2, goes to column 0 of the second
    // row, 210 lower, which leaves 18 units under a card 192 high.
    return offers.map(([offer, iconKey], i) => ({
      id: `w_shop_card_${i}`,
      type: "card",
      name: offer,
      text: offer,
      subtitle: "限时特惠 · 双击可改文字",
      badge: i === 0 ? "推荐" : "热卖",
      iconKey,
      x: left + (i % columns) * (w + 16),
      y: top + 96 + Math.floor(i / columns) * 210,
      w,
      h: 192,
    }));
  },
};

/** Entries to functions: bottom right, or in the middle of a portrait page; at the top when skills are below. */
function dock({ chosen, actionOf, isPortrait, left, top, right, bottom, W, H }: Measured): Draft[] {
  // Unlike the groups, the buttons keep the order of choice. With none chosen the loop below
  // doesn't run, so the row measures are never used.
  const entries = chosen.filter((id) => id.startsWith("btn-"));
  // Button width, height, gap and the most buttons in a row.
  const [w, h, gap, most] = isPortrait ? [64, 72, 10, 5] : [72, 78, 12, 8];
  const perRow = Math.min(most, entries.length);
  // One gap fewer than buttons: five in portrait take 5 * 64 + 4 * 10 = 360, eight in landscape 8
  // * 72 + 7 * 12 = 660.
  const rowW = perRow * w + (perRow - 1) * gap;
  // Computed from the fullest row and used for all of them, so a shorter further row begins at the
  // same left edge.
  const startX = isPortrait ? round((W - rowW) / 2) : Math.max(left, W - right - rowW);
  // Further rows are stacked upwards from this one. Under the top margin, 88 leaves room for one
  // more row: it lands at top + 6 in portrait and exactly at top in landscape.
  const startY = chosen.includes("skill-bar") ? top + 88 : H - bottom - h - 4;
  return entries.flatMap((id, i): Draft[] => {
    const module = UI_WIDGET_MODULE_BY_ID.get(id);
    // An unknown id gives no button, but its index is still counted, so its place in the row stays
    // empty.
    if (!module) return [];
    // Shortens the module's name for a small button: a closing "入口" is cut off, or everything from
    // the first slash, so "A / B" becomes "A".
    const label = module.name.replace(/入口$|\/.*/, "").trim();
    // Kept in a variable because it also picks the click sound: a plain click when the button does
    // nothing, the opening sound otherwise.
    const action = actionOf(id);
    return [
      {
        id: `w_${id.replaceAll("-", "_")}`,
        moduleId: id,
        type: "icon-button",
        name: module.name,
        text: label,
        badge: id === "btn-quest" ? "!" : id === "btn-gacha" ? "UP" : "",
        iconKey: module.iconKey,
        iconPrompt: `${label}游戏功能图标，${module.desc}`,
        x: startX + (i % perRow) * (w + gap),
        y: startY - Math.floor(i / perRow) * (h + 10),
        w,
        h,
        anchor: "bottom-right",
        action,
        sounds: { hover, click: action.type === "none" ? jadeClick(0.72) : openSound(0.72) },
        effects: id === "btn-gacha" || id === "btn-shop" ? [builtinEffect("builtin-fx-aura", "#ffe599")] : [],
      },
    ];
  });
}
