import { html, nothing, render } from "lit-html";
import { icon } from "../../../../src/common/page/icon.ts";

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
  const dialog = document.createElement("dialog");
  dialog.className = "dialog create-dialog";
  dialog.id = "createDialog";
  document.body.append(dialog);
  let { reference } = draft;
  let error = "";
  let busy = false;

  const submit = async (event: Event) => {
    event.preventDefault();
    const fields = new FormData(event.target as HTMLFormElement);
    const text = (name: string) => {
      const value = fields.get(name);
      return typeof value === "string" ? value : "";
    };
    error = reference ? "" : "请选择参考图，角色会贴近它的外形与配色";
    busy = !error;
    draw();
    if (!reference) return;
    try {
      await make({ templateId: draft.template.id, name: text("name"), notes: text("notes"), reference });
      dialog.close();
    } catch (failure) {
      error = failure instanceof Error ? failure.message : "请求失败";
    }
    busy = false;
    draw();
  };
  const pick = async (event: Event) => {
    const file = (event.target as HTMLInputElement).files?.[0];
    if (!file) return;
    // The agent gets a PNG, whatever was chosen, and no larger than it can use.
    const picture = await createImageBitmap(file);
    const scale = Math.min(1, 1536 / Math.max(picture.width, picture.height));
    const canvas = document.createElement("canvas");
    canvas.width = Math.round(picture.width * scale);
    canvas.height = Math.round(picture.height * scale);
    canvas.getContext("2d")?.drawImage(picture, 0, 0, canvas.width, canvas.height);
    reference = canvas.toDataURL("image/png");
    error = "";
    draw();
  };
  const draw = () =>
    render(
      html`<form @submit=${submit}>
        <header class="dialog-heading workshop-dialog-heading">
          <h2>制作新角色</h2>
          <button type="button" class="icon-btn" id="createClose" aria-label="关闭" @click=${() => dialog.close()}>
            ${icon("close")}
          </button>
        </header>
        <div class="dialog-body workshop-dialog-body">
          <p id="createTemplateLabel" class="note">基于模板「${draft.template.name}」的骨骼与全部动作</p>
          <div class="field">
            <label for="reference">参考图</label>
            <input id="reference" type="file" accept="image/png,image/jpeg,image/webp" @change=${pick} />
          </div>
          <img class="reference" id="referenceImage" alt="参考图" src=${reference ?? nothing} ?hidden=${!reference} />
          <div class="field">
            <label for="characterName">角色名称</label>
            <input
              class="input"
              id="characterName"
              name="name"
              maxlength="40"
              placeholder=${draft.template.name}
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
          </div>
          ${error ? html`<p class="field-error" role="alert">${icon("warn", "small")}${error}</p>` : nothing}
        </div>
        <footer class="dialog-foot">
          <button type="button" class="btn quiet" @click=${() => dialog.close()}>取消</button>
          <button class="btn primary" aria-busy=${busy} ?disabled=${busy}>
            ${icon("spark")}${busy ? "正在提交…" : "开始制作"}
          </button>
        </footer>
      </form>`,
      dialog,
    );
  draw();
  dialog.addEventListener("close", () => dialog.remove());
  dialog.showModal();
}
