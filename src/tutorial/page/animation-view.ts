import { html, type TemplateResult } from "lit-html";
import { glyph } from "../../common/page/icon.ts";
import type { PublishedWorkshop } from "./lessons/published.ts";

export interface AnimationActions {
  readonly goTo: (step: number) => void;
  readonly toggle: () => void;
}

/** The drawn demonstration: a small screen with a moving hand, and what the step is about. */
export function renderAnimationOnly(
  { animSteps }: PublishedWorkshop,
  { activeStep, playing }: { readonly activeStep: number; readonly playing: boolean },
  markup: string,
  { goTo, toggle }: AnimationActions,
): TemplateResult {
  const count = animSteps.length;
  const { title, desc } = animSteps[activeStep] ?? animSteps[0];
  return html`<div class="tovik-tut-anim">
    <div class="tut-bar">
      <div class="tut-bar-steps">
        ${animSteps.map(
          (step, at) =>
            html`<button class="chip" aria-pressed=${at === activeStep} @click=${() => goTo(at)}>
              ${step.title}
            </button>`,
        )}
      </div>
      <button class="icon-btn" title="上一步" @click=${() => goTo((activeStep + count - 1) % count)}>
        ${glyph("◀", "back")}
      </button>
      <button class="btn small tut-toggle" @click=${toggle}>
        ${playing ? html`${glyph("❚❚ ", "pause")}暂停` : html`${glyph("▶ ", "play")}自动演示`}
      </button>
      <button class="icon-btn" title="下一步" @click=${() => goTo((activeStep + 1) % count)}>
        ${glyph("▶", "arrow")}
      </button>
    </div>
    <!-- Our own drawing, the same for everybody: nothing of a user's gets into it. -->
    <div class="tut-stage" aria-hidden="true" .innerHTML=${markup}></div>
    <p class="tut-caption">
      <span><b>${title}</b>${desc}</span><span class="num">${activeStep + 1} / ${count}</span>
    </p>
  </div>`;
}
