import type { UiWidget, UiWidgetAction } from "../../contract.ts";
import type { SubpageWish } from "../../host/contract.ts";
import { normalizeWidget } from "../../model/widget.ts";

const LEAVES: ReadonlySet<string> = new Set(["close_page", "back", "replace_page"]);

/** Sees to it that a sub-page can be left: by what looks like a way out, else by a new button. */
export function addReturnButton(
  widgets: UiWidget[],
  pageId: string,
  { displayMode, parentPageId }: SubpageWish,
  canvasWidth: number,
): void {
  if (widgets.some(({ action }) => LEAVES.has(action.type))) return;
  const isFullScreen = displayMode === "replace";
  const action: UiWidgetAction = {
    type: isFullScreen ? "replace_page" : "close_page",
    targetPageId: isFullScreen ? parentPageId : "",
    mode: isFullScreen ? "replace" : "modal",
    transition: "scale-fade",
  };
  const wayOut = widgets.find(
    ({ name, text, iconKey }) =>
      /关闭|返回|退出|×/.test(name + text) || iconKey === "close" || iconKey === "back",
  );
  if (wayOut) {
    wayOut.action = action;
    return;
  }
  const button = {
    id: `${pageId || "sub"}_return`,
    type: "icon-button",
    name: isFullScreen ? "返回主界面" : "关闭窗口",
    text: "",
    textMode: "none",
    iconKey: isFullScreen ? "back" : "close",
    variant: "danger-icon",
    x: isFullScreen ? 28 : canvasWidth - 76,
    y: 24,
    w: 46,
    h: 46,
    zIndex: 999,
    action,
  };
  widgets.push(normalizeWidget(button, widgets.length));
}
