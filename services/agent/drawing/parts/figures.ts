// Closed figures as path data. All of it is M, L, C and Z with absolute points, so that any figure can be turned,
// mirrored and sampled.

export type Point = readonly [x: number, y: number];

const n = (value: number) => Math.round(value * 100) / 100;

export const poly = (...points: readonly Point[]) =>
  `M${points.map(([x, y]) => `${n(x)} ${n(y)}`).join("L")}Z`;

export function disc(x: number, y: number, rx: number, ry: number = rx) {
  const [a, b] = [rx * 0.5523, ry * 0.5523];
  const curve = (...to: readonly number[]) => `C${to.map(n).join(" ")}`;
  return `M${n(x - rx)} ${n(y)}${curve(x - rx, y - b, x - a, y - ry, x, y - ry)}${curve(x + a, y - ry, x + rx, y - b, x + rx, y)}${curve(x + rx, y + b, x + a, y + ry, x, y + ry)}${curve(x - a, y + ry, x - rx, y + b, x - rx, y)}Z`;
}

/** A box with round corners. */
export function bar(x: number, y: number, w: number, h: number, corner = 0) {
  const c = Math.min(corner, w / 2, h / 2);
  const [right, bottom] = [x + w, y + h];
  if (c <= 0) return poly([x, y], [right, y], [right, bottom], [x, bottom]);
  const k = c * 0.4477;
  return (
    `M${n(x + c)} ${n(y)}L${n(right - c)} ${n(y)}C${n(right - k)} ${n(y)} ${n(right)} ${n(y + k)} ${n(right)} ${n(y + c)}` +
    `L${n(right)} ${n(bottom - c)}C${n(right)} ${n(bottom - k)} ${n(right - k)} ${n(bottom)} ${n(right - c)} ${n(bottom)}` +
    `L${n(x + c)} ${n(bottom)}C${n(x + k)} ${n(bottom)} ${n(x)} ${n(bottom - k)} ${n(x)} ${n(bottom - c)}` +
    `L${n(x)} ${n(y + c)}C${n(x)} ${n(y + k)} ${n(x + k)} ${n(y)} ${n(x + c)} ${n(y)}Z`
  );
}

/** A star, the first tip upwards. */
export const burst = (x: number, y: number, tip: number, dent: number, count: number) =>
  poly(
    ...Array.from({ length: count * 2 }, (_, i) => {
      const [angle, reach] = [(i * Math.PI) / count, i % 2 ? dent : tip];
      return [x + Math.sin(angle) * reach, y - Math.cos(angle) * reach] as Point;
    }),
  );

export const cog = (x: number, y: number, tip: number, root: number, teeth: number) =>
  poly(
    ...Array.from({ length: teeth * 4 }, (_, i) => {
      const side = [-0.3, -0.2, 0.2, 0.3][i % 4] ?? 0;
      const angle = ((Math.floor(i / 4) + side) * 2 * Math.PI) / teeth;
      const reach = i % 4 === 0 || i % 4 === 3 ? root : tip;
      return [x + Math.sin(angle) * reach, y - Math.cos(angle) * reach] as Point;
    }),
  );

export const moved = (figure: string, move: (x: number, y: number) => Point) =>
  figure.replace(/(-?[\d.]+)[ ,]+(-?[\d.]+)/g, (_, x, y) => move(Number(x), Number(y)).map(n).join(" "));

/** Turned about the middle of the 64 × 64 square. */
export function turned(figure: string, degrees: number) {
  const [sin, cos] = [Math.sin((degrees * Math.PI) / 180), Math.cos((degrees * Math.PI) / 180)];
  return moved(figure, (x, y) => [
    32 + (x - 32) * cos - (y - 32) * sin,
    32 + (x - 32) * sin + (y - 32) * cos,
  ]);
}

export const mirrored = (figure: string) => moved(figure, (x, y) => [64 - x, y]);

/** The figure's corners, its curves as short lines. */
export function flattened(figure: string): Point[][] {
  const rings: Point[][] = [];
  let ring: Point[] = [];
  for (const [, command, rest = ""] of figure.matchAll(/([MLCZ])([^MLCZ]*)/g)) {
    const numbers = (rest.match(/-?[\d.]+/g) ?? []).map(Number);
    const points: Point[] = [];
    for (let i = 0; i + 1 < numbers.length; i += 2) points.push([numbers[i] ?? 0, numbers[i + 1] ?? 0]);
    if (command === "M") rings.push((ring = []));
    if (command !== "C") ring.push(...points);
    else
      for (let i = 0; i + 2 < points.length; i += 3) {
        const [from, a, b, to] = [ring.at(-1), points[i], points[i + 1], points[i + 2]];
        if (!from || !a || !b || !to) continue;
        for (let step = 1; step <= 6; step++) {
          const [t, u] = [step / 6, 1 - step / 6];
          const blend = (axis: 0 | 1) =>
            u ** 3 * from[axis] + 3 * u * u * t * a[axis] + 3 * u * t * t * b[axis] + t ** 3 * to[axis];
          ring.push([blend(0), blend(1)]);
        }
      }
  }
  return rings;
}

export function covers(rings: readonly (readonly Point[])[], x: number, y: number) {
  let inside = false;
  for (const ring of rings)
    ring.forEach(([x1, y1], i) => {
      const [x2, y2] = ring[(i + 1) % ring.length] ?? [x1, y1];
      if (y1 > y !== y2 > y && x < x1 + ((y - y1) / (y2 - y1)) * (x2 - x1)) inside = !inside;
    });
  return inside;
}
