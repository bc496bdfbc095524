/*
 * Paints scenes of sport, shopping, music and a board game as strings of SVG, built back to front
 * on one easel. The two sports scenes set their own ground and a shared player before the same
 * stands, and both hand over the height at which the crowd must end. Larger scenes first build
 * lists of pieces and then join them in one long sum, whose order decides what covers what.
 * Because pieces draw from e.random while they are built, moving such a step changes the picture
 * even if the sum stays the same.
 */
import { darker, lighter, mix } from "./colour.ts";
import { at, circle, path, r, rect, shape, stroke, times, type Easel, type Point } from "./easel.ts";
import { birds } from "./east.ts";
import { cloud, glow, haze, peaks, sky, specks, sun, tree } from "./land.ts";
import { inFront, athlete, student } from "./people.ts";

/** A flat quadrangle that lies on the ground: `near` and `far` are heights in the picture, the sides shares of its width. */
const strip = (e: Easel, [far, near]: Point, [a, b]: Point, [c, d]: Point, fill: string, more = "") =>
  path(shape([e.W * a, far], [e.W * b, far], [e.W * d, near], [e.W * c, near]), fill, more);

/** Stands full of people under floodlights, down to where the ground begins. */
function stands(e: Easel, accent: string, pitch: number): string {
  const crowd = (top: number, rows: number, step: number) =>
    times(rows, (row) => {
      const y = top + row * step;
      // Collects a row by colour, so it needs at most six path elements instead of one per person,
      // of whom there are 148 across a 1920 × 1080 picture.
      const seats = new Map<string, string>();
      times(e.W / (13 * e.u), (i) => {
        const colour = e.random.pick([accent, "#f4f1ea", "#e2574c", "#3f6fb5", "#2b3046", "#f2c14e"]);
        const x = (i + e.random() * 0.5) * 13 * e.u;
        const size = e.u * 4.6;
        seats.set(
          colour,
          `${seats.get(colour) ?? ""}M${r(x - size)} ${r(y + size * 2)}a${r(size)} ${r(size * 1.6)} 0 0 1 ${r(size * 2)} 0Z`,
        );
      });
      return [...seats].map(([colour, d]) => path(d, colour)).join("");
    }).join("");
  const lights = (x: number) =>
    stroke(`M${r(x)} ${r(pitch)}V${r(e.H * 0.16)}`, "#3a4560", 9 * e.u) +
    rect(x - 62 * e.u, e.H * 0.09, 124 * e.u, 72 * e.u, "#2b3450", `rx="${r(6 * e.u)}"`) +
    times(15, (i) =>
      circle(
        x + ((i % 5) - 2) * 23 * e.u,
        e.H * 0.09 + (15 + Math.floor(i / 5) * 21) * e.u,
        8 * e.u,
        "#fffbe0",
      ),
    ).join("") +
    glow(e, x, e.H * 0.12, 330 * e.u, "#fff6cf", 0.55);
  // The lower tier fills what is left above the pitch. At 1920 × 1080 that is (669.6 - 464.4 -
  // 150) / 17, rounded up to 4 rows; in an upright 1080 × 1920 picture it is 13. The boards are
  // painted after the crowd and cover the lower edge of a row that rounding up pushes too far. If
  // no room is left, times makes no rows.
  return (
    sky(e, [0, "#1d3f86"], [0.3, "#4f86cf"], [0.5, "#f4b98a"]) +
    cloud(e, e.W * 0.3, e.H * 0.2, e.W * 0.34, "#ffe1c4", "#8aa0d0", 0.7) +
    cloud(e, e.W * 0.72, e.H * 0.17, e.W * 0.3, "#ffe1c4", "#8aa0d0", 0.7) +
    path(
      `M0 ${r(e.H * 0.3)}Q${r(e.W / 2)} ${r(e.H * 0.42)} ${r(e.W)} ${r(e.H * 0.3)}V${r(pitch)}H0Z`,
      e.down([0, "#45527a"], [1, "#222b4a"]),
    ) +
    path(
      `M0 ${r(e.H * 0.23)}Q${r(e.W / 2)} ${r(e.H * 0.38)} ${r(e.W)} ${r(e.H * 0.23)}V${r(e.H * 0.3)}Q${r(e.W / 2)} ${r(e.H * 0.42)} 0 ${r(e.H * 0.3)}Z`,
      e.down([0, "#f5f7fb"], [1, "#9fb0cf"]),
    ) +
    crowd(e.H * 0.43, 5, 17 * e.u) +
    rect(0, e.H * 0.43 + 98 * e.u, e.W, 22 * e.u, darker(accent, 0.1)) +
    crowd(e.H * 0.43 + 122 * e.u, Math.ceil((pitch - e.H * 0.43 - 150 * e.u) / (17 * e.u)), 17 * e.u) +
    rect(0, pitch - 30 * e.u, e.W, 32 * e.u, "#20294a") +
    times(9, (i) =>
      rect(
        (i / 9) * e.W + 4 * e.u,
        pitch - 26 * e.u,
        e.W / 9 - 8 * e.u,
        24 * e.u,
        ["#f5f7fb", accent, "#3f6fb5"][i % 3] ?? "#fff",
        'opacity=".85"',
      ),
    ).join("") +
    lights(e.W * 0.1) +
    lights(e.W * 0.9)
  );
}

export function stadium(e: Easel, accent: string) {
  const pitch = e.H * 0.62;
  const wide = (k: number, side: number) => 0.5 + side * (0.3 + 0.75 * k);
  // Maps 0 to 1 from the far edge of the pitch to the bottom of the picture. The power of 1.6
  // squeezes the distance: 0.5 is only a third of the way down.
  const depth = (k: number) => pitch + (e.H - pitch) * k ** 1.6;
  // Each band runs one pixel into the next, which hides hairline gaps between them.
  const mown = times(8, (i) =>
    strip(e, [depth(i / 8), depth((i + 1) / 8) + 1], [-0.1, 1.1], [-0.1, 1.1], i % 2 ? "#4fa64a" : "#3f9043"),
  );
  const line = (d: string, width = 5) => stroke(d, "#ffffff", width * e.u, 'opacity=".9"');
  const [box, boxNear] = [pitch + 8 * e.u, depth(0.42)];
  // Half the width of the goal: the ropes run from -goal to +goal in ten steps of goal / 5. The
  // white frame uses the same value and base line, so net and posts stay together.
  const goal = 118 * e.u;
  const net = times(11, (i) => {
    const x = e.W / 2 - goal + (i * goal) / 5;
    return `M${r(x)} ${r(box)}v${r(-84 * e.u)}`;
  }).join("");
  // Upright pictures lose a further 0.125 in e.stand, so the player stands at 0.76 of the height
  // there and at 0.955 in wide ones.
  const foot = e.stand(e.upright ? 0.885 : 0.955);
  const [ballX, ballY] = [e.W * 0.5 + 96 * e.u, foot - 26 * e.u];
  // Five rim patches sit 72 degrees apart and, with the extra 18, face the flat sides of the
  // central pentagon, not its points. The scale is multiplied by ten before r and divided
  // afterwards to keep two decimals: 0.347 becomes 0.35, while r alone would make it 0.3 and the
  // patches would no longer fit the ball.
  const ball =
    `<ellipse cx="${r(ballX)}" cy="${r(ballY + 26 * e.u)}" rx="${r(34 * e.u)}" ry="${r(7 * e.u)}" fill="#123a1e" opacity=".5"/>` +
    circle(ballX, ballY, 28 * e.u, e.round([0, "#ffffff"], [0.7, "#f2f4f8"], [1, "#aab4c6"])) +
    path(
      "M0-9L9-3 5 8H-5L-9-3Z",
      "#262b3a",
      `transform="translate(${r(ballX)} ${r(ballY)}) scale(${r(e.u * 10) / 10})"`,
    ) +
    [18, 90, 162, 234, 306]
      .map((turn) =>
        path(
          "M-5-27Q0-29 5-27L6-20 0-16-6-20Z",
          "#262b3a",
          `transform="translate(${r(ballX)} ${r(ballY)}) rotate(${turn + 18}) scale(${r(e.u * 10) / 10})"`,
        ),
      )
      .join("");
  // The const player is declared further down, which works because it is read only when the scene
  // is painted, after the module has loaded. It follows the goal and the lines in the sum so that
  // they stay behind the figure.
  return (
    stands(e, accent, pitch) +
    mown.join("") +
    line(
      `M${r(e.W * wide(0, -1))} ${r(box)}H${r(e.W * wide(0, 1))}M${r(e.W * 0.34)} ${r(box)}L${r(e.W * 0.2)} ${r(boxNear)}H${r(e.W * 0.8)}L${r(e.W * 0.66)} ${r(box)}`,
    ) +
    line(
      `M${r(e.W * 0.36)} ${r(boxNear)}Q${r(e.W * 0.5)} ${r(boxNear + 92 * e.u)} ${r(e.W * 0.64)} ${r(boxNear)}`,
    ) +
    stroke(
      net + times(5, (i) => `M${r(e.W / 2 - goal)} ${r(box - i * 20 * e.u)}h${r(goal * 2)}`).join(""),
      "#ffffff",
      1.4 * e.u,
      'opacity=".55"',
    ) +
    line(`M${r(e.W / 2 - goal)} ${r(box)}v${r(-86 * e.u)}h${r(goal * 2)}v${r(86 * e.u)}`, 8) +
    haze(e, pitch, 120 * e.u, "#fff3d0", 0.25) +
    player(e, foot, { body: "#e04a3f", shadow: "#123a1e" }) +
    inFront(ball) +
    specks(e, 40, "#fff6d6", 3, 0, 0.7)
  );
}

/** Who plays, in the middle of the ground. */
const player = (e: Easel, foot: number, { body, shadow }: { body: string; shadow: string }) =>
  at(
    e.W * 0.5,
    foot,
    e.u * 3.4,
    `<ellipse cx="6" cy="0" rx="30" ry="4" fill="${shadow}" opacity=".45"/>${athlete({ body, trim: "#ffffff", rim: "#fff3cf" })}`,
  );

/** Lanes that lead away between the stands: for sports that need no ground of their own. */
export function runningTrack(e: Easel, accent: string) {
  const pitch = e.H * 0.62;
  const foot = e.stand(e.upright ? 0.885 : 0.955);
  // Half the track's width as a share of the picture, at its far and near ends. The lane lines use
  // the same pair as the strip, so the outer lines fall on its edges.
  const [far, near] = [0.2, 1];
  const lanes = times(9, (i) => {
    // Runs from -1 to 1, with i = 4 as the middle line. For i = 6 it is 0.5, so that line goes
    // from 0.6 of the width at the top to 1 at the bottom; lines further out leave the picture.
    const side = i / 4 - 1;
    return `M${r(e.W * (0.5 + side * far))} ${r(pitch + 14 * e.u)}L${r(e.W * (0.5 + side * near))} ${r(e.H)}`;
  }).join("");
  return (
    stands(e, accent, pitch) +
    strip(e, [pitch, e.H], [-0.1, 1.1], [-0.1, 1.1], e.down([0, "#5aa650"], [1, "#3f9043"])) +
    strip(
      e,
      [pitch + 14 * e.u, e.H],
      [0.5 - far, 0.5 + far],
      [0.5 - near, 0.5 + near],
      e.down([0, "#d9745a"], [1, "#b8452f"]),
    ) +
    stroke(lanes, "#ffffff", 4.5 * e.u, 'opacity=".9"') +
    haze(e, pitch, 120 * e.u, "#fff3d0", 0.25) +
    player(e, foot, { body: "#2f6fc4", shadow: "#5a1e14" }) +
    specks(e, 40, "#fff6d6", 3, 0, 0.7)
  );
}

/** A row of shops with flats above them, on a sunny morning. */
export function highStreet(e: Easel, accent: string) {
  const pavement = e.H * 0.74;
  const walls = ["#f3d9b4", "#e9b7a0", "#bcd7d3", "#f4e6c8", "#c9c3e0", "#f0c98f"];
  const cloths = [accent, "#3f9c8f", "#e2605a", "#4f7fc4", "#e6a23c", "#8a6bbf"];
  const width = e.u * 300;
  const shop = (i: number, x: number) => {
    const tall = e.u * e.random.between(430, 600);
    // Both lists have six entries and are read with the same index, so the pairs of wall and cloth
    // repeat after six shops.
    const [wall, cloth] = [walls[i % walls.length] ?? "#f3d9b4", cloths[i % cloths.length] ?? accent];
    const top = pavement - tall;
    const front = pavement - 210 * e.u;
    const [left, inner] = [x + 22 * e.u, width - 44 * e.u];
    // The height above the shop front decides the floors: a house of 430 units gets one row of
    // windows, as (430 - 210 - 40) / 104 is 1.7, and one of 600 gets three. Rounding down keeps a
    // row from running into the sign.
    const panes = times(Math.floor((front - top - 40 * e.u) / (104 * e.u)), (row) =>
      times(3, (column) => {
        // Three panes of 64 with gaps of 20 leave 34 of the 300 units free at both sides. Flower
        // boxes hang where row + column + i divides by 3, which is one window per row, shifted by
        // one column from floor to floor and from shop to shop.
        const [wx, wy] = [x + (34 + column * 84) * e.u, top + (42 + row * 104) * e.u];
        return (
          rect(wx - 5 * e.u, wy - 5 * e.u, 74 * e.u, 80 * e.u, lighter(wall, 0.45)) +
          rect(wx, wy, 64 * e.u, 70 * e.u, e.down([0, "#7fb6d8"], [1, "#d6eef6"])) +
          stroke(
            `M${r(wx + 32 * e.u)} ${r(wy)}v${r(70 * e.u)}M${r(wx)} ${r(wy + 32 * e.u)}h${r(64 * e.u)}`,
            "#ffffff",
            4 * e.u,
          ) +
          ((row + column + i) % 3 === 0
            ? rect(wx - 4 * e.u, wy + 64 * e.u, 72 * e.u, 14 * e.u, "#9a5f3d") +
              times(6, (k) =>
                circle(wx + (4 + k * 12) * e.u, wy + 60 * e.u, 9 * e.u, k % 2 ? "#6faf52" : "#ff8fa3"),
              ).join("")
            : "")
        );
      }).join(""),
    );
    // The stripes fan out from the fourth, which hangs straight: k = 0 shifts 9 units left at its
    // lower edge, k = 7 shifts 12 right. The extra 3 units in the return curve bring each lower
    // left corner to the lower right one of the stripe before it, so no wedge opens between them.
    const awning = times(8, (k) =>
      path(
        `M${r(left + (k * inner) / 8)} ${r(front)}h${r(inner / 8)}l${r((k - 3) * 3 * e.u)} ${r(52 * e.u)}q${r(-inner / 16)} ${r(20 * e.u)} ${r(-inner / 8 - 3 * e.u)} 0Z`,
        k % 2 ? "#fff8ec" : cloth,
      ),
    );
    return (
      rect(x, top, width, tall, e.down([0, lighter(wall, 0.15)], [1, darker(wall, 0.08)])) +
      rect(x - 6 * e.u, top - 20 * e.u, width + 12 * e.u, 26 * e.u, darker(cloth, 0.25)) +
      panes.join("") +
      rect(left, front + 34 * e.u, inner, 176 * e.u, darker(cloth, 0.45)) +
      rect(
        left + 12 * e.u,
        front + 48 * e.u,
        inner * 0.58,
        118 * e.u,
        e.down([0, "#ffe3a6"], [1, "#ffd07a"]),
      ) +
      times(4, (k) =>
        circle(left + (38 + k * 36) * e.u, front + 148 * e.u, 15 * e.u, cloths[(i + k) % 6] ?? cloth),
      ).join("") +
      rect(left + inner * 0.68, front + 48 * e.u, inner * 0.26, 162 * e.u, lighter(cloth, 0.25)) +
      rect(left + inner * 0.72, front + 62 * e.u, inner * 0.18, 80 * e.u, "#ffeec6") +
      rect(left, front - 38 * e.u, inner, 40 * e.u, darker(cloth, 0.15), `rx="${r(6 * e.u)}"`) +
      stroke(`M${r(left + inner * 0.3)} ${r(front - 18 * e.u)}h${r(inner * 0.4)}`, "#fff3cf", 9 * e.u) +
      awning.join("")
    );
  };
  // One shop more than needed, with the row centred, so it sticks out on both sides and no end
  // shows: at 1920 × 1080 there are 8 shops of 300, 2400 in all, starting at -240.
  const count = Math.ceil(e.W / width) + 1;
  const start = (e.W - count * width) / 2;
  const lamp = (x: number) =>
    stroke(`M${r(x)} ${r(pavement + 46 * e.u)}v${r(-330 * e.u)}`, "#33414f", 9 * e.u) +
    circle(x, pavement - 300 * e.u, 22 * e.u, "#fff4cf", `stroke="#33414f" stroke-width="${r(5 * e.u)}"`);
  return (
    sky(e, [0, "#4aa8e6"], [0.4, "#a9dcf5"], [0.7, "#fdf0d2"]) +
    sun(e, e.W * 0.68, e.H * 0.13, e.u * 46, "#fffbe2", "#fff0b0") +
    cloud(e, e.W * 0.2, e.H * 0.2, e.W * 0.4, "#ffffff", "#a5cfe8") +
    cloud(e, e.W * 0.82, e.H * 0.24, e.W * 0.34, "#ffffff", "#a5cfe8") +
    times(count, (i) => shop(i, start + i * width)).join("") +
    rect(0, pavement, e.W, e.H - pavement, e.down([0, "#efe0c6"], [1, "#c9ae8e"])) +
    stroke(
      times(
        15,
        (i) =>
          `M${r(e.W * (0.5 + (i - 7) * 0.05))} ${r(pavement)}L${r(e.W * (0.5 + (i - 7) * 0.15))} ${r(e.H)}`,
      ).join("") +
        times(6, (i) => `M0 ${r(pavement + (e.H - pavement) * (i / 6) ** 1.6)}H${r(e.W)}`).join(""),
      "#a98b6a",
      2 * e.u,
      'opacity=".4"',
    ) +
    [0.07, 0.3, 0.7, 0.93]
      .map((x) => tree(e, e.W * x, pavement + 34 * e.u, e.u * 330, "#74503a", "#5fae55", 0.02))
      .join("") +
    lamp(e.W * 0.2) +
    lamp(e.W * 0.8) +
    birds(e, e.W * 0.42, e.H * 0.16, "#ffffff", 5) +
    at(
      e.W * 0.5,
      e.stand(0.93),
      e.u * 3.1,
      `<ellipse cx="6" cy="0" rx="30" ry="4" fill="#6a513a" opacity=".35"/>${student({ body: mix("#35507e", accent, 0.2), trim: "#e2605a", rim: "#ffffff" })}`,
    ) +
    specks(e, 50, "#fff6d6", 3.4, 0.1, 1)
  );
}

/** A singer before a hall full of light. */
export function concert(e: Easel, accent: string) {
  const floor = e.H * 0.74;
  const lamps = [accent, "#5ad1ff", "#ffd45e", "#b56bff"];
  // A beam widens from 16 to 260 units and fades as it falls. It ends 40 units below the edge of
  // the stage, where the floor painted later covers it.
  const beam = (x: number, lean: number, colour: string) =>
    path(
      shape(
        [x - 8 * e.u, 0],
        [x + 8 * e.u, 0],
        [x + lean + 130 * e.u, floor + 40 * e.u],
        [x + lean - 130 * e.u, floor + 40 * e.u],
      ),
      e.down([0, lighter(colour, 0.4), 0.7], [1, colour, 0.04]),
    );
  const bars = times(33, (i) => {
    // Shapes the bars into a hill: 1 for the middle bar, i = 16, and 0.2 for both outer ones,
    // before chance takes up to 65 percent off.
    const middle = 1 - Math.abs(i - 16) / 20;
    const tall = e.H * 0.34 * middle * e.random.between(0.35, 1);
    const x = e.W * (0.14 + (i / 33) * 0.72);
    return rect(
      x,
      floor - 60 * e.u - tall,
      e.W * 0.016,
      tall,
      e.down([0, lamps[i % 2 ? 0 : 3] ?? accent], [1, "#3b2a86"]),
      `rx="${r(4 * e.u)}"`,
    );
  });
  const heads = times(e.W / (46 * e.u) + 2, (i) => {
    const x = i * 46 * e.u + e.random.between(-12, 12) * e.u;
    const y = e.H * 0.975 + e.random.between(-16, 16) * e.u;
    const size = e.u * e.random.between(22, 30);
    const hand = e.random() < 0.55;
    const [hx, hy] = [x + size * 1.3, y - size * e.random.between(2.6, 4)];
    return (
      circle(x, y, size, "#120c26") +
      path(
        `M${r(x - size * 1.7)} ${r(e.H + 5)}q${r(size * 1.7)} ${r(-size * 2.6)} ${r(size * 3.4)} 0Z`,
        "#120c26",
      ) +
      (hand
        ? stroke(`M${r(x + size)} ${r(y + size)}L${r(hx)} ${r(hy)}`, "#120c26", size * 0.5) +
          glow(e, hx, hy - size, size * 1.9, lamps[i % 4] ?? accent, 0.6) +
          stroke(
            `M${r(hx)} ${r(hy)}l${r(size * 0.3)} ${r(-size * 1.6)}`,
            lighter(lamps[i % 4] ?? accent, 0.5),
            size * 0.32,
          )
        : "")
    );
  });
  // Beam i leans by (4 - i) * 120 units, so the outermost two bend inwards by 480 and the fifth
  // falls straight down on the singer. The dark bar along the top hides where the beams begin, and
  // the heads come after the singer because the audience is nearest.
  return (
    sky(e, [0, "#0d0a26"], [0.5, "#2a1658"], [0.74, "#6a2c8e"]) +
    glow(e, e.W * 0.5, e.H * 0.46, e.u * 620, accent, 0.5) +
    rect(
      e.W * 0.1,
      e.H * 0.16,
      e.W * 0.8,
      floor - e.H * 0.16 - 30 * e.u,
      "#140e33",
      `rx="${r(14 * e.u)}" stroke="#6f5fd0" stroke-width="${r(6 * e.u)}" opacity=".85"`,
    ) +
    bars.join("") +
    times(9, (i) => beam(e.W * (0.06 + i * 0.11), (4 - i) * 120 * e.u, lamps[i % 4] ?? accent)).join("") +
    rect(0, 0, e.W, 22 * e.u, "#0a0819") +
    times(9, (i) => circle(e.W * (0.06 + i * 0.11), 20 * e.u, 15 * e.u, "#fffbe6")).join("") +
    rect(0, floor, e.W, e.H - floor, e.down([0, "#a05ad0"], [0.12, "#45267c"], [1, "#120c2c"])) +
    `<ellipse cx="${r(e.W * 0.5)}" cy="${r(e.stand(0.885))}" rx="${r(e.u * 330)}" ry="${r(e.u * 44)}" fill="${e.round([0, "#fff3d6", 0.95], [0.7, accent, 0.45], [1, accent, 0])}"/>` +
    stroke(`M0 ${r(floor + 4 * e.u)}H${r(e.W)}`, "#ffe6ff", 5 * e.u, 'opacity=".7"') +
    at(
      e.W * 0.5,
      e.stand(0.885),
      e.u * 3,
      student({ body: mix("#2b2250", accent, 0.35), trim: lighter(accent, 0.3), rim: "#fff3ff" }),
    ) +
    heads.join("") +
    specks(e, 120, "#ffe9ff", 3.6, 0, 0.9)
  );
}

/** A quiet room with a round window; the board lies ready. */
export function gameTable(e: Easel, accent: string) {
  const edge = e.H * 0.66;
  const [wx, wy, size] = [e.W * 0.5, e.H * 0.34, Math.min(e.W * 0.36, e.u * 350)];
  // The second argument begins with the bracket that ends the opening tag, because e.define puts
  // the id before it. The garden is painted as a square and relies on this clip to become round.
  const clip = e.define("clipPath", `><circle cx="${r(wx)}" cy="${r(wy)}" r="${r(size)}"/>`);
  const garden =
    rect(wx - size, wy - size, size * 2, size * 2, e.down([0, "#8fc9c4"], [0.6, "#f4e7c3"], [1, "#9cc59a"])) +
    peaks(e, {
      base: wy + size * 0.5,
      height: size * 0.9,
      colour: "#7fb0a8",
      haze: "#f1e8cd",
      count: 9,
      steep: 1.6,
      gap: 0.2,
    }) +
    tree(e, wx - size * 0.62, wy + size, size * 1.5, "#5d4336", "#f4a3b5", 0.3);
  /** From the board's own square, 0 to 1 each way, to the picture. */
  const on = (x: number, y: number): Point => {
    // Width and height both grow linearly with k, so straight lines on the board stay straight in
    // the picture and can be drawn from their end points alone. The power of 1.18 pulls the far
    // half together: y = 0.5 gives k = 0.44 and lies 142 units below the table's edge, not 155.5.
    const k = y ** 1.18;
    return [e.W * 0.5 + (x - 0.5) * e.u * (620 + 420 * k), edge + e.u * (38 + 235 * k)];
  };
  const quad = (a: number, b: number) => shape(on(a, a), on(b, a), on(b, b), on(a, b));
  // Takes only the height of the board's near edge, 273 units below the table's edge; the bowls
  // are placed by it.
  const [[, low]] = [on(0, 1)];
  const grid = times(13, (i) => {
    // Thirteen lines each way with a margin of 0.06. The stones use the same formula with column /
    // 12 and row / 12, which puts them on the crossings, so change both together.
    const k = 0.06 + (i / 12) * 0.88;
    const [from, to, left, right] = [on(k, 0.06), on(k, 0.94), on(0.06, k), on(0.94, k)];
    return `M${r(from[0])} ${r(from[1])}L${r(to[0])} ${r(to[1])}M${r(left[0])} ${r(left[1])}L${r(right[0])} ${r(right[1])}`;
  });
  const played = new Set<string>();
  // Repeated places are dropped, so there are at most 46 stones; add returns the set, which counts
  // as true and keeps the first of each. Sorting by row paints near stones over far ones. It has
  // to come before the map, where the colour alternates with the place in the sorted list.
  const stones = times(46, () => `${e.random.whole(1, 11)},${e.random.whole(1, 11)}`)
    .filter((place) => !played.has(place) && played.add(place))
    .toSorted((a, b) => Number(a.split(",")[1]) - Number(b.split(",")[1]))
    .map((place, i) => {
      const [column = 0, row = 0] = place.split(",").map(Number);
      const [x, y] = on(0.06 + (column / 12) * 0.88, 0.06 + (row / 12) * 0.88);
      const s = e.u * (17 + row * 1.1);
      const [top, foot] = i % 2 ? ["#ffffff", "#c9c2b4"] : ["#5b6270", "#14161d"];
      return (
        `<ellipse cx="${r(x + s * 0.12)}" cy="${r(y + s * 0.3)}" rx="${r(s)}" ry="${r(s * 0.5)}" fill="#5a3b1c" opacity=".45"/>` +
        `<ellipse cx="${r(x)}" cy="${r(y)}" rx="${r(s)}" ry="${r(s * 0.56)}" fill="${e.down([0, top], [1, foot])}"/>`
      );
    });
  const bowl = (x: number, y: number, s: number, fill: string, inside: string) =>
    `<ellipse cx="${r(x)}" cy="${r(y + s * 0.5)}" rx="${r(s * 1.1)}" ry="${r(s * 0.3)}" fill="#3a2314" opacity=".4"/>` +
    path(
      `M${r(x - s)} ${r(y)}q${r(s * 0.1)} ${r(s * 0.8)} ${r(s * 0.6)} ${r(s * 0.8)}h${r(s * 0.8)}q${r(s * 0.5)} 0 ${r(s * 0.6)} ${r(-s * 0.8)}Z`,
      e.across([0, lighter(fill, 0.2)], [1, darker(fill, 0.35)]),
    ) +
    `<ellipse cx="${r(x)}" cy="${r(y)}" rx="${r(s)}" ry="${r(s * 0.3)}" fill="${inside}" stroke="${lighter(fill, 0.3)}" stroke-width="${r(s * 0.08)}"/>`;
  // The ring is painted after the garden and covers its cut edge. The board gets its thickness
  // from a dark copy that lies 24 units lower and is painted first; grid and stones must follow
  // the board itself.
  return (
    rect(0, 0, e.W, e.H, e.down([0, "#5a3a2a"], [0.6, "#8a5c3c"])) +
    times(9, (i) => rect((i / 9) * e.W, 0, 5 * e.u, edge, "#3f271b", 'opacity=".55"')).join("") +
    `<g clip-path="${clip}">${garden}</g>` +
    circle(wx, wy, size, "none", `stroke="#3a2217" stroke-width="${r(26 * e.u)}"`) +
    circle(
      wx,
      wy,
      size + 15 * e.u,
      "none",
      `stroke="${mix("#c99a5b", accent, 0.2)}" stroke-width="${r(6 * e.u)}"`,
    ) +
    stroke(
      `M${r(wx)} ${r(wy - size)}V${r(wy + size)}M${r(wx - size)} ${r(wy)}H${r(wx + size)}`,
      "#3a2217",
      9 * e.u,
    ) +
    glow(e, wx, wy, size * 1.9, "#fff0c4", 0.35) +
    [0.14, 0.86]
      .map(
        (x) =>
          stroke(`M${r(e.W * x)} 0V${r(e.H * 0.17)}`, "#2c1a12", 4 * e.u) +
          glow(e, e.W * x, e.H * 0.24, 230 * e.u, "#ffb866", 0.6) +
          `<ellipse cx="${r(e.W * x)}" cy="${r(e.H * 0.17 + 62 * e.u)}" rx="${r(56 * e.u)}" ry="${r(62 * e.u)}" fill="${e.round([0, "#ffe9b8"], [1, "#e2653a"])}"/>` +
          rect(e.W * x - 26 * e.u, e.H * 0.17 - 6 * e.u, 52 * e.u, 12 * e.u, "#6b3a1e") +
          rect(e.W * x - 26 * e.u, e.H * 0.17 + 118 * e.u, 52 * e.u, 12 * e.u, "#6b3a1e"),
      )
      .join("") +
    rect(0, edge, e.W, e.H - edge, e.down([0, "#b57a48"], [0.5, "#8f5a34"], [1, "#55311d"])) +
    stroke(
      times(9, (i) => `M0 ${r(edge + (14 + i * i * 6) * e.u)}H${r(e.W)}`).join(""),
      "#5f3a20",
      2 * e.u,
      'opacity=".4"',
    ) +
    `<g transform="translate(0 ${r(24 * e.u)})">${path(quad(0, 1), "#5f3a1c")}</g>` +
    path(quad(0, 1), e.down([0, "#e9bf7c"], [1, "#d49a52"])) +
    stroke(grid.join(""), "#6b4524", 2 * e.u) +
    stones.join("") +
    bowl(e.W * 0.5 - 600 * e.u, low - 130 * e.u, 88 * e.u, "#7a4a2a", "#1b1d25") +
    bowl(e.W * 0.5 + 600 * e.u, low - 130 * e.u, 88 * e.u, "#7a4a2a", "#f3eee2") +
    specks(e, 50, "#ffe9c0", 3, 0.1, 0.9)
  );
}
