import { html, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { clamp, thousandth } from "../../../../common/model/numbers.ts";
import { endEditing, fieldValue } from "../../../../common/page/field-value.ts";
import { glyph } from "../../../../common/page/icon.ts";
import type { UiWidget } from "../../../contract.ts";
import { UI_3D_VIEW_PRESETS } from "../../../model/ui-model.served.ts";
import type { Page } from "../../page.ts";
import { mutateSel, refuseLocked } from "./selected.ts";

export const UI_ROT_AXES = [
  { field: "rotX", label: "X 俯仰", limit: 85 },
  { field: "rotY", label: "Y 偏航", limit: 180 },
  { field: "rotZ", label: "Z 滚转", limit: 180 },
] as const;

type Axis = (typeof UI_ROT_AXES)[number];

const PRESETS = [
  ["side", "侧视"],
  ["action", "斜视"],
  ["iso", "等距"],
  ["top", "顶视"],
] as const;

export const clampUiRot = (value: number, { limit }: Pick<Axis, "limit">): number =>
  clamp(thousandth(value), -limit, limit);

/** Turns the selected layer about one axis. */
export function applyWidgetRotAxis(page: Page, axis: Axis, value: number, isCommit = true): void {
  if (refuseLocked(page, "旋转")) return;
  mutateSel(page, (widget) => (widget[axis.field] = clampUiRot(value || 0, axis)), isCommit);
}

function turnTo(page: Page, [rotX, rotY, rotZ]: readonly [number, number, number], refusal = "旋转"): void {
  if (!refuseLocked(page, refusal)) mutateSel(page, (widget) => Object.assign(widget, { rotX, rotY, rotZ }));
}

export function rotationGroup(page: Page, widget: UiWidget): TemplateResult {
  const isFlat = UI_ROT_AXES.every(({ field }) => Math.abs(widget[field]) <= 0.001);
  return html`<details id="insp-rot3d-card" class="group" open>
    <summary>
      三方向旋转 (3D)
      <button
        id="insp-rot3d-reset"
        class="btn small quiet push"
        ?disabled=${isFlat}
        @click=${(event: Event) => {
          event.preventDefault(); // the group stays open
          turnTo(page, [0, 0, 0], "重置旋转");
        }}
      >
        重置
      </button>
    </summary>
    ${UI_ROT_AXES.map((axis) => axisRow(page, axis, widget[axis.field]))}
    <div class="segmented wide">
      ${PRESETS.map(([id, name]) => {
        const { x, y, z } = UI_3D_VIEW_PRESETS[id];
        return html`<button data-rot-preset=${id} @click=${() => turnTo(page, [x, y, z])}>${name}</button>`;
      })}
    </div>
  </details>`;
}

/** Text that is on its way to a number. */
const isUnfinished = (text: string) =>
  text.trim() === "" || text === "-" || text === "+" || text.endsWith(".") || !Number.isFinite(Number(text));

function axisRow(page: Page, axis: Axis, value: number): TemplateResult {
  const { openDocument } = page;
  const { field, label, limit } = axis;
  const id = `insp-${field.toLowerCase()}`;
  const boxOf = (event: Event) =>
    (event.currentTarget as HTMLElement).closest(".axis")?.querySelector<HTMLInputElement>("[inputmode]");
  const step = (event: Event, by: number) => {
    const box = boxOf(event);
    const typed = Number(box?.value || Number.NaN);
    const isTyping = box === document.activeElement && Number.isFinite(typed);
    const next = clampUiRot((isTyping ? typed : (openDocument.getSelectedWidget()?.[field] ?? 0)) + by, axis);
    if (box) {
      endEditing(box);
      box.value = String(next);
    }
    applyWidgetRotAxis(page, axis, next);
  };
  const type = (event: Event) => {
    const { value: text } = event.target as HTMLInputElement;
    if (!isUnfinished(text)) applyWidgetRotAxis(page, axis, Number(text), false);
  };
  const finish = (event: Event) => {
    const { value: text } = event.target as HTMLInputElement;
    if (text.trim() && Number.isFinite(Number(text))) applyWidgetRotAxis(page, axis, Number(text));
  };
  const press = (event: KeyboardEvent) => {
    const by = { ArrowUp: 1, ArrowDown: -1 }[event.key];
    if (event.key === "Enter") (event.currentTarget as HTMLElement).blur();
    if (!by) return;
    event.preventDefault();
    step(event, by);
  };
  return html`<div class="axis">
    <label for=${`${id}-slider`}>${label}</label>
    <input
      id=${`${id}-slider`}
      class="slider both"
      type="range"
      min=${-limit}
      max=${limit}
      step="0.1"
      .value=${live(String(value))}
      @input=${(event: Event) => applyWidgetRotAxis(page, axis, Number((event.target as HTMLInputElement).value), false)}
      @change=${() => openDocument.pushUndoSnapshot()}
    />
    <span class="unit">
      <input
        id=${`${id}-num`}
        class="input"
        inputmode="decimal"
        aria-label=${`${label}角度`}
        @input=${type}
        @change=${finish}
        @keydown=${press}
        ${fieldValue(String(thousandth(value)))}
      /><span>°</span>
    </span>
    <span class="spin">
      <button tabindex="-1" aria-label=${`${label} +1°`} @click=${(event: Event) => step(event, 1)}>
        ${glyph("▲", "up")}
      </button>
      <button tabindex="-1" aria-label=${`${label} −1°`} @click=${(event: Event) => step(event, -1)}>
        ${glyph("▼", "down")}
      </button>
    </span>
  </div>`;
}
