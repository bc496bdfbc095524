import { html, nothing, type TemplateResult } from "lit-html";
import { closeDialog, dialogOf } from "../../../../common/page/dialog-view.ts";
import { glyph, icon } from "../../../../common/page/icon.ts";
import type { UiProject } from "../../../contract.ts";
import { computeCascadeGraph } from "../../../model/ui-model.served.ts";
import type { Page, View } from "../../page.ts";
import { TRANSITIONS } from "../inspector/behaviour.ts";
import { openToolDialog, toolDialogView } from "../tool-dialog.ts";

const DIALOG = "cascade-dialog";

export function openCascadeDialog(page: Page): void {
  if (page.store.state.currentProject) openToolDialog(page, DIALOG);
}

export const cascadeDialogView: View = ({ currentProject: project, selectedWidgetId }, page) => {
  const { tools, editor } = page;
  const closing = (go: () => void) => () => {
    dialogOf(DIALOG).close();
    go();
  };
  return toolDialogView(page, {
    id: DIALOG,
    subtitle: "点击页面可直接跳转编辑",
    title: "页面层级与自动级联关系图",
    body: () => project && body(page, project),
    foot: html`<button
        id="cascade-add-subpage-btn"
        class="btn"
        @click=${closing(() => tools.openCreateSubpageDialog({ triggerWidgetId: selectedWidgetId ?? "" }))}
      >
        ${glyph("＋", "plus", "")} 新建子页面
      </button>
      <button id="cascade-playtest-btn" class="btn" @click=${closing(() => editor.isPlaytesting() || editor.togglePlaytest())}>
        ${glyph("▶", "play", "")} 立即交互试玩
      </button>
      <span class="grow"></span>
      <button class="btn primary" @click=${closeDialog}>完成</button>`,
  });
};

function body({ store, editor }: Page, project: UiProject): TemplateResult {
  const { nodes, edges } = computeCascadeGraph(project);
  const nameOf = (pageId: string) => nodes.find(({ id }) => id === pageId)?.name ?? pageId;
  const show = (pageId: string) => () => {
    editor.showPage(pageId);
    dialogOf(DIALOG).close();
  };
  return html`<div id="cascade-graph-canvas" class="cascade-pages">
      ${nodes.map(({ id, name, role, displayMode, widgetCount }) => {
        const isRoot = role !== "subpage";
        const kind = isRoot ? "主页面" : displayMode === "replace" ? "全屏子页" : "弹窗子页";
        return html`<button
          data-cascade-jump=${id}
          class=${`row page ${isRoot ? "" : "sub"}`}
          aria-current=${id === store.state.activePageId ? "page" : nothing}
          @click=${show(id)}
        >
          ${isRoot ? glyph("⌂", "home", "") : glyph("↳", "subpage", "")}<span class="grow"
            ><strong class="cut">${name}</strong
            ><span class="note">${kind} · ${widgetCount} 个部件</span></span
          >
        </button>`;
      })}
    </div>
    <div id="cascade-links" class="cascade-links">
      ${edges.map(
        ({ fromPageId, toPageId, widgetName, reverse, transition }) =>
          html`<p class="row">
            <span class="cut">${nameOf(fromPageId)}</span><span class="badge cut">[${widgetName}]</span
            ><span class="way"
              >${reverse ? glyph("↩", "undo") : glyph("──▶", "arrow")} ${reverse ? "返回" : "打开"}</span
            ><span class="cut grow">${nameOf(toPageId)}</span><span class="note"
              >${TRANSITIONS.find(({ id }) => id === transition)?.name}</span
            >
          </p>`,
      )}
      ${
        edges.length === 0
          ? html`<p class="inline note">
              ${icon("cascade")}当前尚无级联连线。可选中任意按钮并在右侧「级联跳转动作」中绑定或一键新建子页面。
            </p>`
          : nothing
      }
    </div>`;
}
