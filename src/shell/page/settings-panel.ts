import { html, type TemplateResult } from "lit-html";
import { failureText } from "../../common/failure-text.ts";
import { live } from "lit-html/directives/live.js";
import { ref } from "lit-html/directives/ref.js";
import { repeat } from "lit-html/directives/repeat.js";
import { icon } from "../../common/page/icon.ts";
import type { DirectoryRow } from "../contract.ts";
import { dialogOf, dialogView } from "../../common/page/dialog-view.ts";
import type { HallStore } from "./hall-store.ts";

const DIALOG = "client-settings-dialog";

export interface SettingsActions {
  /** Each opens its dialog in the place of this one. */
  readonly checkEnvironment: (instead: HTMLDialogElement) => void;
  readonly checkUpdate: (instead: HTMLDialogElement) => void;
}

/** The settings dialog: what closing the window does, and where each workshop keeps its files. */
export class SettingsPanel {
  readonly #hall: HallStore;
  readonly #changed: () => void;
  #rows: readonly DirectoryRow[] = [];
  /** What stands in the fields; a row that was not touched is absent. */
  #typed = new Map<string, string>();
  #closeToTray = false;
  #notice = "";

  constructor(hall: HallStore, changed: () => void) {
    this.#hall = hall;
    this.#changed = changed;
  }

  async open(): Promise<void> {
    try {
      this.#closeToTray = this.#hall.current?.closeToTray ?? false;
      const answer = await this.#hall.action("directory", { method: "status" });
      if (!answer.canceled) this.#show(answer.systems, "");
      await this.#hall.dialog(dialogOf(DIALOG));
      this.#changed(); // only what is on screen can be scrolled
    } catch {
      this.#hall.syncOverlayAfterClose(); // the notice has told why
    }
  }

  #show(rows: readonly DirectoryRow[], notice: string): void {
    this.#rows = rows;
    this.#typed.clear();
    this.#say(notice);
  }

  #say(notice: string): void {
    this.#notice = notice;
    this.#changed();
  }

  async #setCloseToTray(on: boolean): Promise<void> {
    const before = this.#closeToTray;
    this.#closeToTray = on;
    try {
      await this.#hall.action("closeToTray", on);
      this.#say(on ? "已开启：关闭窗口时将最小化到右下角系统托盘。" : "已关闭：关闭工坊时将弹出确认提示。");
    } catch (error) {
      this.#closeToTray = before;
      this.#say(failureText(error));
    }
  }

  async #save({ id, name, directory }: DirectoryRow, method: "choose" | "set"): Promise<void> {
    try {
      const wanted = this.#typed.get(id) ?? directory;
      const answer = await this.#hall.action("directory", { method, system: id, directory: wanted });
      if (!answer.canceled) this.#show(answer.systems, `${name}目录已保存。`);
    } catch (error) {
      this.#say(failureText(error));
    }
  }

  view(on: SettingsActions): TemplateResult {
    return dialogView({
      id: DIALOG,
      part: "directory",
      title: "系统设置",
      restful: true,
      body: html`
        <label class="check">
          <input
            id="client-close-to-tray"
            type="checkbox"
            .checked=${live(this.#closeToTray)}
            @change=${(event: Event) => this.#setCloseToTray((event.target as HTMLInputElement).checked)}
          />
          <span
            >关闭窗口时最小化到系统托盘<span class="note"
              >勾选后点击右上角关闭按钮将直接缩小到右下角系统托盘后台运行，不再弹出关闭确认提示；取消勾选则关闭工坊前会弹窗询问。</span
            ></span
          >
        </label>
        <p class="directory-note">
          每行对应一个系统，可直接修改路径；目录不存在时自动创建。切换路径保留原目录资料。
        </p>
        <div id="client-directory-rows" class="directory-rows">
          ${repeat(
            this.#rows,
            ({ id }) => id,
            (row) => this.#row(row),
          )}
        </div>
      `,
      foot: html`
        <p id="client-settings-notice" class="grow" role="status">${this.#notice}</p>
        <button id="client-env-check" class="btn" @click=${() => on.checkEnvironment(dialogOf(DIALOG))}>
          ${icon("terminal")}环境依赖检测
        </button>
        <button id="client-update-check" class="btn" @click=${() => on.checkUpdate(dialogOf(DIALOG))}>
          ${icon("download")}检查软件更新
        </button>
      `,
    });
  }

  #row(row: DirectoryRow): TemplateResult {
    const { id, name, enabled, directory } = row;
    const look = this.#hall.systemIconFor(row);
    const typed = this.#typed.get(id) ?? directory;
    const save = (event: Event) => {
      event.preventDefault();
      return this.#save(row, "set");
    };
    return html`
      <form class="directory-row" data-system=${id} data-tone=${look.tone} @submit=${save}>
        <span class="directory-name"
          >${icon(look.icon)}<strong class="cut" title=${name}>${name}</strong
          ><span class="note">${enabled ? "已开放" : "未开启"}</span></span
        >
        <input
          class="input"
          spellcheck="false"
          autocomplete="off"
          aria-label=${`${name}根目录`}
          title=${directory}
          .value=${live(typed)}
          ${ref((field) => showEnd(field))}
          @input=${(event: Event) => {
            this.#typed.set(id, (event.target as HTMLInputElement).value);
            this.#changed();
          }}
          @blur=${(event: Event) => requestAnimationFrame(() => showEnd(event.target as Element))}
        />
        <button type="button" class="btn" @click=${() => this.#save(row, "choose")}>选择</button>
        <button class="btn" ?disabled=${typed.trim() === directory}>保存</button>
      </form>
    `;
  }
}

/** Paths differ at their end, which a field that isn't being edited would hide. */
function showEnd(field: Element | undefined): void {
  if (field && field !== document.activeElement) field.scrollLeft = field.scrollWidth;
}
