import type {
  AgentChoice,
  AntigravityInstallState,
  LocalCodexState,
  PythonEnvState,
} from "../agents/contract.ts";
import type { TaskMessages, TaskRequests } from "../tasks/contract.ts";
import type { UpdateState } from "../update/contract.ts";

/** The signed-in account as the account server names it. */
export interface User {
  readonly id: string;
  readonly username: string;
  readonly email?: string;
  readonly roles: readonly string[];
  readonly [member: string]: unknown;
}

/** A workshop as the shipped catalogue lists it. */
export interface WorkshopEntry {
  readonly id: string;
  readonly name: string;
  readonly enabled: boolean;
  readonly description: string;
  readonly displayStatus: string;
}

/** All that the hall page shows, pushed on every change. */
export interface HallState {
  readonly online: boolean;
  /** Whole milliseconds of the last health request; null while offline. */
  readonly serverLatencyMs: number | null;
  readonly user: User | null;
  /** The selected workshop's page is on screen. */
  readonly ready: boolean;
  /** The workshop on screen or being opened; null in the lobby. */
  readonly selectedSystem: string | null;
  readonly error: string;
  readonly message: string;
  readonly closeToTray: boolean;
  readonly systems: readonly WorkshopEntry[];
  /** Workshops with a live view, in the order they were opened. */
  readonly openSystems: readonly string[];
  /** Empty before the agent connection exists. */
  readonly codex: Partial<LocalCodexState>;
  readonly version: string;
  readonly profile: string;
  readonly development: boolean;
}

/** What the login page shows. The form is there exactly in the phase "ready". */
export interface LoginState {
  readonly phase: "connecting" | "ready" | "error";
  readonly message: string;
  /** Empty for none. */
  readonly notice: string;
  /** The notice tells that the account signed in elsewhere. */
  readonly kickedOut: boolean;
}

/** The Python environment as the hall receives it. */
export interface PythonEnvReport extends PythonEnvState {
  /** The user was asked once to install what is missing. */
  readonly prompted: boolean;
  /** Open the dialog by itself. */
  readonly autoOpen?: boolean;
  readonly firstTime?: boolean;
}

/** A workshop with the folder that holds its files. */
export interface DirectoryRow extends WorkshopEntry {
  readonly directory: string;
}

export interface EnterWorkshop {
  /** The selected workshop when absent. */
  readonly system?: string;
  /** Where to go in the workshop once it is open. */
  readonly page?: "tasks" | "map-editor";
  readonly mapId?: string;
  readonly jobId?: string;
  readonly kind?: string;
}

export type DirectoryRequest =
  | { readonly method: "status" }
  /** `choose` opens a folder dialog, `set` takes the folder given. */
  | { readonly method: "choose" | "set"; readonly system: string; readonly directory: string };

export type DirectoryAnswer =
  | { readonly canceled: true }
  | { readonly canceled?: never; readonly directory?: string; readonly systems: readonly DirectoryRow[] };

export interface CloseQuestion {
  readonly busy: boolean;
  readonly closeToTray: boolean;
}

export interface CloseDecision {
  readonly decision: "tray" | "quit";
  readonly closeToTray?: boolean;
}

type Done = Readonly<Record<string, never>>;

/*
 * The bridges. Each page of the shell has one object `window.tovik` with `request(name, argument)` and
 * `on(name, listener)`; src/common/page/bridge.ts gives it the types of these tables. A request is written as a
 * function from its argument to its answer. A refused request rejects with the text for the user, as it stands.
 */

/** What the hall page may ask. */
export interface HallRequests extends TaskRequests {
  state(): HallState;
  /** Whether a dialog of the hall is open: workshop views are drawn above the hall, so they hide meanwhile. */
  overlay(open: boolean): Done;
  closeToTray(on: boolean): HallState;
  closeDecision(decision: CloseDecision): { readonly ok: true };
  enter(workshop?: EnterWorkshop): null;
  /** Loads a workshop's page anew. Null when the workshop had to be entered for it. */
  reload(system: string): HallState | null;
  close(system: string): HallState;
  lobby(): Done;
  directory(request: DirectoryRequest): DirectoryAnswer;
  update(method: "status" | "check" | "download" | "cancel" | "install"): UpdateState;
  pythonEnv(method: "status" | "check" | "start" | "cancel" | "dismiss"): PythonEnvReport;
  reconnectAgent(): LocalCodexState;
  selectProvider(provider: string): LocalCodexState;
  selectModel(choice: AgentChoice): LocalCodexState;
  antigravity(method: "status" | "start" | "cancel" | "login"): AntigravityInstallState;
  signOut(): Done;
}

/** What the hall page is told. */
export interface HallMessages extends TaskMessages {
  state: HallState;
  update: UpdateState;
  antigravity: AntigravityInstallState;
  pythonEnv: PythonEnvReport;
  /** The user closes the window: ask what to do. */
  confirmClose: CloseQuestion;
}

/** What the login page may ask. Bodies go to the account server as they are. */
export interface LoginRequests {
  state(): LoginState;
  retry(): LoginState;
  login(body: { readonly username: string; readonly password: string }): { readonly loggedIn: true };
  register(body: {
    readonly email: string;
    readonly code: string;
    readonly password: string;
    readonly confirm_password: string;
  }): unknown;
  captcha(): Captcha;
  sendCode(body: {
    readonly email: string;
    readonly captcha_id: string;
    readonly captcha_answer: string;
  }): unknown;
  forgotPassword(body: {
    readonly account: string;
    readonly captcha_id: string;
    readonly captcha_answer: string;
  }): { readonly message: string };
}

export interface Captcha {
  readonly captchaId: string;
  readonly question: string;
}

export interface LoginMessages {
  state: LoginState;
}
