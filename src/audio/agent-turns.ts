import { startedId, turnParams } from "../agents/agents.ts";
import type { AgentBridge, AgentConnection, AgentEvent } from "../agents/contract.ts";
import { background } from "../common/background.ts";
import { type Deferred, deferred } from "../common/deferred.ts";
import { fileExists } from "../common/file-exists.ts";

/** The user's agent, ready to work. */
export interface Agent {
  readonly bridge: AgentBridge;
  /** As the user knows it. */
  readonly name: string;
  readonly model: string;
  readonly effort: string | null;
}

export function connectedAgent(connection: AgentConnection | undefined): Agent | undefined {
  const { state, bridge } = connection ?? {};
  if (!bridge || !state?.connected || !state.model) return undefined;
  return { bridge, name: state.providerName || "本机 AI", model: state.model, effort: state.effort };
}

export interface TurnWish {
  readonly agent: Agent;
  /** Where the agent stands; it may only read. */
  readonly folder: string;
  readonly prompt: string;
  /** Shown to the agent before the prompt; those that don't exist are left out. */
  readonly images?: readonly string[];
  /** Ends the agent's work, whatever state it is in. */
  readonly signal?: AbortSignal;
  /** After so long nobody waits any more; the agent may finish by itself. */
  readonly limitMs?: number;
  /** The agent has opened a thread and gets its prompt now. */
  readonly onThread?: () => void;
}

export interface TurnEnd {
  readonly status: string;
  /** The last message, or what has come of one that was not finished. */
  readonly text: string;
  /** The agent's own words on a failure. */
  readonly error: string;
}

/** The agent went away in the middle of its work. */
export class AgentLost extends Error {
  constructor() {
    super("本机 AI 连接已断开");
  }
}

interface Running {
  readonly wish: TurnWish;
  readonly end: Deferred<TurnEnd>;
  threadId?: string;
  turnId?: string | undefined;
  /** Nobody wants its end any more. */
  isStopped: boolean;
  /** The last whole message, and the pieces that have come since. */
  whole: string;
  pieces: string;
}

/** Turns of the local agent that answer with a text: designs of sounds and scores, suggestions and plans. */
export class AgentTurns {
  readonly #running = new Set<Running>();

  /** Runs one turn to its end. Fails when it can't be started, when the agent is lost, and when it is stopped. */
  async run(wish: TurnWish): Promise<TurnEnd> {
    const run: Running = { wish, end: deferred(), isStopped: false, whole: "", pieces: "" };
    const stop = () => this.#abandon(run, new Error("制作任务已取消"));
    const late = () => run.end.reject(new Error("AI 提示词推导超时"));
    const timer = wish.limitMs === undefined ? undefined : setTimeout(late, wish.limitMs);
    this.#running.add(run);
    wish.signal?.addEventListener("abort", stop);
    try {
      this.#start(run).catch((error: unknown) => {
        if (run.threadId) this.#letGo(run); // opened, but it took no turn
        run.end.reject(error);
      });
      if (wish.signal?.aborted) stop();
      return await run.end.promise;
    } finally {
      clearTimeout(timer);
      wish.signal?.removeEventListener("abort", stop);
      this.#running.delete(run);
    }
  }

  async #start(run: Running): Promise<void> {
    const { agent, folder: cwd, prompt, images = [], onThread } = run.wish;
    const { bridge, model, effort } = agent;
    const approvalPolicy = "never";
    const opened = { cwd, model, ephemeral: true, approvalPolicy, sandbox: "read-only" };
    const threadId = startedId(await bridge.rpc("thread/start", opened), "thread");
    if (!threadId) throw new Error("AI 会话创建失败");
    run.threadId = threadId;
    if (run.isStopped) return this.#letGo(run);
    onThread?.();
    const shown = await Promise.all(images.map(async (path) => ((await fileExists(path)) ? [path] : [])));
    const input = [
      ...shown.flat().map((path) => ({ type: "localImage", path })),
      { type: "text", text: prompt },
    ];
    if (run.isStopped) return this.#letGo(run);
    const turn = { threadId, cwd, model, effort, approvalPolicy, sandboxPolicy: { type: "readOnly" }, input };
    run.turnId = startedId(await bridge.rpc("turn/start", turn), "turn");
    if (run.isStopped) this.#letGo(run); // stopped while the agent had not answered yet
  }

  #abandon(run: Running, reason: Error): void {
    if (!this.#running.delete(run)) return;
    run.isStopped = true;
    if (run.turnId) this.#letGo(run);
    run.end.reject(reason);
  }

  /** Ends what the agent still does for a turn, and the interest in its thread. */
  #letGo({ wish, threadId, turnId }: Running): void {
    const { bridge } = wish.agent;
    const interrupted = turnId ? bridge.rpc("turn/interrupt", { threadId, turnId }) : Promise.resolve();
    const left = interrupted
      .catch(() => undefined)
      .then(() => bridge.rpc("thread/unsubscribe", { threadId }))
      .catch(() => undefined); // an agent that has gone needs no goodbye
    background("leaving the agent's thread", left);
  }

  /** Takes an event of the agent; true when it belongs to one of these turns. */
  event(event: AgentEvent): boolean {
    if (event.method === "bridge/disconnected") {
      const lost = [...this.#running].filter((run) => run.threadId !== undefined);
      for (const run of lost) {
        this.#running.delete(run);
        run.end.reject(new AgentLost());
      }
      return lost.length > 0;
    }
    const { threadId, delta, item, turn } = turnParams(event);
    const run = threadId ? [...this.#running].find((each) => each.threadId === threadId) : undefined;
    if (!run) return false;
    if (event.method === "item/agentMessage/delta") run.pieces += delta ?? "";
    else if (event.method === "item/completed" && item?.type === "agentMessage" && item.text) {
      run.whole = item.text;
      run.pieces = "";
    } else if (event.method === "turn/completed") {
      this.#running.delete(run);
      this.#letGo({ ...run, turnId: undefined });
      run.end.resolve({
        status: turn?.status ?? "failed",
        text: run.pieces.trim() ? run.pieces : run.whole,
        error: turn?.error?.message ?? "",
      });
    }
    return true;
  }

  /** The workshop closes: nobody waits for these answers any more. */
  stop(): void {
    for (const run of this.#running) this.#abandon(run, new Error("工坊已关闭"));
  }
}
