import { errorMessage } from "../../common/error-message.ts";
import type { FrameLoop } from "../../common/page/frame-loop.ts";
import { toast } from "../../common/page/toast.ts";
import { INITIAL_STATE, type HqState, type MasteringState, type PageState } from "./state.ts";

/** The page's one state. Whoever changes it asks for a frame by that, unless everything stays as it is. */
export class PageStore {
  readonly #frames: FrameLoop;
  #state = INITIAL_STATE;

  constructor(frames: FrameLoop) {
    this.#frames = frames;
  }

  get state(): PageState {
    return this.#state;
  }

  set(change: Partial<PageState>): void {
    const next = { ...this.#state, ...change };
    const names = Object.keys(change) as (keyof PageState)[];
    if (names.every((name) => next[name] === this.#state[name])) return;
    this.#state = next;
    this.#frames.invalidate();
  }

  setMastering(change: Partial<MasteringState>): void {
    this.set({ mst: { ...this.#state.mst, ...change } });
  }

  setHq(change: Partial<HqState>): void {
    this.set({ hq: { ...this.#state.hq, ...change } });
  }

  /** Says something in an error line, or takes it away. */
  say(line: string, text = ""): void {
    if ((this.#state.errors[line] ?? "") !== text)
      this.set({ errors: { ...this.#state.errors, [line]: text } });
  }

  /** Keeps a control busy while its work runs. Whoever presses it once more meanwhile starts nothing. */
  async during(control: string, work: () => Promise<unknown>): Promise<void> {
    if (this.#state.busy.has(control)) return;
    this.set({ busy: new Set([...this.#state.busy, control]) });
    try {
      await work();
    } finally {
      this.set({ busy: new Set([...this.#state.busy].filter((other) => other !== control)) });
    }
  }

  /** Draws what has been set, for whoever needs the elements at once. */
  draw(): void {
    this.#frames.now();
  }

  /** Draws what has been set, shows the dialog, and puts the focus where the user goes on. */
  showDialog(id: string, focus?: string): void {
    this.#frames.now();
    const dialog = document.getElementById(id) as HTMLDialogElement;
    if (!dialog.open) dialog.showModal();
    if (focus) document.getElementById(focus)?.focus();
  }
}

/** Lets an action run and tells the user when it fails. */
export function telling(work: Promise<unknown>, prefix = "", otherwise?: string): void {
  work.catch((error: unknown) => toast(prefix + errorMessage(error, otherwise), { tone: "bad" }));
}
