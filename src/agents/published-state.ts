import { stripAnsi } from "./strip-ansi.ts";

export interface PublishOptions<State> {
  /** How many characters of the log stay. */
  readonly logLength: number;
  /** Gets a copy of the whole state at every publication. */
  readonly onState: ((state: State) => void) | undefined;
}

const PAUSE = 140;

/** An installer's state, which the hall shows: changes at once, log text and progress at most every 140 ms. */
export class PublishedState<State extends { readonly log: string }> {
  #state: State;
  readonly #options: PublishOptions<State>;
  #timer: NodeJS.Timeout | undefined;

  constructor(state: State, options: PublishOptions<State>) {
    this.#state = state;
    this.#options = options;
  }

  /** A copy of the state as it is now. */
  get copy(): State {
    return { ...this.#state };
  }

  publish(changes: Partial<State>): State {
    this.#state = { ...this.#state, ...changes };
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#options.onState?.(this.copy);
    return this.copy;
  }

  /** For what changes many times a second. */
  publishSoon(changes: Partial<State>): void {
    this.#state = { ...this.#state, ...changes };
    this.#timer ??= setTimeout(() => this.publish({}), PAUSE).unref();
  }

  /** Adds what a program printed to the log. */
  appendLog(text: string): void {
    const plain = stripAnsi(text);
    if (plain)
      this.publishSoon({ log: (this.#state.log + plain).slice(-this.#options.logLength) } as Partial<State>);
  }
}
