import { html, type TemplateResult } from "lit-html";
import { glyph } from "../../common/page/icon.ts";

/** The symbols that stand for what the catalogues mark with a character. */
const ICONS: Readonly<Record<string, string>> = {
  landscape: "wide",
  portrait: "tall",

  "touch-landscape": "touch",
  "dual-stick": "stick",
  "one-hand-portrait": "tap",
  "kb-mouse": "keys",
  "point-click": "aim",
  "drag-drop": "cards",
  gamepad: "pad",

  login: "key",
  "main-hud": "home",
  "slg-sim-hud": "ws-map",
  "title-screen": "spark",
  "battle-hud": "swords",
  "turn-card-hud": "cards",
  "social-quest": "scroll",
  custom: "edit",
  "battle-action": "swords",
  "battle-turn": "cards",
  inventory: "pack",
  settings: "settings",
  shop: "gem",
  character: "user",
  skills: "bolt",
  quest: "scroll",
  gacha: "spark",
  dungeon: "flame",
  forge: "forge",
  worldmap: "ws-map",
  profile: "id",
  mail: "mail",
  social: "people",
  rank: "crown",

  "📑": "subpage",
  "⌂": "home",
};

/** A character that belongs to a fixed text and that no eye needs. */
export const unseenSign = (sign: string): TemplateResult => html`<span class="glyph">${sign} </span>`;

/** The symbol of a catalogue's entry, in the place of the character that its text has. */
export function signOf(id: string, character: string, size: "small" | "" = "small"): TemplateResult {
  const name = ICONS[id] ?? ICONS[character];
  return name ? html`${glyph(character, name, size)} ` : unseenSign(character);
}

/** The first of several names that a catalogue joins with strokes; the others are only read out. */
export function firstName(name: string): TemplateResult {
  const at = name.indexOf(" / ");
  return at < 0 ? html`${name}` : html`${name.slice(0, at)}<span class="unseen">${name.slice(at)}</span>`;
}
