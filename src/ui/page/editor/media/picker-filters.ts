import { html, nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { optionsOf } from "../../../../common/page/form-fields.ts";
import { icon } from "../../../../common/page/icon.ts";
import type { Named } from "../../answers.ts";

export interface PickerFilters<Collection extends string> {
  /** Begins the ids of its controls. */
  readonly name: "effects" | "audio";
  readonly collections: readonly (readonly [id: Collection, name: string])[];
  readonly collection: Collection;
  /** After the collections. */
  readonly more?: unknown;
  readonly categoryLabel: string;
  readonly categories: readonly Named[];
  readonly category: string;
  readonly search: string;
  readonly change: (changed: {
    readonly collection?: Collection;
    readonly category?: string;
    readonly search?: string;
  }) => void;
}

const ALL: Named = { id: "all", name: "全部分类" };
const valueOf = (event: Event) => (event.target as HTMLInputElement).value;

/** What both pickers are narrowed by: where things come from, what they are, how they are called. */
export function pickerFilters<Collection extends string>(filters: PickerFilters<Collection>): TemplateResult {
  const { name, collections, collection, more, categoryLabel, categories, category, search, change } =
    filters;
  return html`<div class="picker-filters">
    <div id=${`${name}-source-tabs`} class="tabs">
      ${collections.map(
        ([id, label]) =>
          html`<button
            data-fx-collection=${name === "effects" ? id : nothing}
            data-audio-collection=${name === "audio" ? id : nothing}
            aria-pressed=${id === collection}
            @click=${() => change({ collection: id, category: "all" })}
          >
            ${label}
          </button>`,
      )}
    </div>
    ${more}
    <span class="grow"></span>
    <select
      id=${`${name}-category-select`}
      class="input"
      aria-label=${categoryLabel}
      @change=${(event: Event) => change({ category: valueOf(event) || "all" })}
    >
      ${optionsOf([ALL, ...categories], category)}
    </select>
    <label class="search"
      >${icon("search", "small")}<input
        id=${`${name}-search-input`}
        class="input"
        placeholder="搜索素材名称"
        aria-label="搜索素材名称"
        .value=${live(search)}
        @input=${(event: Event) => change({ search: valueOf(event) })}
    /></label>
  </div>`;
}
