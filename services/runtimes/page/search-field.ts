import { html, type TemplateResult } from "lit-html";
import { icon } from "../../../src/common/page/icon.ts";

interface Searched {
  readonly search: string;
  show(change: { readonly search: string }): void;
}

export const searchField = (store: Searched, placeholder: string): TemplateResult =>
  html`<div class="search">
    ${icon("search")}<input
      class="input"
      type="search"
      placeholder=${placeholder}
      aria-label="搜索"
      .value=${store.search}
      @input=${(event: Event) => store.show({ search: (event.target as HTMLInputElement).value })}
    />
  </div>`;
