// Brings pictures into the squares and colours of a design that was made into pixel art.
import { PNG } from "pngjs";
import type { Cut } from "./cut.ts";
import type { Recipe } from "./recipe.ts";

/** The ground, and the layers from back to front, as they are in a design that was made into pixel art. Undefined for
 * one that wasn't. */
export function asPixelArt(
  { grain, width, height }: Recipe,
  design: Buffer,
  ground: PNG,
  layers: readonly Cut[],
): { ground: PNG; layers: Cut[] } | undefined {
  if (!grain) return undefined;
  const picture = PNG.sync.read(design);
  const colours = fewColours(picture);
  if (!colours || picture.width !== width || picture.height !== height) return undefined;
  const parts = [{ x: 0, y: 0, image: ground }, ...layers].map(({ x, y, image }): Cut => {
    // From the first square that it touches to the last.
    const [left, top] = [x - (x % grain), y - (y % grain)];
    const right = Math.min(width, Math.ceil((x + image.width) / grain) * grain);
    const bottom = Math.min(height, Math.ceil((y + image.height) / grain) * grain);
    const whole = new PNG({ width: right - left, height: bottom - top });
    PNG.bitblt(image, whole, 0, 0, image.width, image.height, x - left, y - top);
    return { x: left, y: top, image: inSquares(whole, grain, colours) };
  });
  takeSeen(picture, parts);
  const [first, ...rest] = parts;
  return first && { ground: first.image, layers: rest };
}

/** Gives the layers the very colours of the design wherever nothing lies on them. */
function takeSeen(design: PNG, layers: readonly Cut[]): void {
  const covered = new Uint8Array(design.width * design.height);
  for (const { x, y, image } of layers.toReversed())
    for (let row = 0; row < image.height; row++)
      for (let column = 0; column < image.width; column++) {
        const [own, place] = [row * image.width + column, (y + row) * design.width + x + column];
        if (image.data[own * 4 + 3] !== 255 || covered[place]) continue;
        covered[place] = 1;
        design.data.copy(image.data, own * 4, place * 4, place * 4 + 3);
      }
}

/** The colours of a picture that has few; undefined for any other. */
function fewColours({ data }: PNG): readonly number[] | undefined {
  const found = new Set<number>();
  for (let at = 0; at < data.length && found.size <= 256; at += 4) found.add(data.readUInt32BE(at) >>> 8);
  return found.size <= 256 ? [...found] : undefined;
}

/** The same picture in squares of one colour each. They lie on the grid of the whole design, in which the picture's
 * upper left corner is at x and y; it has to begin and end between squares. */
function inSquares({ width, height, data }: PNG, grain: number, colours: readonly number[]): PNG {
  const made = new PNG({ width, height });
  const nearest = new Map<number, number>();
  for (let top = 0; top < height; top += grain)
    for (let left = 0; left < width; left += grain) {
      const [right, bottom] = [Math.min(width, left + grain), Math.min(height, top + grain)];
      const [sum, area] = [[0, 0, 0, 0], (right - left) * (bottom - top)];
      for (let y = top; y < bottom; y++)
        for (let x = left; x < right; x++) {
          const at = (y * width + x) * 4;
          const alpha = data[at + 3] ?? 0;
          for (let c = 0; c < 3; c++) sum[c] = (sum[c] ?? 0) + (data[at + c] ?? 0) * alpha;
          sum[3] = (sum[3] ?? 0) + alpha;
        }
      const [red = 0, green = 0, blue = 0, alpha = 0] = sum;
      if (alpha < area * 127) continue;
      // Slightly different means end in the same colour, and looking one up takes time.
      const mean = [red, green, blue].reduce((whole, c) => (whole << 8) | ((c / alpha) & 0xfc), 0);
      let colour = nearest.get(mean);
      if (colour === undefined) nearest.set(mean, (colour = nearestOf(mean, colours)));
      const value = ((colour << 8) | 255) >>> 0;
      for (let y = top; y < bottom; y++)
        for (let x = left; x < right; x++) made.data.writeUInt32BE(value, (y * width + x) * 4);
    }
  return made;
}

function nearestOf(colour: number, colours: readonly number[]): number {
  const far = (other: number) =>
    2 * ((colour >> 16) - (other >> 16)) ** 2 +
    4 * (((colour >> 8) & 255) - ((other >> 8) & 255)) ** 2 +
    3 * ((colour & 255) - (other & 255)) ** 2;
  return colours.reduce((best, other) => (far(other) < far(best) ? other : best), colours[0] ?? colour);
}
