import { vi } from "vitest";
import type { AgentConnection, AgentEvent } from "../../agents/contract.ts";

/** An agent that a test leads: it notes what it is asked and answers when the test says so. */
export class FakeAgent {
  readonly asked: { readonly method: string; readonly params: any }[] = [];
  /** Set to keep an answer back until the promise settles. */
  readonly held: Record<string, Promise<unknown>> = {};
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
    return method === "turn/start" ? { turn: { id: `turn-of-${params.threadId}` } } : {};
  }

  of(method: string): readonly any[] {
    return this.asked.filter((each) => each.method === method).map(({ params }) => params);
  }

  /** Waits for the next turn, counted from 1, and answers what it was given. */
  turn(count = 1): Promise<{ threadId: string; prompt: string; cwd: string; images: readonly string[] }> {
    return vi.waitFor(() => {
      const params = this.of("turn/start")[count - 1];
      if (!params) throw new Error("no turn yet");
      const texts = params.input.filter(({ type }: any) => type === "text");
      const images = params.input
        .filter(({ type }: any) => type === "localImage")
        .map(({ path }: any) => path);
      return { threadId: params.threadId, cwd: params.cwd, prompt: texts[0].text, images };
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
