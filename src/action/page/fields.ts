// The inspector's fields: each writes its value when the user is done with it.
import { html, nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { endEditing, fieldValue } from "../../common/page/field-value.ts";
import { optionsOf } from "../../common/page/form-fields.ts";
import { clamp, thousandth } from "../model/action-model.served.ts";

const boxOf = (event: Event) => event.currentTarget as HTMLInputElement;

/** The share of an arrow key in a value: 1, −1 or 0 for any other key. */
export const arrowOf = ({ key }: KeyboardEvent): number =>
  key === "ArrowUp" ? 1 : key === "ArrowDown" ? -1 : 0;

/** The small buttons that change the number beside them by one step. */
export function spinButtons(
  step: string,
  spin: (box: HTMLInputElement, direction: number) => void,
  axis = "",
): TemplateResult {
  const press = (direction: number) => (event: Event) => {
    const box = boxOf(event).closest(".unit")?.querySelector("input");
    if (box) spin(box, direction);
  };
  const button = (direction: number, verb: string, sign: string, arrow: string) =>
    html`<button
      title=${axis ? `${verb} ${step} (${arrow})` : `${verb} ${step}`}
      aria-label=${axis ? `${axis}${verb} 1 度` : `${verb} ${step}`}
      @click=${press(direction)}
    >
      ${sign}
    </button>`;
  return html`<span class="spin">${button(1, "增加", "▲", "↑")}${button(-1, "减少", "▼", "↓")}</span>`;
}

export interface NumberField {
  readonly label: string;
  readonly value: number;
  readonly min: number;
  readonly max: number;
  /** What an arrow key adds. Whole steps mean whole values. */
  readonly step?: number;
  /** Of degrees: any value is let through, and there are buttons for single ones. */
  readonly degrees?: boolean;
  readonly unit?: string;
  readonly disabled?: boolean;
  readonly commit: (value: number) => void;
}

export function numberField(field: NumberField): TemplateResult {
  const { label, value, min, max, step = 1, degrees = false, unit, disabled = false, commit } = field;
  const isWhole = step === 1 && !degrees;
  const shown = String(thousandth(value));
  const apply = (box: HTMLInputElement, wanted: number) => {
    endEditing(box);
    if (!Number.isFinite(wanted)) {
      box.value = shown;
      return;
    }
    const next = clamp(isWhole ? Math.round(wanted) : thousandth(wanted), min, max);
    box.value = String(next);
    commit(next);
  };
  const spin = (box: HTMLInputElement, direction: number) =>
    apply(box, (box.valueAsNumber || 0) + direction * step);
  const arrow = (event: KeyboardEvent) => {
    const direction = arrowOf(event);
    if (isWhole || direction === 0) return; // whole numbers step by themselves
    event.preventDefault();
    spin(boxOf(event), direction);
  };
  return html`<label class="unit" data-disabled=${disabled}>
    <span>${label}</span>
    <input
      class="input"
      type="number"
      min=${min}
      max=${max}
      step=${isWhole ? 1 : "any"}
      ?disabled=${disabled}
      @change=${(event: Event) => apply(boxOf(event), boxOf(event).valueAsNumber)}
      @keydown=${arrow}
      ${fieldValue(shown)}
    />
    ${unit ? html`<span>${unit}</span>` : nothing}
    ${degrees && !disabled ? spinButtons(`${step}°`, spin) : nothing}
  </label>`;
}

export interface Choice {
  readonly id: string;
  readonly name: string;
}

export const selectField = (
  label: string,
  value: string,
  items: readonly Choice[],
  commit: (value: string) => void,
): TemplateResult =>
  html`<label class="prop">
    <span class="label">${label}</span>
    <select class="input" @change=${(event: Event) => commit(boxOf(event).value)}>
      ${optionsOf(items, value)}
    </select>
  </label>`;

export const colorField = (label: string, value: string, commit: (value: string) => void): TemplateResult =>
  html`<label class="unit color">
    <span>${label}</span>
    <input
      type="color"
      @change=${(event: Event) => commit(boxOf(event).value)}
      ${fieldValue(value)}
    />
  </label>`;

export const checkField = (
  label: string,
  checked: boolean,
  commit: (checked: boolean) => void,
  disabled = false,
): TemplateResult =>
  html`<label class="check">
    <input
      type="checkbox"
      ?disabled=${disabled}
      .checked=${live(checked)}
      @change=${(event: Event) => commit(boxOf(event).checked)}
    />${label}
  </label>`;

export interface CardBadge {
  readonly text: string;
  readonly tone: string;
}

/** One group of fields. */
export const propCard = (title: string, badge: CardBadge | undefined, content: unknown): TemplateResult =>
  html`<details class="group" open>
    <summary>
      ${title}${badge ? html`<span class="badge" data-tone=${badge.tone}>${badge.text}</span>` : nothing}
    </summary>
    ${content}
  </details>`;
