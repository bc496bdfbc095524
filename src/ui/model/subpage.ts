/*
 * Turns a module id and a canvas size into a whole sub-page. The catalogue entry gives title, icon
 * and kind; the canvas gives the frame and, inside it, the room that the body is laid out in. The
 * kind then picks the body, whose drafts follow those of the frame, title and close button. Drafts
 * carry short ids until the end, when the page's id is put before them and the normaliser
 * completes the page. One leave action is made per page, so that each button that leaves it does
 * so in the same way.
 */
import type { UiPage, UiSoundBinding } from "../contract.ts";
import { builtinEffect } from "./effects.ts";
import { normalizePage } from "./page.ts";
import { builtinSound } from "./sounds.ts";
import { randomText, round } from "./values.ts";
import { UI_WIDGET_MODULE_BY_ID } from "./widget-modules.ts";

// A ready sub-page for a widget module: frame, title and way back, with sample content by the kind of page. Users
// edit the samples, or AI puts a design in their place.

export interface SubpageOptions {
  readonly parentPageId?: string;
  /**
   * Width and height fall back separately. A width of 600 alone is paired with the height 720 and
   * gives a portrait page.
   */
  readonly canvasWidth?: number;
  readonly canvasHeight?: number;
  readonly displayMode?: "modal" | "replace";
  /**
   * Concerns the corner button only; a settings page keeps its save button, which also leaves.
   */
  readonly addReturnButton?: boolean;
  /** Takes the place of a new id. */
  readonly existingPageId?: string;
}

/** What a generator says of a widget; the normaliser adds the rest. `id` is what follows the page's id. */
type Draft = Readonly<Record<string, unknown>> & { readonly id: string };

/** The boxes that a body is laid out in. */
interface Room {
  readonly isPortrait: boolean;
  /**
   * The outer panel, for what hangs on its edges, such as the save button. The fields after it are
   * the inner area below the title.
   */
  readonly frame: { readonly x: number; readonly y: number; readonly w: number; readonly h: number };
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

interface Subject {
  readonly title: string;
  readonly kind: string;
  readonly iconKey: string;
  /**
   * The action of the close button, handed on for a body that has a leaving button of its own.
   */
  readonly leave: Readonly<Record<string, string>>;
}

/**
 * These sounds and the effect are made once and put into the drafts of many widgets, so they must
 * not be changed in place.
 */
const hover = builtinSound("builtin-sfx-hover-soft", 0.45);
const confirm = builtinSound("builtin-sfx-confirm-chime", 0.8);
const tabSound: { click: UiSoundBinding } = { click: builtinSound("builtin-sfx-tab-switch", 0.65) };
const shimmer = builtinEffect("builtin-fx-shimmer");

/** What an id outside the catalogue stands for. */
const ANY_MODULE = {
  name: "功能面板",
  subpageTitle: "功能子页面",
  subpageKind: "custom",
  iconKey: "spark",
} as const;

export function buildSubpageForModule(
  moduleId: string,
  {
    parentPageId = "page_main",
    canvasWidth: W = 1280,
    canvasHeight: H = 720,
    displayMode = "modal",
    addReturnButton = true,
    existingPageId = "",
  }: SubpageOptions = {},
): UiPage {
  // An entry without a sub-page title lends its name instead. The name is still used by itself in
  // the subtitle.
  const {
    name,
    subpageTitle: title = name,
    subpageKind,
    iconKey,
  } = UI_WIDGET_MODULE_BY_ID.get(moduleId) ?? ANY_MODULE;
  const kind = subpageKind ?? "custom";
  // A new id is built from the kind, or from the module's id when the entry has no kind:
  // "quest-tracker" gives page_quest_tracker_ and four random characters. The random part lets one
  // module have several pages.
  const pageId =
    existingPageId || `page_${(subpageKind ?? moduleId).replaceAll(/[^a-z0-9]/gi, "_")}_${randomText(4)}`;
  const replaces = displayMode === "replace";
  const leave = {
    type: replaces ? "back" : "close_page",
    mode: replaces ? "replace" : "modal",
    transition: "scale-fade",
  };

  // A square canvas is not portrait.
  const isPortrait = H > W;
  // The margins are rounded first and the frame takes what is left, so both sides match: 1280 ×
  // 0.09 gives 115, and 1280 − 2 × 115 = 1050.
  const padX = round(W * (isPortrait ? 0.05 : 0.09));
  const padY = round(H * (isPortrait ? 0.09 : 0.08));
  const frame = { x: padX, y: padY, w: W - 2 * padX, h: H - 2 * padY };
  // Leaves 24 at each side, 86 above for the title, and 108 − 86 = 22 below. The default canvas
  // gives a room of 1002 × 496 at 139, 144.
  const room: Room = {
    isPortrait,
    frame,
    x: padX + 24,
    y: padY + 86,
    w: frame.w - 48,
    h: frame.h - 108,
  };

  const drafts: Draft[] = [
    {
      id: "frame",
      type: "panel",
      name: `${title}主底板`,
      ...frame,
      zIndex: 1,
      variant: "modal-frame",
      anchor: "center",
    },
    {
      id: "title",
      type: "title-banner",
      name: "子页主标题",
      text: title,
      subtitle: `${name} · 双击标题可直接修改文字`,
      x: padX + round(frame.w * 0.14),
      y: padY + 14,
      w: round(frame.w * 0.72),
      h: 58,
      zIndex: 5,
      iconKey,
      fontSize: isPortrait ? 24 : 26,
      anchor: "top-center",
    },
  ];
  // Sits 16 from the frame's top and right edges: 64 is its width of 48 and that margin.
  if (addReturnButton)
    drafts.push({
      id: "close",
      type: "icon-button",
      name: replaces ? "返回上级按钮" : "关闭弹窗按钮",
      text: replaces ? "返回" : "关闭",
      x: padX + frame.w - 64,
      y: padY + 16,
      w: 48,
      h: 48,
      zIndex: 20,
      iconKey: replaces ? "back" : "close",
      variant: "danger-icon",
      anchor: "top-right",
      action: leave,
      sounds: { hover, click: builtinSound("builtin-sfx-close-soft", 0.75) },
    });
  drafts.push(...bodyFor({ title, kind, iconKey, leave }, room));

  // The page's id goes before each draft's, because ids like "frame" and "title" are the same on
  // all sub-pages.
  const page = {
    id: pageId,
    name: title,
    kind,
    role: "subpage",
    parentPageId,
    displayMode: replaces ? "replace" : "modal",
    transition: "scale-fade",
    dimBackdrop: !replaces,
    sounds: {
      open: builtinSound("builtin-sfx-open-scroll", 0.68),
      close: builtinSound("builtin-sfx-close-soft", 0.62),
    },
    widgets: drafts.map((draft) => ({ ...draft, id: `${pageId}_${draft.id}` })),
  };
  // The normaliser must get the canvas that the boxes were worked out for, defaults included.
  return normalizePage(page, 0, { canvasWidth: W, canvasHeight: H });
}

/**
 * Shop and gacha share a layout and differ in their offers. A kind without a case, "custom" among
 * them, gets the general body, which looks up its tabs and button text by kind.
 */
function bodyFor(subject: Subject, room: Room): Draft[] {
  switch (subject.kind) {
    case "inventory":
      return inventoryBody(room);
    case "shop":
      return offersBody(shopOffers, room);
    case "gacha":
      return offersBody(gachaOffers, room);
    case "settings":
      return settingsBody(subject, room);
    default:
      return generalBody(subject, room);
  }
}

/**
 * The labels are given twice, joined in `text` and as a list in `props`, and both come from the
 * same array. The bar's 42 fits in the 54 that splitRoom keeps free above its blocks.
 */
const tabs = (labels: readonly string[], name: string, { x, y, w }: Room): Draft => ({
  id: "tabs",
  type: "tab-bar",
  name,
  text: labels.join("|"),
  x,
  y,
  w,
  h: 42,
  zIndex: 6,
  props: { tabs: labels, activeIndex: 0 },
  sounds: tabSound,
});

/** Two blocks: beside each other, or one above the other on a portrait page. */
function splitRoom({ isPortrait, x, y, w, h }: Room, share: { w: number; h: number }, inset: number) {
  // `inset` counts only side by side, and of `share` only the one for the direction in use.
  const first = isPortrait
    ? { x, y: y + 54, w, h: round(h * share.h) }
    : { x, y: y + 54, w: round(w * share.w), h: h - inset };
  // Takes what the first block and the gap leave, so rounding loses nothing. Portrait: 68 is 54
  // for the tabs and the gap of 14, and the block ends at the room's bottom. Landscape, inventory:
  // 1002 − 621 − 18 = 363.
  const second = isPortrait
    ? { x, y: y + 54 + first.h + 14, w, h: h - 68 - first.h }
    : { x: x + first.w + 18, y: y + 54, w: w - first.w - 18, h: h - inset };
  return { first, second };
}

export const SAMPLE_ITEMS = [
  { name: "青霜剑", iconKey: "sword", count: "Lv.9", rarity: "legendary" },
  { name: "玄铁护盾", iconKey: "shield", count: "+6", rarity: "epic" },
  { name: "聚灵丹", iconKey: "potion", count: "x24", rarity: "rare" },
  { name: "碧玉灵石", iconKey: "gem", count: "x99", rarity: "epic" },
  { name: "古籍残卷", iconKey: "book", count: "x5", rarity: "rare" },
  { name: "强化矿石", iconKey: "anvil", count: "x42", rarity: "common" },
] as const;

function inventoryBody(room: Room): Draft[] {
  const { first, second } = splitRoom(room, { w: 0.62, h: 0.52 }, 56);
  // Keeps 58 free for the button: a gap of 10, its height of 46 and 2 to spare. A block of 440
  // gives a card of 382. Below a block height of 198 the minimum wins, and the button moves down
  // with the card. The value has to come after the spread of `second`, whose own height it
  // replaces.
  const detailHeight = Math.max(140, second.h - 58);
  return [
    tabs(["全部", "装备", "丹药", "材料", "任务"], "背包分类页签", room),
    {
      id: "grid",
      type: "slot-grid",
      name: "道具背包格子",
      ...first,
      zIndex: 6,
      props: { cols: room.isPortrait ? 4 : 5, rows: 4, items: SAMPLE_ITEMS },
    },
    {
      id: "detail",
      type: "card",
      name: "物品详情卡片",
      text: "青霜古剑 · 传说神兵",
      subtitle: "攻击 +380 · 暴击率 +12%\n剑身凝结霜寒灵气，挥斩时附带破甲冰痕。",
      ...second,
      h: detailHeight,
      zIndex: 6,
      iconKey: "sword",
      badge: "传说",
    },
    {
      id: "use_btn",
      type: "button",
      name: "装备 / 使用按钮",
      text: "立即装备",
      x: second.x,
      y: second.y + detailHeight + 10,
      w: second.w,
      h: 46,
      zIndex: 8,
      iconKey: "spark",
      variant: "primary",
      sounds: { hover, click: confirm },
      effects: [shimmer],
    },
  ];
}

/**
 * All five parts are strings, so the compiler does not notice two that are swapped; offersBody
 * reads them by position.
 */
type Offer = readonly [title: string, subtitle: string, badge: string, icon: string, buy: string];

/**
 * The first offer of a list is the one whose button is highlighted and shimmers.
 */
const gachaOffers: readonly Offer[] = [
  ["限定 UP · 青莲剑仙", "10 连必得传说角色或神兵", "UP 概率提升", "star", "十连招募 · 1600"],
  ["常驻仙缘卡池", "每日首次免费祈愿一次", "免费 1 次", "spark", "单次祈愿 · 160"],
  ["神兵锻造池", "定向定轨绝世神兵", "定轨中", "sword", "铸剑祈愿 · 160"],
];

const shopOffers: readonly Offer[] = [
  ["每日特惠礼包", "灵石 ×680 · 聚灵丹 ×10", "3 折", "gem", "¥ 6 购买"],
  ["宗门秘宝匣", "随机开出史诗~传说神兵", "热卖", "bag", "300 灵石"],
  ["神兵淬炼石 ×20", "强化武器与防具必备素材", "限购 5 次", "anvil", "12000 金币"],
];

function offersBody(offers: readonly Offer[], { isPortrait, x, y, w, h }: Room): Draft[] {
  const gap = 16;
  const columns = isPortrait ? 1 : offers.length;
  // Rounded down so that the cards never outgrow the room: 3 × 323 and two gaps make 1001 of 1002.
  const cardW = Math.floor((w - gap * (columns - 1)) / columns);
  // Portrait divides the height by three whatever the list's length, so a list for this layout
  // should hold three offers. A height of 942 gives slots of 303.
  const slotH = isPortrait ? Math.floor((h - 2 * gap) / 3) : h - 72;
  // Makes room for the buy button under the card. In portrait, gap and button need 8 + 42 = 50 but
  // only 46 is taken off, so the button reaches 4 into the gap of 16 between slots.
  const cardH = Math.max(110, slotH - (isPortrait ? 46 : 54));
  // Card and button of one offer share its index in their ids and stay next to each other in the
  // list.
  return offers.flatMap(([title, subtitle, badge, iconKey, buy], i): Draft[] => {
    const left = isPortrait ? x : x + i * (cardW + gap);
    const top = isPortrait ? y + i * (slotH + gap) : y + 8;
    return [
      {
        id: `card_${i}`,
        type: "card",
        name: `商品卡片 ${i + 1}`,
        text: title,
        subtitle,
        badge,
        iconKey,
        x: left,
        y: top,
        w: cardW,
        h: cardH,
        zIndex: 6,
      },
      {
        id: `buy_${i}`,
        type: "button",
        name: `购买按钮 ${i + 1}`,
        text: buy,
        x: left + 10,
        y: top + cardH + 8,
        w: cardW - 20,
        h: 42,
        zIndex: 8,
        iconKey: "coin",
        variant: i === 0 ? "primary" : "default",
        sounds: { hover, click: confirm },
        effects: i === 0 ? [shimmer] : [],
      },
    ];
  });
}

const settingRows = [
  ["画面分辨率与抗锯齿", "高画质 · 60 FPS 流畅模式", "极高"],
  ["主音量与界面交互音效", "开启按钮点击与弹窗展开拟音", "85%"],
  ["背景音乐与环境氛围声", "主城古琴与野外风声混音", "70%"],
  ["战斗特效与震屏反馈", "开启全屏技能辉光与受击反馈", "已开启"],
] as const;

/**
 * Rows have a fixed step of 74, which is 62 and a gap of 12, and do not look at the room's height.
 * The button is placed from the frame's bottom instead: 58 + 604 − 68 = 594.
 */
function settingsBody({ leave }: Subject, { frame, x, y, w }: Room): Draft[] {
  return [
    ...settingRows.map(([title, subtitle, badge], i) => ({
      id: `row_${i}`,
      type: "toggle-row",
      name: title,
      text: title,
      subtitle,
      badge,
      x: x + 8,
      y: y + 74 * i,
      w: w - 16,
      h: 62,
      zIndex: 6,
      sounds: tabSound,
    })),
    {
      id: "save_btn",
      type: "button",
      name: "保存设置按钮",
      text: "保存并返回",
      x: frame.x + round((frame.w - 220) / 2),
      y: frame.y + frame.h - 68,
      w: 220,
      h: 46,
      zIndex: 9,
      iconKey: "gear",
      variant: "primary",
      action: leave,
      sounds: { click: builtinSound("builtin-sfx-confirm-chime", 0.75) },
    },
  ];
}

/**
 * For kinds that reach generalBody. One that is not listed gets the three general tabs there.
 */
const TABS_BY_KIND: ReadonlyMap<string, readonly string[]> = new Map(
  Object.entries({
    character: ["基础属性", "神兵装备", "境界突破", "外观时装"],
    quest: ["主线剧情", "每日悬赏", "宗门奇遇", "成就奖励"],
    skills: ["剑法绝学", "身法轻功", "心法被动", "连招配置"],
    dungeon: ["翠竹秘境", "玄冰古墓", "熔火地宫", "无尽试炼"],
    forge: ["武器强化", "宝石镶嵌", "词条洗炼", "图纸打造"],
    social: ["在线好友", "宗门成员", "附近玩家", "黑名单"],
    rank: ["综合战力", "秘境速通", "竞技场", "宗门威望"],
    mail: ["系统邮件", "奖励附件", "活动公告"],
    worldmap: ["青云州", "雪域荒原", "赤炎火山", "东海群岛"],
    profile: ["角色名片", "称号徽章", "战绩总览"],
  }),
);

/**
 * Kinds whose main button says something of its own; the others show the general confirmation.
 */
const CONFIRM_BY_KIND: ReadonlyMap<string, string> = new Map([
  ["quest", "一键领取奖励"],
  ["dungeon", "开始挑战"],
  ["forge", "立即强化"],
]);

/**
 * A general body works for any kind, as its texts are made from the title and the two tables have
 * fallbacks.
 */
function generalBody({ title, kind, iconKey }: Subject, room: Room): Draft[] {
  const { first, second } = splitRoom(room, { w: 0.44, h: 0.44 }, 60);
  // As in the inventory, 58 is kept for the button: a block of 436 gives a card of 378, and the
  // button starts at 198 + 378 + 10 = 586.
  const infoHeight = Math.max(100, second.h - 58);
  return [
    tabs(TABS_BY_KIND.get(kind) ?? ["总览", "详情", "奖励"], `${title}页签栏`, room),
    {
      id: "hero_card",
      type: "card",
      name: `${title}主展示卡片`,
      text: `${title}核心展示区`,
      subtitle: "可点击图标重新生成，或双击文字实时修改名称与说明。",
      ...first,
      zIndex: 6,
      iconKey,
      badge: "Lv.60",
    },
    {
      id: "info_card",
      type: "card",
      name: "属性与操作区",
      text: "详细数值与任务目标",
      subtitle: "攻击力 4,820 · 防御 2,160 · 生命 28,500\n当前进度 80% · 满足进阶条件",
      ...second,
      h: infoHeight,
      zIndex: 6,
      iconKey: "spark",
    },
    {
      id: "cta",
      type: "button",
      name: "主确认按钮",
      text: CONFIRM_BY_KIND.get(kind) ?? "确认操作",
      x: second.x,
      y: second.y + infoHeight + 10,
      w: second.w,
      h: 46,
      zIndex: 8,
      iconKey,
      variant: "primary",
      sounds: { hover, click: confirm },
      effects: [builtinEffect("builtin-fx-click-burst")],
    },
  ];
}
