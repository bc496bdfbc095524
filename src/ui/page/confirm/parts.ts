import { html, nothing, type TemplateResult } from "lit-html";
import type { UiJobView } from "../../contract.ts";
import type { PageState } from "../state.ts";
import { ERROR, type ConceptFlow } from "./concept-flow.ts";

/** What went wrong last: here in the page, else with the job itself. */
export const errorsOf = ({ error }: UiJobView, { errors }: PageState): Readonly<Record<string, string>> => ({
  [ERROR]: errors[ERROR] || error,
});

export const jobSteps = ({ steps }: UiJobView): TemplateResult =>
  html`<ol class="steps">
    ${steps.map(
      ({ title, state }) =>
        html`<li data-state=${state} title=${title}>
          <span class="cut"
            >${
              state === "done" || state === "current"
                ? html`<span class="unseen">${state === "done" ? "✓ " : "● "}</span>`
                : nothing
            }${title}</span
          >
        </li>`,
    )}
  </ol>`;

export function stopButton(id: string, { busy }: PageState, flow: ConceptFlow): TemplateResult {
  const isBusy = busy.has(id);
  return html`<button
    id=${id}
    class="btn"
    aria-busy=${isBusy}
    ?disabled=${isBusy}
    @click=${() => flow.during(id, () => flow.stopCurrentConcept())}
  >
    停止生成
  </button>`;
}
