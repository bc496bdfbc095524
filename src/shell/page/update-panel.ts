import { html, type TemplateResult } from "lit-html";
import { failureText } from "../../common/failure-text.ts";
import { formatBytes } from "../../common/model/format-bytes.ts";
import { toast } from "../../common/page/toast.ts";
import type { UpdateState } from "../../update/contract.ts";
import { dialogOf, dialogView } from "../../common/page/dialog-view.ts";
import type { HallStore } from "./hall-store.ts";
import type { HeaderActions } from "./header-view.ts";
import { clientNotes, type UpdateNotice } from "./update-notice.served.ts";

const DIALOG = "client-update-dialog";

type Method = "status" | "check" | "download" | "cancel" | "install";

const TRANSFER = new Set(["downloading", "verifying", "cancelling"]);

/** The client's own updates: the badge beside the brand and the dialog. */
export class UpdatePanel {
  readonly #hall: HallStore;
  readonly #changed: () => void;
  readonly #notice: UpdateNotice;
  #state: Partial<UpdateState> = { message: "可检查更新" };
  #offered = false;
  /** The release is looked through once more before the client ends. */
  #installing = false;

  constructor(hall: HallStore, notice: UpdateNotice, changed: () => void) {
    this.#hall = hall;
    this.#notice = notice;
    this.#changed = changed;
  }

  async start(): Promise<void> {
    this.#hall.on("update", (state) => this.#update(state));
    const state = await this.#hall.request("update", "status");
    this.#update(state);
    if (state.phase === "error") this.#tellOnce(state.message);
  }

  /** Says what went wrong while the client started, such as an update that was taken back, to the first user in the
   * hall. */
  #tellOnce(message: string): void {
    let told = false;
    const tell = (user: unknown) => {
      if (told || !user) return;
      told = true;
      toast(message, { ms: 12_000, tone: "warn" });
    };
    tell(this.#hall.current?.user);
    this.#hall.watch(({ user }) => tell(user));
  }

  #update(state: UpdateState): void {
    this.#state = state;
    this.#offered = this.#notice.update(state);
    this.#changed();
  }

  async #ask(method: Method): Promise<void> {
    this.#installing = method === "install";
    if (this.#installing) this.#say("正在准备更新，随后自动重启…");
    try {
      this.#update(await this.#hall.action("update", method));
    } catch (error) {
      this.#say(failureText(error));
    } finally {
      this.#installing = false;
      this.#changed();
    }
  }

  #say(message: string): void {
    this.#state = { ...this.#state, message };
    this.#changed();
  }

  async open(instead?: HTMLDialogElement): Promise<void> {
    await this.#hall.dialog(dialogOf(DIALOG), instead);
    this.#update(await this.#hall.action("update", "status"));
    this.#update(await this.#hall.action("update", "check"));
  }

  get badge(): HeaderActions["update"] {
    if (!this.#offered) return undefined;
    const { phase, progress = 0, latestVersion = "" } = this.#state;
    const texts: Partial<Record<UpdateState["phase"], string>> = {
      downloading: `更新中 ${Math.trunc(progress)}%`,
      verifying: "校验中",
      ready: "重启更新",
      error: "更新重试",
    };
    return {
      text: (phase && texts[phase]) ?? "可更新",
      title: `新版本 ${latestVersion}，点击查看软件更新`,
    };
  }

  view(): TemplateResult {
    const state = this.#state;
    const { phase = "idle", progress = 0 } = state;
    const transferring = TRANSFER.has(phase);
    const transfer = transferText(state);
    const notes = clientNotes(state);
    const button = (method: Method, text: string, shown: boolean, kind = "") => html`
      <button
        id=${`update-${method}`}
        class=${`btn ${kind}`.trim()}
        ?hidden=${!shown}
        ?disabled=${this.#installing || (method === "check" && (transferring || phase === "checking"))}
        @click=${() => this.#ask(method)}
      >
        ${text}
      </button>
    `;
    return dialogView({
      id: DIALOG,
      part: "update",
      title: "软件更新",
      restful: true,
      body: html`
        <div>
          <p id="update-current" class="note">
            ${state.currentVersion === undefined ? "" : `当前版本 ${state.currentVersion}`}
          </p>
          <p id="update-message" role="status">${state.message}</p>
        </div>
        <progress
          id="update-progress"
          class="bar"
          max="100"
          aria-label="下载进度"
          .value=${progress}
          ?hidden=${!transferring}
        ></progress>
        <p id="update-transfer" class="note num" ?hidden=${!transfer}>${transfer}</p>
        <pre id="update-notes" class="update-notes" ?hidden=${!notes}>${notes}</pre>
      `,
      foot: html`
        ${button("check", "检查更新", true)}
        ${button("cancel", "取消下载", phase === "downloading")}
        ${button(
          "download",
          "下载更新",
          phase === "available" || (phase === "error" && !!state.latestVersion),
          "primary",
        )}
        ${button("install", "重启并更新", phase === "ready", "primary")}
      `,
    });
  }
}

/** How far a download is: bytes, speed and step, as far as they are known. */
function transferText(state: Partial<UpdateState>): string {
  const {
    phase,
    totalBytes = 0,
    receivedBytes = 0,
    bytesPerSecond = 0,
    stepIndex = 1,
    stepTotal = 0,
  } = state;
  if (!phase || !TRANSFER.has(phase)) return "";
  return [
    totalBytes > 0 && `${formatBytes(receivedBytes)} / ${formatBytes(totalBytes)}`,
    bytesPerSecond > 0 && phase === "downloading" && `${formatBytes(bytesPerSecond)}/s`,
    stepTotal > 1 && `第 ${stepIndex}/${stepTotal} 段`,
  ]
    .filter(Boolean)
    .join(" · ");
}
