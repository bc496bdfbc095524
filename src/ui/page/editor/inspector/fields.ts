/*
 * Builds the labelled inputs of the inspector from a value and callbacks, and keeps no state
 * between draws. Typing or dragging calls input again and again, and change follows once when the
 * user is done, so a caller can alter the document in the first and close a history step in the
 * second. Selects have no such middle stage and report on change alone.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { endEditing, fieldValue } from "../../../../common/page/field-value.ts";

// Fields that change the document while the user types or drags, and take one step of the history when they are done.

const valueOf = (event: Event) => (event.target as HTMLInputElement).value;

/**
 * Rounds to whole percents: 0.256 reads "26%".
 */
export const percent = (value: number): string => `${Math.round(value * 100)}%`;

/**
 * Value is the type that input receives: a slider hands over a number, the other fields the text
 * as it stands in the box.
 */
interface Live<Value> {
  readonly id: string;
  readonly label: string;
  /** Answers false when it was refused: then the field shows again what is. */
  readonly input: (value: Value) => unknown;
  /** The user has left the field or let go of the slider. */
  readonly change?: () => void;
}

export interface SliderField extends Live<number> {
  readonly value: number;
  readonly min: number;
  readonly max: number;
  readonly step: number;
  /**
   * Makes the text beside the slider, for example with percent.
   */
  readonly read: (value: number) => string;
  /**
   * Without it the slider has no reset button.
   */
  readonly reset?: () => void;
}

/**
 * A range that goes below zero gets the extra class "both", so a minimum of -50 has it and a
 * minimum of 0 does not.
 */
export const sliderField = (field: SliderField): TemplateResult => {
  const { id, label, value, min, max, step, read, input, change, reset } = field;
  return html`<div class="slider-row">
    <label for=${id}>${label}</label>
    <span class="slider-value">
      ${reset ? html`<button id=${`${id}-reset`} class="btn small quiet" @click=${reset}>重置</button>` : nothing}
      <output>${read(value)}</output>
    </span>
    <input
      id=${id}
      class=${`slider ${min < 0 ? "both" : ""}`}
      type="range"
      min=${min}
      max=${max}
      step=${step}
      .value=${live(String(value))}
      @input=${(event: Event) => input(Number(valueOf(event)))}
      @change=${change ?? nothing}
    />
  </div>`;
};

/**
 * Input gets the raw text although value is a number: an emptied box arrives as "", which Number
 * would have turned into 0.
 */
export interface NumberField extends Live<string> {
  readonly value: number;
  /**
   * Bounds for the browser's arrows and validity check. A typed number beyond them still reaches
   * input, so the caller has to hold the range.
   */
  readonly min?: number;
  readonly max?: number;
}

/** A number with its letter in the box. */
export const numberField = ({ id, label, value, min, max, input, change }: NumberField): TemplateResult =>
  html`<label class="unit">
    <span>${label}</span>
    <input
      id=${id}
      class="input"
      type="number"
      aria-label=${label}
      min=${min ?? nothing}
      max=${max ?? nothing}
      @input=${(event: Event) => {
        if (input(valueOf(event)) === false) endEditing(event.target as HTMLElement);
      }}
      @change=${change ?? nothing}
      ${fieldValue(String(value))}
    />
  </label>`;

export interface TextField extends Live<string> {
  readonly value: string;
  /**
   * Goes into maxlength, which limits what the user types but not a value set by code.
   */
  readonly most: number;
  readonly hint?: string;
}

/**
 * live compares with what is in the box now, not with what was last drawn, so a redraw puts the
 * box right after typing has changed it.
 */
export const textField = ({ id, label, value, most, hint, input, change }: TextField): TemplateResult =>
  html`<div class="prop">
    <label for=${id}>${label}</label>
    <input
      id=${id}
      class="input"
      maxlength=${most}
      placeholder=${hint ?? nothing}
      .value=${live(value)}
      @input=${(event: Event) => input(valueOf(event))}
      @change=${change ?? nothing}
    />
  </div>`;

/**
 * A colour input takes the form #rrggbb; a value that it cannot read shows as black.
 */
export const colorField = ({
  id,
  label,
  value,
  input,
  change,
}: Live<string> & { readonly value: string }): TemplateResult =>
  html`<label class="unit color">
    <span>${label}</span>
    <input
      id=${id}
      type="color"
      .value=${live(value)}
      @input=${(event: Event) => input(valueOf(event))}
      @change=${change ?? nothing}
    />
  </label>`;

/**
 * The id becomes the option's value and is what the change handler receives.
 */
export interface Choice {
  readonly id: string;
  readonly name: string;
}

/**
 * The user's pick changes the options behind the template's back. live checks the real state, so a
 * pick that the document did not take over is undone at the next draw.
 */
export const choices = (items: readonly Choice[], chosen: string): readonly TemplateResult[] =>
  items.map(({ id, name }) => html`<option value=${id} .selected=${live(id === chosen)}>${name}</option>`);

/**
 * The options come in ready-made, usually from choices, which also marks the chosen one.
 */
export const selectField = (
  id: string,
  label: string,
  options: unknown,
  change: (value: string) => void,
): TemplateResult =>
  html`<div class="prop">
    <label for=${id}>${label}</label>
    <select id=${id} class="input" @change=${(event: Event) => change(valueOf(event))}>
      ${options}
    </select>
  </div>`;
