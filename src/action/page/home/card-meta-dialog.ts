// The dialog that files one action under a category and tags.
import { html, render } from "lit-html";
import { background } from "../../../common/background.ts";
import { errorMessage } from "../../../common/error-message.ts";
import { onEnter } from "../../../common/page/form-fields.ts";
import type { ActionTaxonomy } from "../../contract.ts";
import { byId, setBusy } from "../elements.ts";
import { choices } from "../fields.ts";
import { request } from "../request.ts";
import { parseTagInput, type Filed, type Taxonomy } from "./taxonomy.ts";

export interface FiledCard extends Filed {
  readonly id: string;
  readonly name: string;
  readonly kind: "skill" | "draft" | "demo";
}

const dialog = byId<HTMLDialogElement>("action-meta-dialog");
const category = byId<HTMLSelectElement>("action-meta-category");
const more = byId<HTMLInputElement>("action-meta-tag-input");
const problem = byId("action-meta-error");
const saveButton = byId<HTMLButtonElement>("action-meta-save");

export class CardMetaDialog {
  readonly #taxonomy: Taxonomy;
  readonly #changed: () => Promise<void>;
  #editingCardMeta: FiledCard | undefined;
  #editingCardTags = new Set<string>();

  constructor(taxonomy: Taxonomy, changed: () => Promise<void>) {
    this.#taxonomy = taxonomy;
    this.#changed = changed;
    saveButton.addEventListener("click", () => background("file an action", this.#save()));
    more.addEventListener(
      "keydown",
      onEnter(() => saveButton.click()),
    );
  }

  openActionMetaDialog(card: FiledCard): void {
    this.#editingCardMeta = card;
    this.#editingCardTags = new Set(card.tags);
    byId("action-meta-name").textContent = `动作：${card.name}`;
    const categories = this.#taxonomy.allActionCategories.map((name) => ({ id: name, name }));
    const chosen = categories.some(({ id }) => id === card.category) ? card.category : "";
    render(choices([{ id: "", name: "未分类" }, ...categories], chosen), category);
    more.value = "";
    problem.hidden = true;
    this.#renderActionMetaTagPicks();
    dialog.showModal();
  }

  #renderActionMetaTagPicks(): void {
    const toggle = (tag: string) => () => {
      if (!this.#editingCardTags.delete(tag)) this.#editingCardTags.add(tag);
      this.#renderActionMetaTagPicks();
    };
    const tags = new Set([...this.#taxonomy.allActionTags, ...this.#editingCardTags]);
    render(
      [...tags].map(
        (tag) =>
          html`<button type="button" class="chip" aria-pressed=${this.#editingCardTags.has(tag)} @click=${toggle(tag)}>
            #${tag}
          </button>`,
      ),
      byId("action-meta-tag-picks"),
    );
  }

  async #save(): Promise<void> {
    if (!this.#editingCardMeta) return;
    problem.hidden = true;
    setBusy(saveButton, true);
    const { id: key, kind } = this.#editingCardMeta;
    const tags = [...new Set([...this.#editingCardTags, ...parseTagInput(more.value)])];
    try {
      this.#taxonomy.actionTaxonomy = await request<ActionTaxonomy>("/api/action-cards/meta", {
        key,
        kind,
        category: category.value,
        tags,
      });
      dialog.close();
      await this.#changed();
    } catch (error) {
      problem.textContent = errorMessage(error);
      problem.hidden = false;
    } finally {
      setBusy(saveButton, false);
    }
  }
}
