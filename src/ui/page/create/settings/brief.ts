import { html, nothing, type TemplateResult } from "lit-html";
import { glyph } from "../../../../common/page/icon.ts";
import { hideAlert } from "../../form-alerts.ts";
import type { Page } from "../../page.ts";
import type { PageState } from "../../state.ts";
import { onUiQuickPromptInput, matchSoon } from "../brief-match.ts";
import { composerView } from "../composer/composer-view.ts";
import { changeWizard } from "../draft.ts";
import { openRefMapPicker } from "../maps.ts";
import { QS_UI_EXAMPLES } from "../quick-start.ts";
import { submitConceptWizard } from "../submit.ts";

function generateOnCtrlEnter(event: KeyboardEvent, page: Page): void {
  if (event.key !== "Enter" || !(event.ctrlKey || event.metaKey)) return;
  if (event.isComposing || event.keyCode === 229) return; // the key is the input method's
  event.preventDefault();
  onUiQuickPromptInput(page);
  submitConceptWizard(page);
}

function tryExample(prompt: string, page: Page): void {
  hideAlert(page.store, "wiz-step1-alert");
  changeWizard(page, { prompt, quickPresetManual: false, screenManual: false, orientManual: false });
  onUiQuickPromptInput(page);
}

export const briefSection = ({ sources }: PageState, page: Page): TemplateResult =>
  html`<section class="q-brief">
    <header class="step-head">
      <b class="num">1</b>
      <h3>一句话描述你想要的界面</h3>
    </header>
    ${composerView("main", page, {
      tools: sources.maps.connected
        ? html`<button
            id="wiz-quick-refmap-btn"
            class="btn quiet small"
            @click=${() => openRefMapPicker(page)}
          >
            ${glyph("🗺", "ws-map")} 参考地图
          </button>`
        : nothing,
      onInput() {
        hideAlert(page.store, "wiz-step1-alert");
        matchSoon(page);
      },
      onKey: (event) => generateOnCtrlEnter(event, page),
    })}
    <p class="note">
      支持多张参考图，可 Ctrl+V 粘贴截图、复制的图片文件或网页图片；Ctrl+Enter 直接生成
    </p>
    <div id="wiz-qs-examples" class="chips">
      <span class="note">试试：</span>
      ${QS_UI_EXAMPLES.map(
        (example) => html`<button class="chip" @click=${() => tryExample(example, page)}>${example}</button>`,
      )}
    </div>
  </section>`;
