/*
 * Leads the user from a missing Antigravity command line to a connected one. Two sources decide
 * what is drawn: the install state, pushed or answered under "antigravity", and the agent state
 * inside the hall's current one. Once start has subscribed, a new install state is stored and the
 * changed callback tells the owner that buttons and dialog may look different. The dialog has to
 * be in the document before it can be opened, since it is looked up by its id.
 */
import { html, type TemplateResult } from "lit-html";
import type { AntigravityInstallState } from "../../agents/contract.ts";
import type { CodexState } from "./agent-choice.ts";
import { dialogOf, dialogView } from "../../common/page/dialog-view.ts";
import { quietly, type HallStore } from "./hall-store.ts";
import { logView } from "./log-view.ts";

const DIALOG = "client-gemini-install-dialog";

type Shown = Pick<AntigravityInstallState, "phase" | "message" | "log" | "canCancel">;

const BEFORE: Shown = {
  phase: "idle",
  message:
    "将通过 Google 官方安装脚本安装 Antigravity CLI（agy）到本机用户目录，支持 Gemini 4 等 Antigravity 模型。",
  log: "",
  canCancel: false,
};

/** The Antigravity command line: what the status bar offers when it is missing or not signed in, and its dialog. */
export class AntigravityPanel {
  readonly #hall: HallStore;
  readonly #changed: () => void;
  #agyInstallState: AntigravityInstallState | undefined;

  constructor(hall: HallStore, changed: () => void) {
    this.#hall = hall;
    this.#changed = changed;
  }

  /**
   * Listens before it asks, so a change pushed while the status request is under way is not
   * missed.
   */
  async start(): Promise<void> {
    this.#hall.on("antigravity", (install) => this.#renderGeminiInstall(install));
    this.#renderGeminiInstall(await this.#hall.request("antigravity", "status"));
  }

  #renderGeminiInstall(install: AntigravityInstallState): void {
    this.#agyInstallState = install;
    this.#changed();
  }

  /**
   * The answer is the new install state and takes the same way as a pushed one. A refusal has been
   * told by action already and leaves the stored state as it was.
   */
  async #ask(method: "start" | "cancel"): Promise<void> {
    this.#renderGeminiInstall(await this.#hall.action("antigravity", method));
  }

  /**
   * Refreshes the install state, shows the dialog and, with autoStart, begins installing. If the
   * dialog cannot be shown, the await throws and nothing is started.
   */
  async openGeminiInstallDialog(autoStart: boolean): Promise<void> {
    const status = this.#hall
      .request("antigravity", "status")
      .then((install) => this.#renderGeminiInstall(install));
    await status.catch(() => {}); // the last state will do
    await this.#hall.dialog(dialogOf(DIALOG));
    // Read after both waits, so a push that came in meanwhile counts. An idle install starts, and
    // so does a done one when the connection still reports the command line missing; after an
    // error or a cancel another try is left to the button in the dialog.
    const phase = this.#agyInstallState?.phase ?? "idle";
    if (autoStart && (phase === "idle" || (phase === "done" && this.#agent.isAgyMissing)))
      await this.#ask("start");
  }

  async launchGeminiLogin(): Promise<void> {
    await this.#hall.action("antigravity", "login");
    this.#hall.showNotice("已在终端打开 Antigravity CLI（agy），请完成登录后点击“重新连接”。");
  }

  /** What the connection says about the command line. */
  get #agent() {
    const codex: CodexState = this.#hall.current?.codex ?? {};
    const chosen = codex.provider === "antigravity";
    const failing = chosen && !codex.connected;
    // Either the code or a piece of the message is enough, but only for a failing Antigravity: an
    // ANTIGRAVITY_CLI_MISSING that stands beside another provider gives false.
    const says = (code: string, text: string) =>
      failing && (codex.errorCode === code || !!codex.error?.includes(text));
    return {
      failing,
      connected: chosen && !!codex.connected,
      isAgyMissing: says("ANTIGRAVITY_CLI_MISSING", "未检测到本机 Antigravity"),
      isAgyNeedsAuth: says("ANTIGRAVITY_AUTH_REQUIRED", "完成 Antigravity 登录"),
    };
  }

  get #isAgyInstalling(): boolean {
    return ["checking", "installing", "verifying"].includes(this.#agyInstallState?.phase ?? "");
  }

  buttons(): TemplateResult {
    const { failing, isAgyMissing, isAgyNeedsAuth } = this.#agent;
    const installing = this.#isAgyInstalling;
    // During an install the first button can stay and reopens the dialog without a second start,
    // while the login waits until the install is over.
    return html`
      <button
        id="gemini-install"
        class="btn"
        ?hidden=${!(failing && (isAgyMissing || installing))}
        @click=${() => quietly(this.openGeminiInstallDialog(true))}
      >
        ${installing ? "正在安装 Antigravity CLI…" : "安装 Antigravity CLI"}
      </button>
      <button
        id="gemini-login"
        class="btn"
        ?hidden=${!(isAgyNeedsAuth && !installing)}
        ?disabled=${this.#hall.busy}
        @click=${() => quietly(this.launchGeminiLogin())}
      >
        登录 Antigravity
      </button>
    `;
  }

  dialog(): TemplateResult {
    const install = this.#agyInstallState ?? BEFORE;
    const { phase, canCancel } = install;
    const { connected, isAgyMissing, isAgyNeedsAuth } = this.#agent;
    const installing = this.#isAgyInstalling;
    // A finished install counts only once the connection no longer misses the command line. With
    // phase done and isAgyMissing true, done is false and the start button remains.
    const done = phase === "done" && !isAgyMissing;
    const again = phase === "error" || phase === "cancelled";
    const status = statusOf(install, { done, connected, isAgyMissing, isAgyNeedsAuth });
    return dialogView({
      id: DIALOG,
      part: "gemini-install",
      title: "安装 Antigravity CLI",
      body: html`
        <p id="gemini-install-summary">
          将通过 Google 官方安装脚本安装 Antigravity CLI（agy），安装后可使用你 Antigravity 账号中的 Gemini 4
          等模型。若本机已登录 Antigravity 桌面端，通常会自动免密连接。
        </p>
        <p id="gemini-install-status" class="install-status" data-phase=${status.phase} role="status">
          ${status.text}
        </p>
        ${logView("gemini-install-log", install.log)}
      `,
      foot: html`
        <button
          id="gemini-install-cancel"
          class="btn"
          ?hidden=${!canCancel}
          @click=${() => quietly(this.#ask("cancel"))}
        >
          取消安装
        </button>
        <button
          id="gemini-install-start"
          autofocus
          class="btn primary"
          ?hidden=${installing || done}
          @click=${() => quietly(this.#ask("start"))}
        >
          ${again ? "重新安装" : "开始安装"}
        </button>
        <button
          id="gemini-install-login"
          class="btn primary"
          ?hidden=${!(done && !connected && isAgyNeedsAuth)}
          @click=${() => quietly(this.launchGeminiLogin())}
        >
          打开终端登录 Antigravity
        </button>
        <button
          id="gemini-install-reconnect"
          class=${isAgyNeedsAuth ? "btn" : "btn primary"}
          ?hidden=${!(done && !connected)}
          @click=${() => this.#hall.reconnectProvider()}
        >
          重新连接
        </button>
      `,
    });
  }
}

/**
 * Chooses the line and its data-phase; the first case that fits wins. is.done is false while the
 * command line is missing, so a finished phase then falls through to the third case and is shown
 * as idle. Otherwise the install's own message is used.
 */
function statusOf(
  { phase, message }: Shown,
  is: { done: boolean; connected: boolean; isAgyMissing: boolean; isAgyNeedsAuth: boolean },
): { phase: string; text: string } {
  if (is.done && is.connected)
    return { phase: "done", text: "Antigravity CLI 已安装并连接成功，可以开始使用。" };
  if (is.done && is.isAgyNeedsAuth)
    return {
      phase,
      text: "Antigravity CLI 已安装！请点击下方“打开终端登录 Antigravity”完成登录，然后点击“重新连接”。",
    };
  if (is.isAgyMissing && phase === "done")
    return { phase: "idle", text: "未检测到本机 Antigravity CLI，可点击“开始安装”重新安装。" };
  return { phase, text: message || "准备安装 Antigravity CLI…" };
}
