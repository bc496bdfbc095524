import { html, nothing, type TemplateResult } from "lit-html";

/** What stands where nothing is: what belongs here, and how to get it. */
export const emptyView = (title: string, text: unknown, ...actions: unknown[]): TemplateResult =>
  html`<div class="empty">
    ${title ? html`<h3>${title}</h3>` : nothing}
    <p class="note">${text}</p>
    ${actions.length > 0 ? html`<div class="btn-row">${actions}</div>` : nothing}
  </div>`;
