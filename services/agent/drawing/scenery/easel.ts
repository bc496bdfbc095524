import { randomOf } from "./random.ts";

export type Stop = readonly [offset: number, colour: string, opacity?: number];

/** What painters share: the size, the light, chance, and a place for gradients and filters. */
export type Easel = ReturnType<typeof openEasel>;

export function openEasel({ width, height, seed }: { width: number; height: number; seed: string | number }) {
  const random = randomOf(seed);
  // Several drawings may end up in one document, so their ids must differ, also those of one scene in two sizes.
  const prefix = `s${Math.floor(random() * 1e9).toString(36)}-${Math.round(width)}-${Math.round(height)}`;
  const defs: string[] = [];
  const known = new Map<string, string>();

  const define = (tag: string, rest: string) => {
    const key = tag + rest;
    let id = known.get(key);
    if (!id) {
      id = `${prefix}-${known.size}`;
      known.set(key, id);
      defs.push(`<${tag} id="${id}"${rest}</${tag}>`);
    }
    return `url(#${id})`;
  };
  const stopsOf = (stops: readonly Stop[]) =>
    stops
      .map(
        ([at, colour, opacity = 1]) =>
          `<stop offset="${at}" stop-color="${colour}" stop-opacity="${opacity}"/>`,
      )
      .join("");

  return {
    W: width,
    H: height,
    /** One pixel of a 1920 × 1080 picture. */
    u: Math.sqrt(width * height) / 1440,
    upright: height > width,
    random,
    /** Where somebody stands, `share` of the height down: upright pictures have more of the interface below. */
    stand: (share: number) => height * (height > width ? share - 0.125 : share),
    /** Where the light comes from; scenes move it. */
    light: { x: width / 2, y: height * 0.3 },
    define,
    defs: () => `<defs>${defs.join("")}</defs>`,
    /** Top to bottom of the painted shape. */
    down: (...stops: readonly Stop[]) => define("linearGradient", ` x2="0" y2="1">${stopsOf(stops)}`),
    /** Left to right. */
    across: (...stops: readonly Stop[]) => define("linearGradient", `>${stopsOf(stops)}`),
    /** Centre to rim. */
    round: (...stops: readonly Stop[]) => define("radialGradient", `>${stopsOf(stops)}`),
    blur: (size: number) =>
      define(
        "filter",
        ` x="-30%" y="-30%" width="160%" height="160%"><feGaussianBlur stdDeviation="${size}"/>`,
      ),
  };
}

export const r = (n: number) => Math.round(n * 10) / 10;

export type Point = readonly [x: number, y: number];

export const line = (points: readonly Point[]) =>
  points.map(([x, y], i) => `${i ? "L" : "M"}${r(x)} ${r(y)}`).join("");

export const shape = (...points: readonly Point[]) => `${line(points)}Z`;

export const path = (d: string, fill: string, more = "") => `<path d="${d}" fill="${fill}" ${more}/>`;

export const stroke = (d: string, colour: string, width: number, more = "") =>
  `<path d="${d}" fill="none" stroke="${colour}" stroke-width="${r(width)}" stroke-linecap="round" stroke-linejoin="round" ${more}/>`;

export const rect = (x: number, y: number, width: number, height: number, fill: string, more = "") =>
  `<rect x="${r(x)}" y="${r(y)}" width="${r(Math.max(0, width))}" height="${r(Math.max(0, height))}" fill="${fill}" ${more}/>`;

export const circle = (x: number, y: number, radius: number, fill: string, more = "") =>
  `<circle cx="${r(x)}" cy="${r(y)}" r="${r(radius)}" fill="${fill}" ${more}/>`;

/** Moves a drawing whose origin is at its feet. */
export const at = (x: number, y: number, scale: number, content: string, mirrored = false) =>
  `<g transform="translate(${r(x)} ${r(y)}) scale(${mirrored ? -scale : scale} ${scale})">${content}</g>`;

export const times = <T>(count: number, make: (i: number) => T): T[] =>
  Array.from({ length: Math.max(0, Math.round(count)) }, (_, i) => make(i));
