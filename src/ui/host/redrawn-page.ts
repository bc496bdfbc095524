import type { UiPage, UiProject, UiWidget } from "../contract.ts";
import { normalizeWidget } from "../model/widget.ts";

export interface RedrawnPage {
  /** As it was before. */
  readonly page: UiPage;
  readonly project: UiProject;
  /** What the new design was taken apart into, if it was. */
  readonly extractedWidgets?: readonly unknown[] | undefined;
  /** Of the canvas. */
  readonly cw?: number;
  readonly ch?: number;
}

const LEAVE: ReadonlySet<string> = new Set(["close_page", "back"]);
const OPEN: ReadonlySet<string> = new Set(["open_page", "replace_page"]);

/** The widgets of a page after its design was drawn anew: nothing that led to another page or back is lost. */
export function _finalizePageWidgetsAfterRedraw(redrawn: RedrawnPage): UiWidget[] {
  const { page, project, extractedWidgets, cw = 1280, ch = 720 } = redrawn;
  const before = page.widgets ?? [];
  const isNew = Boolean(extractedWidgets?.length);
  const widgets = isNew
    ? (extractedWidgets ?? []).map(normalizeWidget)
    : // The new picture shows through the old places.
      before
        .filter(({ action }) => LEAVE.has(action?.type) || OPEN.has(action?.type))
        .map((widget, index) =>
          normalizeWidget({ ...widget, opacity: LEAVE.has(widget.action.type) ? 0.85 : 0.12 }, index),
        );
  if (page.role === "subpage" || page.kind === "subpage") {
    const targetPageId = page.parentPageId || project.pages?.[0]?.id || "page_main";
    const mode = page.displayMode === "replace" ? "replace" : "modal";
    const leaving = widgets.filter(({ action }) => LEAVE.has(action.type));
    for (const { action } of leaving) Object.assign(action, { targetPageId, mode });
    if (leaving.length === 0) {
      const place = { x: Math.round(cw * 0.87), y: Math.round(ch * 0.08), opacity: isNew ? 0.9 : 0.16 };
      const id = `${page.id || "sub"}_close`;
      widgets.push(normalizeWidget({ id, ...place, ...closeButton(mode, targetPageId) }, widgets.length));
    }
  } else
    for (const old of before) if (OPEN.has(old.action?.type) && old.action.targetPageId) handOn(old, widgets);
  return widgets;
}

/** Gives a widget's way to another page to the first new one that is its like and leads nowhere yet. */
function handOn(old: UiWidget, widgets: readonly UiWidget[]): void {
  const heir = widgets.find(
    (widget) =>
      widget.action.type === "none" &&
      (["moduleId", "name", "text"] as const).some((field) => old[field] && widget[field] === old[field]),
  );
  if (heir) heir.action = structuredClone(old.action);
}

const sound = (soundId: string, name: string, volume: number) => ({
  soundId,
  name,
  kind: "builtin",
  volume,
  pitch: 1,
});

const closeButton = (mode: "modal" | "replace", targetPageId: string) => ({
  type: "icon-button",
  name: mode === "replace" ? "返回上级按钮" : "关闭弹窗按钮",
  text: mode === "replace" ? "返回" : "关闭",
  textMode: "none",
  showText: false,
  iconKey: mode === "replace" ? "back" : "close",
  w: 56,
  h: 56,
  zIndex: 40,
  variant: "danger-icon",
  action: { type: mode === "replace" ? "back" : "close_page", targetPageId, mode, transition: "scale-fade" },
  sounds: {
    hover: sound("builtin-sfx-hover-soft", "轻柔悬停微音", 0.45),
    click: sound("builtin-sfx-close-soft", "页面收起关闭", 0.72),
  },
});
