import { html, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import type { TaskRecord } from "../contract.ts";
import type { QueueStore } from "./queue-store.ts";
import {
  brushOf,
  chooseBrush,
  choosePreset,
  materialOf,
  QUEUE_BRUSHES,
  QUEUE_MATERIALS,
  QUEUE_STYLE_PRESETS,
  type RedrawDraft,
} from "./redraw-draft.ts";

const KEEP = "__keep__";

/** Draws a design again after a new description, in another style if wanted. */
export function redrawEditor(task: TaskRecord, draft: RedrawDraft, store: QueueStore): TemplateResult {
  const presets = QUEUE_STYLE_PRESETS.map(({ id, name }) => [id, name] as const);
  const preset = presets.some(([id]) => id === draft.stylePresetId) ? (draft.stylePresetId ?? KEEP) : KEEP;
  const change = (edit: (draft: RedrawDraft) => void) => store.changeRedraw(task, edit);
  return html`<section class="task-redraw">
    <div class="task-redraw-style">
      ${choice("画风", preset, [[KEEP, `保持当前（${draft.artStyleLabel || "原画风"}）`], ...presets], (id) =>
        change((own) => choosePreset(own, id)),
      )}
      ${choice("笔触", brushOf(draft), Object.entries(QUEUE_BRUSHES), (brush) =>
        change((own) => chooseBrush(own, brush)),
      )}
      ${choice("材质", materialOf(draft), Object.entries(QUEUE_MATERIALS), (material) =>
        change((own) => {
          own.surfaceMaterial = material;
        }),
      )}
    </div>
    <textarea
      class="input"
      rows="3"
      aria-label="新的描述"
      placeholder=${
        task.system === "map"
          ? "只写具体场景题材与内容（如：魔宗血池地宫 / 竹林炼丹小院），不写死固定景物…"
          : "只写界面主题与内容要求（如：修仙宗门大厅界面），笔触与材质由上方选项控制…"
      }
      .value=${live(draft.prompt)}
      @input=${({ target }: { target: HTMLTextAreaElement }) => {
        draft.prompt = target.value;
      }}
    ></textarea>
    <div class="btn-row end">
      <button class="btn small quiet" @click=${() => store.toggleRedraw(task, () => draft)}>收起</button>
      <button
        class="btn small step"
        ?disabled=${store.queueBusyKeys.has(task.key)}
        @click=${() => store.redraw(task)}
      >
        按新描述重新绘制
      </button>
    </div>
  </section>`;
}

const choice = (
  label: string,
  value: string,
  options: readonly (readonly [value: string, label: string])[],
  choose: (value: string) => void,
) =>
  html`<label
    >${label}
    <select
      class="input"
      aria-label=${label}
      @change=${({ target }: { target: HTMLSelectElement }) => choose(target.value)}
    >
      ${options.map(
        ([option, text]) =>
          html`<option value=${option} .selected=${live(option === value)}>${text}</option>`,
      )}
    </select></label
  >`;
