// What a hit does to the picture: flash, shake, recoil and a held frame.
import { html, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import type { HitImpact } from "../../../common/model/skill-hit.ts";
import type { HitEvent } from "../../contract.ts";
import { defaultImpact, hitFeedbackFrames } from "../../model/action-model.served.ts";
import type { Editor } from "../editor.ts";
import { numberField, propCard } from "../fields.ts";

type Feedback = keyof typeof hitFeedbackFrames;

const feedbacks: readonly { readonly id: Feedback; readonly name: string; readonly frames: string }[] = [
  { id: "flash", name: "闪白", frames: "闪白帧" },
  { id: "shake", name: "画面抖动", frames: "抖动帧" },
  { id: "recoil", name: "木人后仰", frames: "后仰帧" },
  { id: "stop", name: "顿帧", frames: "顿帧数" },
];

/** The frame counts of feedbacks that were switched off, for when they come back. */
const rememberedImpact = new WeakMap<HitEvent, Partial<Record<Feedback, number>>>();

export function impactFields(editor: Editor, event: HitEvent): TemplateResult {
  const impact: HitImpact = event.impact ?? { ...defaultImpact };
  const known = (id: Feedback) => rememberedImpact.get(event)?.[id] ?? hitFeedbackFrames[id];
  const remember = (id: Feedback, frames: number) =>
    rememberedImpact.set(event, { ...rememberedImpact.get(event), [id]: frames });
  const set = (change: Partial<HitImpact>) => editor.update(() => (event.impact = { ...impact, ...change }));

  const toggle = (id: Feedback) => {
    if (impact[id] > 0) remember(id, impact[id]);
    set({ [id]: impact[id] > 0 ? 0 : known(id) });
  };
  const switches = feedbacks.map(
    ({ id, name }) =>
      html`<label class="chip" data-active=${impact[id] > 0}>
        <input type="checkbox" .checked=${live(impact[id] > 0)} @change=${() => toggle(id)} />${name}
      </label>`,
  );
  const counts = feedbacks.map(({ id, frames }) =>
    numberField({
      label: frames,
      value: impact[id] || known(id),
      min: 1,
      max: 60,
      disabled: impact[id] === 0,
      commit: (value) => {
        remember(id, value);
        set({ [id]: value });
      },
    }),
  );
  const count = feedbacks.filter(({ id }) => impact[id] > 0).length;
  return propCard(
    "受击反馈",
    { text: `${count} 项启用`, tone: "coral" },
    html`<div class="chips switches" data-tone="coral">${switches}</div>
      <div class="fields">
        ${counts}
        ${numberField({
          label: "抖动强",
          value: impact.shakePower,
          min: 1,
          max: 36,
          disabled: impact.shake === 0,
          commit: (shakePower) => set({ shakePower }),
        })}
        ${numberField({
          label: "后仰角",
          value: impact.recoilAngle,
          min: 1,
          max: 45,
          disabled: impact.recoil === 0,
          commit: (recoilAngle) => set({ recoilAngle }),
        })}
      </div>`,
  );
}
