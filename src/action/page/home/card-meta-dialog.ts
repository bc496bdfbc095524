// The dialog that files one action under a category and tags.
import { html, type TemplateResult } from "lit-html";
import { errorMessage } from "../../../common/error-message.ts";
import { closeDialog, dialogOf, dialogView, errorLine } from "../../../common/page/dialog-view.ts";
import { field, onEnter, optionsOf } from "../../../common/page/form-fields.ts";
import type { ActionTaxonomy } from "../../contract.ts";
import { request } from "../request.ts";
import type { PageState } from "../state.ts";
import type { Units } from "../units.ts";
import type { ActionCardItem } from "./home.ts";
import { allActionCategories, allActionTags, parseTagInput, type Filed } from "./taxonomy.ts";

const DIALOG = "action-meta-dialog";
const SAVE = "action-meta-save";
const ERROR = "action-meta-error";
const MORE = "action-meta-tag-input";

export class CardMetaDialog {
  readonly #units: Units;

  constructor(units: Units) {
    this.#units = units;
  }

  openActionMetaDialog(filedCard: ActionCardItem): void {
    const { store } = this.#units;
    store.set({ filedCard });
    store.say(ERROR);
    store.showDialog(DIALOG);
    field(MORE).value = "";
  }

  file(change: Partial<Filed>): void {
    const { store } = this.#units;
    const { filedCard } = store.state;
    if (filedCard) store.set({ filedCard: { ...filedCard, ...change } });
  }

  toggleTag(tag: string): void {
    const tags = this.#units.store.state.filedCard?.tags ?? [];
    this.file({ tags: tags.includes(tag) ? tags.filter((other) => other !== tag) : [...tags, tag] });
  }

  readonly save = (): Promise<void> => {
    const { store, home } = this.#units;
    return store.during(SAVE, async () => {
      const { filedCard } = store.state;
      if (!filedCard) return;
      store.say(ERROR);
      const { id: key, kind = "demo", category } = filedCard;
      const tags = [...new Set([...filedCard.tags, ...parseTagInput(field(MORE).value)])];
      try {
        const body = { key, kind, category, tags };
        store.set({ taxonomy: await request<ActionTaxonomy>("/api/action-cards/meta", body) });
        dialogOf(DIALOG).close();
        await home.loadSkillList();
      } catch (error) {
        store.say(ERROR, errorMessage(error));
      }
    });
  };
}

export function cardMetaView(state: PageState, { metaDialog }: Units): TemplateResult {
  const { filedCard, errors, busy } = state;
  const { name = "", category = "", tags = [] } = filedCard ?? {};
  const categories = allActionCategories(state).map((one) => ({ id: one, name: one }));
  return dialogView({
    id: DIALOG,
    part: "action-meta",
    above: "ACTION CATEGORY & TAGS",
    title: "设置动作分类与标签",
    body: html`<p id="action-meta-name">动作：${name}</p>
      <div class="field">
        <label for="action-meta-category">所属分类</label>
        <select
          class="input"
          id="action-meta-category"
          @change=${({ target }: Event) => metaDialog.file({ category: (target as HTMLSelectElement).value })}
        >
          ${optionsOf([{ id: "", name: "未分类" }, ...categories], category)}
        </select>
      </div>
      <div class="field">
        <label for=${MORE}>选择或新增标签</label>
        <div class="chips" id="action-meta-tag-picks">
          ${[...new Set([...allActionTags(state), ...tags])].map(
            (tag) =>
              html`<button class="chip" aria-pressed=${tags.includes(tag)} @click=${() => metaDialog.toggleTag(tag)}>#${tag}</button>`,
          )}
        </div>
        <input class="input" id=${MORE} placeholder="输入补充标签（逗号分隔）" @keydown=${onEnter(metaDialog.save)} />
      </div>
      ${errorLine(ERROR, errors)}`,
    foot: html`<button class="btn quiet" @click=${closeDialog}>取消</button>
      <button class="btn primary" id=${SAVE} ?disabled=${busy.has(SAVE)} @click=${metaDialog.save}>保存</button>`,
  });
}
