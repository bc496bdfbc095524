import { toast } from "../../../common/page/toast.ts";
import type { Page } from "../page.ts";
import { chosenView, fitToView } from "./canvas.ts";

export function togglePlaytest(page: Page): void {
  const { store, editor } = page;
  const { stage } = editor;
  const { currentProject } = store.state;
  if (!stage || !currentProject) return;
  if (stage.playtestMode) return stage.exitPlaytest();
  editor.closeInlineTextEditor();
  store.set({ selectedWidgetId: undefined, quickbarOpen: false, editingView: chosenView(page) });
  stage.enterPlaytest(currentProject.pages[0]?.id ?? null);
  fitToView(page); // nothing lies over the canvas now
  toast("已进入交互试玩：点击按钮打开子页，点右上关闭按钮、外侧遮罩或按 Esc 可关闭子页！");
}

/** Plays a sub-page as it is opened from its parent, to try how it closes. */
export function playSubpage(page: Page): void {
  const { store, openDocument, editor } = page;
  const subpage = openDocument.getActivePage();
  if (!editor.isPlaytesting()) togglePlaytest(page);
  const { stage } = editor;
  const pages = store.state.currentProject?.pages ?? [];
  const parent = pages.find(({ id }) => id === subpage?.parentPageId) ?? pages[0];
  if (!stage || !parent || subpage?.role !== "subpage") return;
  const enterTime = performance.now();
  stage.playtestStack = [
    { pageId: parent.id, enterTime, transition: "none" },
    { pageId: subpage.id, enterTime, transition: subpage.transition || "scale-fade" },
  ];
  stage.callbacks.onPlaytestStackChange([...stage.playtestStack]);
}
