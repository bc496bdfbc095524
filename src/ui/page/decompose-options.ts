import { html, nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { loadJson, saveJson } from "./stored.ts";
import type { Page } from "./page.ts";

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
  readonly heading?: string;
  readonly note?: string;
  /** Says more of what the two kinds of text are. */
  readonly long?: boolean;
  /** What an unsatisfied reviewer does; left out where there is no room. */
  readonly hint?: boolean;
  readonly tip?: string;
}

/** The two controls, wherever a design is split. */
export function decomposeOptionsView(page: Page, place: DecomposePlace = {}): TemplateResult {
  const { decomposeOpts } = page.store.state;
  const change = (changed: Partial<DecomposeOptions>) => {
    const decomposeOpts = { ...page.store.state.decomposeOpts, ...changed };
    page.store.set({ decomposeOpts });
    saveJson(KEY, decomposeOpts);
  };
  const { review, textRenderMode } = decomposeOpts;
  const { heading, note, long, hint, tip } = place;
  return html`<div class=${`decompose-opts ${review ? "" : "review-off"}`.trim()} data-decompose-opts>
    ${heading ? html`<b>${heading}</b>` : nothing}${note ? html`<span class="note">${note}</span>` : nothing}
    <label class="check" title=${tip ?? nothing}>
      <input
        type="checkbox"
        data-dopt="review"
        .checked=${live(review)}
        @change=${(event: Event) => change({ review: (event.target as HTMLInputElement).checked })}
      /><span class="glyph">🛡 </span>拆件质检员审核
    </label>
    ${hint ? html`<span class="note decompose-hint">不合格自动返工，最多 2 轮</span>` : nothing}
    <label class="inline">
      文字拆分为
      <select
        class="input"
        data-dopt="textMode"
        @change=${(event: Event) =>
          change({
            textRenderMode: (event.target as HTMLSelectElement).value === "image" ? "image" : "text",
          })}
      >
        <option value="text" .selected=${live(textRenderMode === "text")}>
          ${long ? "可编辑文字（可改字、字体、颜色）" : "可编辑文字"}
        </option>
        <option value="image" .selected=${live(textRenderMode === "image")}>
          ${long ? "图片文字（保留原美术字效果）" : "图片文字"}
        </option>
      </select>
    </label>
  </div>`;
}
