import { html, nothing, type TemplateResult } from "lit-html";
import { glyph } from "../../../../common/page/icon.ts";
import type { UiProject } from "../../../contract.ts";
import { ART_STYLE_BY_ID, ART_STYLES } from "../../../model/ui-model.served.ts";
import { decomposeOptionsView } from "../../decompose-options.ts";
import type { Page } from "../../page.ts";
import { reviewReport } from "../layers/review.ts";
import { soundRow } from "./behaviour.ts";
import { choices, selectField, sliderField, textField } from "./fields.ts";
import { mutateProject } from "./selected.ts";

const RENDER_STYLES = [
  { id: "smooth", name: "高清手绘" },
  { id: "pixel", name: "像素风" },
];

/** The page and the art that all pages share. */
export function pageCard(page: Page, project: UiProject): TemplateResult {
  const { openDocument, tools } = page;
  const shown = openDocument.getActivePage();
  const { globalSounds } = project;
  const record = () => openDocument.pushUndoSnapshot();
  return html`<details class="group" open>
    <summary>当前页面与美术同步</summary>
    ${
      shown
        ? textField({
            id: "page-name-input",
            label: "当前页面名称",
            value: shown.name,
            most: 64,
            input: (name) => mutateProject(page, (_, one) => one && (one.name = name), false),
            change: record,
          })
        : nothing
    }
    ${selectField("proj-artstyle-select", "美术风格", choices(ART_STYLES, project.artStyle), (artStyle) =>
      mutateProject(page, (one) =>
        Object.assign(one, { artStyle, artStyleLabel: ART_STYLE_BY_ID.get(artStyle)?.name ?? artStyle }),
      ),
    )}
    ${selectField("proj-renderstyle-select", "画面类型", choices(RENDER_STYLES, project.renderStyle), (id) =>
      mutateProject(page, (one) => (one.renderStyle = id === "pixel" ? "pixel" : "smooth")),
    )}
    ${mapCard(page, project)}
    ${sliderField({
      id: "backdrop-dim-slider",
      label: "底图压暗",
      value: project.backdropDim ?? 0.32,
      min: 0,
      max: 0.85,
      step: 0.05,
      read: String,
      input: (value) => mutateProject(page, (one) => (one.backdropDim = value), false),
      change: record,
    })}
    ${
      shown
        ? html`${soundRow(page, {
            label: "打开",
            slot: "page-open",
            bound: shown.sounds.open,
            otherwise: globalSounds.open,
          })}
          ${soundRow(page, {
            label: "关闭",
            slot: "page-close",
            bound: shown.sounds.close,
            otherwise: globalSounds.close,
          })}`
        : nothing
    }
    ${reviewReport(page)}
    <div class="two roomy">
      <button id="insp-regen-page-btn" class="btn" @click=${() => tools.openPageRegenDialog()}>
        ${glyph("✦", "spark")} 重绘本页效果
      </button>
      <button id="insp-split-page-btn" class="btn" @click=${() => tools.triggerAiSplitPage()}>
        ${glyph("✂", "cut")} 按底图重新拆件
      </button>
    </div>
    ${decomposeOptionsView(page, {
      tip: "由独立的 AI 质检员对照原设计图审核拆件结果，不合格自动返工（最多 2 轮）",
    })}
  </details>`;
}

function mapCard({ media }: Page, project: UiProject): TemplateResult {
  const { referenceMapImageUrl: url, referenceMapName, artStyleLabel, artStyle, syncMapArt } = project;
  const style = artStyleLabel || artStyle;
  return html`<div id="insp-refmap" class="thumb-row needs-maps">
    ${url ? html`<img class="thumb" src=${url} alt="参考地图" />` : html`<span class="thumb note">无</span>`}
    <span class="grow">
      <strong class="cut">${url ? referenceMapName || "已绑定参考地图" : "未绑定地图工坊参考地图"}</strong>
      <span class="note"
        >${
          url
            ? `${style} · ${syncMapArt ? "已同步地图美工设定" : "独立风格"}`
            : "点右侧选择，自动同步地图工坊美工设定"
        }</span
      >
    </span>
    <button id="insp-change-refmap-btn" class="btn small" @click=${() => media.openRefMapSwitcher()}>选择</button>
  </div>`;
}
