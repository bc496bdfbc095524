import { html, type TemplateResult } from "lit-html";
import { closeDialog, dialogView, errorLine } from "../../common/page/dialog-view.ts";
import { EXIT, EXIT_ERROR, SAVE_AND_EXIT } from "./session.ts";
import type { PageState } from "./state.ts";
import type { Units } from "./units.ts";

/** Asks whoever leaves the editor with unsaved edits. */
export function exitView({ leavesPose, errors, busy }: PageState, { session }: Units): TemplateResult {
  const isSaving = busy.has(SAVE_AND_EXIT);
  return dialogView({
    id: EXIT,
    part: "editor-exit",
    title: "退出动作编辑",
    held: isSaving,
    body: html`<p>要保存当前动作后退出吗？</p>
      <p class="note" id="editor-exit-pose" ?hidden=${!leavesPose}>保存会把当前帧的调整记录为关键帧。</p>
      ${errorLine(EXIT_ERROR, errors)}`,
    foot: html`<button class="btn quiet" autofocus ?disabled=${isSaving} @click=${closeDialog}>取消</button>
      <button class="btn" id="discard-editor-exit" ?disabled=${isSaving} @click=${session.finishEditorExit}>
        不保存退出
      </button>
      <button class="btn primary" id=${SAVE_AND_EXIT} ?disabled=${isSaving} @click=${session.saveAndExitEditor}>
        ${isSaving ? "正在保存…" : "保存并退出"}
      </button>`,
  });
}
