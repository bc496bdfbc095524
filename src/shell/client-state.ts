import type { HallState } from "./contract.ts";

/** The part of the hall's state that changes while the client runs. */
export type LiveState = Pick<
  HallState,
  "online" | "serverLatencyMs" | "user" | "ready" | "selectedSystem" | "error" | "message"
>;

export interface ClientStateOptions {
  /** The rest of the hall's state, read from its owners. */
  readonly rest: () => Omit<HallState, keyof LiveState>;
  readonly push: (state: HallState) => void;
}

/** Who is signed in, whether the server answers and which workshop is selected: one record for the whole client. */
export class ClientState {
  readonly #options: ClientStateOptions;
  readonly #parts: (() => Partial<HallState>)[] = [];
  #live: LiveState = {
    online: false,
    serverLatencyMs: null,
    user: null,
    ready: false,
    selectedSystem: null,
    error: "",
    message: "正在连接服务器…",
  };

  constructor(options: ClientStateOptions) {
    this.#options = options;
  }

  get live(): LiveState {
    return this.#live;
  }

  /** The signed-in account's id. */
  get owner(): string | undefined {
    return this.#live.user?.id;
  }

  /** Has a part of the client tell what it alone knows. */
  include(part: () => Partial<HallState>): void {
    this.#parts.push(part);
  }

  /** Changes without telling the hall, where more changes follow at once. */
  set(change: Partial<LiveState>): void {
    this.#live = { ...this.#live, ...change };
  }

  update(change: Partial<LiveState>): HallState {
    this.set(change);
    return this.notify();
  }

  /** Pushes the whole state to the hall, also when only the rest of it has changed. */
  notify(): HallState {
    const state = this.hallState();
    this.#options.push(state);
    return state;
  }

  hallState(): HallState {
    const parts = this.#parts.map((part) => part());
    return Object.assign({ ...this.#live, ...this.#options.rest() }, ...parts) as HallState;
  }
}
