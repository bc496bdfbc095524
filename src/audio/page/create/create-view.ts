import { html, nothing, type TemplateResult } from "lit-html";
import { dialogView } from "../../../common/page/dialog-view.ts";
import { onEnter, optionsOf } from "../../../common/page/form-fields.ts";
import { glyph } from "../../../common/page/icon.ts";
import { categoryItems, renderTagPickerChips } from "../fields.ts";
import { categoryName } from "../library/library-lists.ts";
import type { CreateMode, PageState, Quality } from "../state.ts";
import type { PageStore } from "../store.ts";
import { CREATE_DIALOG, type CreateDialog, SUBMITTED } from "./create-dialog.ts";
import { hqTitle, hqSubmitLabel, hqView } from "./high-quality-view.ts";
import type { HighQuality } from "./high-quality.ts";
import { submitFoot } from "./submit-dialog.ts";

const PROMPTS = {
  武侠剑斩: "锋利武侠长剑连斩，带破空气浪与清脆剑鸣，干净利落，无8位电子感",
  陨石重击: "陨石重砸地面，先有高空坠落呼啸，随后沉重次低音冲击和碎石崩裂",
  寒冰凝结: "冰霜灵气聚能并凝结炸裂，水晶共振叠加寒风呼啸，空灵通透",
  现代玉磬UI: "现代仙侠游戏技能解锁确认音，清透玉磬与微光泛音，柔和克制",
};

const MODES: readonly (readonly [CreateMode, string])[] = [
  ["ai", "AI 智能编排"],
  ["preset", "从模板创建"],
  ["blank", "空白多轨工程"],
];

export interface CreateParts {
  readonly store: PageStore;
  readonly create: CreateDialog;
  readonly hq: HighQuality;
}

export function createView(state: PageState, parts: CreateParts): TemplateResult {
  const { create } = parts;
  const isHq = state.createQuality === "hq";
  const label = isHq
    ? hqSubmitLabel(state.hq)
    : state.createMode === "ai"
      ? "加入制作任务"
      : "创建并打开详情";
  return dialogView({
    id: CREATE_DIALOG,
    title: isHq ? hqTitle(state.hq) : "新增音效",
    body: html`
      ${qualityTabs("create", state, (quality) => create.setCreateQualityMode(quality))}
      <div class="form" ?hidden=${isHq}>${normalPane(state, parts)}</div>
      ${hqView(state, parts)}
    `,
    foot: submitFoot(state, { ...SUBMITTED, cancel: "create-cancel-btn" }, label, () =>
      create.submitCreateDialog(),
    ),
  });
}

/** Two qualities, while the cloud service offers the second. */
export function qualityTabs(
  dialog: "create" | "bgm",
  { hq, createQuality }: PageState,
  change: (quality: Quality) => void,
): TemplateResult {
  const chosen = dialog === "create" ? createQuality : "normal";
  const tab = (quality: Quality, label: unknown) => html`<button
    data-quality-mode=${dialog === "create" ? quality : nothing}
    data-bgm-quality=${dialog === "bgm" ? quality : nothing}
    aria-pressed=${chosen === quality}
    @click=${() => change(quality)}
  >
    ${label}
  </button>`;
  return html`<div
    id=${`${dialog}-quality-tabs`}
    class="segmented wide"
    aria-label="创作质量"
    ?hidden=${!hq.status.available}
  >
    ${tab("normal", "普通模式")} ${tab("hq", html`${glyph("✦", "spark")} 高品质模式`)}
  </div>`;
}

function normalPane(state: PageState, { store, create }: CreateParts): TemplateResult {
  const { createMode, createTags, categories, sounds, createQuickCategory, busy } = state;
  return html`
    <div class="tabs" aria-label="创建方式">
      ${MODES.map(
        ([mode, label]) => html`<button
          data-create-mode=${mode}
          aria-pressed=${createMode === mode}
          @click=${() => create.setCreateMode(mode)}
        >
          ${label}
        </button>`,
      )}
    </div>
    <div class="field" ?hidden=${createMode !== "ai"}>
      <label for="create-ai-prompt">描述你想听到的声音</label>
      <textarea
        id="create-ai-prompt"
        class="input"
        rows="4"
        placeholder="例如：厚重石门缓缓开启，低沉摩擦声后落下一记闷响"
      ></textarea>
      <div class="chips">
        ${Object.entries(PROMPTS).map(
          ([name, text]) =>
            html`<button class="chip" data-create-prompt=${text} title=${text} @click=${() => create.describe(text)}>
              ${name}
            </button>`,
        )}
      </div>
    </div>
    <div class="field" ?hidden=${createMode !== "preset"}>
      <label for="create-preset-select">起点模板</label>
      <select id="create-preset-select" class="input">
        ${optionsOf(
          sounds
            .filter(({ deleted }) => !deleted)
            .map(({ id, name, category }) => ({ id, name: `${name} (${categoryName(state, category)})` })),
        )}
      </select>
      <p class="note">复制它的全部图层，原音效保持不变。</p>
    </div>
    <p class="note" ?hidden=${createMode !== "blank"}>
      ${
        state.createSeedSample
          ? `工程从真实模板「${state.createSeedSample.name}」的一个图层开始。`
          : "工程从一个破空气浪图层开始，其余图层在详情中添加。"
      }
    </p>
    <div class="form-pair">
      <div class="field">
        <label for="create-name">音效名称</label>
        <input
          id="create-name"
          class="input"
          maxlength="80"
          autocomplete="off"
          placeholder="留空则自动命名"
        />
      </div>
      <div class="field">
        <label for="create-category">分类</label>
        <div class="btn-row">
          <select id="create-category" class="input">
            ${optionsOf(categoryItems(categories))}
          </select>
          <button id="create-quick-cat-btn" class="btn quiet" @click=${() => create.showQuickCategory(true)}>
            ${glyph("＋", "plus")} 新建分类
          </button>
        </div>
      </div>
    </div>
    <div id="create-quick-cat-row" class="btn-row" ?hidden=${!createQuickCategory}>
      <input
        id="create-quick-cat-input"
        class="input"
        maxlength="24"
        autocomplete="off"
        aria-label="新分类名称"
        placeholder="新分类名称"
        @keydown=${onEnter(() => create.createQuickCategory())}
      />
      <button
        id="create-quick-cat-save"
        class="btn"
        ?disabled=${busy.has("create-quick-cat-save")}
        @click=${() => create.createQuickCategory()}
      >
        创建并选用
      </button>
      <button id="create-quick-cat-cancel" class="btn quiet" @click=${() => create.showQuickCategory(false)}>
        取消
      </button>
    </div>
    <div class="field">
      <label for="create-tag-input">标签</label>
      <div id="create-tag-picks" class="chips">
        ${renderTagPickerChips(state, createTags, (chosen) => store.set({ createTags: chosen }))}
      </div>
      <input
        id="create-tag-input"
        class="input"
        autocomplete="off"
        placeholder="输入补充标签（逗号分隔）"
      />
    </div>
  `;
}
