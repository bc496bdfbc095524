// Lettering for titles: every style builds its signs from passes, the lowest first.
import { brightness, darker, lighter, mix, saturate } from "../scenery/colour.ts";
import { openEasel, r, type Easel, type Stop } from "../scenery/easel.ts";
import { lookOf, tonesOf, type Tones, type Palette, type Look } from "./looks.ts";
import type { Material } from "./plates.ts";
import { escapeXml, fit, LEADING, type Box, type Word } from "./words.ts";

/** One layer of the lettering. Lengths are in ems. */
interface Pass {
  readonly fill?: string;
  readonly line?: string;
  readonly width?: number;
  readonly dx?: number;
  readonly dy?: number;
  readonly opacity?: number;
  readonly blur?: number;
  readonly rough?: boolean;
}

interface Inks {
  readonly tones: Tones;
  /** From the top of a line to its foot. */
  readonly down: (...stops: readonly Stop[]) => string;
}

interface Lettering {
  /** How far the signs lean, in degrees. */
  readonly lean?: number;
  /** How much they are larger and turned by turns. */
  readonly bounce?: number;
  readonly passes: (inks: Inks) => readonly Pass[];
}

const LETTERS = {
  gilded: {
    bounce: 0.05,
    passes: ({ tones: { edge }, down }) => [
      { line: "#0d0a08", width: 0.3, dy: 0.06, opacity: 0.5, blur: 0.05 },
      { line: darker(edge, 0.86), width: 0.25 },
      { line: down([0, lighter(edge, 0.3)], [0.5, edge], [1, darker(edge, 0.45)]), width: 0.14 },
      { line: darker(edge, 0.85), width: 0.085 },
      { fill: down([0, "#ffffff"], [0.5, "#fff3cf"], [0.56, lighter(edge, 0.25)], [1, lighter(edge, 0.55)]) },
    ],
  },
  brushed: {
    bounce: 0.16,
    passes: ({ tones: { light, accent }, down }) => [
      { line: light ? "#fbf6e8" : "#14110f", width: 0.24, opacity: 0.85, blur: 0.05 },
      { fill: accent, dx: 0.035, dy: 0.035, opacity: 0.65, rough: true },
      {
        fill: light ? down([0, "#2b2623"], [1, "#0c0a09"]) : down([0, "#ffffff"], [1, "#d8cfbd"]),
        rough: true,
      },
    ],
  },
  candy: {
    bounce: 0.12,
    passes: ({ tones: { accent }, down }) => [
      { line: "#2a1530", width: 0.42, dy: 0.1, opacity: 0.4, blur: 0.03 },
      { line: darker(saturate(accent, 1.3), 0.55), width: 0.42, dy: 0.07 },
      { line: darker(saturate(accent, 1.3), 0.4), width: 0.42 },
      { line: "#ffffff", width: 0.26 },
      { line: saturate(darker(accent, 0.2), 1.2), width: 0.06 },
      {
        fill: down(
          [0, lighter(accent, 0.72)],
          [0.45, lighter(accent, 0.3)],
          [0.5, accent],
          [1, saturate(mix(accent, "#ff4f6d", 0.35), 1.2)],
        ),
      },
    ],
  },
  iron: {
    passes: ({ tones: { accent, edge }, down }) => [
      { line: accent, width: 0.34, opacity: 0.55, blur: 0.12 },
      { line: "#070508", width: 0.26, dy: 0.03 },
      { line: down([0, lighter(edge, 0.35)], [1, darker(edge, 0.65)]), width: 0.11 },
      { line: "#0b080c", width: 0.05 },
      { fill: down([0, "#ffffff"], [0.46, "#ddd7e0"], [0.52, "#948c9a"], [1, "#d2ccd6"]) },
    ],
  },
  neon: {
    lean: -8,
    passes: ({ tones: { edge, second }, down }) => [
      { line: second, width: 0.3, dx: 0.03, dy: 0.03, opacity: 0.75, blur: 0.12 },
      { line: "#0a0a1c", width: 0.26 },
      { fill: second, line: second, width: 0.03, dx: 0.045, dy: 0.02, opacity: 0.9 },
      { line: edge, width: 0.07 },
      {
        fill: down(
          [0, "#ffffff"],
          [0.5, lighter(edge, 0.62)],
          [0.52, lighter(edge, 0.2)],
          [1, lighter(edge, 0.7)],
        ),
      },
    ],
  },
  pixels: {
    passes: ({ tones: { accent }, down }) => [
      { line: "#15101c", width: 0.3, dy: 0.09 },
      { line: "#15101c", width: 0.3 },
      { line: darker(accent, 0.5), width: 0.14, dy: 0.03 },
      {
        fill: down(
          [0, lighter(accent, 0.85)],
          [0.4, lighter(accent, 0.85)],
          [0.41, lighter(accent, 0.45)],
          [0.72, lighter(accent, 0.45)],
          [0.73, accent],
          [1, accent],
        ),
      },
    ],
  },
  royal: {
    passes: ({ tones: { edge, ground }, down }) => [
      { line: "#05070c", width: 0.32, dy: 0.06, opacity: 0.55, blur: 0.05 },
      { line: darker(mix(ground, "#1c2a48", 0.5), 0.5), width: 0.28 },
      { line: down([0, lighter(edge, 0.65)], [0.5, edge], [1, darker(edge, 0.55)]), width: 0.14 },
      { line: darker(edge, 0.85), width: 0.08 },
      { fill: down([0, "#ffffff"], [0.48, lighter(edge, 0.8)], [0.54, edge], [1, lighter(edge, 0.5)]) },
    ],
  },
  silver: {
    passes: ({ tones: { edge }, down }) => [
      { line: edge, width: 0.3, opacity: 0.6, blur: 0.14 },
      { line: "#070c16", width: 0.17 },
      { line: mix(edge, "#070c16", 0.35), width: 0.04 },
      { fill: down([0, "#ffffff"], [0.6, lighter(edge, 0.55)], [1, edge]) },
    ],
  },
  inked: {
    lean: -10,
    bounce: 0.12,
    passes: ({ tones: { accent, second }, down }) => [
      { line: "#0b080c", width: 0.36, dx: 0.08, dy: 0.1 },
      { line: "#0b080c", width: 0.36 },
      { line: "#ffffff", width: 0.2 },
      { line: "#0b080c", width: 0.11 },
      {
        fill: down(
          [0, lighter(accent, 0.35)],
          [0.52, accent],
          [0.53, mix(accent, second, 0.5)],
          [1, mix(accent, "#e6261f", 0.75)],
        ),
      },
    ],
  },
  brass: {
    passes: ({ tones: { edge }, down }) => [
      { line: "#0c0704", width: 0.3, dy: 0.07, opacity: 0.65, blur: 0.03 },
      { line: "#22130a", width: 0.28 },
      {
        line: down(
          [0, lighter(edge, 0.5)],
          [0.3, edge],
          [0.55, darker(edge, 0.55)],
          [0.8, edge],
          [1, darker(edge, 0.5)],
        ),
        width: 0.17,
      },
      { line: "#1c0e06", width: 0.09 },
      {
        fill: down(
          [0, "#fff6dd"],
          [0.46, lighter(edge, 0.45)],
          [0.52, darker(edge, 0.12)],
          [1, lighter(edge, 0.3)],
        ),
      },
    ],
  },
  holo: {
    lean: -6,
    passes: ({ tones: { edge, second }, down }) => [
      { line: edge, width: 0.22, opacity: 0.55, blur: 0.12 },
      { line: "#04101c", width: 0.2 },
      { fill: second, dx: 0.028, dy: 0, opacity: 0.9 },
      { fill: down([0, "#ffffff"], [0.48, "#e4f4fc"], [0.5, lighter(edge, 0.3)], [1, "#ffffff"]) },
    ],
  },
  wood: {
    bounce: 0.1,
    passes: ({ tones: { accent }, down }) => [
      { line: "#2e1608", width: 0.38, dy: 0.08, opacity: 0.45, blur: 0.03 },
      { line: "#5c3114", width: 0.36, dy: 0.04 },
      { line: "#a8683a", width: 0.33 },
      { line: "#fff6df", width: 0.2 },
      { fill: down([0, lighter(accent, 0.2)], [1, darker(saturate(accent, 1.2), 0.32)]) },
    ],
  },
  flat: {
    passes: ({ tones: { accent, light } }) => [
      { line: light ? "#ffffff" : "#14181c", width: 0.2 },
      { fill: light ? darker(accent, 0.45) : lighter(accent, 0.2) },
    ],
  },
} satisfies Record<Material, Lettering>;

interface Manner {
  readonly palette: Palette;
  readonly style: string;
  readonly vertical?: boolean;
  readonly glows?: boolean;
}

/** The first 40 signs as lettering, in one line or in columns. What is to be cut out of its ground must not glow. */
export function drawWordArt(
  text: string,
  box: Box,
  { palette, style, vertical = false, glows = true }: Manner,
): string {
  const e = openEasel({ width: box.w, height: box.h, seed: ["words", text, style].join() });
  const words = paintLetters(e, text, box, lookOf(style), tonesOf(palette), { vertical, glows });
  return e.defs() + words.map((word) => word.art).join("");
}

/** A sign or a line at its place; `y` is the top of its em square. */
interface Sign {
  readonly text: string;
  readonly x: number;
  readonly y: number;
  readonly size: number;
  readonly turn?: number;
}

/** The lettering as one word, or none where there is no room. */
export function paintLetters(
  e: Easel,
  text: string,
  box: Box,
  look: Look,
  tones: Tones,
  { vertical = false, lines = 1, glows = true }: Pick<Manner, "vertical" | "glows"> & { lines?: number } = {},
): Word[] {
  const said = Array.from(text.trim()).slice(0, 40).join("");
  const { lean = 0, bounce = 0, passes }: Lettering = LETTERS[look.material];
  // The outlines, the lean and the bounce need room too.
  const padX = Math.min(box.w * 0.12, box.h * (0.2 + (vertical ? 0 : Math.abs(lean) * 0.008)));
  const padY = box.h * (vertical ? 0.04 : 0.17 + bounce * 0.4);
  const area = { x: box.x + padX, y: box.y + padY, w: box.w - 2 * padX, h: box.h - 2 * padY };
  const rows = fit(said, area, { size: 400, color: tones.title, least: 9, lines, vertical });
  const [first] = rows;
  if (!first) return [];
  const { size } = first;

  // Each line and each sign of a column begins the colours anew.
  const lead = LEADING[vertical ? "signs" : "lines"];
  const top = first.box.y + (size * (lead - 1)) / 2;
  const down = (...stops: readonly Stop[]) =>
    e.define(
      "linearGradient",
      ` gradientUnits="userSpaceOnUse" x1="0" x2="0" spreadMethod="repeat" y1="${r(top)}" y2="${r(top + size * lead)}">${stops.map(([at, colour]) => `<stop offset="${Math.round(((at * 0.92 + 0.04) / lead) * 1000) / 1000}" stop-color="${colour}"/>`).join("")}`,
    );
  const signs = rows.flatMap(signsOf).flatMap((sign) => (vertical ? [sign] : bounced(sign, bounce)));
  const glyphs = signs.map(({ text: sign, x, y, size: own, turn = 0 }) => {
    const turned = turn ? ` transform="rotate(${r(turn)} ${r(x)} ${r(y + own / 2)})"` : "";
    return `<text x="${r(x)}" y="${r(y + own * 0.87)}" font-size="${r(own)}"${turned}>${escapeXml(sign)}</text>`;
  });
  const rough = () =>
    e.define(
      "filter",
      ` x="-10%" y="-10%" width="120%" height="120%"><feTurbulence type="fractalNoise" baseFrequency="${r(3.2 / size) || 0.05} 0.12" numOctaves="2" seed="4" result="noise"/><feDisplacementMap in="SourceGraphic" in2="noise" scale="${r(size * 0.07)}" xChannelSelector="R" yChannelSelector="G"/>`,
    );

  const all = passes({ tones, down }).filter((pass) => glows || !pass.blur);
  // Small lettering has room for one outline, and colours of its own only where they read well.
  const edge = all.find((pass) => pass.line && !pass.blur);
  const isInk = !edge && tones.light;
  const onLight = brightness(edge?.line ?? "") > 0.6;
  const fill = isInk ? "#1f1b18" : onLight ? darker(tones.accent, 0.45) : lighter(tones.accent, 0.75);
  const used: readonly Pass[] = size >= 40 ? all : edge ? [edge, { fill }] : all.slice(-1);
  const layers = used.map((pass) => {
    const { line, width = 0, dx = 0, dy = 0, opacity = 1, blur = 0 } = pass;
    // Below a deviation of 2, blurs are several times slower.
    const filter = blur ? e.blur(r(Math.max(2, size * blur))) : pass.rough ? rough() : "";
    const rim = line ? ` stroke="${line}" stroke-width="${r(size * width)}" stroke-linejoin="round"` : "";
    return `<g transform="translate(${r(dx * size)} ${r(dy * size)})" fill="${pass.fill ?? (line || "none")}"${rim}${opacity < 1 ? ` opacity="${opacity}"` : ""}${filter && ` filter="${filter}"`}>${glyphs.join("")}</g>`;
  });
  const [cx, cy] = [r(box.x + box.w / 2), r(box.y + box.h / 2)];
  const skew =
    lean && !vertical ? ` transform="translate(${cx} ${cy}) skewX(${lean}) translate(${-cx} ${-cy})"` : "";
  const crisp = look.icons === "pixel" ? ' text-rendering="optimizeSpeed"' : "";
  const art = `<g font-family="${look.font}" font-weight="900" text-anchor="middle"${skew}${crisp}>${layers.join("")}</g>`;
  const outline = edge?.line?.startsWith("#") ? edge.line : isInk ? "#fbf6e8" : "#17101a";
  return [
    { ...first, text: rows.map((row) => row.text).join("\n"), box: around(rows), color: fill, outline, art },
  ];
}

function around(words: readonly Word[]): Box {
  const x = Math.min(...words.map(({ box }) => box.x));
  const y = Math.min(...words.map(({ box }) => box.y));
  const right = Math.max(...words.map(({ box }) => box.x + box.w));
  const bottom = Math.max(...words.map(({ box }) => box.y + box.h));
  return { x, y, w: right - x, h: bottom - y };
}

/** The lines of a text, or the signs of a column. */
function signsOf({ text, box, size, vertical }: Word): Sign[] {
  const [rows, lead] = vertical ? [Array.from(text), LEADING.signs] : [text.split("\n"), LEADING.lines];
  return rows.map((row, i) => ({
    text: row,
    x: box.x + box.w / 2,
    y: box.y + size * (i * lead + (lead - 1) / 2),
    size,
  }));
}

/** The signs of a line, by turns larger and smaller. Long lines and Latin words stand still. */
function bounced(line: Sign, bounce: number): Sign[] {
  const signs = Array.from(line.text);
  if (bounce === 0 || signs.length < 2 || signs.length > 9 || /[a-z\d\s]/i.test(line.text)) return [line];
  return signs.map((text, i) => {
    const way = i % 2 ? -1 : 1;
    const size = line.size * (1 + way * bounce * 0.7);
    return {
      text,
      x: line.x + (i + 0.5 - signs.length / 2) * line.size,
      y: line.y + (line.size - size) / 2 + way * bounce * -0.15 * line.size,
      size,
      turn: way * bounce * -22,
    };
  });
}
