// How the pages of a game lead to each other.
import type { UiWidget, UiWidgetAction } from "../../contract.ts";
import { closeButton } from "../../host/close-button.ts";
import { isLoginStartTriggerWidget, startAction } from "../../model/cascades.ts";
import { leadsBack } from "../../model/heirs.ts";
import { normalizeWidget } from "../../model/widget.ts";
import { ENTRANCES } from "../splitting/layer-widget.ts";
import type { PageDraft, UiSubpagePlanItem } from "./concept-job.ts";

export interface PageSetting {
  readonly mainPageId: string;
  readonly canvas: { readonly width: number; readonly height: number };
  /** The page shows its whole design: what is added must not cover it. */
  readonly skipSplit: boolean;
}

const openAction = ({ id, displayMode }: UiSubpagePlanItem): UiWidgetAction => ({
  type: displayMode === "replace" ? "replace_page" : "open_page",
  targetPageId: id,
  mode: displayMode,
  transition: "scale-fade",
});

/** Has the main page open a further page. */
export function linkFromMainPage({ widgets }: PageDraft, item: UiSubpagePlanItem): void {
  const { triggerWidgetId, moduleId } = item;
  const triggers = widgets.filter(
    (widget) =>
      widget.id === triggerWidgetId ||
      (moduleId && widget.moduleId === moduleId && ENTRANCES.has(widget.type)),
  );
  const first = widgets.find((widget) => moduleId && widget.moduleId === moduleId);
  for (const widget of triggers.length > 0 ? triggers : first ? [first] : [])
    widget.action = openAction(item);
}

/** Gives a further page a way back. */
export function linkBack(
  widgets: UiWidget[],
  item: UiSubpagePlanItem,
  { canvas, skipSplit }: PageSetting,
): void {
  const leaving = widgets.filter(leadsBack);
  for (const { action } of leaving) action.mode = item.displayMode;
  if (leaving.length === 0) widgets.push(closeButton(item, canvas, skipSplit ? 0.12 : 0.9, widgets.length));
}

const NO_START: ReadonlySet<string> = new Set(["mail-notice", "btn-settings"]);

/** Has a login page enter the game. */
export function linkStart(
  widgets: UiWidget[],
  { id }: UiSubpagePlanItem,
  { mainPageId, canvas, skipSplit }: PageSetting,
): void {
  const action = startAction(mainPageId);
  const triggers = widgets.filter((widget) => isLoginStartTriggerWidget(widget, widgets));
  for (const widget of triggers) widget.action = { ...action };
  if (triggers.length > 0) return;
  const buttons = widgets.filter(({ type }) => type === "button");
  const start = buttons.find(({ moduleId }) => !NO_START.has(moduleId)) ?? buttons[0];
  if (start) {
    start.action = action;
    return;
  }
  widgets.push(
    normalizeWidget(
      {
        id: `${id}_start`,
        type: "button",
        variant: "primary",
        name: "点击进入游戏",
        text: "✦ 点击进入游戏",
        textMode: skipSplit ? "none" : "text",
        x: Math.round((canvas.width - 300) / 2),
        y: Math.round(canvas.height * 0.74),
        w: 300,
        h: 62,
        zIndex: 50,
        opacity: skipSplit ? 0.14 : 0.96,
        action,
      },
      widgets.length,
    ),
  );
}

/** What else a login page offers, where the game has a page for it. */
const LOGIN_ENTRIES = [
  ["mail-notice", "mail"],
  ["btn-settings", "settings"],
] as const;

export function linkLoginEntries(login: PageDraft, pages: readonly PageDraft[]): void {
  for (const [moduleId, kind] of LOGIN_ENTRIES) {
    const page = pages.find((each) => each.role === "subpage" && each.kind === kind);
    if (!page) continue;
    for (const widget of login.widgets)
      if (widget.moduleId === moduleId && widget.action.type === "none")
        widget.action = {
          type: "open_page",
          targetPageId: page.id,
          mode: "modal",
          transition: "scale-fade",
        };
  }
}
