import { background } from "../../common/background.ts";
import { singleFlight } from "../../common/single-flight.ts";
import type { App, Desktop } from "../../platform/contract.ts";
import type { ClientState } from "../client-state.ts";
import type { HallState, User } from "../contract.ts";
import { bringForward } from "../bring-forward.ts";
import { LoginWindow, type LoginWindowOptions } from "../window/login-window.ts";
import { Account, AccountRefusal } from "./account.ts";

export interface SessionOptions {
  readonly desktop: Desktop;
  readonly app: Pick<App, "paths">;
  readonly state: ClientState;
  readonly origin: string;
  readonly deviceId: string;
  /** A self-check: no cookie is kept, and nothing waits for a user. */
  readonly smoke: boolean;
  readonly quitting: () => boolean;
  /** A workshop is being opened. */
  readonly entering: () => boolean;
  /** The hall is on screen for this account: start what belongs to it. */
  readonly signedIn: (user: User) => void;
  /** The server has confirmed the signed-in account. */
  readonly confirmed: () => void;
  /** The session ends: stop at once what must not run on, such as the power-off and installers. */
  readonly ending: () => void;
  /** Saves what only the workshops' pages hold; never fails. */
  readonly saveEdits: () => Promise<void>;
  /** Closes the account's views, hosts and agent connection. */
  readonly stopWork: () => Promise<unknown>;
  /** Nobody is led to the hall before. */
  readonly hallOpened: Promise<unknown>;
  readonly coverHall: LoginWindowOptions["coverHall"];
}

const REPLACED = "账号已在其他设备登录，当前客户端已自动退出";

const SYNC_EVERY_MS = 10_000;
const TICK_MS = 3000;
const FOCUS_DELAY_MS = 300;

/** Where the page's requests go on the account server. */
const FORWARDED = {
  register: { method: "POST", endpoint: "/api/v1/auth/register" },
  captcha: { method: "GET", endpoint: "/api/v1/auth/captcha" },
  sendCode: { method: "POST", endpoint: "/api/v1/auth/send-code" },
  forgotPassword: { method: "POST", endpoint: "/api/v1/auth/forgot-password" },
  login: { method: "POST", endpoint: "/api/v1/auth/login" },
} as const;

const isForwarded = (request: string): request is keyof typeof FORWARDED => Object.hasOwn(FORWARDED, request);

/** Keeps in step with the account server who is signed in and whether the server answers. */
export class Session {
  readonly account: Account;
  readonly login: LoginWindow;
  readonly #options: SessionOptions;
  readonly #state: ClientState;
  #ending: Promise<void> | undefined;
  /** The user is signing out. */
  #leaving = false;
  #warned = false;

  constructor(options: SessionOptions) {
    this.#options = options;
    this.#state = options.state;
    this.account = new Account({
      ...options,
      throwaway: options.smoke,
      triggerSessionReplaced: (message) =>
        background("Signing out", this.dropSession(message, { kickedOut: true })),
    });
    this.login = new LoginWindow({
      desktop: options.desktop,
      app: options.app.paths.app,
      answer: (request, body) => this.#loginAction(request, body),
      coverHall: options.coverHall,
    });
  }

  /** Connects to the server; its failure is a state, not an error. */
  readonly connect: () => Promise<HallState> = singleFlight(async () => {
    this.login.sendLogin("connecting", "正在连接服务器，请稍候…");
    try {
      await this.account.open();
      return await this.syncSession();
    } catch (error) {
      this.#offline(error);
      this.login.sendLogin("error", "连接失败，请重试");
      await this.#showLogin();
      return this.#state.hallState();
    }
  });

  readonly syncSession: () => Promise<HallState> = singleFlight(async () => {
    await this.#syncSessionOnce();
    return this.#state.hallState();
  });

  async #syncSessionOnce(): Promise<void> {
    const { sessionGeneration: generation } = this.account;
    const isStale = async () => {
      if (!this.#ending) return this.#leaving || generation !== this.account.sessionGeneration;
      await this.#ending;
      return true;
    };
    let user: User | null = null;
    let refusal: AccountRefusal | undefined;
    try {
      // Only where the page was lost, or never came because the server was away.
      await this.account.open();
      const asked = performance.now();
      await this.account.api("/api/v1/health", { cache: "no-store" });
      // Counts also when the session is found to have ended: what is open is saved, and the sign-in page is ready.
      this.#state.set({ online: true, serverLatencyMs: Math.round(performance.now() - asked) });
      user = await this.account.verifiedUser().catch((error: unknown) => {
        if (!(error instanceof AccountRefusal && error.status === 401)) throw error;
        refusal = error;
        return null;
      });
      await this.#options.hallOpened;
    } catch (error) {
      if (!(await isStale())) await this.#failed(error);
      return;
    }
    if (await isStale()) return;

    const { live } = this.#state;
    if (live.user && live.user.id !== user?.id) {
      const replaced = refusal?.code === "SESSION_REPLACED";
      await this.dropSession(replaced ? (refusal?.message ?? "") : "登录状态已变化，请重新登录", {
        kickedOut: replaced,
      });
      return;
    }
    this.#state.update({ user, error: live.selectedSystem && !live.ready ? live.error : "" });
    if (user) {
      this.#options.confirmed();
      await this.#presentLobby(user);
    } else {
      const { kickedOut, notice, message } = this.login.state;
      if (kickedOut && notice) this.login.sendLogin("ready", message, { notice, kickedOut });
      else this.login.sendLogin("ready", "连接成功，请登录账户");
      await this.#showLogin();
    }
  }

  async #failed(error: unknown): Promise<void> {
    if (!this.#state.live.user) {
      this.#offline(error);
      this.login.sendLogin("error", "无法连接服务器，请检查网络后重试");
      await this.#showLogin();
    } else if (error instanceof AccountRefusal && error.status === 401) {
      const kickedOut = error.code === "SESSION_REPLACED";
      this.#offline(error);
      await this.dropSession(kickedOut ? error.message : "登录已失效，请重新登录", { kickedOut });
    } else {
      this.#offline(new Error("服务器连接暂时中断，正在重试；当前工坊已保留"));
    }
  }

  #offline(error: unknown): void {
    const message = error instanceof Error ? error.message : String(error);
    this.#state.update({ online: false, serverLatencyMs: null, error: message });
  }

  async #presentLobby(user: User): Promise<void> {
    if (!this.login.open) return; // it is there already
    this.login.set({ phase: "ready", message: "", notice: "", kickedOut: false });
    this.#state.set({ user, online: true, selectedSystem: null, ready: false, error: "", message: "" });
    await this.login.close();
    this.#state.notify();
    this.#options.signedIn(user);
  }

  /** Signs out here, whatever the server says. Everything that ran for the account ends first; one sign-out at a
   * time, which further callers join. Unsaved edits are saved, unless the user has been `asked` about them. */
  dropSession(message: string, { kickedOut = false, asked = false } = {}): Promise<void> {
    const text = message || (kickedOut ? REPLACED : "请重新登录");
    return (this.#ending ??= this.#end(text, kickedOut, asked).finally(() => {
      this.#ending = undefined;
    }));
  }

  async #end(text: string, kickedOut: boolean, asked: boolean): Promise<void> {
    this.#options.ending();
    if (!asked) await this.#options.saveEdits(); // the workshops take them as long as the account is signed in here
    this.account.invalidateSessionChecks();
    this.#state.update({ user: null, ready: false, selectedSystem: null, error: "", message: text });
    // Nobody can sign in meanwhile: the sign-in page comes last, and a sync waits for the end of this.
    // What fails to stop must not keep the user in front of a hall that nobody is signed in to.
    await this.#options.stopWork().catch((error: unknown) => console.error("Signing out:", error));
    this.#state.notify();
    this.login.sendLogin(this.#state.live.online ? "ready" : "error", text, {
      notice: asked ? "" : text, // whoever signs out knows why the hall has gone
      kickedOut,
    });
    await this.#showLogin();
    if (kickedOut && !this.#options.smoke && !this.#warned) background("Warning", this.#warn());
  }

  async #warn(): Promise<void> {
    const { window } = this.#options.desktop;
    this.#warned = true;
    try {
      bringForward(window);
      await this.#options.desktop.showMessage({
        kind: "warning",
        title: "下线提醒 · Tovik工坊",
        message: "账号已在其他设备登录",
        detail: "当前账号已在另一台客户端登录，本机客户端已自动退出。\n如非本人操作，请及时修改密码。",
        buttons: ["我知道了"],
      });
    } catch (error) {
      if (!this.#options.quitting()) throw error; // else the window went with its message
    } finally {
      this.#warned = false;
    }
  }

  /** The user signs out. Fails, and leaves all as it is, when the server can't be told. */
  async signOut(): Promise<void> {
    this.#leaving = true;
    try {
      await this.account.signOut();
      await this.dropSession("已退出，请重新登录", { asked: true });
    } finally {
      this.#leaving = false;
    }
  }

  async #showLogin(): Promise<void> {
    if (!this.#options.quitting()) await this.login.show();
  }

  /** Asks the server again from time to time and whenever the user comes back to the window. Answers the end. */
  keepInSync(): () => void {
    let last = Date.now();
    const tick = setInterval(() => {
      const { online, user } = this.#state.live;
      if (this.#options.entering()) return;
      // The clock may have been set back meanwhile, by hours.
      if (!(user && !online) && Math.abs(Date.now() - last) < SYNC_EVERY_MS) return;
      last = Date.now();
      background("Session", this.syncSession());
    }, TICK_MS);
    let delay: NodeJS.Timeout | undefined;
    const stopListening = this.#options.desktop.window.on("focus", () => {
      clearTimeout(delay);
      delay = setTimeout(() => {
        if (this.#state.live.user && !this.#options.entering() && !this.login.open)
          background("Session", this.syncSession());
      }, FOCUS_DELAY_MS);
    });
    return () => {
      clearInterval(tick);
      clearTimeout(delay);
      stopListening();
    };
  }

  /** Answers the sign-in page. */
  async #loginAction(request: string, body: unknown): Promise<unknown> {
    if (request === "state") return this.login.state;
    if (request === "retry") {
      await this.connect();
      return this.login.state;
    }
    if (!isForwarded(request)) throw new Error("无效登录操作");
    if (!this.#state.live.online) throw new Error("请先连接服务器");
    const { method, endpoint } = FORWARDED[request];
    if (method === "GET") return this.account.api(endpoint);
    const text = body && typeof body === "object" ? JSON.stringify(body) : "";
    if (!text || text.length > 4096) throw new Error("登录输入无效");
    const answer = await this.account.api(endpoint, {
      method,
      headers: { "Content-Type": "application/json" },
      body: text,
    });
    if (request !== "login") return answer;
    this.account.invalidateSessionChecks();
    await this.#presentLobby(await this.account.verifiedUser());
    return { loggedIn: true };
  }
}
