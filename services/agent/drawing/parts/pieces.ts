// What parts consist of: things that can be taken out of the picture by themselves, and texts.
import type { Easel } from "../scenery/easel.ts";
import { iconKeyOf, ICONS } from "./icon-shapes.ts";
import { paintIcon } from "./icons.ts";
import type { Look, Tones } from "./looks.ts";
import { drawPlate, type Kind } from "./plates.ts";
import type { Box, Word } from "./words.ts";

/** How an interface editor calls such a thing. */
export type PieceType =
  | "panel"
  | "title-banner"
  | "card"
  | "button"
  | "icon-button"
  | "progress-bar"
  | "avatar"
  | "minimap"
  | "image";

export type Role = "frame" | "plate" | "button" | "progress" | "icon" | "decoration";

export interface Piece {
  readonly type: PieceType;
  readonly role: Role;
  /** What it is; the part itself is called by its zone. */
  readonly name: string;
  readonly svg: string;
  /** What lies on it, from back to front. */
  readonly on?: readonly (Piece | Word)[];
}

export type Brush = ReturnType<typeof brushOf>;

export const brushOf = (e: Easel, look: Look, tones: Tones) => ({
  e,
  plate: (kind: Kind, box: Box, colour?: string): string => drawPlate(e, box, kind, look, tones, colour),
  icon: (key: string, box: Box): string => paintIcon(e, key, box, look, tones),
});

export const picture = (name: string, svg: string, role: Role = "icon"): Piece => ({
  type: "image",
  role,
  name,
  svg,
});

/** What an icon shows, in a word. */
export const iconName = (key: string): string =>
  Object.entries(ICONS)
    .find(([name]) => name === iconKeyOf(key))?.[1]
    .words.split("|")[0] ?? "光芒";
