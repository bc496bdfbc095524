/*
 * Makes the documents that a stage is given to draw, from hand-placed pages to pages out of the
 * layout library. The hand-written ones are loose literals that normalizeUiProject turns into a
 * whole UiProject. The library ones come from buildBuiltinLayouts and pass through finish, which
 * writes artwork into the layout it gets and hands the same object on. finishedGame does both: it
 * finishes layouts first and then normalizes their first pages into one project. dialogOnPage
 * builds on finishedPage and adds a separately normalized page.
 */
import type { UiProject, UiWidget } from "../contract.ts";
import { buildBuiltinLayouts } from "../model/layouts/library.ts";
import { normalizeUiProject } from "../model/project.ts";

/** One page with every type of widget, as a game might arrange them. */
export const everyWidget = (artStyle: string, more: Partial<UiProject> = {}): UiProject =>
  normalizeUiProject({
    name: "全部部件",
    artStyle,
    renderStyle: artStyle.includes("pixel") ? "pixel" : "smooth",
    ...more,
    pages: [
      {
        id: "main",
        widgets: [
          {
            type: "avatar",
            x: 20,
            y: 16,
            w: 260,
            h: 80,
            text: "云游剑客",
            subtitle: "Lv.60 · 战力 48,200",
            iconKey: "hero",
          },
          {
            type: "progress-bar",
            x: 20,
            y: 106,
            w: 260,
            h: 52,
            text: "8,420 / 10,000",
            subtitle: "灵力 76%",
            props: { hp: 0.84, mp: 0.76 },
          },
          {
            type: "quest-tracker",
            x: 20,
            y: 168,
            w: 260,
            h: 80,
            text: "主线 · 夜探听雨楼",
            subtitle: "找到失踪的账房先生 (1/3)",
            iconKey: "scroll",
          },
          { type: "minimap", x: 20, y: 258, w: 260, h: 196, text: "落雁坡" },
          {
            type: "chat-box",
            x: 20,
            y: 464,
            w: 260,
            h: 104,
            text: "[世界] 小满：有人组队吗？\n[帮派] 青岚：今晚八点开战\n[系统] 副本已刷新",
          },
          { type: "joystick", x: 20, y: 578, w: 130, h: 130 },
          {
            type: "effect-layer",
            x: 164,
            y: 590,
            w: 116,
            h: 106,
            name: "流萤",
            effects: [
              {
                effectId: "builtin-fx-sparkle",
                kind: "builtin",
                trigger: "always",
                color: "#8be9ff",
                scale: 1.2,
              },
            ],
          },
          {
            type: "title-banner",
            x: 300,
            y: 16,
            w: 580,
            h: 80,
            text: "百宝行囊",
            subtitle: "收藏江湖，不负此行",
            iconKey: "bag",
          },
          {
            type: "tab-bar",
            x: 300,
            y: 106,
            w: 580,
            h: 48,
            text: "装备|材料|丹药|珍藏",
            props: { activeIndex: 1 },
          },
          { type: "panel", x: 300, y: 164, w: 580, h: 380, id: "panel" },
          {
            type: "slot-grid",
            x: 316,
            y: 180,
            w: 360,
            h: 290,
            props: {
              cols: 5,
              rows: 4,
              items: [
                { iconKey: "sword", rarity: "legendary", count: "1" },
                { iconKey: "shield", rarity: "epic", count: "1" },
                { iconKey: "potion", rarity: "common", count: "×24" },
                { iconKey: "gem", rarity: "rare", count: "×8" },
                { iconKey: "book", rarity: "epic", count: "1" },
                { iconKey: "scroll", rarity: "common", count: "×3" },
                { iconKey: "crown", rarity: "legendary", count: "1" },
                { iconKey: "coin", rarity: "rare", count: "×99" },
              ],
            },
          },
          {
            type: "card",
            x: 692,
            y: 180,
            w: 172,
            h: 206,
            text: "青霜剑",
            subtitle: "攻击 +420\n暴击 +12%",
            iconKey: "sword",
            badge: "新",
          },
          { type: "image", x: 692, y: 398, w: 172, h: 72 },
          {
            type: "toggle-row",
            x: 316,
            y: 480,
            w: 300,
            h: 54,
            text: "自动拾取",
            subtitle: "只拾取稀有以上",
            badge: "开启",
          },
          { type: "text-label", x: 632, y: 484, w: 232, h: 46, text: "行囊 28 / 60", fontSize: 22 },
          { type: "button", x: 300, y: 560, w: 180, h: 56, text: "整理行囊", iconKey: "bag" },
          {
            type: "button",
            x: 500,
            y: 560,
            w: 180,
            h: 56,
            text: "立即装备",
            variant: "primary",
            effects: [{ effectId: "builtin-fx-aura", kind: "builtin", trigger: "always", color: "#ffe599" }],
          },
          {
            type: "button",
            x: 700,
            y: 560,
            w: 180,
            h: 56,
            text: "分解",
            variant: "danger",
            iconKey: "anvil",
            effects: [{ effectId: "builtin-fx-shimmer", kind: "builtin", trigger: "always" }],
          },
          { type: "skill-bar", x: 300, y: 628, w: 580, h: 84 },
          { type: "resource-bar", x: 900, y: 16, w: 360, h: 44, text: "128,400|3,620|85" },
          {
            type: "icon-button",
            x: 900,
            y: 74,
            w: 76,
            h: 92,
            text: "邮件",
            iconKey: "mail",
            badge: "9",
            action: { type: "open_page", targetPageId: "page" },
          },
          { type: "icon-button", x: 995, y: 74, w: 76, h: 92, text: "排行", iconKey: "trophy" },
          { type: "icon-button", x: 1090, y: 74, w: 76, h: 92, text: "设置", iconKey: "gear" },
          {
            type: "icon-button",
            x: 1185,
            y: 74,
            w: 76,
            h: 92,
            text: "退出",
            iconKey: "close",
            variant: "danger-icon",
          },
          {
            type: "progress-bar",
            x: 900,
            y: 184,
            w: 360,
            h: 62,
            variant: "boss",
            text: "赤焰魔君",
            subtitle: "狂暴 · 阶段二",
            props: { hp: 0.62 },
          },
          {
            type: "text-label",
            x: 1196,
            y: 262,
            w: 60,
            h: 250,
            text: "山河入梦",
            fontSize: 40,
            textDirection: "vertical",
          },
          { type: "panel", x: 910, y: 270, w: 270, h: 180, id: "tilted", rotY: 28, rotX: 8 },
          {
            type: "title-banner",
            x: 926,
            y: 284,
            w: 238,
            h: 48,
            parentId: "tilted",
            text: "今日秘境",
            fontSize: 24,
          },
          {
            type: "text-label",
            x: 926,
            y: 340,
            w: 238,
            h: 40,
            parentId: "tilted",
            text: "推荐战力 42,000",
            fontSize: 18,
          },
          {
            type: "button",
            x: 970,
            y: 390,
            w: 150,
            h: 46,
            parentId: "tilted",
            text: "进入",
            variant: "primary",
          },
          { type: "skill-bar", x: 1186, y: 524, w: 76, h: 188, showText: false, textMode: "none" },
          {
            type: "card",
            x: 930,
            y: 500,
            w: 170,
            h: 180,
            text: "侠客令",
            subtitle: "限时三日",
            iconKey: "flag",
            rotZ: -8,
          },
        ],
      },
    ],
  });

/** A turned panel with a turned list in it, whose rows are turned again, and a long ribbon that reaches out of both. */
export const turnedGroups = (): UiProject =>
  normalizeUiProject({
    name: "旋转的组",
    artStyle: "western-fantasy",
    pages: [
      {
        id: "main",
        widgets: [
          { id: "flat", type: "panel", x: 60, y: 60, w: 330, h: 600 },
          {
            id: "flat-title",
            parentId: "flat",
            type: "title-banner",
            x: 80,
            y: 80,
            w: 290,
            h: 64,
            text: "平放",
          },
          { id: "roll", type: "panel", x: 470, y: 90, w: 320, h: 300, rotZ: -14 },
          {
            id: "roll-title",
            parentId: "roll",
            type: "title-banner",
            x: 490,
            y: 110,
            w: 280,
            h: 60,
            text: "平面旋转",
          },
          { id: "roll-inner", parentId: "roll", type: "panel", x: 520, y: 190, w: 220, h: 170, rotZ: 14 },
          {
            id: "roll-button",
            parentId: "roll-inner",
            type: "button",
            x: 540,
            y: 210,
            w: 180,
            h: 54,
            text: "转回水平",
          },
          {
            id: "roll-deep",
            parentId: "roll-inner",
            type: "button",
            x: 540,
            y: 284,
            w: 180,
            h: 54,
            text: "再转一次",
            variant: "primary",
            rotZ: 20,
          },
          {
            id: "ribbon",
            parentId: "roll",
            type: "title-banner",
            x: 420,
            y: 380,
            w: 420,
            h: 40,
            text: "伸出边框的长条",
            fontSize: 20,
            rotZ: 35,
          },
          { id: "tilt", type: "panel", x: 850, y: 90, w: 360, h: 420, rotX: 12, rotY: -34 },
          {
            id: "tilt-title",
            parentId: "tilt",
            type: "title-banner",
            x: 870,
            y: 110,
            w: 320,
            h: 64,
            text: "空间旋转",
          },
          { id: "tilt-inner", parentId: "tilt", type: "panel", x: 890, y: 200, w: 280, h: 280, rotY: 48 },
          {
            id: "tilt-grid",
            parentId: "tilt-inner",
            type: "slot-grid",
            x: 905,
            y: 215,
            w: 250,
            h: 250,
            props: {
              cols: 3,
              rows: 3,
              items: [
                { iconKey: "sword", rarity: "epic", count: "1" },
                { iconKey: "potion", rarity: "rare", count: "×5" },
              ],
            },
          },
          {
            id: "alone",
            type: "button",
            x: 520,
            y: 560,
            w: 240,
            h: 64,
            text: "单个按钮",
            variant: "primary",
            rotY: 40,
          },
          {
            id: "alone-card",
            type: "card",
            x: 900,
            y: 520,
            w: 140,
            h: 170,
            text: "卡片",
            iconKey: "gem",
            rotX: 40,
            rotZ: 10,
          },
        ],
      },
    ],
  });

/** A layout of the library as it looks when its artwork is there: scenery behind it, plates cut from a design. */
export function finishedPage(layoutId: string): UiProject {
  // The library is built anew for each call, and the layout found here is itself changed by
  // finish, not a copy of it.
  const layout = buildBuiltinLayouts().find(({ id }) => id === layoutId);
  // An unknown id ends here with its name in the message; otherwise finish would fail on undefined
  // and say nothing of the id. dialogOnPage relies on this too, as its layout id is a fixed
  // string.
  if (!layout) throw new Error(`no layout ${layoutId}`);
  return finish(layout);
}

/** A game of twenty pages of all kinds, none of which leads to another: the editor would mark such buttons. */
export function finishedGame(): UiProject {
  // The index counts what the size filter has let through, so layouts 0, 4, 8 and so on of the
  // 1280 × 720 ones are taken. Twenty pages need at least 77 such layouts, since the last one has
  // index 76; 40 would give ten pages and no error. finish comes after the slice, so that it
  // touches just the chosen ones.
  const layouts = buildBuiltinLayouts()
    .filter(({ canvasWidth, canvasHeight }) => canvasWidth === 1280 && canvasHeight === 720)
    .filter((_, index) => index % 4 === 0)
    .slice(0, 20)
    .map(finish);
  // Takes the first page of each layout. The layout's id is written after the spread and so
  // replaces the page's own id, which keeps pages apart that have the same id in their layouts. An
  // undefined action likewise overrides the one a widget had. The canvas size isn't carried over,
  // which works because the filter above admits a single size.
  return normalizeUiProject({
    artStyle: "guofeng",
    pages: layouts.flatMap(({ id, pages: [page] }) => ({
      ...page,
      id,
      widgets: page?.widgets.map((widget) => ({ ...widget, action: undefined })),
    })),
  });
}

/**
 * Dresses a layout in place and returns it, so that it serves both as a plain call and as the
 * callback of map. Just the first page gets artwork; further pages stay as they were.
 */
function finish(layout: UiProject): UiProject {
  // Comes before the look at the page, so a layout without pages changes its style as well.
  layout.artStyle = "guofeng";
  // This is the page object inside the layout, so what is assigned to it below shows in the
  // returned layout.
  const [page] = layout.pages;
  if (!page) return layout;
  // Only a canvas that is wider than high gets the wide picture: 1280 × 720 does, while 720 × 1280
  // and a square get the tall one. A background the layout had is replaced.
  page.backgroundUrl = layout.canvasWidth > layout.canvasHeight ? "/art/wide.svg" : "/art/tall.svg";
  // Overrides the layout's own value, so that the scenery is equally strong on every finished
  // page.
  page.backdropOpacity = 1;
  // Widgets lie in one flat list and name their group by parentId, so this single loop also
  // reaches those within panels. Types other than the three keep their look. An earlier imageUrl
  // or nineSlice is replaced as a whole, not merged.
  for (const widget of page.widgets)
    if (["panel", "title-banner", "button"].includes(widget.type))
      Object.assign(widget, {
        imageUrl: "/art/plate.svg",
        nineSlice: { enabled: true, left: 44, right: 44, top: 44, bottom: 44 },
      });
  return layout;
}

/** So many small buttons, which lie over each other like tiles. */
export function manyButtons(count: number): UiProject {
  // Chooses the columns so that columns to rows is about 16 to 9, like the canvas. For 144
  // buttons, 144 × 16 / 9 is 256, whose root gives 16 columns and thus 9 rows. Rounding up keeps
  // at least one column for any count from 1.
  const columns = Math.ceil(Math.sqrt((count * 16) / 9));
  // Spreads the buttons over 1200 × 660 whatever their count; count / columns is the number of
  // rows. With 144 the steps are 75 and about 73.3, which leaves gaps. With 2500 there are 67
  // columns and both steps are below 18, so buttons of 30 × 24 overlap. A count of 0 gives useless
  // steps, but no button is made that would use them.
  const [stepX, stepY] = [1200 / columns, (660 * columns) / count];
  // Button 17 of 144 stands in column 1 of row 1, at x 95 and y about 93.3. Places start at 20 and
  // stay below 1220 and 680, so with their own size the buttons end within 1280 × 720.
  return normalizeUiProject({
    artStyle: "guofeng",
    pages: [
      {
        widgets: Array.from({ length: count }, (_, i) => ({
          type: "button",
          x: 20 + (i % columns) * stepX,
          y: 20 + Math.floor(i / columns) * stepY,
          w: 30,
          h: 24,
          text: "战斗",
          fontSize: 10,
        })),
      },
    ],
  });
}

/** A page as the editor mostly has it: 60 widgets, 3 of them with an effect, 20 in two groups that are turned. */
export function busyPage(turn: Partial<Pick<UiWidget, "rotX" | "rotY" | "rotZ">>): UiProject {
  // Taken in turn by index. 58 widgets make nine full rounds and four more, so the first four
  // types come ten times and the last two nine times.
  const types = ["button", "icon-button", "text-label", "card", "resource-bar", "panel"];
  // Ten columns, 124 apart, and rows 115 apart: five full rows and one of eight, the last ending
  // at y 695. Columns 0 and 1 belong to the groups, six widgets to each. Effects fall on indexes
  // 5, 25 and 45, which are a panel, an icon-button and a card. With the two groups below this
  // makes 60 widgets.
  const widgets = Array.from({ length: 58 }, (_, i) => ({
    type: types[i % types.length],
    x: 20 + (i % 10) * 124,
    y: 20 + Math.floor(i / 10) * 115,
    w: 110,
    h: 100,
    text: "攻击力 4,820",
    iconKey: "sword",
    parentId: i % 10 < 2 ? `group-${i % 10}` : "",
    effects: i % 20 === 5 ? [{ effectId: "builtin-fx-aura", kind: "builtin" }] : [],
  }));
  // The ids must match the parentId values above. Each panel encloses its column in page
  // coordinates: group-0 reaches from x 12 to 138 around widgets from 20 to 130, and from y 12 to
  // 702 around all six rows. `turn` goes to the panels alone, so the children turn only through
  // their parent; an empty one leaves the groups flat.
  const groups = [0, 1].map((i) => ({
    id: `group-${i}`,
    type: "panel",
    x: 12 + i * 124,
    y: 12,
    w: 126,
    h: 690,
    ...turn,
    zIndex: 0,
  }));
  // The groups come first in the list, so that each parent stands before its children.
  return normalizeUiProject({ artStyle: "guofeng", pages: [{ widgets: [...groups, ...widgets] }] });
}

/** A main page with a dialog that opens on it. */
export function dialogOnPage(): UiProject {
  // Throws when the library has no layout of this id.
  const project = finishedPage("layout-main-anime-showcase");
  // Normalized by itself, for its pages alone; the other fields of this second project are
  // dropped. The dialog names the first page of the main project as its parent, so that page has
  // to be known before. It doesn't go through finish, hence its panel and button get no plate.
  const { pages } = normalizeUiProject({
    pages: [
      {
        id: "dialog",
        role: "subpage",
        displayMode: "modal",
        parentPageId: project.pages[0]?.id ?? "",
        widgets: [
          { type: "panel", x: 390, y: 180, w: 500, h: 340 },
          {
            type: "title-banner",
            x: 420,
            y: 200,
            w: 440,
            h: 72,
            text: "每日签到",
            subtitle: "第 7 天 · 大奖",
          },
          { type: "card", x: 560, y: 288, w: 160, h: 140, text: "灵玉 ×300", iconKey: "gem" },
          { id: "take", type: "button", x: 540, y: 448, w: 200, h: 56, text: "领取", variant: "primary" },
        ],
      },
    ],
  });
  // Puts the dialog last, so that the main page stays at index 0. The project and its list of
  // pages are new objects, but the pages within are shared with `project`.
  return { ...project, pages: [...project.pages, ...pages] };
}
