import { html, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { icon } from "../../common/page/icon.ts";
import type { AutoShutdownState } from "../contract.ts";
import type { QueueStore } from "./queue-store.ts";
import type { TaskHall } from "./task-hall.ts";

/** The hall's part of the power-off after the last task: a switch, and a countdown that comes by itself. */
export class PowerOff {
  readonly #hall: TaskHall;
  readonly #queue: QueueStore;
  readonly #dialog: () => HTMLDialogElement;
  readonly #changed: () => void;
  #state: AutoShutdownState | undefined;
  #busy = false;
  #leaving = false;
  /** The countdown dialog is being opened. */
  #opening = false;
  /** The hall closes the dialog itself, so the user has cancelled nothing. */
  #programmaticClose = false;

  constructor(hall: TaskHall, queue: QueueStore, dialog: () => HTMLDialogElement, changed: () => void) {
    this.#hall = hall;
    this.#queue = queue;
    this.#dialog = dialog;
    this.#changed = changed;
  }

  /** Shows a state of the main process, in the switch and in the countdown. */
  syncAutoShutdownUI(state = this.#state): void {
    this.#state = state;
    const dialog = this.#dialog();
    const wanted = Boolean(this.#hall.current?.user) && (this.#at("countdown") || this.#at("shutting_down"));
    if (wanted && !dialog.open && !this.#opening) {
      this.#opening = true;
      this.#hall
        .dialog(dialog)
        .then(
          () => this.syncAutoShutdownUI(), // the countdown may have ended meanwhile
          () => {}, // the notice has told
        )
        .finally(() => (this.#opening = false))
        .catch(reportError);
    } else if (!wanted && dialog.open) {
      this.#programmaticClose = true;
      dialog.close();
    }
    this.#changed();
  }

  #at(phase: AutoShutdownState["phase"]): boolean {
    return this.#state?.phase === phase;
  }

  async #toggle(): Promise<void> {
    if (this.#busy) return;
    this.#busy = true;
    this.#changed();
    try {
      const enabled = !this.#state?.enabled;
      const state = await this.#hall.action("autoShutdown", { action: "set", enabled });
      this.syncAutoShutdownUI(state);
      this.#queue.showQueueFeedback(
        !state.enabled
          ? "已关闭完成后自动关机"
          : state.phase === "waiting_task"
            ? "已开启自动关机（待命中：启动任务并在全部完成后自动关机）"
            : "已开启：所有进行中与排队任务完成后将倒计时自动关机",
      );
    } catch {
      // the notice has told
    } finally {
      this.#busy = false;
      this.#changed();
    }
  }

  async #cancel(ask: TaskHall["request"]): Promise<void> {
    try {
      this.syncAutoShutdownUI(await ask("autoShutdown", { action: "cancel" }));
      this.#hall.showNotice("已取消自动关机");
    } catch {
      // still counting: the next state shows the dialog again
    }
  }

  async #shutDownNow(): Promise<void> {
    this.#leaving = true;
    this.#changed();
    await this.#hall.action("autoShutdown", { action: "shutdownNow" }).catch(() => {}); // the notice has told
    this.#leaving = false;
    this.#changed();
  }

  /** Whoever closes the countdown wants the computer to stay on. */
  #closed(): void {
    const own = this.#programmaticClose;
    this.#programmaticClose = false;
    if (!own && this.#at("countdown")) this.#cancel(this.#hall.request).catch(reportError);
  }

  switchView(): TemplateResult {
    const { enabled = false, phase = "off", message, remainingSeconds = 0 } = this.#state ?? {};
    return html`<label
      class="power-switch"
      data-phase=${phase}
      title=${message || "所有进行中与排队任务执行完毕后，倒计时 60 秒自动关闭计算机"}
    >
      ${icon("power", "small")}
      <span
        >${
          phase === "countdown"
            ? `将在 ${remainingSeconds}s 后关机`
            : phase === "waiting_task"
              ? "完成后自动关机（待命）"
              : "完成后自动关机"
        }</span
      >
      <input
        type="checkbox"
        role="switch"
        class="switch"
        .checked=${live(enabled)}
        ?disabled=${this.#busy || phase === "shutting_down"}
        @change=${() => this.#toggle()}
      />
    </label>`;
  }

  dialogView(): TemplateResult {
    const off = this.#at("shutting_down");
    const total = Math.max(1, this.#state?.totalSeconds || 60);
    const remaining = off ? 0 : Math.max(0, this.#state?.remainingSeconds ?? 0);
    return html`<dialog
      id="client-auto-shutdown-dialog"
      class="dialog"
      aria-label="自动关机倒计时提醒"
      @close=${() => this.#closed()}
    >
      <header class="dialog-heading">
        <h2>即将自动关机</h2>
        <button
          class="icon-btn"
          aria-label="关闭"
          title="关闭"
          ?disabled=${off}
          @click=${() => this.#dialog().close()}
        >
          ${icon("close")}
        </button>
      </header>
      <div class="dialog-body power-countdown">
        <p class="power-seconds"><b>${remaining}</b> 秒</p>
        <div>
          <h3>
            ${off ? "正在保存状态并关闭计算机…" : `所有制作任务已完成，将在 ${remaining} 秒后自动关机`}
          </h3>
          <p>
            当前进行中与排队中的任务已全部结束，工坊数据已安全落盘。若您仍在使用电脑，请点击“取消自动关机”。
          </p>
        </div>
        <progress class="bar" max=${total} value=${remaining} aria-label="距离自动关机的时间"></progress>
      </div>
      <footer class="dialog-foot">
        <button class="btn danger" ?disabled=${off || this.#leaving} @click=${() => this.#shutDownNow()}>
          立即关机
        </button>
        <button class="btn primary" autofocus ?disabled=${off} @click=${() => this.#cancel(this.#hall.action)}>
          取消自动关机
        </button>
      </footer>
    </dialog>`;
  }
}
