import { startedId, turnParams } from "../agents/agents.ts";
import type { AgentBridge, AgentConnection, AgentEvent, LocalCodexState } from "../agents/contract.ts";
import { background } from "../common/background.ts";
import { deferred, type Deferred } from "../common/deferred.ts";

export interface TurnSpec {
  /** Works in this folder. */
  readonly cwd: string;
  readonly thread: Readonly<Record<string, unknown>>;
  readonly turn: Readonly<Record<string, unknown>>;
  readonly input: readonly Readonly<Record<string, unknown>>[];
  readonly effort?: (state: LocalCodexState) => string | null;
  readonly limitMs: number;
  readonly onEvent: (event: AgentEvent) => void;
  readonly texts: {
    readonly timeout: string;
    /** The turn was given up while the agent was starting it. */
    readonly ended: string;
    readonly unfinished: string;
  };
}

interface Turn {
  readonly spec: TurnSpec;
  readonly bridge: AgentBridge;
  readonly give: AbortController;
  readonly done: Deferred<void>;
  threadId?: string | undefined;
  turnId?: string | undefined;
}

/** The agent turns that the character workshop runs. A turn is given up through its controller, whose reason is what it
 * then fails with. */
export class CharacterTurns {
  readonly #turns = new Set<Turn>();

  get size(): number {
    return this.#turns.size;
  }

  /** Runs one turn to its end and answers its thread. */
  async run(agent: AgentConnection, give: AbortController, spec: TurnSpec): Promise<string> {
    const { bridge, state } = agent;
    if (!bridge) throw new Error(spec.texts.ended);
    const turn: Turn = { spec, bridge, give, done: deferred() };
    const stop = () => {
      if (turn.threadId && turn.turnId) this.#interrupt(turn);
      turn.done.reject(give.signal.reason);
    };
    const timer = setTimeout(() => give.abort(new Error(spec.texts.timeout)), spec.limitMs);
    give.signal.addEventListener("abort", stop, { once: true });
    this.#turns.add(turn);
    try {
      const settings = { cwd: spec.cwd, model: state.model, approvalPolicy: "never" };
      const started = await bridge.rpc("thread/start", { ...settings, ...spec.thread, ephemeral: true });
      turn.threadId = startedId(started, "thread");
      if (!turn.threadId || give.signal.aborted) throw new Error(spec.texts.ended);
      const answer = await bridge.rpc("turn/start", {
        threadId: turn.threadId,
        ...settings,
        effort: spec.effort?.(state) ?? state.effort,
        ...spec.turn,
        input: spec.input,
      });
      turn.turnId ??= startedId(answer, "turn");
      if (give.signal.aborted) {
        this.#interrupt(turn);
        throw new Error(spec.texts.ended);
      }
      await turn.done.promise;
      return turn.threadId;
    } finally {
      clearTimeout(timer);
      give.signal.removeEventListener("abort", stop);
      this.#turns.delete(turn);
      if (turn.threadId) ignored(bridge.rpc("thread/unsubscribe", { threadId: turn.threadId }));
    }
  }

  /** Takes an event of one of these turns; false when it is another's. */
  take(event: AgentEvent): boolean {
    const params = turnParams(event);
    const turn = [...this.#turns].find(
      (one) => one.threadId !== undefined && one.threadId === params.threadId,
    );
    if (!turn) return false;
    turn.spec.onEvent(event);
    if (event.method === "turn/started") turn.turnId = params.turn?.id ?? turn.turnId;
    else if (event.method === "turn/completed") {
      if (params.turn?.status === "completed") turn.done.resolve();
      else turn.done.reject(new Error(params.turn?.error?.message || turn.spec.texts.unfinished));
    }
    return true;
  }

  #interrupt({ bridge, threadId, turnId }: Turn): void {
    ignored(bridge.rpc("turn/interrupt", { threadId, turnId }));
  }
}

/** The agent may be gone by then, and nobody waits for its answer. */
const ignored = (call: Promise<unknown>) =>
  background(
    "agent call",
    call.catch(() => undefined),
  );
