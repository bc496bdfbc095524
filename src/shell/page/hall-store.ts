import { failureText } from "../../common/failure-text.ts";
import type { Bridge } from "../../common/page/bridge.ts";
import type { Hall } from "../../common/page/hall.ts";
import { toast } from "../../common/page/toast.ts";
import type { HallMessages, HallRequests, HallState } from "../contract.ts";
import { systemIconFor } from "./workshop-icon.ts";

type HallBridge = Bridge<HallRequests, HallMessages>;

export type LobbyFilter = "all" | "allowed" | "closed";

/** What the hall page holds besides the dialogs' own content. */
export interface HallPage {
  /** The last one received; undefined before the first. */
  readonly current?: HallState;
  readonly lobbyFilter: LobbyFilter;
  readonly userMenuOpen: boolean;
  /** What the user has chosen for the agent, while the main process is at it. */
  readonly choosing?: AgentDraft | undefined;
  /** The failure of the last request; the next state takes its place. */
  readonly failure?: string | undefined;
}

export interface AgentDraft {
  readonly provider?: string;
  readonly model?: string;
  readonly effort?: string;
}

const NOTICE_MS = 4500;

/** The hall page's state, its requests, and the overlay that hides the workshop view while the hall is in front. */
export class HallStore implements Hall<HallRequests, HallMessages> {
  readonly #bridge: HallBridge;
  readonly #changed: () => void;
  readonly #watchers: ((state: HallState) => void)[] = [];
  #page: HallPage = { lobbyFilter: "all", userMenuOpen: false };
  #tutorialOpen = false;
  /** Dialogs that wait for the workshop to hide. */
  #opening = 0;
  #lastError = "";

  constructor(bridge: HallBridge, changed: () => void) {
    this.#bridge = bridge;
    this.#changed = changed;
  }

  get page(): HallPage {
    return this.#page;
  }

  get current(): HallState | undefined {
    return this.#page.current;
  }

  readonly on: HallBridge["on"] = (name, listener) => this.#bridge.on(name, listener);
  readonly request: HallBridge["request"] = (name, ...argument) => this.#bridge.request(name, ...argument);
  readonly systemIconFor = systemIconFor;

  readonly action: HallBridge["request"] = async (name, ...argument) => {
    try {
      return await this.#bridge.request(name, ...argument);
    } catch (error) {
      const text = failureText(error);
      this.#set({ failure: text });
      this.showNotice(text);
      throw error;
    }
  };

  readonly watch = (listener: (state: HallState) => void): void => void this.#watchers.push(listener);

  readonly showNotice = (text: string): void => {
    toast(text.trim(), { ms: NOTICE_MS });
  };

  /** Takes a state that was pushed or answered. */
  render(state: HallState): void {
    // An outage or a failed entry stays in many states; it is told once.
    if (state.error && state.error !== this.#lastError) this.showNotice(state.error);
    this.#lastError = state.error;
    this.#set({ current: state, failure: undefined, ...(state.user ? {} : { userMenuOpen: false }) });
    for (const watcher of this.#watchers) watcher(state);
  }

  setFilter(filter: LobbyFilter): void {
    this.#set({ lobbyFilter: filter });
  }

  // ---- workshops

  enter(system?: string): void {
    quietly(this.action("enter", system === undefined ? undefined : { system }));
  }

  reload(system: string): void {
    quietly(this.action("reload", system));
  }

  /** A click on the brand leads back to the lobby. */
  lobby(): void {
    if (this.current?.selectedSystem) quietly(this.action("lobby"));
  }

  // ---- the agent

  /** A change of the agent is under way. */
  get busy(): boolean {
    return this.#page.choosing !== undefined;
  }

  switchProvider(provider: string): Promise<void> {
    return this.#choose({ provider }, () => this.action("selectProvider", provider));
  }

  select(model: string, effort: string): Promise<void> {
    return this.#choose({ model, effort }, () => this.action("selectModel", { model, effort }), false);
  }

  reconnectProvider(): Promise<void> {
    return this.#choose({}, () => this.action("reconnectAgent"));
  }

  /** One change at a time; the controls rest meanwhile and then show what the main process holds. */
  async #choose(
    choosing: AgentDraft,
    run: () => Promise<{ readonly error: string }>,
    tellsError = true,
  ): Promise<void> {
    if (this.busy) return;
    this.#set({ choosing });
    try {
      const { error } = await run();
      if (tellsError && error) this.showNotice(error);
    } catch {
      // The notice has told.
    } finally {
      this.#set({ choosing: undefined });
    }
  }

  // ---- what lies over the workshop

  readonly dialog = async (dialog: HTMLDialogElement, instead?: HTMLDialogElement): Promise<void> => {
    this.#set({ userMenuOpen: false });
    this.#opening++;
    try {
      await this.action("overlay", true);
      instead?.close();
      if (!dialog.open) dialog.showModal();
    } finally {
      this.#opening--;
    }
  };

  toggleUserMenu(): void {
    if (this.#page.userMenuOpen) return this.closeUserMenu();
    this.#set({ userMenuOpen: true });
    if (this.current?.selectedSystem) quietly(this.request("overlay", true));
  }

  closeUserMenu(): void {
    if (!this.#page.userMenuOpen) return;
    this.#set({ userMenuOpen: false });
    this.syncOverlayAfterClose();
  }

  setTutorialOpen(open: boolean): void {
    this.#tutorialOpen = open;
    if (!open) this.syncOverlayAfterClose();
    else if (this.current?.selectedSystem) quietly(this.request("overlay", true));
  }

  /** Shows the workshop again once nothing of the hall lies over it. */
  syncOverlayAfterClose(): void {
    if (this.#page.userMenuOpen || this.#tutorialOpen || this.#opening > 0) return;
    if (!document.querySelector("dialog[open]")) quietly(this.request("overlay", false));
  }

  signOut(): void {
    this.closeUserMenu();
    quietly(this.action("signOut"));
  }

  #set(change: Partial<HallPage>): void {
    this.#page = { ...this.#page, ...change };
    this.#changed();
  }
}

/** Lets a request run whose failure the user has already been told, or need not know. */
export const quietly = (request: Promise<unknown>): void => {
  request.catch(() => {});
};
