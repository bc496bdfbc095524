// Where teams and players meet, seen from above: courts with their lines, and a table with its balls.
import { darker, lighter, mix } from "../scenery/colour.ts";
import { circle, path, r, rect, stroke, times, type Easel } from "../scenery/easel.ts";
import { bar, disc, poly, type Point } from "./figures.ts";
import { itself, type Drawn, type Part } from "./part.ts";
import { picture, type Piece } from "./pieces.ts";
import { fit, type Box } from "./words.ts";

interface Court {
  readonly floor: string;
  readonly ball: string;
  /** Corners of what is lined, in shares of the length and the width. */
  readonly lines: readonly (readonly [from: number, left: number, to: number, right: number])[];
  /** The middles of circles and their share of the width. */
  readonly circles?: readonly (readonly [along: number, across: number, size: number])[];
  /** Mown in stripes, with somebody in the goal. */
  readonly isLawn?: true;
  /** Both sides stay on their own half. */
  readonly hasNet?: true;
}

const COURTS: Readonly<Record<string, Court>> = {
  足球: {
    floor: "#3f9a4c",
    ball: "#ffffff",
    isLawn: true,
    lines: [
      [0, 0.22, 0.15, 0.78],
      [0.85, 0.22, 1, 0.78],
      [0, 0.36, 0.055, 0.64],
      [0.945, 0.36, 1, 0.64],
      [0.5, 0, 0.5, 1],
    ],
    circles: [[0.5, 0.5, 0.13]],
  },
  篮球: {
    floor: "#c98a4e",
    ball: "#f2762e",
    lines: [
      [0, 0.33, 0.2, 0.67],
      [0.8, 0.33, 1, 0.67],
      [0.5, 0, 0.5, 1],
    ],
    circles: [
      [0.5, 0.5, 0.12],
      [0.2, 0.5, 0.12],
      [0.8, 0.5, 0.12],
      [0.04, 0.5, 0.44],
      [0.96, 0.5, 0.44],
    ],
  },
  网球: {
    floor: "#3d73a8",
    ball: "#dff24a",
    hasNet: true,
    lines: [
      [0, 0.12, 1, 0.88],
      [0.24, 0.12, 0.76, 0.88],
      [0.24, 0.5, 0.76, 0.5],
    ],
  },
  羽毛球: {
    floor: "#2f8a68",
    ball: "#ffffff",
    hasNet: true,
    lines: [
      [0, 0.08, 1, 0.92],
      [0.06, 0, 0.94, 1],
      [0.35, 0, 0.65, 1],
      [0, 0.5, 0.35, 0.5],
      [0.65, 0.5, 1, 0.5],
    ],
  },
  排球: { floor: "#d98a4a", ball: "#fff3c8", hasNet: true, lines: [[0.34, 0, 0.66, 1]] },
  乒乓球: { floor: "#2c5f9e", ball: "#ffffff", hasNet: true, lines: [[0, 0.5, 1, 0.5]] },
};

const SHIRT = "M20 6L28 12L36 12L44 6L62 18L54 32L47 28L47 58L17 58L17 28L10 32L2 18Z";

export const COURT_PARTS: Readonly<Record<string, (part: Part) => Drawn>> = {
  /** What is played, the formation ("4-3-3") and who plays. */
  court({ box, entries, brush, tones }) {
    const { e } = brush;
    const { x, y, w, h } = box;
    const [sport = "", formation = "1", ...names] = entries;
    const { floor, ball, lines, circles = [], isLawn, hasNet } = COURTS[sport] ?? (COURTS.足球 as Court);
    const upright = h > w * 0.9;
    const green = mix(floor, tones.ground, 0.15);
    const frame = bar(x, y, w, h, 14);
    const stripes = times(10, (i) => {
      const colour = i % 2 || !isLawn ? green : lighter(green, 0.09);
      return upright
        ? rect(x, y + (h * i) / 10, w, h / 10 + 1, colour)
        : rect(x + (w * i) / 10, y, w / 10 + 1, h, colour);
    });
    const pad = Math.min(w, h) * (hasNet ? 0.1 : 0.045);
    const at = (along: number, across: number): Point =>
      upright
        ? [x + pad + (w - 2 * pad) * across, y + h - pad - (h - 2 * pad) * along]
        : [x + pad + (w - 2 * pad) * along, y + pad + (h - 2 * pad) * across];
    const area = (from: number, left: number, to: number, right: number) =>
      poly(at(from, left), at(to, left), at(to, right), at(from, right));
    const edge = area(0, 0, 1, 1);
    const marks =
      edge +
      lines.map((line) => area(...line)).join("") +
      circles.map(([along, across, size]) => disc(...at(along, across), Math.min(w, h) * size)).join("");
    const inside = e.define("clipPath", `>${path(edge, "#000")}`);
    const net = hasNet
      ? stroke(area(0.5, -0.05, 0.5, 1.05), "#20242c", 12) + stroke(area(0.5, -0.05, 0.5, 1.05), "#ffffff", 5)
      : "";
    const svg =
      `<g clip-path="${e.define("clipPath", `>${path(frame, "#000")}`)}">${stripes.join("")}` +
      `${hasNet ? path(edge, lighter(green, 0.14)) : ""}</g>` +
      `<g clip-path="${inside}">${stroke(marks, "#ffffff", 7, 'opacity="0.85"')}</g>` +
      `${net}${stroke(frame, tones.edge, 6)}${stroke(frame, tones.dark, 2)}`;

    const size = Math.min(w, h) * (hasNet ? 0.16 : 0.13);
    const rows = [...(isLawn ? [1] : []), ...formation.split("-").map(Number)];
    const places = rows.flatMap((count, row) =>
      times(count, (i) => {
        const reach = hasNet ? 0.28 : 0.82;
        const along = rows.length === 1 ? 0.1 : 0.06 + (row * reach) / (rows.length - 1);
        // Two who face each other stand crosswise.
        return [along, count === 1 && hasNet ? 0.32 : (i + 0.5) / count] as const;
      }),
    );
    const own = places.map(([along, across], i) => {
      const shirt = isLawn && i === 0 ? "#f2c23c" : tones.life;
      return player(e, at(along, across), size, shirt, { number: i + 1, name: names[i] });
    });
    const foes = hasNet
      ? places.map(([along, across], i) =>
          player(e, at(1 - along, 1 - across), size, tones.mana, {
            number: i + 1,
            name: names[places.length + i],
            isFoe: true,
          }),
        )
      : [];
    const [bx, by] = at(hasNet ? 0.62 : 0.58, hasNet ? 0.4 : 0.42);
    const flying = circle(bx, by, size * 0.15, ball, 'stroke="#2a2420" stroke-width="2.5"');
    return [itself("panel", "plate", svg, [...own, ...foes, picture("球", flying)])];
  },

  /** A table with its balls: the numbers of those that are left. */
  billiards({ box, entries, brush, tones }) {
    const { e } = brush;
    const upright = box.h > box.w;
    const long = Math.min(upright ? box.h : box.w, (upright ? box.w : box.h) * 1.95);
    const [w, h] = upright ? [long / 1.95, long] : [long, long / 1.95];
    const [x, y] = [box.x + (box.w - w) / 2, box.y + (box.h - h) / 2];
    const short = Math.min(w, h);
    const [rail, size] = [short * 0.085, short * 0.04];
    const at = (along: number, across: number): Point => {
      const [a, b] = [rail + (long - 2 * rail) * along, rail + (short - 2 * rail) * across];
      return upright ? [x + b, y + long - a] : [x + a, y + b];
    };
    const wood = path(bar(x, y, w, h, rail * 0.8), e.down([0, "#a5683a"], [1, "#5c3218"]));
    const [cloth, sides] = [mix("#1f8a5c", tones.ground, 0.1), { x: x + rail, y: y + rail }];
    const felt = path(
      bar(sides.x, sides.y, w - 2 * rail, h - 2 * rail, 8),
      cloth,
      `stroke="${darker(cloth, 0.35)}" stroke-width="${r(rail * 0.22)}"`,
    );
    const pockets = [0, 0.5, 1].flatMap((along) =>
      [0, 1].map((across) => circle(...at(along, across), rail * 0.62, "#14100e")),
    );
    const [cue, aim, far] = [at(0.26, 0.5), at(0.6, 0.5), at(-0.02, 0.5)];
    const line = stroke(
      `M${r(cue[0])} ${r(cue[1])}L${r(aim[0])} ${r(aim[1])}`,
      "#ffffff",
      3,
      'stroke-dasharray="10 9" opacity="0.8"',
    );
    const balls = entries.map((number, i) => {
      // As they lie after the break: a triangle that has come apart.
      const row = Math.floor((Math.sqrt(8 * i + 1) - 1) / 2);
      const inRow = i - (row * (row + 1)) / 2;
      const along = 0.62 + row * 0.072 + e.random.between(-0.012, 0.03);
      const across = 0.5 + (inRow - row / 2) * 0.15 + e.random.between(-0.035, 0.035);
      return ball(e, at(along, across), size, Number(number));
    });
    const stick = stroke(
      `M${r(far[0])} ${r(far[1])}L${r(cue[0] + (far[0] - cue[0]) * 0.2)} ${r(cue[1] + (far[1] - cue[1]) * 0.2)}`,
      "#e8c48a",
      size * 0.55,
    );
    return [
      itself("panel", "plate", wood + felt + pockets.join(""), [
        picture("瞄准线", line),
        ...balls,
        picture("母球", circle(...cue, size, e.round([0, "#ffffff"], [1, "#cfd4da"]))),
        picture("球杆", stick),
      ]),
    ];
  },
};

const BALLS = ["#f2c23c", "#2f5fc4", "#d8392f", "#6a3fa8", "#f0822f", "#2f8a4c", "#8a2a2a", "#1c1c22"];

/** From 9 on they are striped. */
function ball(e: Easel, [cx, cy]: Point, size: number, number: number): Piece {
  const colour = BALLS[(number - 1) % 8] ?? "#ffffff";
  const band = bar(cx - size * 0.94, cy - size * 0.45, size * 1.88, size * 0.9, size * 0.3);
  const body =
    number > 8 ? circle(cx, cy, size, "#ffffff") + path(band, colour) : circle(cx, cy, size, colour);
  const light = circle(cx - size * 0.32, cy - size * 0.36, size * 0.24, "#ffffff", 'opacity="0.75"');
  const shadow = circle(cx + size * 0.18, cy + size * 0.28, size, "#0c2a1c", 'opacity="0.35"');
  return picture(`${number} 号球`, shadow + body + circle(cx, cy, size * 0.4, "#ffffff") + light);
}

interface Player {
  readonly number: number;
  readonly name?: string | undefined;
  readonly isFoe?: true;
}

function player(
  e: Easel,
  [cx, cy]: Point,
  size: number,
  shirt: string,
  { number, name = "", isFoe }: Player,
): Piece {
  const scale = r((size / 64) * 1000) / 1000;
  const cloth = e.down([0, lighter(shirt, 0.2)], [1, darker(shirt, 0.2)]);
  const below = (wide: number, top: number, high: number): Box => ({
    x: cx - size * wide,
    y: cy + size * top,
    w: size * wide * 2,
    h: size * high,
  });
  return {
    type: "image",
    role: "icon",
    name: `${isFoe ? "对方 " : ""}${number} 号球员`,
    svg: `<g transform="translate(${r(cx - size / 2)} ${r(cy - size * 0.62)}) scale(${scale})"><ellipse cx="32" cy="61" rx="22" ry="5" fill="#000000" opacity="0.3"/>${path(SHIRT, cloth, 'stroke="#ffffff" stroke-width="3" stroke-linejoin="round"')}</g>`,
    on: [
      ...fit(String(number), below(0.3, -0.42, 0.5), {
        size: size * 0.38,
        color: "#ffffff",
        outline: darker(shirt, 0.55),
      }),
      ...fit(name, below(0.8, 0.32, 0.34), { size: size * 0.27, color: "#ffffff", outline: "#14201c" }),
    ],
  };
}
