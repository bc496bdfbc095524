import { html } from "lit-html";
import { openFormDialog, pictureField } from "../../page/form-dialog.ts";

export interface Draft {
  readonly template: { readonly id: string; readonly name: string };
  readonly name?: string;
  readonly notes?: string;
  /** A data address. */
  readonly reference?: string | undefined;
}

export interface Wish {
  readonly templateId: string;
  readonly name: string;
  readonly notes: string;
  readonly reference: string;
}

/** Asks for the new character: a reference picture and what shall be different from it. */
export function openCreateDialog(draft: Draft, make: (wish: Wish) => Promise<void>): void {
  let { reference } = draft;
  openFormDialog({
    id: "create",
    title: "制作新角色",
    className: "create-dialog",
    fields(redraw) {
      const choose = (picture: string) => {
        reference = picture;
        redraw();
      };
      return html`<p id="createTemplateLabel" class="note">基于模板「${draft.template.name}」的骨骼与全部动作</p>
        ${pictureField({ id: "reference", label: "参考图", picture: reference, choose })}
        <div class="field">
          <label for="characterName">角色名称</label>
          <input
            class="input"
            id="characterName"
            name="name"
            maxlength="40"
            placeholder="留空则自动命名"
            .defaultValue=${draft.name ?? ""}
          />
        </div>
        <div class="field">
          <label for="characterNotes">外形要求</label>
          <textarea
            class="input"
            id="characterNotes"
            name="notes"
            maxlength="4000"
            autofocus
            placeholder="例如：银色长发、红色披风的女骑士，金色眼睛"
            .defaultValue=${draft.notes ?? ""}
          ></textarea>
        </div>`;
    },
    async submit(text) {
      if (!reference) throw new Error("请选择参考图，角色会贴近它的外形与配色");
      await make({ templateId: draft.template.id, name: text("name"), notes: text("notes"), reference });
    },
  });
}
