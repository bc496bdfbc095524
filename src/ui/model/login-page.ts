/*
 * Builds the login page and returns it normalized. A layout that is handed in is tried first: its
 * widgets are rescaled, renamed and given new actions. If that yields no widgets, a fixed set is
 * computed from the canvas size instead. Both routes read the same settled options, so the links
 * and the title follow the same project, and both end in the same page normalization.
 */
import { fieldsOf, listOf, textOf } from "../../common/fields.ts";
import type { UiPage, UiWidget, UiWidgetAction } from "../contract.ts";
import { isLoginStartTriggerWidget, startAction } from "./cascades.ts";
import { builtinEffect } from "./effects.ts";
import { normalizePage } from "./page.ts";
import { builtinSound } from "./sounds.ts";
import { asText, numberOr, round } from "./values.ts";
import { normalizeWidget } from "./widget.ts";

export interface LoginPageOptions {
  readonly pageId?: string;
  readonly pageName?: string;
  readonly canvasWidth?: number;
  readonly canvasHeight?: number;
  readonly mainPageId?: string;
  readonly gameTitle?: string;
  /** A project whose first page is the design; without widgets on it, the built-in one is used. */
  readonly loginLayout?: unknown;
  readonly noticeSubpageId?: string;
  readonly settingsSubpageId?: string;
}

/**
 * The options once defaults are filled in. The layout stays apart, because it has no default and
 * its shape is unknown until it is read.
 */
type Settled = Required<Omit<LoginPageOptions, "loginLayout">>;

/**
 * Several widgets can be given this same object, so give a widget a new action instead of changing
 * fields of the one it has.
 */
const NO_ACTION: UiWidgetAction = {
  type: "none",
  targetPageId: "",
  mode: "modal",
  transition: "scale-fade",
};

/**
 * An empty page id means that the project has no such page, and the button then does nothing.
 */
const openAction = (targetPageId: string): UiWidgetAction =>
  targetPageId ? { ...NO_ACTION, type: "open_page", targetPageId } : NO_ACTION;

const DEFAULTS: Settled = {
  pageId: "page_login",
  pageName: "登录启动页",
  canvasWidth: 1280,
  canvasHeight: 720,
  mainPageId: "page_main",
  gameTitle: "",
  noticeSubpageId: "",
  settingsSubpageId: "",
};

/** What a layout is chosen for. One that was taken from a game may have that game's login page before it. */
export const mainPageOfLayout = <P extends { readonly id?: unknown }>(pages: readonly P[]): P | undefined =>
  pages.find(({ id }) => id !== DEFAULTS.pageId) ?? pages[0];

/** The page from which players enter the game: an adapted layout, or six widgets of our own. */
export function buildLoginPageScaffold({ loginLayout, ...given }: LoginPageOptions = {}): UiPage {
  // The caller's values win over the defaults, and an empty string counts as given. This matters
  // for the page ids, where empty switches a link off.
  const options = { ...DEFAULTS, ...given };
  const adapted = adaptLoginLayoutToCanvas(loginLayout, options);
  const page = {
    id: options.pageId,
    name: options.pageName,
    kind: "title-screen",
    role: "root",
    displayMode: "root",
    transition: "fade",
    sounds: { open: builtinSound("builtin-sfx-open-scroll", 0.5) },
    widgets: adapted.length > 0 ? adapted : scaffold(options),
  };
  return normalizePage(page, 0, options);
}

/** A layout's widgets on another canvas, with its buttons led to this project's pages. */
function adaptLoginLayoutToCanvas(layout: unknown, options: Settled): UiWidget[] {
  // These are the layout's own canvas sizes, not those in the options. A missing or empty layout
  // ends as an empty list, which makes the caller use the built-in widgets.
  const { canvasWidth, canvasHeight, pages } = fieldsOf(layout);
  const sources = listOf(fieldsOf(listOf(pages)[0]).widgets).map(fieldsOf);
  // The floor of 200 keeps a zero or tiny source size from dividing by zero or blowing the widgets
  // up: 720 / 200 gives at most 3.6 on a canvas 720 wide.
  const sx = options.canvasWidth / Math.max(200, numberOr(canvasWidth, 1280));
  const sy = options.canvasHeight / Math.max(200, numberOr(canvasHeight, 720));
  // The prefix is added once only: "btn_start" becomes "login_btn_start", while "login_title"
  // stays.
  const loginId = (id: string) => (id.startsWith("login_") ? id : `login_${id}`);
  // Original ids, gathered before any is renamed, since a child may come before its parent in the
  // list. A parent that isn't among them is dropped, so no widget points to a missing one.
  const ids = new Set(sources.map(({ id }) => asText(id)).filter(Boolean));

  const widgets = sources.map((source, i) => {
    const parentId = textOf(source.parentId);
    const id = asText(source.id);
    // Positions and sizes stretch separately in each direction, with lower limits that keep small
    // widgets usable. The font takes the smaller of both factors, capped at 1.35, so that text
    // doesn't outgrow its box: 18 * 0.5625 is 10.1, raised to 12.
    const widget = normalizeWidget(
      {
        ...source,
        id: id ? loginId(id) : `login_w_${i + 1}`,
        parentId: ids.has(parentId) ? loginId(parentId) : "",
        x: round(numberOr(source.x, 0) * sx),
        y: round(numberOr(source.y, 0) * sy),
        w: Math.max(28, round(numberOr(source.w, 64) * sx)),
        h: Math.max(24, round(numberOr(source.h, 40) * sy)),
        fontSize: Math.max(12, round(numberOr(source.fontSize, 18) * Math.min(sx, sy, 1.35))),
      },
      i,
    );
    if (widget.type === "title-banner" && options.gameTitle) widget.text = options.gameTitle;
    // The layout's own action is always replaced, because its target belongs to another project.
    // The source is tested as well as the result, since renaming and normalizing may have changed
    // what marks a start control.
    widget.action =
      isLoginStartTriggerWidget(source) || isLoginStartTriggerWidget(widget)
        ? startAction(options.mainPageId)
        : actionOf(widget.moduleId, options);
    return widget;
  });

  // Without this, a layout with no recognized start control would leave players stuck on the page.
  // The chosen widget loses the action it had; a layout with neither kind of button is left as it
  // is.
  if (!widgets.some(({ action }) => action.type === "replace_page")) {
    const start =
      widgets.find(({ type }) => type === "button") ?? widgets.find(({ type }) => type === "icon-button");
    if (start) start.action = startAction(options.mainPageId);
  }
  return widgets;
}

/**
 * Links follow the module id, not the widget id, so adapted layouts and the built-in widgets share
 * this rule.
 */
const actionOf = (moduleId: string, { noticeSubpageId, settingsSubpageId }: Settled): UiWidgetAction => {
  if (moduleId === "mail-notice") return openAction(noticeSubpageId);
  return moduleId === "btn-settings" ? openAction(settingsSubpageId) : NO_ACTION;
};

function scaffold(options: Settled): object[] {
  const { canvasWidth: W, canvasHeight: H, gameTitle, mainPageId } = options;
  // A square canvas is treated as landscape.
  const isPortrait = H > W;
  const pick = (portrait: number, landscape: number) => (isPortrait ? portrait : landscape);
  const centred = (w: number) => round((W - w) / 2);
  // Portrait keeps 48 units free at each side until the title reaches 560. In landscape it takes
  // 44% of the width: 451 of 1024, but 560 of 1280.
  const titleW = pick(Math.min(W - 96, 560), Math.min(560, round(W * 0.44)));
  const startW = pick(Math.min(W - 150, 420), 320);
  // Never narrower than the start button below it: 420 for both on a canvas 720 wide, 340 over 320
  // in landscape.
  const serverW = Math.max(startW, 340);
  // The two icon buttons are placed from the right edge. At width 1280 they start at 1108 and
  // 1186, so with a width of 62 they stand 16 apart. Their offsets and widths have to change
  // together.
  return [
    {
      id: "login_w_logo",
      moduleId: "title-banner",
      type: "title-banner",
      name: "游戏主标题徽标",
      text: gameTitle || "游戏主标题",
      subtitle: "CLICK START TO ENTER GAME",
      x: centred(titleW),
      y: round(H * pick(0.14, 0.16)),
      w: titleW,
      h: pick(104, 96),
      zIndex: 20,
      iconKey: "crown",
      fontSize: pick(34, 38),
      effects: [builtinEffect("builtin-fx-sparkle", "#ffe599")],
    },
    {
      id: "login_w_notice",
      moduleId: "mail-notice",
      type: "icon-button",
      name: "登录页公告按钮",
      text: "公告",
      x: W - pick(156, 172),
      y: 24,
      w: 62,
      h: 68,
      zIndex: 25,
      iconKey: "mail",
      action: actionOf("mail-notice", options),
    },
    {
      id: "login_w_settings",
      moduleId: "btn-settings",
      type: "icon-button",
      name: "登录页设置按钮",
      text: "设置",
      x: W - pick(82, 94),
      y: 24,
      w: 62,
      h: 68,
      zIndex: 26,
      iconKey: "gear",
      action: actionOf("btn-settings", options),
    },
    {
      id: "login_w_server",
      type: "button",
      name: "当前区服 / 账号栏",
      text: "● 推荐区服：一区 · 点击切换",
      x: centred(serverW),
      y: round(H * pick(0.66, 0.64)),
      w: serverW,
      h: 48,
      zIndex: 28,
      iconKey: "compass",
    },
    {
      id: "login_w_start",
      type: "button",
      name: "开始进入游戏主按钮",
      text: "✦ 点击进入游戏",
      x: centred(startW),
      y: round(H * 0.74),
      w: startW,
      h: pick(72, 62),
      zIndex: 30,
      variant: "primary",
      iconKey: "spark",
      fontSize: 22,
      action: startAction(mainPageId),
      sounds: {
        hover: builtinSound("builtin-sfx-hover-soft", 0.45),
        click: builtinSound("builtin-sfx-confirm-chime", 0.78, 1, "确认清越铃音"),
      },
    },
    {
      id: "login_w_ver",
      type: "text-label",
      name: "版本号与健康游戏提示",
      text: "Ver 1.0.0 · 抵制不良游戏，注意自我保护",
      x: isPortrait ? centred(360) : 28,
      y: H - 42,
      w: 360,
      h: 26,
      zIndex: 22,
      fontSize: 13,
      textAlign: isPortrait ? "center" : "left",
    },
  ];
}
