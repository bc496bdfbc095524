/*
 * Edits one sound's name, category, description and tags in a dialog. Opening copies the sound's
 * values into private fields, the inputs write to those fields, and saving sends them to the
 * library as one patch, so closing without saving changes nothing in the sound. Each edit redraws
 * through the library, which is also the source of the category and tag choices.
 */
import { html } from "lit-html";
import { live } from "lit-html/directives/live.js";
import type { ListedSound } from "../contract.ts";
import { type Library, mergeTags } from "./library.ts";
import { dialogOf, dialogView, errorLine, messageOf, select, showDialog, valueOf } from "./parts.ts";
import { renderTagPickerChips } from "./tag-picker.ts";

/** A sound's name, category, description and tags. */
export class InfoDialog {
  readonly #library: Library;
  #id = "";
  #name = "";
  #description = "";
  #category = "impact";
  #tags: ReadonlySet<string> = new Set();
  #extraTags = "";
  #error = "";
  #isBusy = false;

  constructor(library: Library) {
    this.#library = library;
  }

  /**
   * Fields that the view shows are changed in here, or just before a call of it, since nothing
   * else in this class redraws after an edit.
   */
  #set(change: () => void): void {
    change();
    this.#library.draw();
  }

  openInfoDialog(sound: ListedSound): void {
    this.#id = sound.id;
    this.#name = sound.name;
    this.#description = sound.description ?? "";
    this.#category = this.#library.choosable(sound.category);
    // A new set, so ticking tags in the dialog does not touch the sound's own list.
    this.#tags = new Set(sound.tags);
    this.#extraTags = this.#error = "";
    // Drawn before the dialog is shown, so that it opens with this sound's values and not those of
    // the one edited before.
    this.#library.drawNow();
    showDialog("sound-info-dialog", "info-name");
  }

  async saveInfoDialog(): Promise<void> {
    const name = this.#name.trim();
    // A name of blanks stops here, before the busy flag is set and before anything is sent.
    if (!name) return this.#set(() => (this.#error = "请输入音效名称"));
    this.#set(() => {
      this.#error = "";
      this.#isBusy = true;
    });
    try {
      // Joins the ticked tags with the ones typed into the extra field, which stay separate until
      // saving.
      const tags = mergeTags([...this.#tags], this.#extraTags);
      const patch = { name, category: this.#category, description: this.#description.trim(), tags };
      await this.#library.patchSoundMeta(this.#id, patch, "音效信息已更新");
      // Reached only when the patch succeeded. After a failure the dialog stays open with the
      // entries intact and the message shown.
      dialogOf("sound-info-dialog").close();
    } catch (error) {
      // Needs no redraw of its own: the finally block runs next and draws the message together
      // with the released button.
      this.#error = messageOf(error);
    } finally {
      this.#set(() => (this.#isBusy = false));
    }
  }

  view() {
    // Takes a field's setter and returns its input listener, so the three text inputs share one
    // way of storing and redrawing.
    const text = (set: (value: string) => void) => (event: Event) => this.#set(() => set(valueOf(event)));
    return dialogView({
      id: "sound-info-dialog",
      eyebrow: "SOUND INFO",
      title: "编辑音效信息",
      width: "560px",
      body: html`
        <label class="field">
          <span>名称</span>
          <input
            id="info-name"
            class="input"
            maxlength="80"
            .value=${live(this.#name)}
            @input=${text((value) => (this.#name = value))}
          />
        </label>
        <div class="field">
          <span>分类</span>
          ${select("info-category", "分类", this.#library.categoryChoices(), this.#category, (id) =>
            this.#set(() => (this.#category = id)),
          )}
        </div>
        <label class="field">
          <span>描述</span>
          <textarea
            id="info-description"
            class="input"
            rows="3"
            maxlength="240"
            placeholder="说明适用动作、角色或场景"
            .value=${live(this.#description)}
            @input=${text((value) => (this.#description = value))}
          ></textarea>
        </label>
        <div class="field">
          <span>标签</span>
          ${renderTagPickerChips("info-tag-picks", this.#library.tags, this.#tags, (tags) =>
            this.#set(() => (this.#tags = tags)),
          )}
          <input
            id="info-tag-input"
            class="input"
            placeholder="输入补充标签（逗号分隔）"
            aria-label="补充标签"
            .value=${live(this.#extraTags)}
            @input=${text((value) => (this.#extraTags = value))}
          />
        </div>
        ${errorLine("info-error", this.#error)}
      `,
      foot: html`
        <button type="button" class="btn quiet" @click=${() => dialogOf("sound-info-dialog").close()}>
          取消
        </button>
        <button
          type="button"
          id="info-save-btn"
          class="btn primary"
          ?disabled=${this.#isBusy}
          @click=${() => this.saveInfoDialog()}
        >
          保存信息
        </button>
      `,
    });
  }
}
