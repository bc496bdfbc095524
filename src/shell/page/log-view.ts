import { html, type TemplateResult } from "lit-html";

/** An installer's output. The box is laid out from its end, so that new lines stay in view. */
export function logView(id: string, log: string): TemplateResult {
  const text = log.trim();
  return html`<div id=${id} class="install-log" tabindex="0" ?hidden=${!text}><pre>${text}</pre></div>`;
}
