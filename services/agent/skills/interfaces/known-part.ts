// Single parts that were cut out of a design which this agent drew: it knows all that lies in them.
import { readdir, readFile } from "node:fs/promises";
import path from "node:path";
import { PNG } from "pngjs";
import { type Cut, cutLayers } from "../../drawing/cut.ts";
import { decoded } from "../../drawing/decoded.ts";
import { findPiece } from "../../drawing/find-piece.ts";
import type { Box } from "../../drawing/parts/words.ts";
import { asPixelArt } from "../../drawing/pixel-art.ts";
import { canDraw, type Recipe, recipeIn } from "../../drawing/recipe.ts";
import { render } from "../../drawing/render.ts";
import { documentOf, drawScreen, interfaceOf, type Layer } from "../../drawing/screen.ts";

export interface KnownPart {
  readonly recipe: Recipe;
  readonly design: Buffer;
  /** In pixels of the design. */
  readonly place: Box;
}

/** Something in the part, in pixels of the part. */
export interface Known {
  readonly layer: Layer;
  readonly box: Box;
}

/** Looks for the part in the design that came with it. */
export async function knownPart(folder: string, source: Buffer): Promise<KnownPart | undefined> {
  const name = (await readdir(folder)).find((file) => /^concept_ref\.png$/i.test(file));
  const design = name && (await readFile(path.join(folder, name)));
  const recipe = design ? recipeIn(design) : undefined;
  if (!design || !recipe || !canDraw(recipe)) return undefined;
  const part = await decoded(source);
  const at = findPiece(PNG.sync.read(design), part);
  return at && { recipe, design, place: { ...at, w: part.width, h: part.height } };
}

/** What lies in the part, from back to front. */
export async function thingsIn(
  { recipe, place }: KnownPart,
  kinds: (layer: Layer) => boolean,
): Promise<Known[]> {
  const screen = drawScreen(recipe);
  const layers = screen.layers.filter(kinds);
  const cuts = await cutLayers({ ...screen, layers }, recipe);
  return layers.flatMap((layer) => {
    const cut = cuts.get(layer.id);
    const box = cut && { x: cut.x - place.x, y: cut.y - place.y, w: cut.image.width, h: cut.image.height };
    return box && isWithin(box, place) ? [{ layer, box }] : [];
  });
}

/** Whether most of a box is in the part. */
export function isWithin({ x, y, w, h }: Box, part: Pick<Box, "w" | "h">): boolean {
  const [across, down] = [Math.min(x + w, part.w) - Math.max(0, x), Math.min(y + h, part.h) - Math.max(0, y)];
  return across > 0 && down > 0 && across * down > 0.7 * w * h;
}

/** The part as it would look without some things. */
export async function partWithout(
  { recipe, design, place }: KnownPart,
  gone: ReadonlySet<string>,
): Promise<PNG> {
  const screen = drawScreen(recipe);
  const layers = screen.layers.filter(({ id }) => !gone.has(id));
  const [file] = await render([documentOf(recipe, screen.ground + interfaceOf({ ...screen, layers }))]);
  const drawn: Cut = { x: 0, y: 0, image: PNG.sync.read(file as Buffer) };
  const taken = await cutLayers(
    { ...screen, layers: screen.layers.filter(({ id }) => gone.has(id)) },
    recipe,
  );
  const [{ image }] = [...(asPixelArt(recipe, design, [drawn, ...taken.values()]) ?? []), drawn] as [Cut];
  const part = new PNG({ width: place.w, height: place.h });
  PNG.bitblt(image, part, place.x, place.y, place.w, place.h, 0, 0);
  return part;
}
