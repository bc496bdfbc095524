import type { FrameLoop } from "./frame-loop.ts";

/** What the state of every page tells besides its own. */
export interface SharedState {
  /** Ids of the buttons and jobs whose request is under way. */
  readonly busy: ReadonlySet<string>;
  /** What went wrong in a dialog, by the id of its error line. */
  readonly errors: Readonly<Record<string, string>>;
}

/** A page's one state. Whoever changes it asks for a frame by that, unless everything stays as it is. */
export class Store<State extends SharedState> {
  readonly #frames: FrameLoop;
  #state: State;

  constructor(frames: FrameLoop, state: State) {
    this.#frames = frames;
    this.#state = state;
  }

  get state(): State {
    return this.#state;
  }

  set(change: Partial<State> | Partial<SharedState>): void {
    const next = { ...this.#state, ...change };
    const names = Object.keys(change) as (keyof State)[];
    if (names.every((name) => next[name] === this.#state[name])) return;
    this.#state = next;
    this.#frames.invalidate();
  }

  /** Asks for a frame after a change inside of what the state holds: a large document stays the same object. */
  touch(): void {
    this.#state = { ...this.#state };
    this.#frames.invalidate();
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
