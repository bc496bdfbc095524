import type {
  AgentBridge,
  AgentConnection,
  AgentReply,
  AgentResult,
  LocalCodexState,
} from "../../agents/contract.ts";

const CONNECTED: LocalCodexState = {
  provider: "codex",
  providerName: "ChatGPT",
  providers: [],
  connected: true,
  authenticated: true,
  account: null,
  models: [{ id: "m1", name: "Model One", efforts: ["low", "high"], defaultEffort: "high", isDefault: true }],
  model: "m1",
  effort: "high",
  error: "",
  errorCode: "",
};

/** A connected agent whose answers a test gives; it numbers threads and turns by itself. */
export class TestAgent implements AgentConnection {
  state = CONNECTED;
  owner: string | null = "ann";
  readonly calls: { readonly method: string; readonly params: Readonly<Record<string, unknown>> }[] = [];
  readonly replies: AgentReply[] = [];
  /** What a call waits for before it is answered. */
  before: (method: string) => Promise<void> = async () => undefined;
  #count = 0;

  readonly bridge: AgentBridge = {
    account: async () => ({ type: "test", name: "" }),
    rpc: async (method, params): Promise<AgentResult> => {
      this.calls.push({ method, params });
      await this.before(method);
      if (method === "thread/start") return { thread: { id: `thread-${++this.#count}` } };
      if (method === "turn/start") return { turn: { id: `turn-${++this.#count}` } };
      return {};
    },
    send: (reply) => void this.replies.push(reply),
    close: () => undefined,
  };

  refresh = async () => this.state;
  select = async () => this.state;

  /** The parameters of the last call of a method. */
  last(method: string): Readonly<Record<string, unknown>> | undefined {
    return this.calls.findLast((call) => call.method === method)?.params;
  }
}
