import { html, type TemplateResult } from "lit-html";
import { icon } from "../../../src/common/page/icon.ts";

/** Lets a whole card answer a click; its buttons lie above it and keep their own. */
export const wholeCard =
  (open: () => void) =>
  ({ target }: Event): void => {
    if (!(target as Element).closest("button")) open();
  };

/** In the place of cards that a search has left nothing of. */
export const nothingFound = (
  what: string,
  searched: { readonly search: string; show(change: { readonly search: string }): void },
): TemplateResult =>
  html`<div class="empty">
    <h3>没有找到匹配的${what}</h3>
    ${
      searched.search
        ? html`<button class="btn" @click=${() => searched.show({ search: "" })}>
          ${icon("close")}清除搜索「${searched.search}」
        </button>`
        : html`<p class="note">试试切换类型。</p>`
    }
  </div>`;
