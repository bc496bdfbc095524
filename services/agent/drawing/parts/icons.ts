// Icons as solid things: a dark outline, light from the upper left, and each style's own way to paint.
import { brightness, darker, lighter, mix, saturate } from "../scenery/colour.ts";
import { openEasel, path, r, stroke, type Easel } from "../scenery/easel.ts";
import { covers, flattened } from "./figures.ts";
import { iconNamed, MATERIALS, type Shape, type Shades } from "./icon-shapes.ts";
import { lookOf, tonesOf, type Tones, type Palette, type Look } from "./looks.ts";
import { halo } from "./plates.ts";
import type { Box } from "./words.ts";

interface Model {
  readonly e: Easel;
  readonly shapes: readonly Shape[];
  readonly tones: Tones;
  readonly size: number;
  /** What is to be cut out of its ground must not. */
  readonly glows: boolean;
}

const OUTLINE = "#1c1320";

/** By an icon's key or any words. */
export function drawIcon(
  key: string,
  box: Box,
  { palette, style, glows = true }: { palette: Palette; style: string; glows?: boolean },
): string {
  const e = openEasel({
    width: box.w,
    height: box.h,
    seed: ["icon", key, style, box.x, box.y, box.w].join(),
  });
  const content = paintIcon(e, key, box, lookOf(style), tonesOf(palette), glows);
  return `<g>${e.defs()}${content}</g>`;
}

/** The largest square in the middle of the box. */
export function paintIcon(e: Easel, key: string, box: Box, look: Look, tones: Tones, glows = true): string {
  const size = Math.min(box.w, box.h);
  const [x, y] = [box.x + (box.w - size) / 2, box.y + (box.h - size) / 2];
  const model = { e, shapes: iconNamed(key).shapes, tones, size, glows };
  if (look.icons === "pixel") return paintPixels(model, x, y);
  // A little air for the outline.
  const scale = size / 72;
  return `<g transform="translate(${r(x + 4 * scale)} ${r(y + 4 * scale)}) scale(${Math.round(scale * 1e4) / 1e4})" stroke-linejoin="round">${PAINTERS[look.icons](model)}</g>`;
}

const changed = ([light, full, shade]: Shades, change: (colour: string) => string): Shades => [
  change(light),
  change(full),
  change(shade),
];

const whole = (shapes: readonly Shape[]) => shapes.map(([, figure]) => figure).join("");

/** The figure lit from the upper left: its own line, moved inwards, shows as light on one side and shade on the other. */
function relief(e: Easel, figure: string, depth: number, light: string, shade: string) {
  const inside = e.define("clipPath", `>${path(figure, "#000")}`);
  const rim = (by: number, colour: string, opacity: number) =>
    `<g transform="translate(${by} ${by})">${stroke(figure, colour, depth, `opacity="${opacity}"`)}</g>`;
  return `<g clip-path="${inside}">${rim(-depth * 0.45, shade, 0.55)}${rim(depth * 0.45, light, 0.75)}</g>`;
}

const PAINTERS = {
  relief({ e, shapes, tones, size }) {
    // Large icons have finer lines.
    const fine = Math.min(1, Math.sqrt(110 / size));
    const gloomy = brightness(tones.face) < 0.16 ? 0.04 : 0;
    return [
      `<g transform="translate(0 2.4)" opacity="0.4">${stroke(whole(shapes), "#000000", 6)}</g>`,
      path(whole(shapes), OUTLINE, `stroke="${OUTLINE}" stroke-width="${r(5.5 * fine)}"`),
      ...shapes.map(([material, figure]) => {
        const [light, full, shade] = changed(MATERIALS[material], (c) =>
          darker(mix(c, tones.accent, 0.07), gloomy),
        );
        const body = path(
          figure,
          e.define(
            "linearGradient",
            ` x2="0.75" y2="1"><stop offset="0" stop-color="${light}"/><stop offset="0.42" stop-color="${full}"/><stop offset="1" stop-color="${shade}"/>`,
          ),
          `stroke="${mix(shade, OUTLINE, 0.5)}" stroke-width="1.1"`,
        );
        return size < 30 ? body : body + relief(e, figure, 3 * fine, "#ffffff", shade);
      }),
    ].join("");
  },

  /** One accent on quiet steel, without an outline. */
  flat({ e, shapes, tones }) {
    const cool = tones.light ? darker(tones.text, 0.05) : "#e8f3fa";
    return shapes
      .map(([material, figure], i) => {
        const [, full] = MATERIALS[material];
        const share = brightness(full);
        const tone = i === 0 ? tones.accent : mix(darker(tones.accent, 0.62), cool, share);
        return path(
          figure,
          e.down([0, lighter(tone, 0.14)], [1, darker(tone, 0.16)]),
          `stroke="${tones.light ? "#ffffff" : darker(tones.face, 0.4)}" stroke-width="1.6"`,
        );
      })
      .join("");
  },

  comic({ e, shapes }) {
    return [
      `<g transform="translate(2.6 3)">${path(whole(shapes), "#0c090d", 'stroke="#0c090d" stroke-width="6"')}</g>`,
      path(whole(shapes), "#0c090d", 'stroke="#0c090d" stroke-width="7"'),
      ...shapes.map(([material, figure]) => {
        const [light, full, shade] = MATERIALS[material];
        const inside = e.define("clipPath", `>${path(figure, "#000")}`);
        return `${path(figure, saturate(full, 1.3), 'stroke="#0c090d" stroke-width="2.4"')}<g clip-path="${inside}">${path("M64 20L64 64L8 64C40 60 58 44 64 20Z", shade, 'opacity="0.55"')}${path("M0 0L30 0L0 34Z", light, 'opacity="0.6"')}</g>`;
      }),
    ].join("");
  },

  /** Glowing tubes around dark glass. */
  neon({ e, shapes, tones, glows }) {
    const [one, two] = [tones.edge, tones.second];
    return [
      glows ? halo(whole(shapes), one, 6, 0.45) : "",
      ...shapes.map(([material, figure], i) => {
        const bright = brightness(MATERIALS[material][1]);
        const tube = i % 2 ? two : one;
        return path(
          figure,
          e.down([0, mix("#0b0e20", tube, 0.25 + bright * 0.5)], [1, mix("#0b0e20", tube, 0.12)]),
          `stroke="${lighter(tube, 0.35)}" stroke-width="2.2"`,
        );
      }),
    ].join("");
  },

  /** Few quiet colours in a soft line. */
  wash({ e, shapes, tones }) {
    const line = tones.light ? "#26211d" : lighter(tones.edge, 0.5);
    const ground = tones.light ? "#f4ecd8" : darker(tones.face, 0.3);
    return [
      path(whole(shapes), ground, `stroke="${ground}" stroke-width="6" opacity="0.9"`),
      ...shapes.map(([material, figure]) => {
        const [light, full, shade] = changed(MATERIALS[material], (c) =>
          mix(saturate(c, material === "red" ? 0.9 : 0.4), tones.light ? "#efe4cc" : tones.edge, 0.22),
        );
        return path(
          figure,
          e.define(
            "linearGradient",
            ` x2="0.6" y2="1"><stop offset="0" stop-color="${light}"/><stop offset="0.5" stop-color="${full}"/><stop offset="1" stop-color="${shade}"/>`,
          ),
          `stroke="${line}" stroke-width="2.3"`,
        );
      }),
    ].join("");
  },
} satisfies Record<string, (model: Model) => string>;

/** The icon on a grid of whole pixels, lit by its neighbours. */
function paintPixels({ shapes, size }: Model, left: number, top: number) {
  // The grid that leaves the least of the square unused.
  const counts = [24, 23, 22, 21, 20, 19, 18, 17, 16];
  const unused = (cells: number) => (size >= cells + 2 ? size % (cells + 2) : size);
  const count = counts.reduce((best, cells) => (unused(cells) < unused(best) - 1 ? cells : best));
  const cell = Math.max(1, Math.floor(size / (count + 2)));
  const [x, y] = [Math.round(left + (size - cell * count) / 2), Math.round(top + (size - cell * count) / 2)];
  const rings = shapes.map(([, figure]) => flattened(figure));
  const grid = Array.from({ length: count * count }, (_, i) => {
    const [px, py] = [((i % count) + 0.5) * (64 / count), (Math.floor(i / count) + 0.5) * (64 / count)];
    return rings.findLastIndex((ring) => covers(ring, px, py));
  });
  const shapeAt = (cx: number, cy: number) =>
    cx < 0 || cy < 0 || cx >= count || cy >= count ? -1 : (grid[cy * count + cx] ?? -1);

  const pixels = new Map<string, string>();
  for (let cy = -1; cy <= count; cy++)
    for (let cx = -1; cx <= count; cx++) {
      const own = shapeAt(cx, cy);
      const [above, before, below, after] = [
        shapeAt(cx, cy - 1),
        shapeAt(cx - 1, cy),
        shapeAt(cx, cy + 1),
        shapeAt(cx + 1, cy),
      ];
      const material = shapes[own]?.[0];
      if (!material && Math.max(above, before, below, after) < 0) continue;
      const [light, full, shade] = material ? MATERIALS[material] : [OUTLINE, OUTLINE, OUTLINE];
      const colour =
        below !== own || after !== own
          ? mix(full, shade, 0.6)
          : above !== own || before !== own
            ? mix(full, light, 0.6)
            : full;
      pixels.set(
        colour,
        `${pixels.get(colour) ?? ""}M${x + cx * cell} ${y + cy * cell}h${cell}v${cell}h${-cell}z`,
      );
    }
  return `<g shape-rendering="crispEdges">${[...pixels].map(([colour, squares]) => path(squares, colour)).join("")}</g>`;
}
