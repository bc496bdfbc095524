import { html, nothing, type TemplateResult } from "lit-html";
import { clamp } from "../../../../common/model/numbers.ts";
import { glyph } from "../../../../common/page/icon.ts";
import { toast } from "../../../../common/page/toast.ts";
import type { UiProject, UiWidget } from "../../../contract.ts";
import { dropIcon, iconOf, partOf } from "../../../model/picture-history.ts";
import { iconColor, iconLayerOf, shownIcon, styleThemeFor } from "../../../model/ui-model.served.ts";
import { renderSvgGlyphHtml } from "../../icon-glyph.ts";
import type { Page } from "../../page.ts";
import { whyNoIcon } from "../tools/unseen.ts";
import { percent, sliderField } from "./fields.ts";
import { adjustSelectedIconScale, mutateSel } from "./selected.ts";

/** Opens one of the AI tools' file choosers. */
const chooseFile = (id: string) => document.getElementById(id)?.click();

/** The picture that was cut out of the design for this layer. */
export function partGroup({ store, tools }: Page, widget: UiWidget): TemplateResult {
  const url = partOf(widget);
  const upload = () => {
    store.set({ partArtWidgetId: widget.id });
    chooseFile("upload-part-art-file-input");
  };
  return html`<details class="group">
    <summary>部件原图精修与细拆</summary>
    <div class="thumb-row">
      ${url ? html`<img class="thumb" src=${url} alt="部件原图" />` : html`<span class="thumb note">无独立<br />部件图</span>`}
      <div class="stack">
        <button id="insp-split-widget-btn" class="btn small" @click=${() => tools.openPartArtDialog(widget, "split")}>
          ${glyph("✂", "cut")} 细拆此部件
        </button>
        <button
          id="insp-edit-part-art-btn"
          class="btn small"
          @click=${() => tools.openPartArtDialog(widget, "erase_all_text")}
        >
          ${glyph("🧹", "erase")} 去字 / 局部改图
        </button>
        <button id="insp-upload-part-btn" class="btn small" @click=${upload}>
          ${glyph("📤", "upload")} 上传替换原图
        </button>
      </div>
    </div>
  </details>`;
}

export function iconGroup(page: Page, project: UiProject, widget: UiWidget): TemplateResult {
  const { store, tools, openDocument } = page;
  const layer = iconLayerOf(widget, openDocument.getActivePage());
  const url = iconOf(layer);
  const unseen = whyNoIcon(layer);
  const upload = () => {
    store.set({ iconRegenWidgetId: layer.id }); // not that of the dialog
    chooseFile("upload-icon-file-input");
  };
  const nextVariant = () => {
    if (shownIcon(widget) !== "drawn")
      return toast("配色只用于内置图标，这个部件现在没有显示内置图标", { tone: "warn" });
    mutateSel(page, (one) => (one.iconVariant = (one.iconVariant + 1) % 4));
    toast("已切换图标配色变体");
  };
  const reset = () => {
    adjustSelectedIconScale(page, 1);
    toast("已恢复 100% 默认图标比例");
  };
  return html`<details class="group">
    <summary>图标与大小比例</summary>
    <div class="thumb-row">
      <span class="thumb"
        >${
          url
            ? html`<img src=${url} alt="图标" />`
            : renderSvgGlyphHtml(
                widget.iconKey || "spark",
                iconColor(widget, styleThemeFor(project.artStyle)),
                34,
              )
        }</span
      >
      <div class="stack">
        <button
          id="insp-regen-icon-btn"
          class="btn small"
          title=${unseen ?? nothing}
          ?disabled=${unseen !== undefined}
          @click=${() => tools.openIconRegenDialog(widget)}
        >
          ${glyph("✦", "spark")} 重新生成此图标
        </button>
        <button
          id="insp-upload-icon-btn"
          class="btn small"
          title=${unseen ?? nothing}
          ?disabled=${unseen !== undefined}
          @click=${upload}
        >
          ${glyph("📤", "upload")} 上传替换图标
        </button>
        <button id="insp-variant-icon-btn" class="btn small" @click=${nextVariant}>
          ${glyph("↻", "refresh")} 切换风格配色
        </button>
        ${
          widget.iconUrl
            ? html`<button
                id="insp-clear-icon-btn"
                class="btn small quiet"
                @click=${() => mutateSel(page, dropIcon)}
              >
                还原默认图标
              </button>`
            : nothing
        }
      </div>
    </div>
    ${sliderField({
      id: "insp-icon-scale",
      label: "图标比例",
      value: clamp(widget.iconScale || 1, 0.35, 2.2),
      min: 0.35,
      max: 2.2,
      step: 0.05,
      read: percent,
      reset,
      input: (scale) => adjustSelectedIconScale(page, scale, false),
      change: () => page.openDocument.pushUndoSnapshot(),
    })}
  </details>`;
}
