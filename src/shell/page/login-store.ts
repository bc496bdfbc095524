import { failureText } from "../../common/failure-text.ts";
import type { Bridge } from "../../common/page/bridge.ts";
import type { Captcha, LoginMessages, LoginRequests, LoginState } from "../contract.ts";

export type Mode = "login" | "register" | "forgot";

export interface Fields {
  readonly identity: string;
  readonly captchaAnswer: string;
  readonly emailCode: string;
  readonly password: string;
  readonly confirmPassword: string;
}

export interface LoginPage {
  readonly connection: LoginState;
  readonly mode: Mode;
  readonly fields: Fields;
  readonly captcha?: Captcha | undefined;
  /** What is being done; everything else waits. */
  readonly busy?: "signing-in" | "working" | undefined;
  /** Seconds until another mail may be asked for; 0 for at once. */
  readonly countdown: number;
  readonly notice: string;
  readonly kickedOut: boolean;
}

const RESEND_SECONDS = 60;

const START: LoginPage = {
  connection: {
    phase: "connecting",
    message: "请稍候，连接成功后即可登录。",
    notice: "",
    kickedOut: false,
  },
  mode: "login",
  fields: { identity: "", captchaAnswer: "", emailCode: "", password: "", confirmPassword: "" },
  countdown: 0,
  notice: "",
  kickedOut: false,
};

/** The sign-in page's state and what the user can do. Tells `changed` after every change. */
export class LoginStore {
  readonly #bridge: Bridge<LoginRequests, LoginMessages>;
  readonly #changed: () => void;
  #page = START;
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor(bridge: Bridge<LoginRequests, LoginMessages>, changed: () => void) {
    this.#bridge = bridge;
    this.#changed = changed;
  }

  get page(): LoginPage {
    return this.#page;
  }

  async start(): Promise<void> {
    this.#bridge.on("state", (state) => this.#connection(state));
    this.#connection(await this.#bridge.request("state"));
  }

  type(field: keyof Fields, value: string): void {
    this.#set({ fields: { ...this.#page.fields, [field]: value } });
  }

  async retry(): Promise<void> {
    this.#connection({
      phase: "connecting",
      message: "正在重新连接服务器…",
      notice: "",
      kickedOut: false,
    });
    try {
      this.#connection(await this.#bridge.request("retry"));
    } catch (error) {
      this.#connection({ phase: "error", message: failureText(error), notice: "", kickedOut: false });
    }
  }

  setMode(mode: Mode): Promise<void> {
    return this.#work(async () => {
      this.#stopCountdown();
      this.#set({ mode, captcha: undefined, fields: { ...this.#page.fields, ...NO_PASSWORDS } });
      if (mode !== "login") await this.#refreshCaptcha();
    });
  }

  refreshCaptcha(): Promise<void> {
    return this.#work(() => this.#refreshCaptcha());
  }

  sendCode(identityIsValid: boolean): Promise<void> {
    return this.#work(async () => {
      const email = this.#page.fields.identity.trim();
      if (!identityIsValid || !email) throw new Error("请填写有效邮箱");
      if (!this.#page.captcha) await this.#refreshCaptcha();
      await this.#bridge.request("sendCode", { email, ...this.#answer() });
      this.#set({ notice: "验证码已发送，请查看邮箱。" });
      this.#startCountdown();
    });
  }

  submit(): Promise<void> {
    return this.#work(() => (this.#page.mode === "forgot" ? this.#recover() : this.#signIn()));
  }

  async #recover(): Promise<void> {
    if (!this.#page.captcha) throw new Error("请等待人机校验加载完成");
    const account = this.#page.fields.identity.trim();
    try {
      const { message } = await this.#bridge.request("forgotPassword", { account, ...this.#answer() });
      this.#set({ notice: message });
      this.#startCountdown();
    } finally {
      // The used sum is worth nothing any more; a failure here must not hide what the request said.
      await this.#refreshCaptcha().catch(() => this.#set({ captcha: undefined }));
    }
  }

  async #signIn(): Promise<void> {
    const { identity, password, confirmPassword, emailCode } = this.#page.fields;
    const username = identity.trim();
    if (this.#page.mode === "register") {
      if (password !== confirmPassword) throw new Error("两次密码不一致");
      await this.#bridge.request("register", {
        email: username,
        code: emailCode,
        password,
        confirm_password: confirmPassword,
      });
    }
    this.#set({ busy: "signing-in" });
    try {
      await this.#bridge.request("login", { username, password });
    } finally {
      this.#set({ fields: { ...this.#page.fields, ...NO_PASSWORDS } });
    }
  }

  /** One piece of work at a time; a second click changes nothing. */
  async #work(run: () => Promise<void>): Promise<void> {
    if (this.#page.busy) return;
    this.#set({ busy: "working", notice: "", kickedOut: false });
    try {
      await run();
    } catch (error) {
      this.#set({ notice: failureText(error) });
    } finally {
      this.#set({ busy: undefined });
    }
  }

  async #refreshCaptcha(): Promise<void> {
    const captcha = await this.#bridge.request("captcha");
    this.#set({ captcha, fields: { ...this.#page.fields, captchaAnswer: "" } });
  }

  #answer() {
    return {
      captcha_id: this.#page.captcha?.captchaId ?? "",
      captcha_answer: this.#page.fields.captchaAnswer,
    };
  }

  #connection(connection: LoginState): void {
    const { phase, notice, kickedOut } = connection;
    const { connection: last } = this.#page;
    // The same one comes again every few seconds, when the page may have something newer to say.
    const isNew = phase === "ready" && notice && !(last.phase === phase && last.notice === notice);
    this.#set({ connection, ...(isNew ? { notice, kickedOut } : {}) });
  }

  #startCountdown(): void {
    this.#stopCountdown();
    this.#set({ countdown: RESEND_SECONDS });
    this.#timer = setInterval(() => {
      this.#set({ countdown: this.#page.countdown - 1 });
      if (this.#page.countdown === 0) clearInterval(this.#timer);
    }, 1000);
  }

  #stopCountdown(): void {
    clearInterval(this.#timer);
    this.#set({ countdown: 0 });
  }

  #set(change: Partial<LoginPage>): void {
    this.#page = { ...this.#page, ...change };
    this.#changed();
  }
}

const NO_PASSWORDS = { password: "", confirmPassword: "" };
