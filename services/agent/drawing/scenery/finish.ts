// What an art style does to a painted scene: its colours, its edges and what lies over it.
import { brightness, channels, darker, lighter, mix } from "./colour.ts";
import { r, rect, type Easel } from "./easel.ts";

export interface Palette {
  readonly ground: string;
  readonly accent: string;
}

/** Colours less or more vivid, darker or lighter. */
const tone = (vivid: number, gain = 1, lift = 0) =>
  `<feColorMatrix type="saturate" values="${vivid}"/><feComponentTransfer>${["R", "G", "B"].map((c) => `<feFunc${c} type="linear" slope="${gain}" intercept="${lift}"/>`).join("")}</feComponentTransfer>`;

/** Lays the scene's light and dark on a scale of colours, from shade to light; `share` is how much of it shows. */
function scale(share: number, colours: readonly string[]) {
  const steps = colours.map((colour) => channels(colour).map((c) => Math.round(c / 2.55) / 100));
  const tables = ["R", "G", "B"].map(
    (c, i) => `<feFunc${c} type="table" tableValues="${steps.map((step) => step[i]).join(" ")}"/>`,
  );
  return (
    `<feOffset result="own"/><feColorMatrix values=".3 .59 .11 0 0 .3 .59 .11 0 0 .3 .59 .11 0 0 0 0 0 1 0"/><feComponentTransfer result="scaled">${tables.join("")}</feComponentTransfer>` +
    `<feComposite in="scaled" in2="own" operator="arithmetic" k2="${share}" k3="${1 - share}"/>`
  );
}

/** Ink lines where colours meet. */
const outlines = (colour: string, strength: number) =>
  `<feOffset result="plain"/><feConvolveMatrix order="3" kernelMatrix="-1 -1 -1 -1 8 -1 -1 -1 -1" preserveAlpha="true" result="edges"/>` +
  `<feColorMatrix values="0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 ${strength} ${strength} ${strength} 0 -.25" result="ink"/><feFlood flood-color="${colour}"/><feComposite in2="ink" operator="in" result="lines"/><feMerge><feMergeNode in="plain"/><feMergeNode in="lines"/></feMerge>`;

/** Edges as a hand draws them. */
const wobble = (e: Easel, size: number) =>
  `<feTurbulence type="fractalNoise" baseFrequency="${0.022 / e.u}" numOctaves="2" seed="4" result="hand"/><feDisplacementMap in="SourceGraphic" in2="hand" scale="${size * e.u}" xChannelSelector="R" yChannelSelector="G"/>`;

/** One colour for each square: single pixels remain, and each grows until it meets the next. Needs a picture in its own size. */
function squares(e: Easel, scene: string, size: number) {
  const middle = Math.max(1, Math.round((size * e.u) / 2));
  const cell = middle * 2;
  // A pixel grows a step further to the right and down than to the left and up. Where the picture ends before the middle
  // of a square, the first one has to be cut instead.
  const first = [e.W, e.H].map((length) => (length % cell && length % cell < middle ? 1 - middle : 0));
  const grid = e.define(
    "pattern",
    ` x="${first[0]}" y="${first[1]}" width="${cell}" height="${cell}" patternUnits="userSpaceOnUse"><rect x="${middle - 1}" y="${middle - 1}" width="1" height="1" fill="#fff" shape-rendering="crispEdges"/>`,
  );
  const mask = e.define(
    "mask",
    ` maskUnits="userSpaceOnUse" x="0" y="0" width="${e.W}" height="${e.H}">${rect(0, 0, e.W, e.H, grid)}`,
  );
  const area = `filterUnits="userSpaceOnUse" x="0" y="0" width="${e.W}" height="${e.H}" color-interpolation-filters="sRGB"`;
  const grow = e.define("filter", ` ${area}><feMorphology operator="dilate" radius="${middle}"/>`);
  // Changes nothing but keeps the masked layer to the picture: resvg ends the process when nested layers reach far out.
  const crop = e.define("filter", ` ${area}><feOffset/>`);
  return `<g filter="${grow}"><g filter="${crop}" mask="${mask}">${scene}</g></g>`;
}

/** Paper or canvas. */
const fibres = (e: Easel, strength: number) =>
  rect(
    0,
    0,
    e.W,
    e.H,
    "#000",
    `opacity="${strength}" filter="${e.define("filter", ` x="0" y="0" width="100%" height="100%"><feTurbulence type="fractalNoise" baseFrequency="${0.35 / e.u} ${0.12 / e.u}" numOctaves="3" seed="7"/><feColorMatrix values="0 0 0 0 .25 0 0 0 0 .2 0 0 0 0 .14 0 0 0 -3 2"/>`)}"`,
  );

const dots = (e: Easel, gap: number, colour: string, strength: number) =>
  rect(
    0,
    0,
    e.W,
    e.H,
    e.define(
      "pattern",
      ` width="${gap * e.u}" height="${gap * e.u}" patternUnits="userSpaceOnUse" patternTransform="rotate(35)"><circle cx="${(gap * e.u) / 2}" cy="${(gap * e.u) / 2}" r="${gap * e.u * 0.27}" fill="${colour}"/>`,
    ),
    `opacity="${strength}"`,
  );

const scanlines = (e: Easel) =>
  rect(
    0,
    0,
    e.W,
    e.H,
    e.define(
      "pattern",
      ` width="9" height="${5 * e.u}" patternUnits="userSpaceOnUse"><path d="M0 0H9V${1.6 * e.u}H0Z" fill="#04060f"/>`,
    ),
    'opacity=".13"',
  );

/** By the words that a style may come with. `colours` are what light and dark become, from shade to light, and how much
 * of that shows; `filter` changes lines, `over` lies on the picture, and `edge` is how dark the rim gets. */
interface Finish {
  readonly words: RegExp;
  readonly edge: number;
  readonly colours?: (palette: Palette) => readonly [share: number, colours: readonly string[]];
  readonly filter?: (e: Easel) => string;
  readonly over?: (e: Easel) => string;
  readonly redraw?: (e: Easel, scene: string) => string;
}

const FINISHES: readonly Finish[] = [
  {
    words: /cyber|neon|赛博|霓虹/i,
    edge: 0.4,
    colours: ({ ground, accent }) => [
      0.72,
      [ground, "#1b1450", "#3d2080", "#7d2a98", "#d94aa0", lighter(accent, 0.45)],
    ],
    over: scanlines,
  },
  { words: /pixel|像素/i, edge: 0.12, redraw: (e, scene) => squares(e, scene, 6) },
  {
    words: /ink|水墨|墨/i,
    edge: 0.1,
    colours: () => [0.84, ["#141618", "#484c4e", "#a3a39b", "#e4dfd2", "#f8f4ea"]],
    filter: (e) => wobble(e, 8),
    over: (e) => fibres(e, 0.09),
  },
  {
    words: /comic|漫/i,
    edge: 0.2,
    filter: () => tone(1.3, 1.12, -0.05) + outlines("#140812", 1.5),
    over: (e) => dots(e, 9, "#140812", 0.13),
  },
  {
    words: /gothic|dark|哥特|暗黑|horror|诡/i,
    edge: 0.6,
    colours: ({ ground, accent }) => [
      0.74,
      [ground, "#17131d", "#2e2733", "#574550", mix(accent, "#8d7468", 0.7), "#d8c4ac"],
    ],
  },
  {
    words: /metroidvania|silhouette|剪影/i,
    edge: 0.6,
    colours: ({ ground, accent }) => [
      0.82,
      [
        ground,
        darker(accent, 0.74),
        mix(accent, "#35506e", 0.65),
        mix(accent, "#6f93b0", 0.3),
        lighter(accent, 0.6),
      ],
    ],
  },
  {
    words: /steampunk|brass|蒸汽/i,
    edge: 0.36,
    colours: ({ ground, accent }) => [0.5, [ground, "#5a3b22", accent, "#ffeccb"]],
    over: (e) => fibres(e, 0.09),
  },
  {
    words: /scifi|科幻/i,
    edge: 0.4,
    colours: ({ ground, accent }) => [0.42, [ground, "#14365a", accent, "#f0fbff"]],
  },
  {
    words: /cute|cartoon|卡通|q版|萌/i,
    edge: 0.04,
    filter: () => tone(1.15, 1.02, 0.01),
  },
  {
    words: /western-fantasy|绘本|水彩|watercolor|storybook|油画/i,
    edge: 0.22,
    filter: (e) => wobble(e, 7),
    over: (e) => fibres(e, 0.11),
  },
  { words: /flat|扁平|极简/i, edge: 0 },
];

const finishOf = (style: string) => FINISHES.find(({ words }) => words.test(style));

/** Whether two words mean the same art style. */
export const sameStyle = (style: string, other: string) =>
  finishOf(style) !== undefined && finishOf(style) === finishOf(other);

/** `mood` is a style whose colours the scene has by itself. */
export function finish(
  e: Easel,
  scene: string,
  { palette, style, mood = "" }: { palette: Palette; style: string; mood?: string },
) {
  const { edge = 0.22, colours, filter, over, redraw } = finishOf(style) ?? {};
  const athome = sameStyle(style, mood);
  const ground = darker(palette.ground, brightness(palette.ground) > 0.12 ? 0.78 : 0);
  const steps = (filter?.(e) ?? "") + (colours && !athome ? scale(...colours({ ...palette, ground })) : "");
  const area = `filterUnits="userSpaceOnUse" x="${r(-e.W * 0.008)}" y="${r(-e.H * 0.008)}" width="${r(e.W * 1.016)}" height="${r(e.H * 1.016)}" color-interpolation-filters="sRGB"`;
  // A little larger than the picture, because bent edges draw on what lies beyond them.
  const larger = `<g transform="translate(${r(-e.W * 0.01)} ${r(-e.H * 0.01)}) scale(1.02)">${scene}</g>`;
  const treated = steps ? `<g filter="${e.define("filter", ` ${area}>${steps}`)}">${larger}</g>` : scene;
  // Interfaces lie along the edges: there the picture is quieter.
  const shade = darker(ground, 0.4);
  const rim = rect(
    0,
    0,
    e.W,
    e.H,
    e.define(
      "radialGradient",
      ` r=".78"><stop offset=".52" stop-color="${shade}" stop-opacity="0"/><stop offset="1" stop-color="${shade}" stop-opacity="${athome ? edge / 2 : edge}"/>`,
    ),
  );
  const picture = treated + rim + (over?.(e) ?? "");
  return redraw ? redraw(e, picture) : picture;
}
