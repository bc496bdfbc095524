// A whole game screen as SVG: the world, and the layers of the interface that lies on it.
import { paletteOf } from "./palettes.ts";
import { drawPart } from "./parts.ts";
import { lookOf } from "./parts/looks.ts";
import type { Piece, PieceType, Role } from "./parts/pieces.ts";
import { drawWord, type Word } from "./parts/words.ts";
import type { Recipe } from "./recipe.ts";
import { drawScene } from "./scene.ts";
import { darker } from "./scenery/colour.ts";
import { placed, type Zone } from "./zones.ts";

/** Something that can be taken out of the picture. */
export interface Layer {
  readonly id: string;
  /** The layer that it lies on, or "". */
  readonly parentId: string;
  readonly zone: Zone;
  readonly type: PieceType | "text-label";
  readonly role: Role | "text";
  readonly name: string;
  readonly svg: string;
  readonly word?: Word;
}

export interface Screen {
  /** What the world and the layers refer to. */
  readonly defs: string;
  readonly ground: string;
  /** From back to front. */
  readonly layers: readonly Layer[];
  /** Pixels of the picture for each unit of the layers. */
  readonly scale: number;
}

/** Interfaces are laid out for a short side of about this many pixels. */
const SHORT = 1080;

export function drawScreen(recipe: Recipe): Screen {
  const {
    width,
    height,
    genre,
    style,
    surface,
    swatch,
    seed,
    place,
    zones,
    closer,
    isDeserted,
    veil = 0,
  } = recipe;
  const palette = paletteOf(surface, genre, swatch);
  const short = Math.min(width, height);
  const scale = short > SHORT * 1.2 ? short / SHORT : 1;
  const scene = drawScene({ width, height, genre, palette, style, seed: genre + place, closer, isDeserted });
  const dim = veil
    ? `<rect width="${width}" height="${height}" fill="${darker(palette.ground, 0.7)}" opacity="${veil}"/>`
    : "";

  const names = new Set<string>();
  const parts = zones.map((zone, i) => {
    const { defs, drawn } = drawPart({
      ...zone,
      box: placed(zone.box, { width: width / scale, height: height / scale }),
      palette,
      style: surface,
      seed,
      world: { genre, style },
    });
    return { defs, layers: layersOf(zone, `w_${i + 1}`, drawn, lookOf(surface).font, names) };
  });
  return {
    defs: parts.map(({ defs }) => defs).join(""),
    ground: scene + dim,
    layers: parts.flatMap(({ layers }) => layers),
    scale,
  };
}

/** Each thing that a zone consists of, right after what it lies on. */
function layersOf(
  zone: Zone,
  id: string,
  drawn: readonly (Piece | Word)[],
  font: string,
  names: Set<string>,
): Layer[] {
  const title = zone.name.replace(/ \/ .*?(?=入口|条|$)/, "");
  const layers: Layer[] = [];
  const lay = (thing: Piece | Word, parentId: string) => {
    const common = { id: layers.length > 0 ? `${id}_${layers.length}` : id, parentId, zone };
    if ("color" in thing) {
      const name = unique(`「${thing.text.replace(/\s+/g, " ").slice(0, 16)}」文字`, names);
      const svg = drawWord(thing, font);
      layers.push({ ...common, type: "text-label", role: "text", name, svg, word: thing });
    } else {
      const { type, role, svg, on = [] } = thing;
      layers.push({ ...common, type, role, name: unique(thing.name || title, names), svg });
      for (const each of on) lay(each, common.id);
    }
  };
  for (const thing of drawn) lay(thing, "");
  return layers;
}

function unique(name: string, taken: Set<string>): string {
  let own = name;
  for (let i = 2; taken.has(own); i++) own = `${name}_${i}`;
  taken.add(own);
  return own;
}

/** The layers as they lie on the world. */
export const interfaceOf = ({ defs, layers, scale }: Screen): string =>
  `${defs}<g transform="scale(${scale})">${layers.map((layer) => layer.svg).join("")}</g>`;

export const documentOf = ({ width, height }: { width: number; height: number }, content: string): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${content}</svg>`;
