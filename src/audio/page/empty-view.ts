import { html, nothing, type TemplateResult } from "lit-html";

/** What stands where nothing is: what belongs here, and how to get it. */
export const emptyView = (title: string, text: string, ...actions: unknown[]): TemplateResult =>
  html`<div class="empty gallery-empty">
    <h3>${title}</h3>
    <p class="note">${text}</p>
    ${actions.length > 0 ? html`<div class="btn-row">${actions}</div>` : nothing}
  </div>`;
