import { html, type TemplateResult } from "lit-html";
import type { AntigravityInstallState } from "../../agents/contract.ts";
import type { CodexState } from "./agent-choice.ts";
import { dialogOf, dialogView } from "./dialog-view.ts";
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
  #install: AntigravityInstallState | undefined;

  constructor(hall: HallStore, changed: () => void) {
    this.#hall = hall;
    this.#changed = changed;
  }

  async start(): Promise<void> {
    this.#hall.on("antigravity", (install) => this.#show(install));
    this.#show(await this.#hall.request("antigravity", "status"));
  }

  #show(install: AntigravityInstallState): void {
    this.#install = install;
    this.#changed();
  }

  async #ask(method: "start" | "cancel"): Promise<void> {
    this.#show(await this.#hall.action("antigravity", method));
  }

  async open(start: boolean): Promise<void> {
    const status = this.#hall.request("antigravity", "status").then((install) => this.#show(install));
    await status.catch(() => {}); // the last state will do
    await this.#hall.dialog(dialogOf(DIALOG));
    const phase = this.#install?.phase ?? "idle";
    if (start && (phase === "idle" || (phase === "done" && this.#agent.missing))) await this.#ask("start");
  }

  async login(): Promise<void> {
    await this.#hall.action("antigravity", "login");
    this.#hall.notice("已在终端打开 Antigravity CLI（agy），请完成登录后点击“重新连接”。");
  }

  /** What the connection says about the command line. */
  get #agent() {
    const codex: CodexState = this.#hall.state?.codex ?? {};
    const chosen = codex.provider === "antigravity";
    const failing = chosen && !codex.connected;
    const says = (code: string, text: string) =>
      failing && (codex.errorCode === code || !!codex.error?.includes(text));
    return {
      failing,
      connected: chosen && !!codex.connected,
      missing: says("ANTIGRAVITY_CLI_MISSING", "未检测到本机 Antigravity"),
      needsLogin: says("ANTIGRAVITY_AUTH_REQUIRED", "完成 Antigravity 登录"),
    };
  }

  get #installing(): boolean {
    return ["checking", "installing", "verifying"].includes(this.#install?.phase ?? "");
  }

  buttons(): TemplateResult {
    const { failing, missing, needsLogin } = this.#agent;
    const installing = this.#installing;
    return html`
      <button
        id="gemini-install"
        class="btn"
        ?hidden=${!(failing && (missing || installing))}
        @click=${() => quietly(this.open(true))}
      >
        ${installing ? "正在安装 Antigravity CLI…" : "安装 Antigravity CLI"}
      </button>
      <button
        id="gemini-login"
        class="btn"
        ?hidden=${!(needsLogin && !installing)}
        ?disabled=${this.#hall.page.choosing !== undefined}
        @click=${() => quietly(this.login())}
      >
        登录 Antigravity
      </button>
    `;
  }

  dialog(): TemplateResult {
    const install = this.#install ?? BEFORE;
    const { phase, canCancel } = install;
    const { connected, missing, needsLogin } = this.#agent;
    const installing = this.#installing;
    const done = phase === "done" && !missing;
    const again = phase === "error" || phase === "cancelled";
    const status = statusOf(install, { done, connected, missing, needsLogin });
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
          ?hidden=${!(done && !connected && needsLogin)}
          @click=${() => quietly(this.login())}
        >
          打开终端登录 Antigravity
        </button>
        <button
          id="gemini-install-reconnect"
          class=${needsLogin ? "btn" : "btn primary"}
          ?hidden=${!(done && !connected)}
          @click=${() => this.#hall.reconnectAgent()}
        >
          重新连接
        </button>
      `,
    });
  }
}

function statusOf(
  { phase, message }: Shown,
  is: { done: boolean; connected: boolean; missing: boolean; needsLogin: boolean },
): { phase: string; text: string } {
  if (is.done && is.connected)
    return { phase: "done", text: "Antigravity CLI 已安装并连接成功，可以开始使用。" };
  if (is.done && is.needsLogin)
    return {
      phase,
      text: "Antigravity CLI 已安装！请点击下方“打开终端登录 Antigravity”完成登录，然后点击“重新连接”。",
    };
  if (is.missing && phase === "done")
    return { phase: "idle", text: "未检测到本机 Antigravity CLI，可点击“开始安装”重新安装。" };
  return { phase, text: message || "准备安装 Antigravity CLI…" };
}
