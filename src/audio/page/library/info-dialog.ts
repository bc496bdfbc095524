import { html, type TemplateResult } from "lit-html";
import { errorMessage } from "../../../common/error-message.ts";
import { dialogOf, dialogView } from "../../../common/page/dialog-view.ts";
import { choose, field, onEnter, optionsOf, textIn } from "../../../common/page/form-fields.ts";
import type { ListedSound } from "../../contract.ts";
import { submitFoot } from "../create/submit-dialog.ts";
import { categoryItems, renderTagPickerChips } from "../fields.ts";
import type { PageState } from "../state.ts";
import type { PageStore } from "../store.ts";
import { mergeTags } from "../tags.ts";
import type { Library } from "./library.ts";

const DIALOG = "sound-info-dialog";
const SAVE = "info-save-btn";
const ERROR = "info-error";

/** Edits what the library says of a sound; its audio stays as it is. */
export class InfoDialog {
  readonly #store: PageStore;
  readonly #library: Library;

  constructor(store: PageStore, library: Library) {
    this.#store = store;
    this.#library = library;
  }

  openInfoDialog({ id, name, description = "", category, tags }: ListedSound): void {
    this.#store.set({ infoSoundId: id, infoTags: new Set(tags) });
    this.#store.say(ERROR);
    this.#store.showDialog(DIALOG);
    field("info-name").value = name;
    field("info-description").value = description;
    field("info-tag-input").value = "";
    choose("info-category", category || "impact");
    field("info-name").focus();
  }

  setTags(infoTags: ReadonlySet<string>): void {
    this.#store.set({ infoTags });
  }

  async saveInfoDialog(): Promise<void> {
    const { infoSoundId: id, infoTags } = this.#store.state;
    this.#store.say(ERROR);
    const name = textIn("info-name");
    if (!name) return this.#store.say(ERROR, "请输入音效名称");
    if (!id) return;
    const details = {
      name,
      category: field("info-category").value,
      description: textIn("info-description"),
      tags: mergeTags(infoTags, field("info-tag-input").value),
    };
    await this.#store.during(SAVE, async () => {
      try {
        await this.#library.patchSoundMeta(id, details, "音效信息已更新");
        // Whoever closed it meanwhile may have opened it for another sound.
        if (this.#store.state.infoSoundId === id) dialogOf(DIALOG).close();
      } catch (error) {
        this.#store.say(ERROR, errorMessage(error));
      }
    });
  }
}

export function infoView(state: PageState, on: InfoDialog): TemplateResult {
  const save = onEnter(() => field(SAVE).click());
  return dialogView({
    id: DIALOG,
    title: "编辑音效信息",
    body: html`
      <div class="form-pair">
        <div class="field">
          <label for="info-name">音效名称</label>
          <input id="info-name" class="input" maxlength="80" autocomplete="off" @keydown=${save} />
        </div>
        <div class="field">
          <label for="info-category">分类</label>
          <select id="info-category" class="input">
            ${optionsOf(categoryItems(state.categories))}
          </select>
        </div>
      </div>
      <div class="field">
        <label for="info-description">描述</label>
        <textarea
          id="info-description"
          class="input"
          rows="3"
          maxlength="240"
          placeholder="说明适用动作、角色或场景"
        ></textarea>
      </div>
      <div class="field">
        <label for="info-tag-input">标签</label>
        <div id="info-tag-picks" class="chips">
          ${renderTagPickerChips(state, state.infoTags, (chosen) => on.setTags(chosen))}
        </div>
        <input
          id="info-tag-input"
          class="input"
          autocomplete="off"
          placeholder="输入补充标签（逗号分隔）"
          @keydown=${save}
        />
      </div>
    `,
    foot: submitFoot(state, { submit: SAVE, error: ERROR }, "保存信息", () => on.saveInfoDialog()),
  });
}
