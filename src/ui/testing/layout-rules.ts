import { isLoginStartTriggerWidget } from "../model/cascades.ts";
import { resolveUiImageSpec } from "../model/image-spec.ts";
import { ICON_GLYPHS } from "../model/icons.ts";
import type { LayoutDefinition, WidgetDefinition } from "../model/layouts/definition.ts";
import { UI_WIDGET_MODULE_BY_ID } from "../model/widget-modules.ts";
import { unreadableTexts } from "./drawn-text.ts";
import type { PromisedLayout } from "./layout-table.ts";

/** A layout with its widgets laid out. */
export interface LaidOut {
  readonly layout: LayoutDefinition;
  readonly W: number;
  readonly H: number;
  readonly widgets: readonly WidgetDefinition[];
}

export function layOut(layout: LayoutDefinition): LaidOut {
  const { canvasWidth: W, canvasHeight: H } = resolveUiImageSpec({ aspectRatio: layout.aspectRatio });
  return { layout, W, H, widgets: layout.buildWidgets(W, H) };
}

/** Everything that makes a layout unfit for the library, in words for its designer. */
export const complaintsAbout = (laidOut: LaidOut, promised: PromisedLayout): string[] => [
  ...brokenPromises(laidOut, promised),
  ...misplaced(laidOut),
  ...misnamed(laidOut),
  ...falseStarts(laidOut),
  ...laidOut.widgets.flatMap(unreadableTexts),
];

function brokenPromises({ layout, widgets }: LaidOut, promised: PromisedLayout): string[] {
  const named = [...new Set(widgets.flatMap(({ moduleId }) => moduleId ?? []))];
  const leading = (ids: readonly string[]) =>
    ids.filter((id) => UI_WIDGET_MODULE_BY_ID.get(id)?.supportsSubpage);
  const modules =
    layout.screenType === "social-quest" ? named.filter((id) => id !== "title-banner") : leading(named);
  const promises: readonly (readonly [what: string, found: string | number, wanted: string | number])[] = [
    ["ratio", layout.aspectRatio, promised.aspectRatio],
    ["control mode", layout.controlMode, promised.controlMode],
    ["widgets", widgets.length, promised.widgets],
    ["primary widgets", widgets.filter(({ variant }) => variant === "primary").length, promised.primary],
    ["modules", modules.join(", "), promised.modules.join(", ")],
    ["way out", promised.wayOut === "-" ? "-" : wayOut(widgets), promised.wayOut],
  ];
  return promises
    .filter(([, found, wanted]) => found !== wanted)
    .map(([what, found, wanted]) => `${what}: ${found}, not ${wanted}`);
}

function wayOut(widgets: readonly WidgetDefinition[]): string {
  const close = widgets.some(({ iconKey, variant }) => iconKey === "close" && variant === "danger-icon");
  const back = widgets.some(({ type, text }) => type === "icon-button" && text === "返回");
  return [close && "close", back && "back"].filter(Boolean).join("+") || "none";
}

/** Layouts whose design lays one widget over another. */
const OVERLAYS: Readonly<Record<string, (back: WidgetDefinition, front: WidgetDefinition) => boolean>> = {
  // A window: its frame holds everything else.
  "layout-settings-portrait-modal-compact": (back, front) => back.type === "panel" && isInside(front, back),
  // The category tabs begin on the corner of the featured card.
  "layout-shop-featured-grid": (back, front) => back.type === "card" && front.type === "tab-bar",
};

const isInside = (inner: WidgetDefinition, outer: WidgetDefinition) =>
  inner.x >= outer.x &&
  inner.y >= outer.y &&
  inner.x + inner.w <= outer.x + outer.w &&
  inner.y + inner.h <= outer.y + outer.h;

function misplaced({ layout, W, H, widgets }: LaidOut): string[] {
  const isMeant = OVERLAYS[layout.id] ?? (() => false);
  return widgets.flatMap((widget, i) => {
    const { id, x, y, w, h } = widget;
    const overlapping = widgets
      .slice(i + 1)
      .filter(
        (other) =>
          x < other.x + other.w &&
          other.x < x + w &&
          y < other.y + other.h &&
          other.y < y + h &&
          !isMeant(widget, other),
      );
    return [
      ...(x < 0 || y < 0 || x + w > W || y + h > H ? [`${id}: leaves the canvas`] : []),
      ...([x, y, w, h].every(Number.isInteger) ? [] : [`${id}: stands on broken pixels`]),
      ...(w < 24 || h < 24 ? [`${id}: smaller than 24`] : []),
      ...overlapping.map((other) => `${id}: overlaps ${other.id}`),
    ];
  });
}

const WAY_OUT = /关闭|返回|退出/;

function misnamed({ layout, widgets }: LaidOut): string[] {
  const repeated = (values: readonly string[]) => values.filter((value, i) => values.indexOf(value) !== i);
  const ways = widgets.filter(
    ({ id, name, text, iconKey }) =>
      iconKey === "close" ||
      iconKey === "back" ||
      WAY_OUT.test(`${name}${text}`) ||
      /^w_(close|back)$/.test(id),
  );
  const [first, ...later] = ways;
  // Pages that adapt a layout give the close action to the first of them.
  const wrongFirst = first && !/^w_(close|back)$/.test(first.id) && !confirmsAsWayOut(layout, first);
  return [
    ...(/^layout-[a-z0-9-]{1,38}$/.test(layout.id) ? [] : [`id: ${layout.id}`]),
    ...(layout.name.length > 38 ? ["name: longer than 38 characters"] : []),
    ...(layout.genreTag.length > 10 ? ["genreTag: longer than 10 characters"] : []),
    ...repeated(widgets.map(({ id }) => id)).map((id) => `${id}: id used twice`),
    ...repeated(widgets.map(({ name }) => name)).map((name) => `"${name}": layer name used twice`),
    ...widgets.filter(({ id }) => !/^w_[\w-]+$/.test(id)).map(({ id }) => `${id}: ids begin with w_`),
    ...widgets
      .filter(({ iconKey }) => iconKey !== undefined && !Object.hasOwn(ICON_GLYPHS, iconKey))
      .map(({ id, iconKey }) => `${id}: no icon ${iconKey}`),
    ...(wrongFirst ? [`${first.id}: reads as the way out`] : []),
    ...later
      .filter(({ id, name, text }) => !/^w_(close|back)$/.test(id) && WAY_OUT.test(`${name}${text}`))
      .map(({ id }) => `${id}: only ways out may say so`),
  ];
}

/** The result of ten pulls is left through its confirm button. */
const confirmsAsWayOut = (layout: LayoutDefinition, { name, text }: WidgetDefinition) =>
  layout.id === "layout-gacha-ten-pull-result-10" && name.includes("返回") && !WAY_OUT.test(text);

/** What enters the game, by login layout. */
export const START_CONTROLS: Readonly<Record<string, string>> = {
  "layout-builtin-dark-title": "w_start",
  "layout-title-left-menu-console": "w_m1",
  "layout-title-mobile-server-login": "w_enter",
  "layout-title-portrait-casual": "w_play",
  "layout-title-save-slots": "w_enter",
  "layout-title-split-account-box": "w_enter_btn",
  "layout-title-portrait-server-mmorpg": "w_start",
  "layout-title-portrait-anime-kv": "w_tap_start",
  "layout-title-portrait-save-cards": "w_go",
  "layout-title-portrait-faction-create": "w_create_enter",
};

/** In a project, whatever on a login page reads like a start enters the game. */
function falseStarts({ layout, widgets }: LaidOut): string[] {
  if (layout.screenType !== "title-screen") return [];
  const control = START_CONTROLS[layout.id];
  return widgets.flatMap((widget) => {
    const { id, type, variant, moduleId } = widget;
    const starts = isLoginStartTriggerWidget(widget);
    if (id === control) return starts && variant === "primary" ? [] : [`${id}: doesn't read as a start`];
    // "Continue" and "new game" may start as well.
    return starts && (type !== "button" || moduleId) ? [`${id}: reads as a start`] : [];
  });
}

const count =
  (matches: (widget: WidgetDefinition) => boolean, least = 1) =>
  ({ widgets }: LaidOut) =>
    widgets.filter(matches).length >= least;
const ofType = (type: string, least = 1) => count((widget) => widget.type === type, least);
const ofModule = (moduleId: string) => count((widget) => widget.moduleId === moduleId);
const inRuns = (type: string, least: number) =>
  count((widget) => widget.type === type && /\d$/.test(widget.id), least);
const docks = ({ widgets }: LaidOut) =>
  new Set(widgets.filter(({ id }) => id.startsWith("w_dock_")).map(({ y }) => y)).size === 1;
const sideDocks = count(({ id }) => id.startsWith("w_vcol_"));

const largest = (widgets: readonly WidgetDefinition[]) =>
  widgets.toSorted((a, b) => b.w * b.h - a.w * a.h)[0];

/** What layouts of one kind have in common: how many of its ten show the trait. */
export const SHARED_TRAITS: readonly (readonly [
  kind: string,
  trait: string,
  layouts: number,
  shows: (laidOut: LaidOut) => boolean,
])[] = [
  ["login", "a title banner", 10, ofModule("title-banner")],
  ["login", "a server bar", 3, ofModule("btn-worldmap")],
  [
    "login",
    "its start control, without a module",
    10,
    ({ layout, widgets }) =>
      widgets.some(
        ({ id, type, variant, moduleId }) =>
          id === START_CONTROLS[layout.id] && type === "button" && variant === "primary" && !moduleId,
      ),
  ],
  ["main-hud", "one row of docked entries", 10, docks],
  ["main-hud", "docked entries at the sides", 3, sideDocks],
  ["main-hud", "an entry to a map without a page", 4, ofModule("btn-worldmap")],
  ["slg-sim-hud", "a row of docked entries", 7, docks],
  ["slg-sim-hud", "a large reserved area", 3, ofType("panel")],
  ["slg-sim-hud", "grids of units, commands or tools", 2, ofType("slot-grid")],
  ["slg-sim-hud", "an entry to a map without a page", 4, ofModule("btn-worldmap")],
  ["battle-action", "a health bar", 10, ofModule("hp-mp-bar")],
  [
    "battle-action",
    "a boss bar",
    7,
    count(({ variant, moduleId }) => variant === "boss" && moduleId === "boss-bar"),
  ],
  ["battle-action", "a skill entry", 7, ofModule("skill-bar")],
  ["battle-action", "a skill bar", 6, ofType("skill-bar")],
  ["battle-action", "a joystick", 6, ofType("joystick")],
  [
    "battle-action",
    "a main attack key without a module",
    5,
    count(({ type, variant, moduleId }) => type === "icon-button" && variant === "primary" && !moduleId),
  ],
  ["battle-turn", "a hand of cards or heroes", 4, inRuns("card", 4)],
  ["battle-turn", "an enemy", 6, ofModule("boss-bar")],
  ["battle-turn", "an enemy's health bar", 5, count(({ variant }) => variant === "boss")],
  ["battle-turn", "a bench", 2, ofType("slot-grid")],
  ["inventory", "a title banner", 10, ofModule("title-banner")],
  ["inventory", "tabs of categories", 9, ofType("tab-bar")],
  ["inventory", "a grid of items", 9, ofType("slot-grid")],
  ["inventory", "a resource bar", 5, ofType("resource-bar")],
  ["character", "a title banner", 8, ofModule("title-banner")],
  [
    "character",
    "a large showcase",
    8,
    count(({ type, iconKey, iconScale = 1 }) => type === "card" && iconKey === "hero" && iconScale >= 1.5),
  ],
  ["character", "tabs", 7, ofType("tab-bar")],
  ["character", "a resource bar", 5, ofType("resource-bar")],
  ["character", "a bar that stands for life", 1, ofModule("hp-mp-bar")],
  ["skills", "a title banner", 10, ofModule("title-banner")],
  ["skills", "a skill bar", 4, ofModule("skill-bar")],
  ["skills", "a list of skills", 3, inRuns("toggle-row", 5)],
  ["skills", "tabs", 8, ofType("tab-bar")],
  ["skills", "a tree or a demonstration", 3, ofType("panel")],
  ["skills", "skill points", 4, ofType("resource-bar")],
  ["forge", "a title banner", 10, ofModule("title-banner")],
  [
    "forge",
    "a piece of equipment in the middle",
    10,
    count(({ type, iconKey = "" }) => type === "card" && ["sword", "anvil", "crown"].includes(iconKey)),
  ],
  ["forge", "sockets around it", 2, inRuns("icon-button", 6)],
  ["forge", "a strip of materials or parts", 4, count(({ props }) => props?.rows === 1)],
  ["forge", "a bag of gems or equipment", 4, count(({ props }) => Number(props?.rows) > 2)],
  ["shop", "a title banner", 7, ofModule("title-banner")],
  ["shop", "a currency bar", 7, ofModule("currency-bar")],
  ["shop", "a merchant", 2, count(({ type, iconKey }) => type === "card" && iconKey === "avatar")],
  ["shop", "shelves or reward tracks", 5, ofType("slot-grid")],
  ["shop", "a bar that stands for life", 1, ofModule("hp-mp-bar")],
  ["gacha", "a title banner", 6, ofModule("title-banner")],
  ["gacha", "a large poster", 7, count(({ type, iconScale = 1 }) => type === "card" && iconScale >= 1.5)],
  ["gacha", "ten results", 2, inRuns("card", 10)],
  ["gacha", "a ticket bar", 7, ofModule("currency-bar")],
  ["gacha", "a pity bar", 3, ofType("progress-bar")],
  ["gacha", "tabs of pools", 3, ofType("tab-bar")],
  ["quest", "a title banner", 10, ofModule("title-banner")],
  ["quest", "a list of quests or goals", 6, inRuns("toggle-row", 4)],
  ["quest", "chests for activity", 2, inRuns("icon-button", 4)],
  ["quest", "cards of chapters, bounties or trophies", 4, inRuns("card", 3)],
  ["dungeon", "a title banner", 10, ofModule("title-banner")],
  ["dungeon", "a stock that leads to the shop", 6, ofModule("currency-bar")],
  ["dungeon", "a grid of drops", 3, ofType("slot-grid")],
  ["dungeon", "a path of stages", 2, ofType("panel")],
  ["worldmap", "a title banner", 10, ofModule("title-banner")],
  ["worldmap", "a map larger than anything else", 9, ({ widgets }) => largest(widgets)?.type === "panel"],
  ["settings", "a title banner", 10, ofModule("title-banner")],
  ["settings", "volume sliders", 4, ofType("progress-bar", 2)],
  ["profile", "a title banner", 9, ofModule("title-banner")],
  ["profile", "collections", 7, ofType("slot-grid")],
  ["mail", "a title banner", 10, ofModule("title-banner")],
  [
    "mail",
    "a run of mails or notices",
    9,
    (laidOut) => ["toggle-row", "button", "card"].some((type) => inRuns(type, 3)(laidOut)),
  ],
  ["mail", "attachments", 2, ofType("slot-grid")],
  ["social", "a title banner", 9, ofModule("title-banner")],
  ["social", "a chat window", 4, ofType("chat-box")],
  ["social", "a stock of currencies", 3, ofModule("currency-bar")],
  ["rank", "a title banner", 9, ofModule("title-banner")],
  ["rank", "a podium", 3, count(({ id }) => /^w_top[123]$/.test(id), 3)],
  ["rank", "the player's own standing", 9, count(({ id }) => id.startsWith("w_my_"))],
];
