import { html, nothing, type TemplateResult } from "lit-html";
import { keyed } from "lit-html/directives/keyed.js";
import { ref } from "lit-html/directives/ref.js";
import type { UiProject, UiWidget } from "../../../contract.ts";
import type { Page } from "../../page.ts";
import { typographyCard } from "../text/typography-card.ts";
import { whyNoPart } from "../tools/unseen.ts";
import { actionGroup, effectsGroup, soundsGroup } from "./behaviour.ts";
import { geometryGroup } from "./geometry.ts";
import { layerNameField } from "./layer-name.ts";
import { pageCard } from "./page-card.ts";
import { iconGroup, partGroup } from "./pictures.ts";
import { rotationGroup } from "./rotation.ts";
import { textGroup } from "./text-group.ts";

/** A layer's settings are seen from their top, however far down in the page's ones the user was before. */
const beginAtTop = (badge?: Element): void => {
  if (badge) document.querySelector(".inspector > .panel-body")?.scrollTo(0, 0);
};

/** Everything that can be set by value: of the selected layer, of all texts, of the page and the project. */
export function inspectorView(page: Page, project: UiProject): TemplateResult {
  const widget = page.openDocument.getSelectedWidget();
  return html`<section class="panel inspector" aria-label="属性">
    <header class="panel-head">
      <h2 class="cut">${widget ? widget.name || widget.text : "选中部件属性"}</h2>
      ${widget ? html`<span id="insp-type-badge" class="badge" ${ref(beginAtTop)}>${widget.type}</span>` : nothing}
    </header>
    <div class="panel-body">
      ${widget ? keyed(widget.id, widgetGroups(page, project, widget)) : noSelection}
      ${typographyCard(page, project)} ${pageCard(page, project)}
    </div>
  </section>`;
}

const noSelection = html`<p id="insp-hint" class="group insp-hint">
  <span>左键点击画布上的任意界面组件即可调整位置/大小与右侧属性；<b>右键点击组件</b>可弹出快捷工具栏。</span>
  <span><b>快捷技巧：</b>直接<b>双击</b>画布中的标题或按钮文字即可原地修改。</span>
</p>`;

const widgetGroups = (page: Page, project: UiProject, widget: UiWidget): TemplateResult =>
  html`<div class="group">
      <label class="insp-name" title="默认按拆件命名；同页重名自动补 _2 后缀">
        <span>图层名称<span class="note cut">导出 PSD 同名 · 同页防重名</span></span>
        ${layerNameField(page, widget, "insp-layer-name", "默认按拆件命名；同页重名自动补 _2 后缀")}
      </label>
    </div>
    ${textGroup(page, project, widget)}
    ${whyNoPart(widget) ? nothing : [partGroup(page, widget), iconGroup(page, project, widget)]}
    ${actionGroup(page, project, widget)} ${effectsGroup(page, widget)} ${soundsGroup(page, project, widget)}
    ${rotationGroup(page, widget)} ${geometryGroup(page, widget)}`;
