export type Point = readonly [x: number, y: number];
type Rgb = readonly [number, number, number];

const SUB = 4; // rows of samples for each pixel
/** Pixels for each unit of the character's own space. */
export const SCALE = 2;

const parseColor = (color: string): Rgb => {
  const value = parseInt(color.slice(1), 16);
  return [value >> 16, (value >> 8) & 255, value & 255];
};

/** Towards white above 0, towards a dark blue below. */
export function shade(color: string, amount: number): string {
  const to = amount > 0 ? [255, 250, 238] : [24, 20, 44];
  const mixed = parseColor(color).map((channel, index) =>
    Math.round(channel + (to[index]! - channel) * Math.abs(amount)),
  );
  return `#${mixed.map((channel) => channel.toString(16).padStart(2, "0")).join("")}`;
}

/** A closed curve through points. */
export function smooth(through: readonly Point[], steps = 8): Point[] {
  const at = (index: number) => through[(index + through.length) % through.length]!;
  return through.flatMap((_, index) => {
    const [a, b, c, d] = [at(index - 1), at(index), at(index + 1), at(index + 2)];
    return Array.from({ length: steps }, (_, step): Point => {
      const t = step / steps;
      const along = (axis: 0 | 1) =>
        b[axis] +
        0.5 *
          t *
          (c[axis] -
            a[axis] +
            t *
              (2 * a[axis] -
                5 * b[axis] +
                4 * c[axis] -
                d[axis] +
                t * (3 * (b[axis] - c[axis]) + d[axis] - a[axis])));
      return [along(0), along(1)];
    });
  });
}

/** Reads "x y, x y, …". */
export const points = (text: string): Point[] =>
  text.split(",").map((pair) => pair.trim().split(" ").map(Number) as [number, number]);

export const ellipse = (x: number, y: number, across: number, down: number): Point[] =>
  Array.from({ length: 36 }, (_, index) => {
    const angle = (index / 36) * Math.PI * 2;
    return [x + Math.cos(angle) * across, y + Math.sin(angle) * down];
  });

/** The same outline, further out by `by`. */
function grown(points: readonly Point[], by: number): Point[] {
  const turn = points.reduce((sum, [x, y], index) => {
    const [nx, ny] = points[(index + 1) % points.length]!;
    return sum + x * ny - nx * y;
  }, 0);
  const side = turn > 0 ? 1 : -1;
  return points.map(([x, y], index) => {
    const [ax, ay] = points[(index - 1 + points.length) % points.length]!;
    const [bx, by_] = points[(index + 1) % points.length]!;
    const [dx, dy] = [bx - ax, by_ - ay];
    const long = Math.hypot(dx, dy) || 1;
    return [x + (dy / long) * by * side, y - (dx / long) * by * side];
  });
}

/** A picture of one body part, drawn with filled shapes. Points are units from the joint that the part turns around, x to
 * the right and y down. */
export class Sheet {
  readonly width: number;
  readonly height: number;
  readonly joint: Point;
  /** RGBA, not multiplied by alpha. */
  readonly data: Uint8Array;
  #mask: Cover | undefined;

  /** Reaches so far from the joint: left, up, right, down. */
  constructor(left: number, up: number, right: number, down: number) {
    this.width = Math.ceil((left + right) * SCALE);
    this.height = Math.ceil((up + down) * SCALE);
    this.joint = [left, up];
    this.data = new Uint8Array(this.width * this.height * 4);
  }

  /** Fills a shape, with a dark outline when asked; what `inside` draws next stays within it. */
  shape(points: readonly Point[], color: string, outline?: string | false): this {
    if (outline !== false) this.#fill(this.#cover(grown(points, 1.6)), outline ?? shade(color, -0.72), 1);
    this.#mask = this.#cover(points);
    this.#fill(this.#mask, color, 1);
    return this;
  }

  /** Shading or a pattern on the last shape. */
  inside(points: readonly Point[], color: string, alpha = 1): this {
    this.#fill(this.#cover(points), color, alpha, this.#mask);
    return this;
  }

  #fill(cover: Cover, color: string, opacity: number, within?: Cover): void {
    const rgb = parseColor(color);
    const { data, width } = this;
    for (let row = cover.top; row < cover.bottom; row++)
      for (let index = row * width + cover.left; index < row * width + cover.right; index++) {
        const alpha =
          Math.min(1, cover.shares[index]!) * opacity * (within ? Math.min(1, within.shares[index]!) : 1);
        if (alpha <= 0.002) continue;
        const at = index * 4;
        const behind = (data[at + 3]! / 255) * (1 - alpha);
        const total = alpha + behind;
        for (let channel = 0; channel < 3; channel++)
          data[at + channel] = Math.round((rgb[channel]! * alpha + data[at + channel]! * behind) / total);
        data[at + 3] = Math.round(total * 255);
      }
  }

  /** How much of each pixel lies within the outline. */
  #cover(outline: readonly Point[]): Cover {
    const { width, height } = this;
    const corners = outline.map(([x, y]): Point => [
      (x + this.joint[0]) * SCALE,
      (y + this.joint[1]) * SCALE,
    ]);
    const [across, down] = [corners.map(([x]) => x), corners.map(([, y]) => y)];
    const cover: Cover = {
      left: Math.max(0, Math.floor(Math.min(...across))),
      top: Math.max(0, Math.floor(Math.min(...down))),
      right: Math.min(width, Math.ceil(Math.max(...across))),
      bottom: Math.min(height, Math.ceil(Math.max(...down))),
      shares: new Float32Array(width * height),
    };
    for (let row = cover.top * SUB; row < cover.bottom * SUB; row++) {
      const y = (row + 0.5) / SUB;
      const line = Math.floor(row / SUB) * width;
      let winding = 0;
      let from = 0;
      for (const { x, turn } of crossings(corners, y)) {
        if (winding !== 0)
          for (let column = Math.max(0, Math.floor(from)); column < Math.min(width, x); column++)
            cover.shares[line + column]! +=
              Math.max(0, Math.min(column + 1, x) - Math.max(column, from)) / SUB;
        winding += turn;
        from = x;
      }
    }
    return cover;
  }
}

/** Shares of the pixels in a box; the rest of the picture is not touched. */
interface Cover {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  readonly shares: Float32Array;
}

/** Where a closed outline meets a level line, from left to right, and whether it goes down or up there. */
function crossings(corners: readonly Point[], y: number): { readonly x: number; readonly turn: number }[] {
  const found = [];
  let [x0, y0] = corners.at(-1) ?? [0, 0];
  for (const [x1, y1] of corners) {
    if (y0 <= y !== y1 <= y)
      found.push({ x: x0 + ((y - y0) / (y1 - y0)) * (x1 - x0), turn: y1 > y0 ? 1 : -1 });
    [x0, y0] = [x1, y1];
  }
  return found.sort((a, b) => a.x - b.x);
}
