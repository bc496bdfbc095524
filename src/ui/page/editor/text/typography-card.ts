import { html, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { clamp } from "../../../../common/model/numbers.ts";
import { glyph } from "../../../../common/page/icon.ts";
import { toast } from "../../../../common/page/toast.ts";
import type { UiProject } from "../../../contract.ts";
import { calibrateFontSizeFromRefBox } from "../../../model/ui-model.served.ts";
import type { Page } from "../../page.ts";
import { percent, sliderField } from "../inspector/fields.ts";
import { mutateProject } from "../inspector/selected.ts";
import {
  applyUnifiedFontToScope,
  chooseFontFile,
  chosenScope,
  fontChoices,
  widgetsIn,
  type FontScope,
} from "./fonts.ts";
import { fitBox, isTextHidden } from "./text-edits.ts";

const WEIGHTS = [
  ["400", "统一常规 (400)"],
  ["600", "统一中粗 (600)"],
  ["700", "统一粗体 (700)"],
  ["800", "统一特粗 (800)"],
] as const;

const CALIBRATED: ReadonlySet<string> = new Set(["text-label", "button", "icon-button", "title-banner"]);

/** Gives every text the size that fills its box as a designer would. */
export function calibrateTextSizesInScope(page: Page, scope: FontScope = "project"): void {
  const { store, openDocument } = page;
  const { currentProject } = store.state;
  if (!currentProject) return;
  const { canvasHeight } = currentProject;
  const widgets = widgetsIn(page, scope).filter(
    (widget) => CALIBRATED.has(widget.type) && widget.text.trim() !== "" && !isTextHidden(widget),
  );
  for (const widget of widgets) {
    widget.fontSize = calibrateFontSizeFromRefBox({
      text: widget.text.trim(),
      boxW: widget.w,
      boxH: widget.h,
      canvasHeight,
      refImageHeight: canvasHeight,
      widgetType: widget.type,
      textDirection: widget.textDirection,
    });
    fitBox(widget, currentProject);
  }
  openDocument.commitEdit();
  toast(`✓ 已按参考框 1:1 等比校准 ${widgets.length} 处文字的字号与文本框边距！`);
}

function unifyWeight(page: Page, event: Event): void {
  const list = event.target as HTMLSelectElement;
  const weight = list.value;
  list.value = "";
  if (!weight) return;
  const widgets = widgetsIn(page, chosenScope());
  for (const widget of widgets) widget.fontWeight = weight;
  page.openDocument.commitEdit();
  toast(`✓ 已统一调整 ${widgets.length} 个部件字重为 ${weight}`);
}

/** Fonts and sizes of all texts at once. */
export function typographyCard(page: Page, project: UiProject): TemplateResult {
  const { openDocument } = page;
  const scale = clamp(project.globalTextScale || 1, 0.5, 1.8);
  const reset = () => {
    mutateProject(page, (one) => (one.globalTextScale = 1));
    toast("已恢复 100% 标准统一字号比例");
  };
  return html`<details class="group" open>
    <summary>统一文字与字体</summary>
    <select id="proj-font-scope-select" class="input" aria-label="作用范围">
      <option value="project">全工程所有页面</option>
      <option value="page">仅当前页面</option>
    </select>
    <div class="prop">
      <label for="proj-global-font-select">统一字体</label>
      <select
        id="proj-global-font-select"
        class="input"
        @change=${(event: Event) =>
          applyUnifiedFontToScope(page, (event.target as HTMLSelectElement).value, chosenScope())}
      >
        ${fontChoices(project, project.globalFontId || "theme")}
      </select>
    </div>
    ${sliderField({
      id: "proj-global-text-scale",
      label: "统一字号比例",
      value: scale,
      min: 0.5,
      max: 1.8,
      step: 0.05,
      read: percent,
      reset,
      input: (value) =>
        mutateProject(
          page,
          (one) => (one.globalTextScale = clamp(Math.round((value || 1) * 100) / 100, 0.5, 1.8)),
          false,
        ),
      change: () => openDocument.pushUndoSnapshot(),
    })}
    <select
      id="proj-global-fontweight-select"
      class="input"
      aria-label="统一字重粗细"
      @change=${(event: Event) => unifyWeight(page, event)}
    >
      <option value="" .selected=${live(true)}>保持各部件原字重</option>
      ${WEIGHTS.map(([weight, name]) => html`<option value=${weight}>${name}</option>`)}
    </select>
    <div class="two roomy">
      <button id="proj-upload-font-btn" class="btn" @click=${() => chooseFontFile(page, "global")}>
        ${glyph("＋", "upload")} 导入字体
      </button>
      <button
        id="proj-calibrate-text-btn"
        class="btn"
        @click=${() => calibrateTextSizesInScope(page, chosenScope())}
      >
        ${glyph("↺", "text")} 按参考框校准字号
      </button>
    </div>
  </details>`;
}
