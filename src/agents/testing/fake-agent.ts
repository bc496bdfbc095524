import type { AgentConnection, AgentEvent } from "../contract.ts";
import { background } from "../../common/background.ts";
import { eventually } from "../../common/testing/eventually.ts";

export interface FakeTurn {
  readonly threadId: string;
  readonly prompt: string;
  readonly cwd: string;
  readonly images: readonly string[];
}

/** An agent that a test leads: it notes what it is asked and answers when the test says so. */
export class FakeAgent {
  readonly asked: { readonly method: string; readonly params: any }[] = [];
  /** Set to keep an answer back until the promise settles. */
  readonly held: Record<string, Promise<unknown>> = {};
  /** Set to have each turn done at once, and end well. */
  work?: (turn: FakeTurn) => Promise<void>;
  tell: (event: AgentEvent) => boolean = () => false;
  #threads = 0;

  readonly connection = {
    state: { connected: true, model: "m1", effort: "low", provider: "codex", providerName: "ChatGPT" },
    bridge: { rpc: (method: string, params: any) => this.#rpc(method, params) },
  } as unknown as AgentConnection;

  async #rpc(method: string, params: any) {
    this.asked.push({ method, params });
    await this.held[method];
    if (method === "thread/start") return { thread: { id: `thread-${++this.#threads}` } };
    if (method !== "turn/start") return {};
    if (this.work) background("a turn", this.#do(this.work, turnOf(params)));
    return { turn: { id: `turn-of-${params.threadId}` } };
  }

  async #do(work: (turn: FakeTurn) => Promise<void>, turn: FakeTurn): Promise<void> {
    await work(turn);
    this.end(turn.threadId);
  }

  of(method: string): readonly any[] {
    return this.asked.filter((each) => each.method === method).map(({ params }) => params);
  }

  /** Waits for the next turn, counted from 1, and answers what it was given. */
  turn(count = 1): Promise<FakeTurn> {
    return eventually(() => {
      const params = this.of("turn/start")[count - 1];
      if (!params) throw new Error("no turn yet");
      return turnOf(params);
    });
  }

  say(threadId: string, text: string): boolean {
    return this.tell({
      method: "item/completed",
      params: { threadId, item: { type: "agentMessage", text } },
    });
  }

  end(threadId: string, status = "completed", message?: string): boolean {
    const turn = { id: `turn-of-${threadId}`, status, ...(message && { error: { message } }) };
    return this.tell({ method: "turn/completed", params: { threadId, turn } });
  }
}

function turnOf({ threadId, cwd, input }: any): FakeTurn {
  const texts = input.filter(({ type }: any) => type === "text");
  const images = input.filter(({ type }: any) => type === "localImage").map(({ path }: any) => path);
  return { threadId, cwd, prompt: texts[0].text, images };
}
