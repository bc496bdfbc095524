import { clamp } from "../../../../common/model/numbers.ts";
import { toast } from "../../../../common/page/toast.ts";
import type { UiPage, UiProject, UiWidget } from "../../../contract.ts";
import {
  ensureUniqueWidgetLayerName,
  inferDefaultWidgetLayerName,
  isWidgetEffectivelyLocked,
} from "../../../model/ui-model.served.ts";
import type { Page } from "../../page.ts";

/** Changes the selected layer; one step of the history, unless the user is still at it. */
export function mutateSel({ openDocument }: Page, change: (widget: UiWidget) => void, isCommit = true): void {
  const widget = openDocument.getSelectedWidget();
  if (!widget) return;
  change(widget);
  if (isCommit) openDocument.commitEdit();
  else openDocument.markDirty();
}

/** Changes what belongs to all pages, or to the one that is shown. */
export function mutateProject(
  { store, openDocument }: Page,
  change: (project: UiProject, shown: UiPage | undefined) => void,
  isCommit = true,
): void {
  const { currentProject } = store.state;
  if (!currentProject) return;
  change(currentProject, openDocument.getActivePage());
  if (isCommit) openDocument.commitEdit();
  else openDocument.markDirty();
}

/** Says why a locked layer stays as it is. Answers whether it is locked. */
export function refuseLocked({ store, openDocument }: Page, before: string): boolean {
  const page = openDocument.getActivePage();
  if (!page || !isWidgetEffectivelyLocked(openDocument.getSelectedWidget(), page)) return false;
  toast(`当前图层（或其父图层）已锁定，请先解锁后再${before}`, { tone: "warn" });
  store.touch(); // the field shows what is
  return true;
}

export function adjustSelectedIconScale(page: Page, value: number, isCommit = true): void {
  const scale = Math.round(clamp(value || 1, 0.35, 2.2) * 100) / 100;
  mutateSel(page, (widget) => (widget.iconScale = scale), isCommit);
}

export function commitSelectedWidgetLayerName({ openDocument }: Page, typed: string): void {
  const shown = openDocument.getActivePage();
  const widget = openDocument.getSelectedWidget();
  if (!shown || !widget) return;
  const wanted = typed.replace(/\s+/g, " ").trim();
  const otherwise = inferDefaultWidgetLayerName(widget, widget.type);
  const name = ensureUniqueWidgetLayerName(shown, wanted || otherwise, widget.id, otherwise);
  if (name !== widget.name) {
    widget.name = name;
    openDocument.commitEdit();
  }
  if (wanted && name !== wanted.slice(0, 60).trim())
    toast(`同页已存在同名图层，已自动加后缀命名为「${name}」`, { tone: "warn" });
}
