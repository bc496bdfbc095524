import path from "node:path";
import { background } from "../../common/background.ts";
import { ClientPage, WHOLE_WINDOW } from "../../platform/platform.ts";
import type { Desktop, View, WindowShape } from "../../platform/contract.ts";
import type { LoginState } from "../contract.ts";

const SIGNED_OUT: WindowShape = {
  width: 470,
  height: 650,
  minimum: { width: 440, height: 610 },
  resizable: false,
};

const SIGNED_IN: WindowShape = {
  width: 1500,
  height: 1000,
  minimum: { width: 1100, height: 700 },
  resizable: true,
};

export interface LoginWindowOptions {
  readonly desktop: Pick<Desktop, "window" | "addView">;
  /** Holds the client's own pages. */
  readonly app: string;
  readonly answer: (request: string, body: unknown) => unknown;
  /** The sign-in page covers the hall, or leaves it. Nobody must reach a covered one with the keyboard. */
  readonly coverHall: (covered: boolean) => void;
}

/** The signed-out state of the one window: small, with the sign-in page over the hall. */
export class LoginWindow {
  static readonly shape = SIGNED_OUT;
  readonly #options: LoginWindowOptions;
  #page: Promise<ClientPage> | undefined;
  #state: LoginState = { phase: "connecting", message: "正在连接服务器…", notice: "", kickedOut: false };

  constructor(options: LoginWindowOptions) {
    this.#options = options;
  }

  /** Whether the window is in this state; closing it then ends the client. */
  get open(): boolean {
    return this.#page !== undefined;
  }

  /** The sign-in page while it is open. */
  get page(): Promise<ClientPage> | undefined {
    return this.#page;
  }

  get state(): LoginState {
    return this.#state;
  }

  /** Replaces the whole state and tells the page. */
  sendLogin(phase: LoginState["phase"], message: string, more: Partial<LoginState> = {}): void {
    this.set({ phase, message, notice: "", kickedOut: false, ...more });
    if (this.#page)
      background(
        "Sign-in page",
        this.#page.then(({ view }) => view?.push("state", this.#state)),
      );
  }

  set(state: LoginState): void {
    this.#state = state;
  }

  /** Resolves once the page is on screen. An open one stays as it is, minimised too. */
  async show(): Promise<void> {
    this.#page ??= this.#open().catch((error: unknown) => {
      this.#page = undefined;
      throw error;
    });
    await this.#page;
  }

  #open(): Promise<ClientPage> {
    const { desktop, app, answer } = this.#options;
    return ClientPage.open({
      desktop,
      name: "login",
      folders: { "/": path.join(app, "shell/page") },
      document: "login.html",
      refusal: "非法登录调用",
      answer,
      arrange: (view) => this.#arrange(view),
    });
  }

  #arrange(view: View): void {
    const { window } = this.#options.desktop;
    view.push("state", this.#state);
    view.setBounds(WHOLE_WINDOW);
    window.setTitle("登录 · Tovik工坊");
    window.setShape(SIGNED_OUT);
    view.setVisible(true);
    this.#options.coverHall(true);
    window.show();
    view.focus();
  }

  /** Uncovers the hall. */
  async close(): Promise<void> {
    const opening = this.#page;
    if (!opening) return;
    this.#page = undefined;
    const page = await opening;
    const { desktop, coverHall } = this.#options;
    desktop.window.setShape(SIGNED_IN);
    desktop.window.setTitle("Tovik工坊");
    coverHall(false);
    await page.close();
  }
}
