import type { AgentModel, LocalCodexState } from "../../agents/contract.ts";

export type CodexState = Partial<LocalCodexState>;

const EFFORT_NAMES: Readonly<Record<string, string>> = {
  low: "低",
  medium: "中",
  high: "高",
  xhigh: "很高",
  max: "最大",
  ultra: "极高",
};

export const effortName = (effort: string): string =>
  Object.hasOwn(EFFORT_NAMES, effort) ? (EFFORT_NAMES[effort] ?? effort) : effort;

/** The effort to run a model with: the wanted one where the model offers it. */
export const effortFor = (model: AgentModel | undefined, wanted: string | null | undefined): string => {
  const efforts = model?.efforts ?? [];
  const chosen = [wanted, model?.defaultEffort].find((effort) => effort && efforts.includes(effort));
  return chosen ?? efforts[0] ?? "";
};

/** The agent as the hall names it. */
export function providerOf(codex: CodexState) {
  const providers = codex.providers?.length ? codex.providers : [{ id: "codex" as const, name: "ChatGPT" }];
  const provider = codex.provider ?? providers[0]?.id ?? "codex";
  const name = codex.providerName || (providers.find(({ id }) => id === provider)?.name ?? "ChatGPT");
  return { providers, provider, name };
}
