import { html, noChange, nothing, type TemplateResult } from "lit-html";
import { glyph, icon } from "../../../common/page/icon.ts";
import type { UiProject } from "../../contract.ts";
import type { Page, View } from "../page.ts";
import { fitToView } from "./canvas.ts";
import { exportView } from "./exports/export-dialog.ts";
import { inspectorView } from "./inspector/inspector.ts";
import { layersView } from "./layers/layer-list.ts";
import { pageTreeView } from "./pages/page-tree.ts";
import { paletteView } from "./pages/palette.ts";
import { pixelView } from "./pixel-dialog.ts";
import { playSubpage } from "./playtest.ts";
import { quickbarView } from "./quickbar.ts";
import { saveMenuView } from "./save-menu.ts";
import type { EditorState } from "./state.ts";
import { fontFileInput } from "./text/fonts.ts";
import { inlineTextView } from "./text/inline-text.ts";
import { wordartFileInput } from "./text/wordart-upload.ts";
import { qualityOf, topBarView } from "./top-bar.ts";

/** The canvas stays in the document once it is there: the stage lives as long as the page. */
const editorView: View = ({ editing, currentProject, waitingFor }, page) => {
  if (!currentProject) return nothing;
  const drawn = <T>(view: (page: Page, project: UiProject) => T) =>
    editing ? view(page, currentProject) : noChange;
  return html`<div class="canvas-editor tool" ?hidden=${!editing} ?inert=${waitingFor !== undefined}>
    ${drawn(topBarView)}
    <section class="panel pages" aria-label="页面、部件与素材">${drawn(leftPanel)}</section>
    <main class="canvas-well well">
      <canvas id="ui-canvas"></canvas>
      ${drawn(overCanvas)}
    </main>
    ${drawn(inspectorView)} ${drawn(statusBar)} ${fontFileInput(page)} ${wordartFileInput(page)}
  </div>`;
};

const TABS: readonly (readonly [tab: EditorState["leftTab"], name: string])[] = [
  ["pages", "页面与级联"],
  ["widgets", "添加部件"],
  ["media", "特效与音效"],
];

function leftPanel(page: Page, project: UiProject): TemplateResult {
  const { store, media, editorJobs } = page;
  const { leftTab } = store.state;
  return html`<div class="pane-tabs">
      <div class="segmented wide">
        ${TABS.map(
          ([tab, name]) =>
            html`<button data-left-tab=${tab} aria-pressed=${tab === leftTab} @click=${() => store.set({ leftTab: tab })}>
              ${name}
            </button>`,
        )}
      </div>
    </div>
    <div id=${`left-pane-${leftTab}`} class="left-pane">
      ${leftTab === "pages" ? pageTreeView(page, project) : leftTab === "widgets" ? paletteView(page) : media.mediaPaneView()}
    </div>
    ${editorJobs.jobsPanelView()}`;
}

function overCanvas(page: Page, project: UiProject): TemplateResult {
  const { store, editor, editorJobs } = page;
  const { stage } = editor;
  const zoom = (change: () => void) => () => {
    change();
    store.touch();
  };
  return html`<div class="canvas-bars">${waitingBar(page)} ${playtestBar(page, project)} ${subpageBar(page)} ${editorJobs.activeJobView()}</div>
    ${store.state.playtest ? nothing : layersView(page)} ${quickbarView(page)} ${inlineTextView(page)}
    <span class="zoom btn-group">
      <button
        id="zoom-out-btn"
        class="icon-btn filled"
        aria-label="缩小"
        title="缩小"
        @click=${zoom(() => stage?.setZoom(stage.zoom * 0.85))}
      >
        ${glyph("－", "minus")}
      </button>
      <output id="zoom-label" class="btn num">${Math.round((stage?.zoom ?? 1) * 100)}%</output>
      <button
        id="zoom-in-btn"
        class="icon-btn filled"
        aria-label="放大"
        title="放大"
        @click=${zoom(() => stage?.setZoom(stage.zoom * 1.18))}
      >
        ${glyph("＋", "plus")}
      </button>
      <button
        id="zoom-fit-btn"
        class="icon-btn filled"
        aria-label="适配"
        title="适配"
        @click=${zoom(() => fitToView(page))}
      >
        ${glyph("适配", "fit")}
      </button>
    </span>
    ${saveMenuView(page, project)}`;
}

const waitingBar = ({ store }: Page): unknown =>
  store.state.waitingFor
    ? html`<p class="canvas-bar" role="status"><i class="spinner"></i>${store.state.waitingFor.text}</p>`
    : nothing;

function playtestBar({ store, editor }: Page, { pages }: UiProject): unknown {
  const { playtest } = store.state;
  if (!playtest) return nothing;
  const shown = playtest.map((id) => pages.find((page) => page.id === id));
  const names = shown.map((page, at) => page?.name || playtest[at]);
  return html`<div id="playtest-bar" class="canvas-bar">
    ${icon("play", "small")}<span class="cut">${names.join(" › ")}</span>
    ${
      playtest.length > 1 || shown[0]?.role === "subpage"
        ? html`<button id="playtest-back-btn" class="btn small" @click=${() => editor.playtestBack()}>
            ← 关闭子页 / 返回上级 (Esc)
          </button>`
        : nothing
    }
    <button id="playtest-exit-btn" class="btn small" @click=${() => editor.togglePlaytest()}>退出试玩</button>
  </div>`;
}

function subpageBar(page: Page): unknown {
  const shown = page.openDocument.getActivePage();
  if (shown?.role !== "subpage" || page.store.state.playtest) return nothing;
  const mode = shown.displayMode === "replace" ? "全屏子页" : "弹窗子页";
  return html`<div id="subpage-edit-hud" class="canvas-bar">
    ${glyph("↳ ", "subpage")}<span class="cut">正在编辑子页面：${shown.name}（${mode}）</span>
    <button
      id="subpage-back-main-btn"
      class="btn small"
      @click=${() => page.editor.returnToParentOrMainPage()}
    >
      ← 关闭并返回主界面
    </button>
    <button id="subpage-quick-playtest-btn" class="btn small" @click=${() => playSubpage(page)}>▶ 试玩关闭</button>
  </div>`;
}

const statusBar = (_: Page, project: UiProject): TemplateResult => {
  const { targetWidth, targetHeight, aspectRatio, referenceMapName } = project;
  return html`<footer class="statusbar">
    <span id="canvas-coords" class="num">坐标: 0, 0</span>
    <span>适配: ${targetWidth}×${targetHeight} (${aspectRatio} · ${qualityOf(project)})</span>
    <span class="needs-maps">参考地图: ${referenceMapName || "未绑定"}</span>
    <span class="push note cut"
      >左键选择拖动/缩放 · Alt+单击级联按钮跳转页面 · 右键弹出快捷栏 · 双击改字 · 空格平移</span
    >
  </footer>`;
};

export const editorViews: readonly View[] = [editorView, exportView, pixelView];
