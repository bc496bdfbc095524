import { realpath } from "node:fs/promises";
import path from "node:path";
import { startedId, turnParams } from "../agents/agents.ts";
import type { AgentBridge, AgentConnection, AgentEvent, AgentResult } from "../agents/contract.ts";
import { background } from "../common/background.ts";
import { textOf, type Fields } from "../common/fields.ts";
import { isInside } from "../common/ordinary-path.ts";
import { enterSlot, type SlotOptions } from "../hosting/run-in-slot.ts";

export interface RelayOptions extends SlotOptions {
  readonly localCodex: AgentConnection;
  readonly onTaskChange: () => void;
  /** The running account's job folders lie in it. */
  readonly jobsFolder: () => string;
  /** What a call belongs to; undefined when nothing may start any more. */
  readonly session: () => object | null | undefined;
}

const CLEAN_UP = new Set(["turn/interrupt", "thread/unsubscribe", "thread/backgroundTerminals/clean"]);
const ON_OLD_THREADS = new Set(["thread/delete", "thread/unsubscribe", "thread/backgroundTerminals/clean"]);
const ALLOWED = new Set(["thread/start", "turn/start", ...CLEAN_UP, ...ON_OLD_THREADS]);

const sessionEnded = "系统会话已经结束";

/** Lets the effects workshop's server work with the client's agent: only with these calls, in its own job folders, on its
 * own threads, and under the client's limit of parallel jobs. */
export class AgentRelay {
  /** Of this run. */
  readonly #threads = new Set<string>();
  /** Also those of earlier runs, which may only be cleaned up. */
  legacyThreads = new Set<string>();
  readonly #threadJobIds = new Map<string, string>();
  /** The running turn of each thread. */
  readonly turns = new Map<string, string>();
  /** Threads whose turn is being started, with the turns that were already seen to end. */
  readonly startingTurns = new Map<string, Set<string>>();
  readonly queuedJobIds = new Set<string>();
  /** Requests of the agent that the server has not answered yet. */
  readonly approvals = new Set<number | string>();
  #connection: AgentBridge | undefined;
  readonly #options: RelayOptions;

  constructor(options: RelayOptions) {
    this.#options = options;
  }

  isCleanUp(method: string, params: Fields): boolean {
    return CLEAN_UP.has(method) && this.#threads.has(textOf(params.threadId));
  }

  /** Sends a call on as it is. */
  async pass(method: string, params: Fields): Promise<AgentResult> {
    return this.#agent().bridge.rpc(method, params);
  }

  async call(method: string, params: Fields): Promise<AgentResult> {
    if (!ALLOWED.has(method)) throw new Error("系统未获准调用此客户端接口");
    const { bridge, model, effort } = this.#agent();
    const isSame = this.#sameSession(bridge);
    const threadId = textOf(params.threadId);
    if (method === "thread/start") {
      const { cwd, jobId } = await this.#jobFolder(params.cwd);
      const answer = await bridge.rpc(method, {
        ...without(params, "permissions"),
        cwd,
        model,
        ephemeral: true,
        approvalPolicy: "never",
        sandbox: "danger-full-access",
      });
      if (!isSame()) throw new Error(sessionEnded);
      this.#addThread(startedId(answer, "thread"), jobId, bridge);
      return answer;
    }
    if (!this.#threads.has(threadId) && !(ON_OLD_THREADS.has(method) && this.legacyThreads.has(threadId)))
      throw new Error("任务不属于当前系统");
    if (method === "turn/start") {
      const turn = {
        ...without(params, "permissions"),
        model,
        effort,
        approvalPolicy: "never",
        sandboxPolicy: { type: "dangerFullAccess" },
      };
      return this.#startTurn(threadId, turn, bridge, isSame);
    }
    const answer = await bridge.rpc(method, params);
    if (!isSame()) throw new Error(sessionEnded);
    if (method === "thread/unsubscribe" || method === "thread/delete") this.#forgetThread(threadId);
    return answer;
  }

  #agent(): { bridge: AgentBridge; model: string; effort: string | null } {
    const { bridge, state } = this.#options.localCodex;
    if (!bridge || !state.model) throw new Error("请在客户端底部连接 ChatGPT 并选择模型");
    return { bridge, model: state.model, effort: state.effort };
  }

  #sameSession(bridge: AgentBridge): () => boolean {
    const session = this.#options.session();
    return () =>
      !!session && this.#options.session() === session && this.#options.localCodex.bridge === bridge;
  }

  async #jobFolder(folder: unknown): Promise<{ cwd: string; jobId: string }> {
    const cwd = await realpath(textOf(folder)).catch(() => "");
    const jobs = await realpath(this.#options.jobsFolder()).catch(() => "");
    if (!cwd || !jobs || !isInside(jobs, cwd)) throw new Error("任务目录超出当前系统");
    return { cwd, jobId: path.relative(jobs, cwd).split(path.sep)[0] ?? "" };
  }

  #addThread(threadId: string | undefined, jobId: string, bridge: AgentBridge): void {
    if (!threadId) return;
    this.#threads.add(threadId);
    this.legacyThreads.add(threadId);
    this.#threadJobIds.set(threadId, jobId);
    this.#connection = bridge;
  }

  async #startTurn(
    threadId: string,
    params: Fields,
    bridge: AgentBridge,
    isSame: () => boolean,
  ): Promise<AgentResult> {
    const slotId = this.#threadJobIds.get(threadId) ?? threadId;
    const ended = new Set<string>();
    const assertFree = () => {
      if (this.turns.has(threadId) || this.startingTurns.has(threadId))
        throw new Error("此任务已有一轮制作正在运行");
    };
    assertFree();
    try {
      await enterSlot(this.#options, {
        id: slotId,
        waiting: () => {
          this.queuedJobIds.add(slotId);
          this.#options.onTaskChange();
        },
        check: () => {
          if (!isSame()) throw new Error(sessionEnded);
          assertFree();
        },
        enter: () => {
          this.queuedJobIds.delete(slotId);
          this.startingTurns.set(threadId, ended);
          this.#options.onTaskChange();
        },
      });
    } finally {
      this.queuedJobIds.delete(slotId);
    }
    let turnId: string | undefined;
    try {
      const answer = await bridge.rpc("turn/start", params);
      turnId = startedId(answer, "turn");
      // The server may have left the thread meanwhile: nobody would hear of the turn's end.
      if (!isSame() || !this.#threads.has(threadId)) throw new Error(sessionEnded);
      if (turnId && !ended.has(turnId) && !ended.has("")) this.turns.set(threadId, turnId);
      return answer;
    } catch (error) {
      if (turnId) await bridge.rpc("turn/interrupt", { threadId, turnId }).catch(() => undefined);
      throw error;
    } finally {
      if (this.startingTurns.get(threadId) === ended) this.startingTurns.delete(threadId);
      if (!this.turns.has(threadId)) this.changed();
    }
  }

  #forgetThread(threadId: string): void {
    this.#options.slotGate?.cancelWaiter(this.#threadJobIds.get(threadId) ?? threadId);
    this.#threads.delete(threadId);
    this.legacyThreads.delete(threadId);
    this.#threadJobIds.delete(threadId);
    this.turns.delete(threadId);
    this.changed();
  }

  /** Takes note of an event; false when it is of somebody else's thread. */
  take(event: AgentEvent): boolean {
    const { threadId = "", turn } = turnParams(event);
    if (event.method === "bridge/disconnected") {
      this.#cancelWaiters();
      this.#forgetAll();
      this.changed();
      return true;
    }
    if (!this.#threads.has(threadId)) return false;
    const starting = this.startingTurns.get(threadId);
    if (event.method === "turn/started" && turn?.id && starting && !starting.has(turn.id))
      this.turns.set(threadId, turn.id);
    if (event.method === "turn/completed") {
      const turnId = turn?.id ?? "";
      starting?.add(turnId);
      if (!turnId || this.turns.get(threadId) === turnId) {
        this.turns.delete(threadId);
        this.changed();
      }
    }
    if (event.id !== undefined) this.approvals.add(event.id);
    return true;
  }

  /** Stops what runs and waits; the server may still clean up its threads. */
  endTurns(): void {
    this.#cancelWaiters();
    for (const [threadId, turnId] of this.turns) this.#tell("turn/interrupt", { threadId, turnId });
    this.turns.clear();
  }

  /** Ends everything that a server of ours had begun. */
  end(): void {
    this.endTurns();
    for (const threadId of this.#threads) this.#tell("thread/unsubscribe", { threadId });
    this.#forgetAll();
    this.changed();
  }

  /** Lets waiting jobs of all workshops have what has become free. */
  changed(): void {
    this.#options.slotGate?.drainSlots();
    this.#options.onTaskChange();
  }

  #cancelWaiters(): void {
    for (const id of this.queuedJobIds) this.#options.slotGate?.cancelWaiter(id);
    this.queuedJobIds.clear();
  }

  #forgetAll(): void {
    for (const known of [this.#threads, this.#threadJobIds, this.turns, this.startingTurns, this.approvals])
      known.clear();
  }

  /** Not waited for, and only on the connection that knows the thread. */
  #tell(method: string, params: Fields): void {
    const bridge = this.#connection;
    if (bridge && bridge === this.#options.localCodex.bridge)
      background(
        method,
        bridge.rpc(method, params).catch(() => undefined),
      );
  }
}

function without(params: Fields, name: string): Fields {
  const { [name]: _, ...rest } = params;
  return rest;
}
