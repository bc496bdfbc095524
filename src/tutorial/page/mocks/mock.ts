import { drawSigns } from "./signs.ts";

/** How an item lights up while a step speaks of it. */
export type Accent = "is-hi" | "is-cyan" | "is-amber";

export interface Panel {
  readonly title: string;
  readonly badge: string;
  /** From top to bottom; the last one sits at the panel's foot. A second text stands at the item's right end. */
  readonly items: readonly (string | readonly [name: string, value: string])[];
}

export interface Scene {
  /** In percent of the whole screen. */
  readonly pointer: readonly [x: number, y: number];
  /** By the item's place: "L1" is the first of the left panel. */
  readonly lit?: Readonly<Record<string, Accent>>;
}

/** A name with more than ten Chinese characters is set closer, so that it fits its panel. */
const LONG = /([\u3000-\u9fff\uff00-\uffef].*){11}/;

/** What a step shows that none of the scenes is for. */
const NOWHERE: Scene = { pointer: [50, 50] };

/** The markup of one small screen. Positions are data, since some pages forbid styles in markup. */
export function mock(
  { pointer: [x, y], lit = {} }: Scene = NOWHERE,
  left: Panel,
  centre: string,
  right: Panel,
): string {
  return drawSigns(
    `<div class="tut-mock-ui">${panel("L", left, lit)}<div class="tut-mock-canvas">${centre}</div>` +
      `${panel("R", right, lit)}<div class="tut-mock-cursor" data-x="${x}" data-y="${y}">` +
      '<i class="tut-mock-ripple"></i><svg viewBox="0 0 22 22" aria-hidden="true">' +
      '<path d="M2 1.5 18 11l-7 1.7L7.3 19z"/></svg></div></div>',
  );
}

function panel(side: string, { title, badge, items }: Panel, lit: Readonly<Record<string, Accent>>): string {
  const rows = items.map((item, at) => {
    const [name, value] = typeof item === "string" ? [item] : item;
    const accent = lit[`${side}${at + 1}`];
    const long = LONG.test(name) ? " is-long" : "";
    return (
      `<div class="tut-mock-item${long}${accent ? ` ${accent}` : ""}"><span>${name}</span>` +
      `${value ? `<b>${value}</b>` : ""}</div>`
    );
  });
  return (
    `<div class="tut-mock-panel"><div class="tut-mock-panel-title"><b>${title}</b><span>${badge}</span></div>` +
    `${rows.join("")}</div>`
  );
}

/** A line of text below what the centre shows. */
export const pill = (text: string | undefined): string =>
  text ? `<div class="tut-mock-pill">${text}</div>` : "";
