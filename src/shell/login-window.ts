import path from "node:path";
import { background } from "../common/background.ts";
import type { Desktop, View, WindowShape } from "../platform/contract.ts";
import type { LoginState } from "./contract.ts";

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
}

/** The signed-out state of the one window: small, with the sign-in page over the hall. */
export class LoginWindow {
  static readonly shape = SIGNED_OUT;
  readonly #options: LoginWindowOptions;
  #view: Promise<View> | undefined;
  #state: LoginState = { phase: "connecting", message: "正在连接服务器…", notice: "", kickedOut: false };

  constructor(options: LoginWindowOptions) {
    this.#options = options;
  }

  /** Whether the window is in this state; closing it then ends the client. */
  get open(): boolean {
    return this.#view !== undefined;
  }

  get state(): LoginState {
    return this.#state;
  }

  /** Replaces the whole state and tells the page. */
  send(phase: LoginState["phase"], message: string, more: Partial<LoginState> = {}): void {
    this.set({ phase, message, notice: "", kickedOut: false, ...more });
    if (this.#view)
      background(
        "Sign-in page",
        this.#view.then((view) => view.push("state", this.#state)),
      );
  }

  set(state: LoginState): void {
    this.#state = state;
  }

  /** Resolves once the page is on screen. An open one stays as it is, minimised too. */
  async show(): Promise<void> {
    this.#view ??= this.#create().catch((error: unknown) => {
      this.#view = undefined;
      throw error;
    });
    await this.#view;
  }

  async #create(): Promise<View> {
    const { desktop, app, answer } = this.#options;
    const view = await desktop.addView({
      name: "login",
      source: { folders: { "/": path.join(app, "shell/page") } },
      bridge: { name: "tovik", refusal: "非法登录调用", answer: (request, [body]) => answer(request, body) },
    });
    view.setBounds({ top: 0, right: 0, bottom: 0, left: 0 });
    await view.load("login.html");
    view.push("state", this.#state);
    desktop.window.setTitle("登录 · Tovik工坊");
    desktop.window.setShape(SIGNED_OUT);
    view.setVisible(true);
    view.raise();
    desktop.window.show();
    view.focus();
    return view;
  }

  /** Uncovers the hall. */
  async close(): Promise<void> {
    const opening = this.#view;
    if (!opening) return;
    this.#view = undefined;
    const view = await opening;
    const { window } = this.#options.desktop;
    window.setTitle("Tovik工坊");
    window.setShape(SIGNED_IN);
    await view.close();
  }
}
