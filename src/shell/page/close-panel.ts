/*
 * Asks whether closing the window should quit the program or leave it in the tray, and reports the
 * answer as closeDecision. The question arrives as confirmClose; the view must already be in the
 * document by then, because the dialog is found by its id. The checkbox decides which buttons the
 * foot offers, and its value goes along with both answers.
 */
import { html, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { icon } from "../../common/page/icon.ts";
import { closeDialog, dialogOf, dialogView } from "../../common/page/dialog-view.ts";
import { quietly, type HallStore } from "./hall-store.ts";

const DIALOG = "client-close-dialog";

/** Asks what closing the window is to do. */
export class ClosePanel {
  readonly #hall: HallStore;
  readonly #changed: () => void;
  #busy = false;
  #toTray = false;
  #quitting = false;

  constructor(hall: HallStore, changed: () => void) {
    this.#hall = hall;
    this.#changed = changed;
  }

  start(): void {
    this.#hall.on("confirmClose", ({ busy }) => {
      this.#busy = busy;
      // A repeated question while the dialog is open only refreshes the busy warning; the ticked
      // box and a quit under way are kept. A fresh one starts unticked.
      if (!dialogOf(DIALOG).open) {
        this.#toTray = false;
        this.#quitting = false;
        quietly(this.#hall.dialog(dialogOf(DIALOG)));
      }
      this.#changed();
    });
  }

  /**
   * Closes the dialog without waiting for the answer; a refusal still reaches the user as a notice
   * from action.
   */
  #hide(): void {
    dialogOf(DIALOG).close();
    quietly(this.#hall.action("closeDecision", { decision: "tray", closeToTray: this.#toTray }));
  }

  /**
   * The dialog stays open and its quit button disabled while the request runs. Only a failure
   * enables it again, for another try.
   */
  async #quit(): Promise<void> {
    this.#quitting = true;
    this.#changed();
    try {
      await this.#hall.action("closeDecision", { decision: "quit", closeToTray: this.#toTray });
    } catch {
      this.#quitting = false;
      this.#changed();
    }
  }

  view(): TemplateResult {
    const toTray = this.#toTray;
    return dialogView({
      id: DIALOG,
      part: "client-close",
      title: "确认关闭Tovik工坊",
      body: html`
        <p class="close-question">确定要完全关闭并退出Tovik工坊吗？</p>
        <p id="client-close-busy" class="banner" data-tone="warn" ?hidden=${!this.#busy}>
          ${icon("warn")}当前仍有正在运行的制作任务，完全关闭后未完成的任务将会中断。
        </p>
        <label class="check">
          <input
            id="client-close-remember"
            type="checkbox"
            .checked=${live(toTray)}
            @change=${(event: Event) => {
              this.#toTray = (event.target as HTMLInputElement).checked;
              this.#changed();
            }}
          />
          <span
            >关闭时最小化到系统托盘<span class="note"
              >勾选后将直接缩小到右下角系统托盘继续运行，下次点击关闭不再弹出此提示（也可在右上角菜单「系统设置」中随时更改）。</span
            ></span
          >
        </label>
      `,
      foot: html`
        <button id="client-close-cancel" class="btn quiet" autofocus @click=${closeDialog}>取消</button>
        <button
          id="client-close-quit"
          class=${toTray ? "btn" : "btn danger"}
          ?disabled=${this.#quitting}
          @click=${() => this.#quit()}
        >
          ${toTray ? "本次仍直接退出" : "确认关闭"}
        </button>
        <button id="client-close-tray" class="btn primary" ?hidden=${!toTray} @click=${() => this.#hide()}>
          最小化到托盘
        </button>
      `,
    });
  }
}
