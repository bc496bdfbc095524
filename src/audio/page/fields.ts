import { html, type TemplateResult } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import type { Category, Named } from "./answers.ts";
import type { PageState } from "./state.ts";
import { toggled } from "./tags.ts";

export const categoryItems = (categories: readonly Category[], includeAll = false): readonly Named[] =>
  categories
    .filter(({ id }) => includeAll || id !== "all")
    .map(({ id, name, custom }) => ({ id, name: custom ? `${name} (自定义)` : name }));

/** Every tag that the library knows, and the chosen ones beside them. */
export function renderTagPickerChips(
  { tags }: Pick<PageState, "tags">,
  chosen: ReadonlySet<string>,
  change: (chosen: ReadonlySet<string>) => void,
): TemplateResult {
  const vocabulary = [...new Set([...tags, ...chosen])];
  if (vocabulary.length === 0) return html`<span class="note">暂无预设标签，可直接在下方输入</span>`;
  return html`${repeat(
    vocabulary,
    (tag) => tag,
    (tag) =>
      html`<button
        class=${`chip ${chosen.has(tag) ? "selected" : ""}`}
        aria-pressed=${chosen.has(tag)}
        @click=${() => change(toggled(chosen, tag))}
      >
        #${tag}
      </button>`,
  )}`;
}
