// How a built-in layout is written
//
// A file of this folder holds the ten layouts of one kind, in the order of the library. A layout is a few facts and
// `buildWidgets`, which lists its widgets from back to front as short rows:
//
//   buildWidgets: (W, H) => [
//     title([32, 20, 300, 54], "左上任务志标题", "江湖任务志"),
//     close([W - 76, 18, 48, 48]),
//     ...toggleRows("w_quest", [32, 96, 440, 82], 12, "左侧任务", [
//       ["寻访隐士", "青石桥东", "进行中"],
//       ["护送商队", "驿站等候", "可领取"],
//     ]),
//     primary("w_go", [W - 344, H - 98, 312, 64], "右下前往按钮", "立即前往", "compass"),
//   ],
//
// Each row is `type(id, box, layer name, text, …)`; W and H are the canvas, a box is [x, y, width, height] in its
// units. Types with an icon take its key next. The last argument holds whatever else the widget has.
//
// - Layer names say where the widget is and what it does: an AI designer reads them beside the positions. They are
//   unique in their layout.
// - A `moduleId` makes the widget open that module's sub-page, if it has one.
// - Several widgets of one kind are `toggleRows`, `cards`, `sockets`, or a `row`, `column` or `grid` of whatever
//   else; icon buttons of modules are a dock.
// - "关闭", "返回" and "退出" belong to close and return buttons alone: adapted layouts find them by these words.
// - Texts shrink to fit where they are drawn, and subtitles of most types are a single line there.
//
// What each layout has to hold is in testing/layout-table.ts. `npx vitest run src/ui/model/layouts -t <kind or id>`
// tells what makes it unfit: a promise that it breaks, blocks that overlap, texts too small to read.
// `npm run look -- layouts` draws a contact sheet of every kind.
import type { UiWidgetType } from "../../contract.ts";
import type { IconKey } from "../icons.ts";
import type { ControlMode, SubpageKind } from "../screens.ts";
import type { ModuleId } from "../widget-modules.ts";

/** What the layouts of one file have in common. */
interface LayoutKind {
  readonly screenType: string;
  readonly subpageKind?: SubpageKind;
}

interface Layout {
  readonly id: string;
  readonly name: string;
  readonly controlMode: ControlMode;
  readonly genreTag: string;
  readonly aspectRatio: "16:9" | "19.5:9" | "21:9" | "9:16" | "9:19.5";
  readonly description: string;
  readonly buildWidgets: (W: number, H: number) => readonly WidgetDefinition[];
  /** Modules that get a sub-page although no widget names them. */
  readonly extraCascadeModules?: readonly ModuleId[];
}

export interface LayoutDefinition extends LayoutKind, Layout {}

export const layoutsOf = (kind: LayoutKind, layouts: readonly Layout[]): readonly LayoutDefinition[] =>
  layouts.map((layout) => ({ ...kind, ...layout }));

export type Box = readonly [x: number, y: number, w: number, h: number];

export interface WidgetDefinition extends WidgetExtras {
  readonly id: string;
  readonly type: UiWidgetType;
  readonly name: string;
  readonly text: string;
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

export interface WidgetExtras {
  readonly moduleId?: ModuleId;
  readonly subtitle?: string;
  readonly badge?: string;
  readonly iconKey?: IconKey;
  readonly iconScale?: number;
  readonly variant?: "primary" | "danger-icon" | "boss" | "default";
  readonly fontSize?: number;
  readonly textAlign?: "left";
  readonly props?: Readonly<Record<string, unknown>>;
}

const widget = (type: UiWidgetType, id: string, [x, y, w, h]: Box, name: string, text: string) => ({
  id,
  type,
  name,
  text,
  x,
  y,
  w,
  h,
});

const plain =
  (type: UiWidgetType) =>
  (id: string, box: Box, name: string, text: string, extras: WidgetExtras = {}): WidgetDefinition => ({
    ...widget(type, id, box, name, text),
    ...extras,
  });

const withIcon =
  (type: UiWidgetType, fixed: WidgetExtras = {}) =>
  (
    id: string,
    box: Box,
    name: string,
    text: string,
    iconKey: IconKey,
    extras: WidgetExtras = {},
  ): WidgetDefinition => ({ ...widget(type, id, box, name, text), iconKey, ...fixed, ...extras });

/** Reserves an area; its text says for what. */
export const panel = plain("panel");
/** Values of the currencies, divided by "|". */
export const resourceBar = plain("resource-bar");
/** Labels of the tabs, divided by "|". */
export const tabBar = plain("tab-bar");
/** The text is the upper line, the subtitle the lower one. */
export const progressBar = plain("progress-bar");
export const bossBar = (id: string, box: Box, name: string, text: string, subtitle: string) =>
  progressBar(id, box, name, text, { moduleId: "boss-bar", variant: "boss", subtitle });
export const minimap = plain("minimap");
/** One message a line, at most four. */
export const chatBox = plain("chat-box");
export const textLabel = plain("text-label");
export const joystick = (box: Box, name: string) =>
  plain("joystick")("w_stick", box, name, "", { moduleId: "joystick" });
/** The badge is the value on the switch. */
export const toggleRow = plain("toggle-row");
export const card = withIcon("card");
export const button = withIcon("button");
/** For a box too narrow to hold an icon beside the words. */
export const wordButton = plain("button");
/** The main action of a layout. */
export const primary = withIcon("button", { variant: "primary" });
export const iconButton = withIcon("icon-button");
export const questTracker = withIcon("quest-tracker");
/** A name, with level or power as the subtitle. */
export const avatar = (id: string, box: Box, name: string, text: string, extras?: WidgetExtras) =>
  withIcon("avatar")(id, box, name, text, "avatar", extras);

export const title = (box: Box, name: string, text: string, extras: WidgetExtras = {}): WidgetDefinition =>
  plain("title-banner")("w_title", box, name, text, { moduleId: "title-banner", ...extras });

export const close = (box: Box): WidgetDefinition =>
  iconButton("w_close", box, "右上关闭按钮", "关闭", "close", { variant: "danger-icon" });

/** The player's portrait leads to the profile; the subtitle is level or power. */
export const player = (box: Box, name: string, text: string, subtitle: string) =>
  avatar("w_avatar", box, name, text, { moduleId: "player-avatar", subtitle });

/** What the player owns leads to the shop. */
export const currencies = (box: Box, name: string, values: string) =>
  resourceBar("w_res", box, name, values, { moduleId: "currency-bar" });

/** Life is the upper line, what skills cost the lower one. */
export const lifeBar = (box: Box, name: string, life: string, energy: string) =>
  progressBar("w_hp", box, name, life, { moduleId: "hp-mp-bar", subtitle: energy });

export const settings = (box: Box, name: string, text = "设置") =>
  iconButton("w_set", box, name, text, "gear", { moduleId: "btn-settings" });

export const mail = (box: Box, name: string, text = "邮件") =>
  iconButton("w_mail", box, name, text, "mail", { moduleId: "mail-notice" });

/** The entry that stands selected in a run, or is its main action. */
export const primaryIf = (on: boolean): WidgetExtras => ({ variant: on ? "primary" : "default" });

/** An item as icon, rarity and caption: "sword legendary +12". */
export type Slot = `${IconKey} ${"legendary" | "epic" | "rare" | "common"} ${string}`;

export function slotGrid(
  id: string,
  box: Box,
  name: string,
  cols: number,
  rows: number,
  slots: readonly Slot[],
  extras: WidgetExtras = {},
): WidgetDefinition {
  const items = slots.map((slot) => {
    const [iconKey, rarity, ...count] = slot.split(" ");
    return { iconKey, rarity, count: count.join(" ") };
  });
  return { ...widget("slot-grid", id, box, name, ""), props: { cols, rows, items }, ...extras };
}

/** Skills as key, icon and name: "Q sword 流云斩". Without any, the bar shows four of its own. */
export function skillBar(
  id: string,
  box: Box,
  name: string,
  skills: readonly `${string} ${IconKey} ${string}`[] = [],
): WidgetDefinition {
  const drawn = skills.map((skill) => {
    const [key, iconKey, ...label] = skill.split(" ");
    return { name: label.join(" "), key, iconKey };
  });
  return {
    ...widget("skill-bar", id, box, name, ""),
    moduleId: "skill-bar",
    ...(drawn.length > 0 && { props: { skills: drawn } }),
  };
}

/** Entries side by side: entry i stands at x = startX + i × step. */
export const row = <const Entry>(
  startX: number,
  step: number,
  entries: readonly Entry[],
  build: (entry: Entry, x: number, i: number) => WidgetDefinition,
): WidgetDefinition[] => entries.map((entry, i) => build(entry, startX + i * step, i));

/** Entries below each other: entry i stands at y = startY + i × step. */
export const column = row;

/** Entries in lines of `columns`. */
export const grid = <const Entry>(
  columns: number,
  [startX, stepX]: readonly [number, number],
  [startY, stepY]: readonly [number, number],
  entries: readonly Entry[],
  build: (entry: Entry, x: number, y: number, i: number) => WidgetDefinition,
): WidgetDefinition[] =>
  entries.map((entry, i) =>
    build(entry, startX + (i % columns) * stepX, startY + Math.floor(i / columns) * stepY, i),
  );

/** A list: rows of title, explanation and state below each other, `gap` apart. The box is the first one's. They count
 * from `first`, for a list that goes on where a podium ends. */
export const toggleRows = (
  id: string,
  [x, startY, w, h]: Box,
  gap: number,
  name: string,
  entries: readonly (readonly [text: string, subtitle: string, badge: string])[],
  first = 1,
): WidgetDefinition[] =>
  column(startY, h + gap, entries, ([text, subtitle, badge], y, i) =>
    toggleRow(`${id}_${i + first}`, [x, y, w, h], `${name} ${i + first}`, text, { subtitle, badge }),
  );

/** Sockets for equipment, gems or techniques below each other, `gap` apart. The box is the first one's. */
export const sockets = (
  id: string,
  [x, startY, w, h]: Box,
  gap: number,
  name: string,
  entries: readonly (readonly [text: string, iconKey: IconKey])[],
): WidgetDefinition[] =>
  column(startY, h + gap, entries, ([text, iconKey], y, i) =>
    iconButton(`${id}_${i}`, [x, y, w, h], `${name} ${i + 1}`, text, iconKey),
  );

/** Cards in lines of `columns`, `gap` apart. The box is the first one's. */
export const cards = (
  id: string,
  [startX, startY, w, h]: Box,
  columns: number,
  gap: number,
  name: string,
  entries: readonly (readonly [text: string, iconKey: IconKey, subtitle: string, badge: string])[],
  extras: WidgetExtras = {},
): WidgetDefinition[] =>
  grid(columns, [startX, w + gap], [startY, h + gap], entries, ([text, iconKey, subtitle, badge], x, y, i) =>
    card(`${id}_${i + 1}`, [x, y, w, h], `${name} ${i + 1}`, text, iconKey, { subtitle, badge, ...extras }),
  );

/** Title and close button across the top of a portrait page; taller screens begin lower. */
export function portraitTop(W: number, H: number, name: string, text: string): WidgetDefinition[] {
  const y = H > 1280 ? 40 : 24;
  return [title([24, y, W - 108, 54], name, text), close([W - 74, y + 2, 50, 50])];
}

/** An entry of a dock. */
export type DockEntry = readonly [moduleId: ModuleId, label: string, iconKey: IconKey];

const dockButton = (id: string, [moduleId, label, iconKey]: DockEntry, box: Box) =>
  iconButton(id, box, label, label, iconKey, { moduleId });

/** Equal icon buttons side by side, one for each entry. */
export const _iconDockRow = (
  mods: readonly DockEntry[],
  startX: number,
  y: number,
  btnW: number,
  btnH: number,
  gap: number,
): WidgetDefinition[] =>
  mods.map((entry, i) =>
    dockButton(`w_dock_${entry[0]}_${i}`, entry, [
      Math.round(startX + i * (btnW + gap)),
      Math.round(y),
      btnW,
      btnH,
    ]),
  );

/** Equal icon buttons below each other, one for each entry. */
export const _iconDockCol = (
  mods: readonly DockEntry[],
  x: number,
  startY: number,
  btnW: number,
  btnH: number,
  gap: number,
): WidgetDefinition[] =>
  mods.map((entry, i) =>
    dockButton(`w_vcol_${entry[0]}_${i}`, entry, [
      Math.round(x),
      Math.round(startY + i * (btnH + gap)),
      btnW,
      btnH,
    ]),
  );

/** Four or five entries across an upright screen, where the thumb is. */
export const thumbDock = (mods: readonly DockEntry[], y: number, btnH: number): WidgetDefinition[] =>
  mods.length > 4 ? _iconDockRow(mods, 25, y, 122, btnH, 15) : _iconDockRow(mods, 24, y, 150, btnH, 24);
