import { html, type TemplateResult } from "lit-html";
import { icon } from "../../common/page/icon.ts";
import type { HallStore } from "./hall-store.ts";

/** Fills the workshop's place while its page opens, or says why it didn't. */
export function loadingView(hall: HallStore, openSettings: () => void): TemplateResult {
  const { current, failure } = hall.page;
  const failed = !!current?.error;
  return html`
    <section id="client-loading-panel" class="loading" ?hidden=${!!current && (!current.selectedSystem || current.ready)}>
      ${failed ? icon("error", "large") : html`<span class="spinner large"></span>`}
      <h1 id="client-loading-title">
        ${current ? (failed ? "系统未能打开" : "正在打开系统") : "正在载入模板图库"}
      </h1>
      <p id="client-notice" role="status">
        ${failure ?? (current ? current.error || current.message : "请稍候…")}
      </p>
      <div ?hidden=${!failed}>
        <button id="client-retry" class="btn primary large" @click=${() => hall.enter()}>重新载入</button>
        <button class="btn large" @click=${openSettings}>系统设置</button>
      </div>
    </section>
  `;
}
