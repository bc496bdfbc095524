import { background } from "../../common/background.ts";
import { singleFlight } from "../../common/single-flight.ts";
import type { Desktop } from "../../platform/contract.ts";
import type { CloseDecision, CloseQuestion } from "../contract.ts";
import { bringForward } from "../bring-forward.ts";

export interface CloseFlowOptions {
  readonly desktop: Desktop;
  readonly closeToTray: () => boolean;
  readonly setCloseToTray: (on: boolean) => void;
  /** Whether quitting would cut work; never fails. */
  readonly busy: () => Promise<boolean>;
  /** The sign-in page covers the hall: closing the window then ends the client. */
  readonly signingIn: () => boolean;
  /** Hides the workshops behind a dialog of the hall. */
  readonly setOverlay: (open: boolean) => void;
  /** Brings the workshop on screen back, laid out anew. */
  readonly showWorkshop: () => void;
  readonly ensureAppTray: () => Promise<void>;
  /** The hall's own question; absent until its page is up. */
  readonly askHall: () => ((question: CloseQuestion) => void) | undefined;
  /** Whether the workshops' pages may go; asks the user about unsaved edits. */
  readonly mayGo: () => Promise<boolean>;
  readonly quit: () => void;
}

/** What happens when the user closes the window, and how it comes back. */
export class CloseFlow {
  readonly #options: CloseFlowOptions;

  constructor(options: CloseFlowOptions) {
    this.#options = options;
  }

  restoreMainWindow(): void {
    const { desktop, signingIn, showWorkshop } = this.#options;
    bringForward(desktop.window);
    if (!signingIn()) showWorkshop();
  }

  /** The user closes the window, however often while a question is open. */
  readonly requestMainWindowClose = singleFlight(async () => {
    const { signingIn, closeToTray, quit } = this.#options;
    if (signingIn()) return quit();
    if (closeToTray()) return this.#hide();
    await this.#askToQuit();
  });

  /** The user ends the client from its tray icon. */
  readonly requestQuit = singleFlight(async () => {
    const { signingIn, closeToTray, mayGo, quit } = this.#options;
    if (signingIn()) return quit();
    if (!closeToTray()) return this.#askToQuit();
    if (await mayGo()) quit();
  });

  async #askToQuit(): Promise<void> {
    const { desktop, closeToTray, busy, setOverlay, askHall, mayGo, quit } = this.#options;
    this.restoreMainWindow();
    if (!(await mayGo())) return;
    const question = { busy: await busy(), closeToTray: closeToTray() };
    const ask = askHall();
    if (ask) {
      setOverlay(true);
      return ask(question);
    }
    const answer = await desktop.showMessage({
      kind: "question",
      title: "确认关闭Tovik工坊",
      message: "确定要完全关闭并退出Tovik工坊吗？",
      detail: question.busy
        ? "当前仍有正在运行的制作任务，退出后未完成的任务将会中断。"
        : "关闭后客户端将退出运行。",
      buttons: ["取消", "确认关闭"],
      standard: 1,
      cancel: 0,
    });
    if (answer === 1) quit();
  }

  /** The user's answer to the hall's question. */
  decide({ decision, closeToTray }: Partial<CloseDecision>): void {
    const { setCloseToTray, setOverlay, quit } = this.#options;
    if (typeof closeToTray === "boolean" && closeToTray !== this.#options.closeToTray())
      setCloseToTray(closeToTray);
    if (decision === "quit") quit();
    if (decision !== "tray") return;
    setOverlay(false);
    background("Closing to the tray", this.#hide());
  }

  async #hide(): Promise<void> {
    // Without an icon a second start of the client brings the window back.
    await this.#options.ensureAppTray().catch((error: unknown) => console.error("Tray icon:", error));
    this.#options.desktop.window.hide();
  }
}
