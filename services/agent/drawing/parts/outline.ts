// Outlines of plates. The same outline further inside its box gives rims, grooves and inner lines.
import { r } from "../scenery/easel.ts";
import { bar, poly, type Point } from "./figures.ts";
import type { Box } from "./words.ts";

export type Form = keyof typeof FORMS;

/** The same corner four times; its points go clockwise from the left edge. */
const corners = ({ x, y, w, h }: Box, corner: (corner: Point, sx: number, sy: number) => Point[]) =>
  poly(
    ...corner([x, y], 1, 1),
    ...corner([x + w, y], -1, 1).reverse(),
    ...corner([x + w, y + h], -1, -1),
    ...corner([x, y + h], 1, -1).reverse(),
  );

/** A curve that bends at the points and passes between them. */
export function softened(points: readonly Point[]) {
  const between = (i: number) => {
    const [[ax, ay], [bx, by]] = [
      points[i % points.length] ?? [0, 0],
      points[(i + 1) % points.length] ?? [0, 0],
    ];
    return `${r((ax + bx) / 2)} ${r((ay + by) / 2)}`;
  };
  return `M${between(points.length - 1)}${points.map(([px, py], i) => `Q${r(px)} ${r(py)} ${between(i)}`).join("")}Z`;
}

/** By form: the box is already inset; `c` is the corner's reach and `i` how far inside the line runs. */
const FORMS = {
  round: ({ x, y, w, h }, c, i) => bar(x, y, w, h, Math.max(0, c - i)),
  cut: (box, c, i) =>
    corners(box, ([x, y], sx, sy) => {
      const k = Math.max(0, c - i * 0.59);
      return [
        [x, y + sy * k],
        [x + sx * k, y],
      ];
    }),
  /** Cut at the upper left and the lower right. */
  wing: ({ x, y, w, h }, c, i) => {
    const k = Math.max(0, c - i * 0.59);
    return poly([x + k, y], [x + w, y], [x + w, y + h - k], [x + w - k, y + h], [x, y + h], [x, y + k]);
  },
  /** Corners that step inwards at right angles, as on old window lattices. */
  fret: (box, c) =>
    corners(box, ([x, y], sx, sy) => [
      [x, y + sy * c],
      [x + sx * c, y + sy * c],
      [x + sx * c, y],
    ]),
  /** Corners scooped out by a quarter circle. */
  scoop: ({ x, y, w, h }, c, i) => {
    const reach = c + i;
    const k = Math.sqrt(Math.max(0, reach * reach - i * i)) - i;
    const arc = `A${r(reach)} ${r(reach)} 0 0 0 `;
    return (
      `M${r(x + k)} ${r(y)}L${r(x + w - k)} ${r(y)}${arc}${r(x + w)} ${r(y + k)}L${r(x + w)} ${r(y + h - k)}${arc}${r(x + w - k)} ${r(y + h)}` +
      `L${r(x + k)} ${r(y + h)}${arc}${r(x)} ${r(y + h - k)}L${r(x)} ${r(y + k)}${arc}${r(x + k)} ${r(y)}Z`
    );
  },
  /** Two stairs of square pixels; `c` is one pixel. */
  stairs: (box, c) =>
    corners(box, ([x, y], sx, sy) => [
      [x, y + sy * 2 * c],
      [x + sx * c, y + sy * 2 * c],
      [x + sx * c, y + sy * c],
      [x + sx * 2 * c, y + sy * c],
      [x + sx * 2 * c, y],
    ]),
  slant: ({ x, y, w, h }, c) => poly([x + c, y], [x + w, y], [x + w - c, y + h], [x, y + h]),
  /** Pointed at the left and the right. */
  spear: ({ x, y, w, h }, c, i) => {
    const k = Math.min(w / 2, c * ((h + i) / (h + 2 * i)));
    return poly(
      [x, y + h / 2],
      [x + k, y],
      [x + w - k, y],
      [x + w, y + h / 2],
      [x + w - k, y + h],
      [x + k, y + h],
    );
  },
  /** The edge of torn paper. */
  torn: ({ x, y, w, h }, c, i) => {
    const steps = [Math.max(3, Math.round(w / 26)), Math.max(3, Math.round(h / 26))];
    const rough = Math.min(c * 0.35, Math.min(w, h) * 0.035);
    const off = (k: number) =>
      (Math.sin(k * 12.9898 + w * 0.37 + i) * 0.6 + Math.sin(k * 4.1 + h) * 0.4) * rough;
    const [across = 3, down = 3] = steps;
    const points: Point[] = [];
    for (let k = 0; k < across; k++) points.push([x + (w * k) / across, y + off(k) + rough]);
    for (let k = 0; k < down; k++) points.push([x + w + off(k + 50) - rough, y + (h * k) / down]);
    for (let k = 0; k < across; k++) points.push([x + w - (w * k) / across, y + h + off(k + 99) - rough]);
    for (let k = 0; k < down; k++) points.push([x + off(k + 150) + rough, y + h - (h * k) / down]);
    return softened(points);
  },
} satisfies Record<string, (box: Box, c: number, i: number) => string>;

export function outline(form: Form, { x, y, w, h }: Box, corner: number, inset = 0) {
  const i = Math.min(inset, w / 2 - 0.5, h / 2 - 0.5);
  return FORMS[form]({ x: x + i, y: y + i, w: w - 2 * i, h: h - 2 * i }, corner, i);
}
