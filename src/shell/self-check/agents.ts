import type { AgentAccount, AgentBridge, AgentBridgeFactory, AgentProvider } from "../../agents/contract.ts";

interface TestAgent {
  readonly account: AgentAccount;
  readonly model: string;
  readonly efforts: readonly string[];
}

const CODEX: TestAgent = {
  account: { type: "provider", name: "隔离界面测试", requiresOpenaiAuth: false },
  model: "self-check-codex",
  efforts: ["high"],
};

const ANTIGRAVITY: TestAgent = {
  account: { type: "antigravity", name: "隔离界面测试" },
  model: "self-check-antigravity",
  efforts: ["low", "medium", "high", "xhigh"],
};

/** The model that the client chooses by itself when it connects. */
export const TEST_MODEL = CODEX.model;

/** Agents that answer at once, start no program and never do any work. */
export const testAgents: Readonly<Record<AgentProvider, AgentBridgeFactory>> = {
  // The arrow puts off the call: `bridge` is a const declared further down and can't be used yet
  // while this table is built.
  codex: () => bridge(CODEX),
  antigravity: () => bridge(ANTIGRAVITY),
};

const bridge = ({ account, model, efforts }: TestAgent): AgentBridge => ({
  account: async () => account,
  // Any method but `model/list` gets the configuration, even a request for work, so a caller has
  // an answer but no result to use.
  rpc: async (method) =>
    method === "model/list"
      ? {
          data: [
            {
              id: model,
              model,
              displayName: model,
              isDefault: true,
              supportedReasoningEfforts: efforts.map((reasoningEffort) => ({ reasoningEffort })),
              defaultReasoningEffort: "high",
            },
          ],
        }
      : { config: { model, model_reasoning_effort: "high" } },
  send() {},
  close() {},
});
