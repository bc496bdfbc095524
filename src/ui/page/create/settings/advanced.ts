import { html, nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { optionsOf } from "../../../../common/page/form-fields.ts";
import { glyph, icon } from "../../../../common/page/icon.ts";
import {
  ART_STYLE_BY_ID,
  getLayoutOrientation,
  LAYOUT_CONTROL_MODE_BY_ID,
  UI_SCREEN_TYPES,
} from "../../../model/ui-model.served.ts";
import { layoutThumb } from "../../layout-thumb.ts";
import type { Page } from "../../page.ts";
import { unseenSign } from "../../signs.ts";
import type { PageState } from "../../state.ts";
import { boundMap, changeWizard } from "../draft.ts";
import { getSelectedWizardLayout, layoutSize, openWizardMainLayoutPickerModal } from "../layout-choice.ts";
import { openRefMapPicker } from "../maps.ts";
import { screenTypeChanges } from "../quick-start.ts";
import { openMultiRefPickerForScope } from "../references/ref-images.ts";
import { artView } from "./art.ts";
import { modulesView } from "./modules.ts";
import { sizeView } from "./size.ts";

/** Every choice that the first sections make for the user, each where it belongs. */
export const advancedSection = (state: PageState, page: Page): TemplateResult =>
  html`<details
    id="wiz-advanced"
    class="more"
    .open=${live(state.advancedOpen)}
    @toggle=${(event: Event) => openByHand(event.currentTarget as HTMLDetailsElement, page)}
  >
    <summary>
      ${icon("right", "small")}高级设置（可选）：${
        state.mapsUnmentioned ? "风格参考图" : "参考图 / 参考地图"
      }、固定版式、细分美术设定、分辨率清晰度、功能部件与子页面
    </summary>
    ${
      state.advancedOpen
        ? html`<div class="more-grid">
            <section>${referencesView(state, page)} ${layoutView(state, page)}</section>
            <section>${artView(state, page)}</section>
            <section>${sizeView(state, page)} ${modulesView(state, page)}</section>
          </div>`
        : nothing
    }
  </details>`;

/** Brings into view what a click has opened: it would lie below the dialog's edge. */
function openByHand(details: HTMLDetailsElement, { store }: Page): void {
  const { open } = details;
  if (open === store.state.advancedOpen) return;
  store.set({ advancedOpen: open });
  store.draw();
  if (open) details.scrollIntoView({ behavior: "smooth" });
}

function referencesView(state: PageState, page: Page): TemplateResult {
  const { sources, mapsUnmentioned } = state;
  const hasMaps = sources.maps.connected;
  const { picture, title, text, map, hasReference } = referenceFacts(state);
  return html`<h4>1. ${mapsUnmentioned ? "风格参考图" : "参考图与参考地图"}（可选 · 锁定同一美工风格）</h4>
    <div class="ref-card">
      ${
        picture
          ? html`<img src=${picture} alt="" />`
          : html`<span class="no-picture note">${hasReference ? "无缩略图" : "无参考图"}</span>`
      }
      <div class="grow">
        <strong class="cut">${title}</strong>
        <p class="note">${text}</p>
        ${map ? html`<p class="note match">${glyph("✓", "check")} ${map}</p>` : nothing}
      </div>
      ${map ? html`<span class="badge" data-tone="cyan">已同步参考地图设定（可微调）</span>` : nothing}
    </div>
    <div class="btn-row">
      <button
        id="wiz-upload-ref-btn"
        class="btn small"
        @click=${() => openMultiRefPickerForScope("main", page)}
      >
        ${glyph("📤", "upload")} 上传参考图
      </button>
      ${
        hasMaps
          ? html`<button id="wiz-open-refmap-btn" class="btn small" @click=${() => openRefMapPicker(page)}>
              ${glyph("🗺", "ws-map")} 参考地图
            </button>`
          : nothing
      }
      <button
        id="wiz-clear-ref-btn"
        class="btn quiet small"
        ?hidden=${!hasReference}
        @click=${() => changeWizard(page, { referenceMapKey: "", referenceImages: [] })}
      >
        ${unseenSign("✕")}清除参考
      </button>
    </div>`;
}

interface ReferenceFacts {
  readonly picture: string;
  readonly title: string;
  readonly text: string;
  /** What a bound map adds. */
  readonly map: string;
  readonly hasReference: boolean;
}

function referenceFacts(state: PageState): ReferenceFacts {
  const { referenceImages: images } = state.wiz;
  const map = boundMap(state);
  const [first] = images;
  if (first)
    return {
      picture: first.thumb,
      title:
        images.length > 1
          ? `已添加 ${images.length} 张参考图（首张：${first.name}）`
          : `本地参考图 · ${first.name || "已上传参考图"}`,
      text: `AI 分析与生成 UI 设计图时，将综合参考这 ${images.length} 张图片的色彩、材质、笔触与构图灵感（可在提示词框继续添加或按 Ctrl+V 粘贴）。`,
      map: map ? `同时已绑定参考地图「${map.name}」` : "",
      hasReference: true,
    };
  if (map) {
    const label = map.artStyleLabel || ART_STYLE_BY_ID.get(map.artStyle ?? "")?.name || map.artStyle;
    const kind = map.renderStyle === "pixel" ? "像素风" : "高清手绘";
    return {
      picture: map.previewUrl ?? "",
      title: `参考地图 · ${map.name}`,
      text: `来源：地图工坊 · 我的地图工程（${[label, kind].filter(Boolean).join(" · ")}）`,
      map: "已自动同步该地图同一美工设定，进入编辑后可随时叠加地图底图预览",
      hasReference: true,
    };
  }
  const hasMaps = state.sources.maps.connected;
  return {
    picture: "",
    title: hasMaps ? "未选择参考图或参考地图" : "未选择参考图",
    text: `可在提示词框点击「添加参考图」、直接在对话框按 Ctrl+V 粘贴多张截图，或点击${
      hasMaps ? "「参考地图」选择地图工程" : "上方「上传参考图」导入风格参考图"
    }。`,
    map: "",
    hasReference: state.wiz.referenceMapKey !== "",
  };
}

function layoutView(state: PageState, page: Page): TemplateResult {
  const { wiz } = state;
  const layout = getSelectedWizardLayout(state);
  return html`<h4>2. 选择界面布局与命名</h4>
    <button
      id="wiz-layout-trigger"
      class="row layout-pick"
      @click=${() => openWizardMainLayoutPickerModal(page)}
    >
      ${layoutThumb(layout)}<span class="grow"
        ><strong class="cut"
          >${
            layout
              ? html`${unseenSign("⊞")}${layout.name}`
              : html`${unseenSign("✦")}自由布局（AI 自由设计版式）`
          }</strong
        ><span class="note">${layoutNote(state)}</span></span
      >${icon("right", "small")}
    </button>
    <button
      id="wiz-create-layout-shortcut"
      class="btn quiet small"
      @click=${() => page.layouts.openCreateLayoutDialog()}
    >
      ${glyph("＋", "plus")} 新建自定义布局
    </button>
    <div class="pair">
      ${
        wiz.layoutId === "free"
          ? html`<div class="field grow">
              <label for="wiz-screentype-select">界面类型（自由布局可用）</label
              ><select
                id="wiz-screentype-select"
                class="input"
                @change=${(event: Event) =>
                  changeWizard(page, {
                    ...screenTypeChanges((event.target as HTMLSelectElement).value),
                    screenManual: true,
                  })}
              >
                ${optionsOf(
                  UI_SCREEN_TYPES.map(({ id, icon: sign, name }) => ({ id, name: `${sign} ${name}` })),
                  wiz.screenType,
                )}
              </select>
            </div>`
          : nothing
      }
      <div class="field grow">
        <label for="wiz-name">UI 工程 / 主界面标题</label
        ><input
          id="wiz-name"
          class="input"
          maxlength="80"
          autocomplete="off"
          placeholder="例如：云隐仙城"
          .value=${live(wiz.name)}
          @input=${(event: Event) => changeWizard(page, { name: (event.target as HTMLInputElement).value })}
        />
      </div>
    </div>`;
}

function layoutNote(state: PageState): string {
  const layout = getSelectedWizardLayout(state);
  if (!layout)
    return state.wiz.screenType === "title-screen"
      ? "点击打开「选择登录页布局」弹窗（横屏 5 套 · 竖屏 5 套）"
      : "点击打开「选择主页布局」弹窗（按分类与横竖屏筛选，子页面不做选择）";
  const mode = LAYOUT_CONTROL_MODE_BY_ID.get(layout.controlMode);
  return [
    getLayoutOrientation(layout) === "portrait" ? "▯ 竖屏" : "▭ 横屏",
    ...(mode ? [`${mode.icon} ${mode.short}`] : []),
    `${layout.aspectRatio || "16:9"} (${layoutSize(layout)})`,
    "点击弹窗更换",
  ].join(" · ");
}
