import { html, nothing, type TemplateResult } from "lit-html";
import { closeButton, closeDialog, errorLine } from "../../../common/page/dialog-view.ts";
import { fileInput, PICTURES } from "../../../common/page/form-fields.ts";
import { glyph } from "../../../common/page/icon.ts";
import { decomposeOptionsView } from "../decompose-options.ts";
import type { Page, View } from "../page.ts";
import type { PageState } from "../state.ts";

import { refMapPickerView } from "./maps.ts";
import { PROTOTYPE, submitQuickPrototypeWizard } from "./quick-prototype.ts";
import { appendRefImagesFromFiles, bucketOf } from "./references/ref-images.ts";
import { advancedSection } from "./settings/advanced.ts";
import { briefSection } from "./settings/brief.ts";
import { kindSection } from "./settings/kind.ts";
import { styleSection } from "./settings/style.ts";
import { importConcept, SUBMIT, submitConceptWizard } from "./submit.ts";
import { wizardWantsLogin } from "./state.ts";

export const WIZARD = "create-ui-dialog";
const ALERT = "wiz-step1-alert";

/** One dialog for the whole way from the first sentence to the finished project. */
const wizardView: View = (state, page) =>
  html`<dialog
    id=${WIZARD}
    class="dialog wizard"
    aria-labelledby="create-ui-title"
    @close=${({ currentTarget }: Event) =>
      // The event comes late: a design that was asked for may have opened it again.
      page.store.set({ wizardOpen: (currentTarget as HTMLDialogElement).open })}
  >
    ${state.wizardOpen ? contentView(state, page) : nothing}
  </dialog>`;

function contentView(state: PageState, page: Page): TemplateResult {
  const { body, foot } =
    state.wizStep === 1
      ? { body: settingsView(state, page), foot: settingsFoot(state, page) }
      : page.confirm.stepView();
  return html`<header class="dialog-heading">
      <h2 id="create-ui-title" tabindex="-1">新建 UI 界面</h2>
      <ol class="steps wizard-steps">
        ${stepTitles(state).map((title, at) => {
          const isCurrent = state.wizStep === at + 1;
          return html`<li
            data-state=${isCurrent ? "current" : state.wizStep > at + 1 ? "done" : ""}
            aria-current=${isCurrent ? "step" : nothing}
            title=${title}
          >
            <span class="cut">${at + 1} ${title}</span>
          </li>`;
        })}
      </ol>
      ${closeButton()}
    </header>
    ${body}
    <footer class="dialog-foot">${foot}</footer>`;
}

const stepTitles = ({ wiz }: PageState): readonly string[] => [
  "风格与布局设定",
  "确认主界面设计图",
  wizardWantsLogin(wiz) ? "确认登录页与子界面" : "确认子界面设计图列表",
  "子界面拆件与完成",
];

const settingsView = (state: PageState, page: Page): TemplateResult =>
  html`<div id="wiz-step-1" class="dialog-body">
    <div class="quick">
      ${briefSection(state, page)} ${kindSection(state, page)} ${styleSection(state, page)}
      <section class="q-split">
        <header class="step-head">
          <b class="num">4</b>
          <h3>拆件设置</h3>
          ${decomposeOptionsView(page, {
            long: true,
            hint: true,
            tip: "由独立的 AI 质检员对照原设计图审核拆件结果：漏拆、粘连、文字残留、抠图脏边、背景未清理等，不合格自动返工",
          })}
          <span class="note push">确认设计图后按此设置分层拆件，之后在确认页也可修改</span>
        </header>
      </section>
      ${advancedSection(state, page)}
    </div>
  </div>`;

function settingsFoot({ busy, errors }: PageState, page: Page): TemplateResult {
  const isSubmitting = busy.has(SUBMIT);
  const isBuilding = busy.has(PROTOTYPE);
  return html`${errorLine(ALERT, errors)}
    <button class="btn quiet" @click=${closeDialog}>取消</button>
    <button
      id="wiz-upload-concept-btn"
      class="btn"
      ?disabled=${isSubmitting}
      @click=${() => document.getElementById("upload-concept-file-input")?.click()}
    >
      ${glyph("📤", "upload", "")} 导入设计图拆件
    </button>
    <button
      id=${PROTOTYPE}
      class="btn"
      title="不生成设计图，直接用基础线框进入编辑"
      aria-busy=${isBuilding}
      ?disabled=${isBuilding}
      @click=${() => submitQuickPrototypeWizard(page)}
    >
      快速原型模式
    </button>
    <button
      id=${SUBMIT}
      class="btn primary"
      aria-busy=${isSubmitting}
      ?disabled=${isSubmitting}
      @click=${() => submitConceptWizard(page)}
    >
      ${isSubmitting ? "正在提交…" : html`${glyph("✦", "spark", "")} 生成 UI 设计图`}
    </button>`;
}

/** They stay when the dialog that opened them is gone. */
const fileInputsView: View = (_state, page) =>
  html`${fileInput({
    id: "prompt-refs-file-input",
    accept: PICTURES,
    multiple: true,
    take: (files) =>
      files.length > 0 &&
      appendRefImagesFromFiles(files, bucketOf(page.store.state.promptRefsTargetScope, page)),
  })}${fileInput({
    id: "upload-concept-file-input",
    accept: PICTURES,
    take: (files) => importConcept(files, page),
  })}`;

export const createViews: readonly View[] = [wizardView, refMapPickerView, fileInputsView];
