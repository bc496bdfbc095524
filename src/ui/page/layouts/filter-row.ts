/*
 * Builds a row of filter buttons, each with the number of layouts it would leave. filterRow gets
 * these numbers from chosen, which is exported too, so that a caller can narrow its list by the
 * same rule the buttons count with. The row holds no state: the current choice comes in, and a
 * click hands the new one to choose.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { html as staticHtml, type StaticValue } from "lit-html/static.js";
import { LAYOUT_CONTROL_MODES } from "../../model/ui-model.served.ts";
import { signOf, unseenSign } from "../signs.ts";
import type { LayoutFacts } from "./facts.ts";

export interface Choice {
  readonly id: string;
  readonly sign?: unknown;
  readonly name: unknown;
  readonly desc?: string;
}

export const ORIENTATIONS: readonly Choice[] = [
  { id: "all", name: "全部方向" },
  { id: "landscape", sign: signOf("landscape", "▭"), name: "横屏模板" },
  { id: "portrait", sign: signOf("portrait", "▯"), name: "竖屏模板" },
];

export const controlChoices = (all: string, sign: typeof signOf): readonly Choice[] => [
  { id: "all", name: all },
  ...LAYOUT_CONTROL_MODES.map(({ id, icon, short, desc }) => ({
    id,
    sign: sign(id, icon),
    name: short,
    desc,
  })),
];

/** For rows whose catalogue characters need no symbol. */
export const plainSign: typeof signOf = (_, character) => unseenSign(character);

/** Whether a layout belongs to a choice other than "all". */
export type Fits = (facts: LayoutFacts, choice: string) => boolean;
export const ofOrientation: Fits = ({ orientation }, wanted) => orientation === wanted;
export const ofControl: Fits = ({ layout }, mode) => layout.controlMode === mode;

/**
 * For "all" this returns the very list it was given, not a copy, and doesn't ask fits.
 */
export const chosen = (found: readonly LayoutFacts[], choice: string, fits: Fits): readonly LayoutFacts[] =>
  choice === "all" ? found : found.filter((facts) => fits(facts, choice));

export interface FilterRow {
  readonly id?: string;
  readonly label: string;
  /** The attribute that names a button's choice. */
  readonly marker: StaticValue;
  readonly choices: readonly Choice[];
  readonly choice: string;
  /** Within which each choice counts. */
  readonly among: readonly LayoutFacts[];
  readonly fits: Fits;
  /** Choices without a layout can be made all the same. */
  readonly open?: boolean;
  readonly choose: (id: string) => void;
}

/**
 * The marker is an attribute name that differs from row to row. Plain html can't bind a name,
 * hence the static one for the buttons. A button with a count of 0 is disabled unless the row is
 * open or the button is the current choice: with 3 landscape layouts and no portrait one, portrait
 * can't be pressed, but if already chosen it stays enabled.
 */
export function filterRow({ id, label, marker, choices, choice, ...row }: FilterRow): TemplateResult {
  return html`<div class="filter">
    <span>${label}</span>
    <div id=${id ?? nothing} class="chips" aria-label=${label}>
      ${choices.map((each) => {
        const count = chosen(row.among, each.id, row.fits).length;
        const isChosen = choice === each.id;
        return staticHtml`<button
          class="chip"
          ${marker}=${each.id}
          aria-pressed=${isChosen}
          title=${each.desc ?? nothing}
          ?disabled=${!row.open && count === 0 && !isChosen}
          @click=${() => row.choose(each.id)}
        >
          ${each.sign}<span>${each.name}</span><span class="count">${count}</span>
        </button>`;
      })}
    </div>
  </div>`;
}
