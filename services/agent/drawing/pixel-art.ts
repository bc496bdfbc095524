// Brings pictures into the squares and colours of a design that was made into pixel art.
import { PNG } from "pngjs";
import type { Cut } from "./cut.ts";
import type { Recipe } from "./recipe.ts";

/** The layers from back to front as they are in a design that was made into pixel art. Undefined for one that wasn't.
 * What lies behind a whole ground isn't in the design, and keeps colours of its own. */
export function asPixelArt(
  { grain, width, height }: Recipe,
  design: Buffer,
  layers: readonly Cut[],
): Cut[] | undefined {
  if (!grain) return undefined;
  const picture = PNG.sync.read(design);
  const colours = fewColours(picture);
  if (!colours || picture.width !== width || picture.height !== height) return undefined;
  const whole = layers.map(({ x, y, image }): Cut => {
    // From the first square that it touches to the last.
    const [left, top] = [x - (x % grain), y - (y % grain)];
    const right = Math.min(width, Math.ceil((x + image.width) / grain) * grain);
    const bottom = Math.min(height, Math.ceil((y + image.height) / grain) * grain);
    const aligned = new PNG({ width: right - left, height: bottom - top });
    PNG.bitblt(image, aligned, 0, 0, image.width, image.height, x - left, y - top);
    return { x: left, y: top, image: aligned };
  });
  const squared = whole.map((layer) => ({ ...layer, image: inSquares(layer.image, grain, colours) }));
  takeSeen(picture, grain, squared, whole);
  return squared;
}

/** Gives the squares of the layers the very colours of the design wherever nothing lies on them, be it half a shadow. */
function takeSeen(design: PNG, grain: number, squared: readonly Cut[], smooth: readonly Cut[]): void {
  const covered = new Uint8Array(Math.ceil(design.width / grain) * Math.ceil(design.height / grain));
  const eachPixel = ({ x, y, image }: Cut, see: (own: number, place: number, square: number) => void) => {
    for (let row = 0; row < image.height; row++)
      for (let column = 0; column < image.width; column++) {
        const [down, right] = [y + row, x + column];
        const square = Math.floor(down / grain) * Math.ceil(design.width / grain) + Math.floor(right / grain);
        see((row * image.width + column) * 4, (down * design.width + right) * 4, square);
      }
  };
  for (const [i, layer] of [...squared.entries()].toReversed()) {
    const { data } = layer.image;
    eachPixel(layer, (own, place, square) => {
      if (data[own + 3] && !covered[square]) design.data.copy(data, own, place, place + 3);
    });
    const before = smooth[i] ?? layer;
    eachPixel(before, (own, _, square) => {
      if ((before.image.data[own + 3] ?? 0) > 12) covered[square] = 1;
    });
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
      // A hard shadow stays, a soft one goes.
      if (alpha < area * 76) continue;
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
