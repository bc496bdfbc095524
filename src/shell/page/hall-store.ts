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
  readonly state?: HallState;
  readonly filter: LobbyFilter;
  readonly menuOpen: boolean;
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
  #page: HallPage = { filter: "all", menuOpen: false };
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

  get state(): HallState | undefined {
    return this.#page.state;
  }

  readonly on: HallBridge["on"] = (name, listener) => this.#bridge.on(name, listener);
  readonly request: HallBridge["request"] = (name, ...argument) => this.#bridge.request(name, ...argument);
  readonly iconFor = systemIconFor;

  readonly action: HallBridge["request"] = async (name, ...argument) => {
    try {
      return await this.#bridge.request(name, ...argument);
    } catch (error) {
      const text = error instanceof Error ? error.message : String(error);
      this.#set({ failure: text });
      this.notice(text);
      throw error;
    }
  };

  readonly watch = (listener: (state: HallState) => void): void => void this.#watchers.push(listener);

  readonly notice = (text: string): void => {
    toast(text.trim(), { ms: NOTICE_MS });
  };

  /** Takes a state that was pushed or answered. */
  show(state: HallState): void {
    // An outage or a failed entry stays in many states; it is told once.
    if (state.error && state.error !== this.#lastError) this.notice(state.error);
    this.#lastError = state.error;
    this.#set({ state, failure: undefined, ...(state.user ? {} : { menuOpen: false }) });
    for (const watcher of this.#watchers) watcher(state);
  }

  setFilter(filter: LobbyFilter): void {
    this.#set({ filter });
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
    if (this.state?.selectedSystem) quietly(this.action("lobby"));
  }

  // ---- the agent

  selectProvider(provider: string): Promise<void> {
    return this.#choose({ provider }, () => this.action("selectProvider", provider));
  }

  selectModel(model: string, effort: string): Promise<void> {
    return this.#choose({ model, effort }, () => this.action("selectModel", { model, effort }), false);
  }

  reconnectAgent(): Promise<void> {
    return this.#choose({}, () => this.action("reconnectAgent"));
  }

  /** One change at a time; the controls rest meanwhile and then show what the main process holds. */
  async #choose(
    choosing: AgentDraft,
    run: () => Promise<{ readonly error: string }>,
    tellsError = true,
  ): Promise<void> {
    if (this.#page.choosing) return;
    this.#set({ choosing });
    try {
      const { error } = await run();
      if (tellsError && error) this.notice(error);
    } catch {
      // The notice has told.
    } finally {
      this.#set({ choosing: undefined });
    }
  }

  // ---- what lies over the workshop

  readonly dialog = async (dialog: HTMLDialogElement, instead?: HTMLDialogElement): Promise<void> => {
    this.#set({ menuOpen: false });
    this.#opening++;
    try {
      await this.action("overlay", true);
      instead?.close();
      if (!dialog.open) dialog.showModal();
    } finally {
      this.#opening--;
    }
  };

  toggleMenu(): void {
    if (this.#page.menuOpen) return this.closeMenu();
    this.#set({ menuOpen: true });
    if (this.state?.selectedSystem) quietly(this.request("overlay", true));
  }

  closeMenu(): void {
    if (!this.#page.menuOpen) return;
    this.#set({ menuOpen: false });
    this.uncover();
  }

  setTutorialOpen(open: boolean): void {
    this.#tutorialOpen = open;
    if (!open) this.uncover();
    else if (this.state?.selectedSystem) quietly(this.request("overlay", true));
  }

  /** Shows the workshop again once nothing of the hall lies over it. */
  uncover(): void {
    if (this.#page.menuOpen || this.#tutorialOpen || this.#opening > 0) return;
    if (!document.querySelector("dialog[open]")) quietly(this.request("overlay", false));
  }

  signOut(): void {
    this.closeMenu();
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
