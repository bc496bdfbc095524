import { html, nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import type { Page } from "./page.ts";
import { unseenSign } from "./signs.ts";
import { loadJson, saveJson } from "./stored.ts";

/** How a design is split into layers. One setting for the whole page, remembered for the next time. */
export interface DecomposeOptions {
  readonly review: boolean;
  readonly textRenderMode: "text" | "image";
}

const KEY = "tovik-ui-decompose-opts-v2";

export function loadDecomposeOpts(): DecomposeOptions {
  const { review, textRenderMode } = loadJson(KEY);
  return { review: review === true, textRenderMode: textRenderMode === "image" ? "image" : "text" };
}

export interface DecomposePlace {
  /** Says more of what the two kinds of text are. */
  readonly long?: boolean;
  /** Says what a reviewer does who isn't satisfied, where there is room. */
  readonly hint?: boolean;
  readonly tip?: string;
}

/** The two controls, wherever a design is split. */
export function decomposeOptionsView(page: Page, { long, hint, tip }: DecomposePlace = {}): TemplateResult {
  const { review, textRenderMode } = page.store.state.decomposeOpts;
  const change = (changed: Partial<DecomposeOptions>) => {
    const decomposeOpts = { ...page.store.state.decomposeOpts, ...changed };
    page.store.set({ decomposeOpts });
    saveJson(KEY, decomposeOpts);
  };
  return html`<div
    class=${`split-set ${review ? "" : "review-off"}`}
    role="group"
    aria-label="拆件设置"
    data-decompose-opts
  >
    <label class="check" title=${tip ?? nothing}
      ><input
        type="checkbox"
        data-dopt="review"
        .checked=${live(review)}
        @change=${(event: Event) => change({ review: (event.target as HTMLInputElement).checked })}
      /><span
        >${unseenSign("🛡")}拆件质检员审核
        ${hint ? html`<span class="hint">不合格自动返工，最多 2 轮</span>` : nothing}</span
      ></label
    >
    <label class="inline"
      ><span>文字拆分为</span
      ><select
        class="input"
        data-dopt="textMode"
        @change=${(event: Event) => {
          const { value } = event.target as HTMLSelectElement;
          change({ textRenderMode: value === "image" ? "image" : "text" });
        }}
      >
        <option value="text" .selected=${live(textRenderMode === "text")}>
          ${long ? "可编辑文字（可改字、字体、颜色）" : "可编辑文字"}
        </option>
        <option value="image" .selected=${live(textRenderMode === "image")}>
          ${long ? "图片文字（保留原美术字效果）" : "图片文字"}
        </option>
      </select></label
    >
  </div>`;
}
