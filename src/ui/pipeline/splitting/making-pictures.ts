import { fieldsOf } from "../../../common/fields.ts";
import type { UiAccount, UiTools } from "../../host/contract.ts";
import type { ImageSize } from "../../host/image-headers.ts";
import type { Box } from "./layer-plan.ts";

/** Whether a picture was cut out of a larger one, so that it shows just what lies in its box there. */
export const isPieceOf = (whole: ImageSize, [, , w, h]: Box, { width, height }: ImageSize): boolean =>
  Math.abs(width - w * whole.width) < 2 && Math.abs(height - h * whole.height) < 2;

type Call = readonly [command: string, source: string, target: string, ...options: string[]];

/** How a picture is made: calls of the image tool, each of which takes what the one before it has written. */
export interface PictureWish {
  readonly calls: readonly Call[];
  /** Used as it is when a call fails. */
  readonly otherwise?: string;
}

/** Takes a drawing off its ground. */
export const cutOut = (source: string, target: string, longest: number, ...more: string[]): PictureWish => ({
  calls: [["cutout", source, target, "--max-size", String(longest), ...more]],
  otherwise: source,
});

/** Takes a layer's picture off its ground. A piece of the design stays as large as it is there, and in its place: a
 * window that was made smaller would be blurred beside all that lies on it. */
export const cutOutPart = (source: string, target: string, isPiece: boolean): PictureWish =>
  isPiece ? cutOut(source, target, 4096, "--in-place", "--piece") : cutOut(source, target, 768);

/** The same picture as pixel art of a grain; of none it stays as it is. A piece of pixel art keeps the squares that it has
 * at its place there. */
export function pixelArt(
  wish: PictureWish,
  target: string,
  grain: number,
  colours = 48,
  place?: readonly [x: number, y: number],
): PictureWish {
  const made = wish.calls.at(-1)?.[2];
  if (!grain || !made) return wish;
  const options = ["--pixel", String(grain), "--colors", String(colours)];
  if (place) options.push("--at", place.join());
  return { ...wish, calls: [...wish.calls, ["pixelate", made, target, ...options]] };
}

/** Makes pictures in one go, and answers the file of each that there is. */
export async function makePictures(
  tools: UiTools,
  account: UiAccount,
  wishes: readonly PictureWish[],
): Promise<ReadonlyMap<PictureWish, string>> {
  const calls = wishes.flatMap((wish) => wish.calls);
  const answers = calls.length > 0 ? await tools.runPythonTools(account, calls) : [];
  const made = new Map<PictureWish, string>();
  let next = 0;
  for (const wish of wishes) {
    const told = answers.slice(next, (next += wish.calls.length));
    const isMade = told.every((one) => "answer" in one && fieldsOf(one.answer).empty !== true);
    const file = isMade ? wish.calls.at(-1)?.[2] : wish.otherwise;
    if (file) made.set(wish, file);
  }
  return made;
}
