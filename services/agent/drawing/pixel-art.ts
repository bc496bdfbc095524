// Brings pictures into the squares and colours of a design that was made into pixel art.
import { PNG } from "pngjs";
import type { Cut } from "./cut.ts";
import type { Recipe } from "./recipe.ts";

/** A picture in squares of the design; `left` and `top` count them too. */
interface Squares {
  readonly left: number;
  readonly top: number;
  readonly columns: number;
  readonly rows: number;
  /** A colour for each, or one of the two below. */
  readonly colours: Int32Array;
}

/** There is nothing in the square, or too little to fill it: the edge of a stroke, a soft shadow. */
const [CLEAR, FAINT] = [-1, -2];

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
  const grid = { grain, width, height, nearest: nearestOf(colours) };
  const squared = layers.map((layer) => inSquares(layer, grid));
  takeSeen(inSquares({ x: 0, y: 0, image: picture }, grid), squared);
  return squared.map((layer) => painted(layer, grid));
}

/** Gives the squares of the layers the very colours of the design wherever nothing lies on them, be it half a shadow.
 * Where the faint edge of something would be missed, it fills its square. */
function takeSeen(design: Squares, layers: readonly Squares[]): void {
  const [shown, front] = [new Int32Array(design.colours.length), new Int32Array(design.colours.length)];
  const places = ({ left, top, columns, rows }: Squares) =>
    Array.from({ length: columns * rows }, (_, i) => {
      return (top + Math.floor(i / columns)) * design.columns + left + (i % columns);
    });
  for (const [i, layer] of layers.entries())
    for (const [own, place] of places(layer).entries()) {
      const colour = layer.colours[own] ?? CLEAR;
      if (colour !== CLEAR) front[place] = i;
      if (colour >= 0) shown[place] = colour;
    }
  for (const [i, layer] of layers.entries()) {
    const before = { ...layer, colours: layer.colours.slice() };
    for (const [own, place] of places(layer).entries()) {
      const [colour, seen] = [before.colours[own], design.colours[place] ?? CLEAR];
      if (colour === CLEAR || front[place] !== i) continue;
      if (colour !== FAINT || (isOff(seen, shown[place] ?? CLEAR) && isEdge(before, own)))
        layer.colours[own] = seen;
    }
  }
}

/** Whether an eye tells two colours apart. */
const isOff = (one: number, other: number): boolean =>
  [16, 8, 0].some((shift) => Math.abs(((one >> shift) & 255) - ((other >> shift) & 255)) > 25);

/** Whether a square has a filled one beside it. */
function isEdge({ columns, colours }: Squares, at: number): boolean {
  const column = at % columns;
  for (const row of [at - columns, at, at + columns])
    for (const step of [-1, 0, 1])
      if (column + step >= 0 && column + step < columns && (colours[row + step] ?? CLEAR) >= 0) return true;
  return false;
}

/** The colours of a picture that has few; undefined for any other. */
function fewColours({ data }: PNG): readonly number[] | undefined {
  const found = new Set<number>();
  for (let at = 0; at < data.length && found.size <= 256; at += 4) found.add(data.readUInt32BE(at) >>> 8);
  return found.size <= 256 ? [...found] : undefined;
}

interface Grid {
  readonly grain: number;
  /** Of the design, in pixels. */
  readonly width: number;
  readonly height: number;
  /** One of the design's colours. */
  readonly nearest: (colour: number) => number;
}

/** The picture in squares of one colour each, from the first that it touches to the last. */
function inSquares({ x, y, image }: Cut, { grain, width, height, nearest }: Grid): Squares {
  const [left, top] = [Math.floor(x / grain), Math.floor(y / grain)];
  const columns = Math.ceil((x + image.width) / grain) - left;
  const rows = Math.ceil((y + image.height) / grain) - top;
  const colours = new Int32Array(columns * rows);
  for (let own = 0; own < colours.length; own++) {
    const [across, down] = [(left + (own % columns)) * grain, (top + Math.floor(own / columns)) * grain];
    const [right, bottom] = [Math.min(width, across + grain), Math.min(height, down + grain)];
    let [red, green, blue, sum, most] = [0, 0, 0, 0, 0];
    for (let row = Math.max(y, down); row < Math.min(y + image.height, bottom); row++)
      for (let column = Math.max(x, across); column < Math.min(x + image.width, right); column++) {
        const at = ((row - y) * image.width + column - x) * 4;
        const alpha = image.data[at + 3] ?? 0;
        red += (image.data[at] ?? 0) * alpha;
        green += (image.data[at + 1] ?? 0) * alpha;
        blue += (image.data[at + 2] ?? 0) * alpha;
        sum += alpha;
        most = Math.max(most, alpha);
      }
    const mean = () => [red, green, blue].reduce((all, c) => (all << 8) | (c / sum), 0);
    const isFull = sum >= 76 * (right - across) * (bottom - down);
    colours[own] = most <= 12 ? CLEAR : isFull ? nearest(mean()) : FAINT;
  }
  return { left, top, columns, rows, colours };
}

function painted({ left, top, columns, colours, rows }: Squares, { grain, width, height }: Grid): Cut {
  const [x, y] = [left * grain, top * grain];
  const image = new PNG({
    width: Math.min(width, x + columns * grain) - x,
    height: Math.min(height, y + rows * grain) - y,
  });
  for (let row = 0; row < image.height; row++)
    for (let column = 0; column < image.width; column++) {
      const colour = colours[Math.floor(row / grain) * columns + Math.floor(column / grain)] ?? CLEAR;
      if (colour >= 0)
        image.data.writeUInt32BE(((colour << 8) | 255) >>> 0, (row * image.width + column) * 4);
    }
  return { x, y, image };
}

function nearestOf(colours: readonly number[]): Grid["nearest"] {
  const known = new Map(colours.map((colour) => [colour, colour]));
  return (colour) => {
    // Slightly different ones end in the same colour, and looking one up takes time.
    const about = colour & 0xfcfcfc;
    let found = known.get(colour) ?? known.get(about);
    if (found === undefined) {
      found = colours.reduce((best, other) => (far(about, other) < far(about, best) ? other : best));
      known.set(about, found);
    }
    return found;
  };
}

const far = (one: number, other: number): number =>
  2 * ((one >> 16) - (other >> 16)) ** 2 +
  4 * (((one >> 8) & 255) - ((other >> 8) & 255)) ** 2 +
  3 * ((one & 255) - (other & 255)) ** 2;
