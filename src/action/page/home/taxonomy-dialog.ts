// The dialog in which the user names categories and tags.
import { html, render } from "lit-html";
import { background } from "../../../common/background.ts";
import { errorMessage } from "../../../common/error-message.ts";
import { fieldValue } from "../../../common/page/field-value.ts";
import { firstPress } from "../../../common/page/first-press.ts";
import { onEnter } from "../../../common/page/form-fields.ts";
import type { ActionTaxonomy } from "../../contract.ts";
import { byId } from "../elements.ts";
import { request } from "../request.ts";
import type { Taxonomy } from "./taxonomy.ts";

const panes = [
  { id: "cat", tab: "categories", kind: "category", none: "暂无自定义分类，可在上方创建。" },
  { id: "tag", tab: "tags", kind: "tag", none: "暂无自定义标签，可在上方创建。" },
] as const;
type Pane = (typeof panes)[number];

const dialog = byId<HTMLDialogElement>("action-taxonomy-dialog");
const tabs = [...dialog.querySelectorAll<HTMLElement>("[data-action-tax-tab]")];
const errorOf = ({ id }: Pane) => byId(`action-tax-${id}-error`);

export class TaxonomyDialog {
  readonly #taxonomy: Taxonomy;
  readonly #changed: () => Promise<void>;

  /** `changed` reads the list of actions again. */
  constructor(taxonomy: Taxonomy, changed: () => Promise<void>) {
    this.#taxonomy = taxonomy;
    this.#changed = changed;
    byId("action-manage-taxonomy").addEventListener("click", () => this.#open());
    for (const tab of tabs)
      tab.addEventListener("click", () => {
        for (const other of tabs) other.ariaPressed = String(other === tab);
        for (const pane of panes)
          byId(`action-tax-${pane.id}-pane`).hidden = pane.tab !== tab.dataset.actionTaxTab;
      });
    for (const pane of panes) {
      const input = byId<HTMLInputElement>(`action-tax-${pane.id}-input`);
      const create = () => {
        const name = input.value.trim();
        if (!name) return;
        input.value = "";
        this.#runActionTaxonomyOp(pane, { action: "create", name });
      };
      byId(`action-tax-${pane.id}-create`).addEventListener("click", create);
      input.addEventListener("keydown", (event) => {
        if (event.key === "Enter" && !event.isComposing) create();
      });
    }
  }

  #open(): void {
    for (const pane of panes) errorOf(pane).hidden = true;
    this.#renderActionTaxonomyLists();
    dialog.showModal();
    byId("action-tax-cat-input").focus();
  }

  #runActionTaxonomyOp(pane: Pane, operation: Readonly<Record<string, string>>): void {
    const line = errorOf(pane);
    line.hidden = true;
    const run = async () => {
      try {
        this.#taxonomy.actionTaxonomy = await request<ActionTaxonomy>("/api/taxonomy", {
          kind: pane.kind,
          ...operation,
        });
        await this.#changed();
        this.#renderActionTaxonomyLists();
      } catch (error) {
        line.textContent = errorMessage(error);
        line.hidden = false;
        line.scrollIntoView({ block: "nearest" }); // what failed may stand far below
      }
    };
    background("change the taxonomy", run());
  }

  #renderActionTaxonomyLists(): void {
    const { actionTaxonomy } = this.#taxonomy;
    for (const pane of panes) {
      const rows = actionTaxonomy[pane.tab].map((name) => {
        const rename = (event: Event) => {
          const box = (event.currentTarget as HTMLElement).parentElement?.querySelector("input");
          const newName = box?.value.trim();
          if (newName && newName !== name)
            this.#runActionTaxonomyOp(pane, { action: "rename", oldName: name, newName });
        };
        return html`<div class="btn-row">
          <input
            class="input"
            maxlength="24"
            aria-label=${`「${name}」的名称`}
            @keydown=${onEnter(rename)}
            ${fieldValue(name)}
          />
          <button type="button" class="btn small" @click=${rename}>改名</button>
          <button
            type="button"
            class="btn small quiet danger"
            @click=${firstPress(() => this.#runActionTaxonomyOp(pane, { action: "delete", name }))}
          >
            删除
          </button>
        </div>`;
      });
      render(
        rows.length > 0 ? rows : html`<p class="note">${pane.none}</p>`,
        byId(`action-tax-${pane.id}-list`),
      );
    }
  }
}
