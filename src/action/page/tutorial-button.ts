import { html, type TemplateResult } from "lit-html";
import { glyph } from "../../common/page/icon.ts";

/** Opens the illustrated tutorial, whose own script listens to it. */
export const tutorialButton = (id: string): TemplateResult =>
  html`<button
    id=${id}
    class="btn quiet tovik-sidebar-tutorial-btn"
    data-tovik-tutorial="action"
    title="打开动作工坊图文与动画使用教程"
  >
    ${glyph("📖", "book")} 使用教程
  </button>`;
