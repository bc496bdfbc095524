import type { PNG } from "pngjs";

/** Where a piece was cut out of a picture, pixel for pixel; undefined when it wasn't. */
export function findPiece(whole: PNG, piece: PNG): { readonly x: number; readonly y: number } | undefined {
  const colour = ({ data, width }: PNG, x: number, y: number) => data.readUInt32BE((y * width + x) * 4) >>> 8;
  const run = Math.min(RUN, piece.width);
  const anchor = mostColours(piece, run, colour);
  const isSame = (x: number, y: number) => {
    for (let i = 0; i < run; i++)
      if (colour(whole, x + anchor.x + i, y + anchor.y) !== colour(piece, anchor.x + i, anchor.y))
        return false;
    const step = Math.max(1, Math.floor(Math.min(piece.width, piece.height) / 24));
    for (let row = 0; row < piece.height; row += step)
      for (let column = 0; column < piece.width; column += step)
        if (colour(whole, x + column, y + row) !== colour(piece, column, row)) return false;
    return true;
  };
  for (let y = 0; y <= whole.height - piece.height; y++)
    for (let x = 0; x <= whole.width - piece.width; x++) if (isSame(x, y)) return { x, y };
  return undefined;
}

/** Pixels that are compared first. */
const RUN = 12;

/** The place in a picture that is least like others: where most colours lie side by side. */
function mostColours(picture: PNG, run: number, colour: (picture: PNG, x: number, y: number) => number) {
  let best = { x: 0, y: 0, count: 0 };
  for (let y = 0; y < picture.height; y += 2)
    for (let x = 0; x <= picture.width - run; x += 2) {
      const count = new Set(Array.from({ length: run }, (_, i) => colour(picture, x + i, y))).size;
      if (count > best.count) best = { x, y, count };
    }
  return best;
}
