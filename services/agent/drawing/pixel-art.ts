// Brings pictures into the squares and colours of a design that was made into pixel art.
import { PNG } from "pngjs";

/** The colours of a picture that has few; undefined for any other. */
export function fewColours({ data }: PNG): readonly number[] | undefined {
  const found = new Set<number>();
  for (let at = 0; at < data.length && found.size <= 256; at += 4) found.add(data.readUInt32BE(at) >>> 8);
  return found.size <= 256 ? [...found] : undefined;
}

/** The same picture in squares of one colour each. They lie on the grid of the whole design, in which the picture's
 * upper left corner is at x and y; it has to begin and end between squares. */
export function inSquares({ width, height, data }: PNG, grain: number, colours: readonly number[]): PNG {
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
