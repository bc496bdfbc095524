import path from "node:path";
import { fieldsOf, listOf, numberOf, textOf, type Fields } from "../../../common/fields.ts";
import { clamp } from "../../../common/model/numbers.ts";
import type { UiPage, UiProject, UiWidget } from "../../contract.ts";
import type { Run, Workbench } from "../../host/contract.ts";
import { probeImageFile } from "../../host/image-headers.ts";
import { isValidId } from "../../host/paths.ts";
import { randomHex } from "../posted-pictures.ts";
import { grainOf } from "../splitting/layer-pictures.ts";
import type { Box } from "../splitting/layer-plan.ts";
import { ENTRANCES } from "../splitting/layer-widget.ts";
import {
  cutOutPart,
  isPieceOf,
  makePictures,
  type PictureWish,
  pixelArt,
} from "../splitting/making-pictures.ts";
import { resolveSafePartPath } from "../splitting/part-files.ts";

/** A widget that is one picture, and what the agent has found in it. */
export interface TakenApart {
  readonly project: UiProject;
  readonly page: UiPage;
  readonly widget: UiWidget;
  readonly name: string;
  /** Where the agent has written. */
  readonly folder: string;
  /** The widget's picture there. */
  readonly source: string;
  readonly entries: readonly Fields[];
}

/** One element of the agent's list. */
export interface AtomicPart {
  readonly entry: Fields;
  readonly index: number;
  readonly id: string;
  readonly type: string;
  /** Whether it is words alone. */
  readonly isText: boolean;
  /** Whether it leads to where the whole widget led. */
  readonly isEntrance: boolean;
  readonly box: Box;
}

const typeOf = ({ type }: Fields): string => textOf(type) || "image";

export function atomicParts({ page, widget, entries }: TakenApart): readonly AtomicPart[] {
  const taken = new Set(page.widgets.flatMap(({ id }) => (id === widget.id ? [] : [id])));
  const hasEntrance = entries.some((entry) => ENTRANCES.has(typeOf(entry)));
  return entries.map((entry, index) => {
    const own = isValidId(entry.id) ? `${widget.id}_${entry.id}`.slice(0, 60) : `${widget.id}_s${index + 1}`;
    const id = isValidId(own) && !taken.has(own) ? own : `w_${randomHex(8)}`;
    taken.add(id);
    const type = typeOf(entry);
    return {
      entry,
      index,
      id,
      type,
      isText: type === "text-label" || entry.noImage === true,
      isEntrance: hasEntrance ? ENTRANCES.has(type) : index === 0,
      box: boxOf(entry),
    };
  });
}

function boxOf({ box }: Fields): Box {
  const [x, y, w, h] = listOf(box).length === 4 ? listOf(box) : [0, 0, 1, 1];
  const left = clamp(numberOf(x), 0, 0.985);
  const top = clamp(numberOf(y), 0, 0.985);
  return [left, top, clamp(numberOf(w, 0.2), 0.015, 1 - left), clamp(numberOf(h, 0.2), 0.015, 1 - top)];
}

export interface PartPicture {
  readonly file: string;
  /** Taken out of the widget's picture, since the agent has drawn none. */
  readonly isCrop: boolean;
}

/** Makes the pictures of all parts in one go; a text has none, and a part does without when it can't be had. */
export async function partPictures(
  { tools }: Workbench,
  { account }: Run,
  { project, folder, source }: TakenApart,
  parts: readonly AtomicPart[],
): Promise<ReadonlyMap<AtomicPart, PartPicture>> {
  const grain = grainOf(fieldsOf(project));
  const whole = await probeImageFile(source);
  const inFolder = (name: string, { index }: AtomicPart) => path.join(folder, `${name}_${index}.png`);
  const wishes = new Map<AtomicPart, PictureWish & { readonly isCrop: boolean }>();
  for (const part of parts.filter(({ isText }) => !isText)) {
    const drawn = await resolveSafePartPath(folder, part.entry.partFile);
    const isPiece = drawn !== undefined && isPieceOf(whole, part.box, await probeImageFile(drawn));
    const wish = drawn
      ? pixelArt(cutOutPart(drawn, inFolder("cut_sub", part), isPiece), inFolder("pix_sub", part), grain)
      : pixelArt(cropOf(source, inFolder("crop_sub", part), part), inFolder("pix_crop_sub", part), grain);
    wishes.set(part, { ...wish, isCrop: !drawn });
  }
  const made = await makePictures(tools, account, [...wishes.values()]);
  return new Map(
    [...wishes].flatMap(([part, wish]) => {
      const file = made.get(wish);
      return file ? [[part, { file, isCrop: wish.isCrop }]] : [];
    }),
  );
}

const SMALL: ReadonlySet<string> = new Set(["image", "icon-button"]);

const cropOf = (source: string, target: string, { type, box }: AtomicPart): PictureWish => ({
  calls: [
    [
      "crop",
      source,
      target,
      "--box",
      box.map((part) => part.toFixed(4)).join(","),
      "--max-size",
      SMALL.has(type) ? "256" : "768",
      ...(SMALL.has(type) || type === "button" ? ["--cutout"] : []),
    ],
  ],
});
