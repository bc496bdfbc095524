import { html, nothing, type TemplateResult } from "lit-html";
import { Directive, directive, type ElementPart } from "lit-html/directive.js";
import { live } from "lit-html/directives/live.js";
import { styleMap } from "lit-html/directives/style-map.js";
import { icon } from "../../common/page/icon.ts";

/** A sign that belongs to a fixed text, seen as a drawn symbol. */
export const glyph = (sign: string, name: string) => html`<span class="glyph">${sign}${icon(name)}</span>`;

/** A field's text or a list's choice. */
export const valueOf = (event: Event): string => (event.currentTarget as HTMLInputElement).value;
export const isChecked = (event: Event): boolean => (event.currentTarget as HTMLInputElement).checked;

/** Runs on Enter, which then does nothing else. */
export const onEnter = (run: () => void) => (event: KeyboardEvent) => {
  if (event.key !== "Enter" || event.isComposing) return;
  event.preventDefault();
  run();
};

export interface Choice {
  readonly id: string;
  readonly name: string;
  /** A sign before the name, and the symbol that the eye sees for it. */
  readonly sign?: readonly [sign: string, icon: string];
}

export const select = (
  id: string,
  label: string,
  choices: readonly Choice[],
  chosen: string,
  onChange: (id: string) => void,
) => html`
  <select id=${id} class="input" aria-label=${label} @change=${(event: Event) => onChange(valueOf(event))}>
    ${choices.map(
      (choice) => html`
        <option value=${choice.id} .selected=${live(choice.id === chosen)}>${choice.name}</option>
      `,
    )}
  </select>
`;

class Mark extends Directive {
  override render(_name: string, _value: string): void {}
  override update({ element }: ElementPart, [name, value]: [string, string]): void {
    (element as HTMLElement).dataset[name] = value;
  }
}
/** Marks an element with a data attribute whose name is chosen at run time. */
const mark = directive(Mark);

/** Exclusive choices. Each button carries its id under the data attribute that is named first. */
export const tabs = (
  attribute: string,
  label: string,
  choices: readonly Choice[],
  chosen: string,
  onChoose: (id: string) => void,
) => html`
  <div class="segmented" role="group" aria-label=${label}>
    ${choices.map(
      ({ id, name, sign }) => html`
        <button type="button" ${mark(attribute, id)} aria-pressed=${id === chosen} @click=${() => onChoose(id)}>
          ${sign ? glyph(...sign) : nothing} ${name}
        </button>
      `,
    )}
  </div>
`;

/** Texts that take the place of what stands in a field. */
export const promptChips = (
  attribute: string,
  prompts: readonly (readonly [label: string, text: string])[],
  onChoose: (text: string) => void,
) => html`
  <div class="chips">
    ${prompts.map(
      ([label, text]) => html`
        <button type="button" class="chip" ${mark(attribute, text)} title=${text} @click=${() => onChoose(text)}>
          ${label}
        </button>
      `,
    )}
  </div>
`;

/** The line under a form that says what is wrong with it. */
export const errorLine = (id: string, error: string) => html`
  <p id=${id} class="field-error" role="alert" ?hidden=${!error}>${error}</p>
`;

const LEVELS = new WeakMap<readonly number[], Map<number, readonly string[]>>();

/** Heights of `count` bars, as percentages, drawn from a waveform or, without one, a calm wave. */
export function waveLevels(waveform: readonly number[] | undefined, count: number): readonly string[] {
  const known = waveform && LEVELS.get(waveform)?.get(count);
  if (known) return known;
  const levels = Array.from({ length: count }, (_, index) => {
    if (!waveform?.length) return 0.18 + Math.abs(Math.sin(0.55 * index)) * 0.65;
    const value = Number(
      waveform[Math.min(waveform.length - 1, Math.floor((index / count) * waveform.length))],
    );
    return Math.min(1, Math.max(0.08, value > 0 ? value : 0.08));
  }).map((level) => `${Math.round(level * 86)}%`);
  if (waveform) LEVELS.set(waveform, (LEVELS.get(waveform) ?? new Map()).set(count, levels));
  return levels;
}

export const buildWaveBars = (waveform: readonly number[] | undefined, count: number) => html`
  <span class="card-wave-bars">
    ${waveLevels(waveform, count).map((level) => html`<i style=${styleMap({ "--v": level })}></i>`)}
  </span>
`;

/** Draws up to 140 bars with a gradient: a sound as the studio and the mastering console show it. */
export function paintWave(
  canvas: HTMLCanvasElement | null,
  waveform: readonly number[] | undefined,
  [edge, middle]: readonly [edge: string, middle: string],
  { least, margin }: { readonly least: number; readonly margin: number },
): void {
  const context = canvas?.getContext("2d");
  if (!canvas || !context) return;
  const { width, height } = canvas;
  context.clearRect(0, 0, width, height);
  context.fillStyle = "rgba(255, 255, 255, 0.08)";
  context.fillRect(0, Math.round(height / 2), width, 1);
  const points = waveform ?? [];
  const count = Math.min(140, points.length);
  if (count === 0) return;
  const bar = Math.max(2, (width - 2 * (count - 1)) / count);
  const colours = context.createLinearGradient(0, 0, 0, height);
  for (const [at, colour] of [
    [0, edge],
    [0.5, middle],
    [1, edge],
  ] as const)
    colours.addColorStop(at, colour);
  context.fillStyle = colours;
  for (let index = 0; index < count; index++) {
    const level = Math.min(
      1,
      Math.max(least, Number(points[Math.floor((index / count) * points.length)]) || 0),
    );
    const tall = Math.max(3, level * (height - margin));
    context.fillRect(index * (bar + 2), (height - tall) / 2, bar, tall);
  }
}

export const SOURCE_COLOURS = ["#e990ab", "#c96581"] as const;
export const RESULT_COLOURS = ["#d8f798", "#68c897"] as const;

export interface DialogParts {
  readonly id: string;
  readonly eyebrow: string;
  readonly title: string;
  readonly body: TemplateResult;
  readonly foot?: TemplateResult;
  readonly width?: string;
  readonly onClose?: () => void;
}

/** A dialog of the page: the heading stays, the body scrolls. */
export const dialogView = ({ id, eyebrow, title, body, foot, width, onClose }: DialogParts) => html`
  <dialog
    id=${id}
    class="dialog"
    aria-labelledby=${`${id}-title`}
    style=${styleMap(width ? { "--dialog-w": width } : {})}
    @close=${() => onClose?.()}
  >
    <header class="dialog-heading">
      <div class="grow">
        <span class="eyebrow">${eyebrow}</span>
        <h2 id=${`${id}-title`}>${title}</h2>
      </div>
      <button type="button" class="icon-btn" aria-label="关闭" title="关闭" @click=${closeDialog}>
        ${glyph("×", "close")}
      </button>
    </header>
    <div class="dialog-body">${body}</div>
    ${foot ? html`<footer class="dialog-foot">${foot}</footer>` : nothing}
  </dialog>
`;

export const closeDialog = (event: Event): void =>
  (event.currentTarget as Element).closest("dialog")?.close();

export const dialogOf = (id: string): HTMLDialogElement => document.getElementById(id) as HTMLDialogElement;

export const isOpen = (id: string): boolean => dialogOf(id)?.open ?? false;
export function showDialog(id: string, focus?: string): void {
  const dialog = dialogOf(id);
  if (!dialog.open) dialog.showModal();
  if (focus) document.getElementById(focus)?.focus();
}

/** "{seconds} with so many digits", whatever is missing counting as 0. */
export const seconds = (value: number | undefined, digits: number): string => (value || 0).toFixed(digits);

export const messageOf = (error: unknown, otherwise = ""): string =>
  (error instanceof Error && error.message) || otherwise;
