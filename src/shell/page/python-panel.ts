import { html, type TemplateResult } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { icon } from "../../common/page/icon.ts";
import type { PythonEnvReport } from "../contract.ts";
import { closeDialog, dialogOf, dialogView } from "../../common/page/dialog-view.ts";
import { quietly, type HallStore } from "./hall-store.ts";
import { logView } from "./log-view.ts";

const DIALOG = "client-env-dialog";

type Shown = Pick<
  PythonEnvReport,
  "phase" | "message" | "log" | "ready" | "pythonReady" | "version" | "items" | "canCancel"
>;

const BEFORE: Shown = {
  phase: "idle",
  message: "正在等待环境依赖检测…",
  log: "",
  ready: false,
  pythonReady: false,
  version: "",
  items: [],
  canCancel: false,
};

/** The Python environment that local engines need: its warning in the status bar and its dialog. */
export class PythonPanel {
  readonly #hall: HallStore;
  readonly #changed: () => void;
  #pythonEnvState: PythonEnvReport | undefined;
  /** The dialog comes by itself once in a sign-in. */
  #envAutoOpened = false;

  constructor(hall: HallStore, changed: () => void) {
    this.#hall = hall;
    this.#changed = changed;
    hall.watch(({ user }) => {
      if (!user) this.#envAutoOpened = false;
    });
  }

  async start(): Promise<void> {
    this.#hall.on("pythonEnv", (env) => this.renderPythonEnv(env));
    this.renderPythonEnv(await this.#hall.request("pythonEnv", "status"));
  }

  renderPythonEnv(env: PythonEnvReport): void {
    this.#pythonEnvState = env;
    this.#changed();
    if (!env.autoOpen || env.ready || this.#envAutoOpened || !this.#hall.current?.user) return;
    this.#envAutoOpened = true;
    if (!document.querySelector("dialog[open]")) quietly(this.openEnvDialog(false));
  }

  async #ask(method: "check" | "start" | "cancel"): Promise<void> {
    this.renderPythonEnv(await this.#hall.action("pythonEnv", method));
  }

  async openEnvDialog(recheck: boolean, instead?: HTMLDialogElement): Promise<void> {
    const status = this.#hall.request("pythonEnv", "status").then((env) => this.renderPythonEnv(env));
    await status.catch(() => {}); // the last state will do
    await this.#hall.dialog(dialogOf(DIALOG), instead);
    if (recheck && !this.#isPythonEnvInstalling) await this.#ask("check");
  }

  get #isPythonEnvInstalling(): boolean {
    return this.#pythonEnvState?.phase === "installing" || this.#pythonEnvState?.phase === "verifying";
  }

  /** Whoever closes the dialog has seen it: later sign-ins don't open it again. */
  #closed(): void {
    if (this.#hall.current?.user && !this.#pythonEnvState?.ready)
      quietly(this.#hall.request("pythonEnv", "dismiss"));
  }

  button(): TemplateResult {
    const env = this.#pythonEnvState;
    const shown = this.#hall.current?.user && (this.#isPythonEnvInstalling || (env?.checked && !env.ready));
    const missing = env?.missing?.length ? env.missing.join("、") : "Python 运行环境";
    return html`<button
      id="env-missing-btn"
      class="btn"
      data-installing=${this.#isPythonEnvInstalling}
      title=${
        this.#isPythonEnvInstalling
          ? env?.message || "正在自动配置 Python 运行环境，点击查看进度"
          : `缺少 ${missing}，点击一键安装`
      }
      ?hidden=${!shown}
      @click=${() => quietly(this.openEnvDialog(false))}
    >
      ${
        this.#isPythonEnvInstalling
          ? html`<span class="spinner"></span>正在安装 Python 环境…`
          : html`<span class="glyph">⚠${icon("warn")}</span> 还有环境依赖未安装`
      }
    </button>`;
  }

  dialog(): TemplateResult {
    const env = this.#pythonEnvState ?? BEFORE;
    const { phase, ready, canCancel } = env;
    const checking = phase === "checking";
    const again = phase === "error" || phase === "cancelled";
    const ask = (method: "check" | "start" | "cancel") => () => quietly(this.#ask(method));
    return dialogView({
      id: DIALOG,
      part: "env-dialog",
      title: "环境依赖检测",
      closed: () => this.#closed(),
      body: html`
        <p id="env-dialog-summary">
          音频工坊等本地创作引擎需要 Python 3.9+ 运行环境及 NumPy、SciPy
          音频计算库。点击“一键安装”将在客户端独立目录自动配置，无需管理员权限或手动设置环境变量。
        </p>
        <ul id="env-check-items" class="env-items">
          ${repeat(itemsOf(env), ({ id }) => id, itemView)}
        </ul>
        <p id="env-install-status" class="install-status" data-phase=${ready ? "done" : phase} role="status">
          ${
            env.message ||
            (ready ? "所有环境依赖已就绪。" : "检测到缺少运行环境依赖，点击下方“一键安装”即可自动配置。")
          }
        </p>
        ${logView("env-install-log", env.log)}
      `,
      foot: html`
        <button id="env-install-cancel" class="btn" ?hidden=${!canCancel} @click=${ask("cancel")}>取消安装</button>
        <button
          id="env-install-recheck"
          class="btn quiet"
          ?hidden=${this.#isPythonEnvInstalling}
          ?disabled=${checking}
          @click=${ask("check")}
        >
          重新检测
        </button>
        <button
          id="env-install-later"
          class="btn"
          ?hidden=${ready || this.#isPythonEnvInstalling}
          @click=${closeDialog}
        >
          稍后安装
        </button>
        <button
          id="env-install-start"
          autofocus
          class="btn primary"
          ?hidden=${ready || this.#isPythonEnvInstalling || checking}
          @click=${ask("start")}
        >
          ${again ? "重新安装" : "一键安装"}
        </button>
      `,
    });
  }
}

type Item = PythonEnvReport["items"][number];

const itemsOf = ({ items, pythonReady, version }: Shown): readonly Item[] =>
  items?.length
    ? items
    : [
        {
          id: "python",
          name: "Python 3.9+ 运行环境",
          status: pythonReady ? "ready" : "missing",
          detail: pythonReady ? `已安装 Python ${version}` : "正在检测或尚未安装",
        },
      ];

const itemView = ({ id, name, status, detail }: Item) => html`
  <li data-status=${status}>
    ${icon(status === "ready" ? "ok" : "warn")}
    <div class="grow"><strong>${name || id}</strong><span class="note">${detail}</span></div>
    <span class="badge" data-tone=${status === "ready" ? "good" : "warn"}
      >${status === "ready" ? "已就绪" : "未安装"}</span
    >
  </li>
`;
