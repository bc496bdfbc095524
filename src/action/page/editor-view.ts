import { html, type TemplateResult } from "lit-html";
import { onEnter } from "../../common/page/form-fields.ts";
import { glyph, icon } from "../../common/page/icon.ts";
import { libraryView } from "./assets/library-view.ts";
import { bindingsView } from "./bindings-drawer.ts";
import { customActionsView } from "./custom-actions.ts";
import { commitTyping, EDITOR } from "./elements.ts";
import { trackMenuView } from "./floating.ts";
import { inspectorView } from "./inspector/inspector.ts";
import { SAVE_PROBLEM } from "./session.ts";
import { previewView } from "./preview-view.ts";
import type { PageState } from "./state.ts";
import { clipBarView } from "./timeline/clip-bar.ts";
import { timelineView } from "./timeline/timeline-view.ts";
import type { Units } from "./units.ts";

/** A click on any of these is no click beside the objects. */
const busyPlaces =
  "button, input, select, textarea, a, label, .inspector, .tracks, .clip-settings, .binding-panel, .panel-head, .transport";

export function editorView(state: PageState, units: Units): TemplateResult {
  const { notice, errors } = state;
  const deselect = ({ target, currentTarget }: Event) => {
    const isBeside = target !== currentTarget && !(target as Element).closest(busyPlaces);
    if (isBeside && units.editor.selection && !units.stageDrag.running) units.posing.select(null);
  };
  return html`<dialog class="tool editor" id=${EDITOR} aria-label="动作编辑" @click=${deselect}>
    ${topBarView(state, units)} ${libraryView(state, units)} ${previewView(state, units)} ${inspectorView(units)}
    ${timelineView(state, units)}
    <footer class="statusbar">
      <span class="cut" id="notice" role="status" title=${notice.text} ?data-error=${notice.failed}>${notice.text}</span>
      ${clipBarView(units)}
      <span
        ><span class="kbd">空格</span> 播放 / 暂停　<span class="kbd">←</span>
        <span class="kbd">→</span> 逐帧</span
      >
    </footer>
    <div
      class="banner save-problem"
      id=${SAVE_PROBLEM}
      role="alert"
      data-tone="bad"
      ?hidden=${!errors[SAVE_PROBLEM]}
    >
      ${errors[SAVE_PROBLEM]}
    </div>
    ${bindingsView(state, units)} ${trackMenuView(state, units)} ${customActionsView(state, units)}
  </dialog>`;
}

function topBarView({ bindingsOpen }: PageState, { editor, session, bindings }: Units): TemplateResult {
  return html`<header class="editor-top">
    <label class="note" for="editor-name">动作名称</label>
    <input
      class="input editor-name"
      id="editor-name"
      maxlength="100"
      placeholder="输入动作名称"
      autocomplete="off"
      @change=${({ target }: Event) => session.rename((target as HTMLInputElement).value)}
      @keydown=${onEnter(commitTyping)}
    />
    <span class="grow"></span>
    <button
      class="icon-btn"
      id="undo"
      title="撤销（Ctrl+Z）"
      aria-label="撤销"
      ?disabled=${!editor.canUndo}
      @click=${() => session.restoreHistory(false)}
    >
      ${icon("undo")}
    </button>
    <button
      class="icon-btn"
      id="redo"
      title="重做（Ctrl+Y）"
      aria-label="重做"
      ?disabled=${!editor.canRedo}
      @click=${() => session.restoreHistory(true)}
    >
      ${icon("redo")}
    </button>
    <button
      class="btn quiet"
      id="binding-toggle"
      aria-expanded=${bindingsOpen}
      aria-controls="binding-panel"
      @click=${bindings.toggle}
    >
      ${icon("keys")}按键绑定
    </button>
    <button
      class=${editor.character ? "btn primary" : "btn" /* before that, choosing one is */}
      id="save"
      ?disabled=${session.saving}
      aria-busy=${session.saving}
      @click=${session.save}
    >
      ${icon("save")}<span>${editor.dirty ? "保存动作 ·" : "保存动作"}</span>
    </button>
    <button class="icon-btn" id="editor-close" aria-label="关闭动作编辑" @click=${session.confirmEditorExit}>
      ${glyph("×", "close", "")}
    </button>
  </header>`;
}
