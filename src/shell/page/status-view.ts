import { html, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { icon } from "../../common/page/icon.ts";
import { effortFor, effortName, providerOf, type CodexState } from "./agent-choice.ts";
import type { AntigravityPanel } from "./antigravity-panel.ts";
import type { HallStore } from "./hall-store.ts";
import type { PythonPanel } from "./python-panel.ts";

export interface StatusPanels {
  readonly python: PythonPanel;
  readonly antigravity: AntigravityPanel;
}

/** The bar at the bottom: the local agent with its choices, what is missing, the account server. */
export function statusView(hall: HallStore, { python, antigravity }: StatusPanels): TemplateResult {
  const codex: CodexState = hall.current?.codex ?? {};
  return html`
    <footer class="hall-status">
      ${agentView(hall, codex)} ${antigravity.buttons()}
      <span class="push"></span>
      ${python.button()} ${renderServerStatus(hall)}
    </footer>
  `;
}

function agentView(hall: HallStore, codex: CodexState): TemplateResult {
  const { busy, page } = hall;
  const { choosing } = page;
  const { providers, provider, name } = providerOf(codex);
  const models = codex.models ?? [];
  const model = models.find(({ id }) => id === (choosing?.model ?? codex.model));
  const effort = effortFor(model, choosing?.effort ?? codex.effort);
  const state = codex.reconnecting
    ? `正在连接本机 ${name}…`
    : codex.connected
      ? `本机 ${name} 已连接`
      : `本机 ${name} 未连接`;
  const account = codex.connected ? codex.account?.email || codex.account?.name || "" : codex.error || "";
  const value = (event: Event) => (event.target as HTMLSelectElement).value;
  return html`
    <button
      id="codex-reconnect"
      class="btn fold"
      title="重新连接"
      ?disabled=${busy}
      @click=${() => hall.reconnectProvider()}
    >
      ${icon("refresh")}重新连接
    </button>
    <label
      >引擎<select
        id="codex-provider"
        class="input"
        aria-label="客户端 AI 引擎"
        ?disabled=${busy || providers.length === 1}
        @change=${(event: Event) => hall.switchProvider(value(event))}
      >
        ${options(providers, choosing?.provider ?? provider)}
      </select></label
    >
    <label
      >模型<select
        id="codex-model"
        class="input"
        aria-label="客户端模型"
        ?disabled=${busy || !codex.connected || !model}
        @change=${(event: Event) => {
          const chosen = models.find(({ id }) => id === value(event));
          return chosen && hall.select(chosen.id, effortFor(chosen, codex.effort));
        }}
      >
        ${options(models, model?.id)}
      </select></label
    >
    <label
      >推理强度<select
        id="codex-effort"
        class="input"
        aria-label="客户端推理强度"
        ?disabled=${busy || !codex.connected || !model}
        @change=${(event: Event) => model && hall.select(model.id, value(event))}
      >
        ${options(
          (model?.efforts ?? []).map((id) => ({ id, name: effortName(id) })),
          effort,
        )}
      </select></label
    >
    <span
      id="codex-state"
      class="state"
      data-tone=${codex.connected ? "good" : "warn"}
      title=${codex.error || `使用本机 ${name} 登录账户`}
      ><i class="dot"></i>${state}</span
    >
    <span
      id="codex-account"
      class=${`note cut${!codex.connected && codex.error ? " is-warning selectable" : ""}`}
      title=${account}
      >${account}</span
    >
  `;
}

/** The chosen one is set as a property, so that a choice that was refused springs back. Without one the select is
 * blank, where it would show the first as if it had been chosen. */
const options = (
  list: readonly { readonly id: string; readonly name: string }[],
  chosen: string | undefined,
) => html`
  <option hidden .selected=${live(!list.some(({ id }) => id === chosen))}></option>
  ${list.map(({ id, name }) => html`<option value=${id} .selected=${live(id === chosen)}>${name}</option>`)}
`;

const GRADES = [
  [200, "good"],
  [1000, "medium"],
  [Infinity, "poor"],
] as const;
const GRADE_TONES = { good: "good", medium: "warn", poor: "bad" } as const;

function renderServerStatus(hall: HallStore): TemplateResult {
  const { current } = hall;
  if (!current) return html`<span id="client-server" class="state">服务器连接中…</span>`;
  const { online, serverLatencyMs: ms } = current;
  const shown = online && typeof ms === "number" && Number.isFinite(ms) && ms >= 0;
  const grade = GRADES.find(([limit]) => (ms ?? 0) < limit)?.[1] ?? "poor";
  return html`<span id="client-server" class="state" data-tone=${online ? "good" : "bad"}
    ><i class="dot"></i>${online ? "服务器已连接" : "服务器未连接"}<span
      id="client-server-latency"
      class="num latency"
      data-grade=${grade}
      data-tone=${GRADE_TONES[grade]}
      title="最近一次服务器健康检查耗时"
      ?hidden=${!shown}
      >(${ms} ms)</span
    ></span
  >`;
}
