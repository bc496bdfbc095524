/*
 * Paints four scenes as strings of SVG, each put together back to front, so a piece further down
 * the sum covers those before it. Sizes and places are mostly shares of e.W and e.H or multiples
 * of e.u, which lets one scene fit wide and upright pictures. The painters share one easel:
 * gradients are added to it while the pieces are built, so e.defs() has to be read after the
 * scene, not before. Chance comes from one sequence, so an extra or reordered draw also alters
 * what is painted later.
 */
import { pagoda, torii, type Coat } from "./built.ts";
import { darker, lighter, mix } from "./colour.ts";
import { at, circle, path, r, rect, stroke, times, type Easel } from "./easel.ts";
import {
  bamboo,
  cloud,
  cloudSea,
  glow,
  haze,
  ledge,
  mist,
  moon,
  peak,
  peaks,
  rays,
  sky,
  specks,
  sun,
  tree,
  water,
} from "./land.ts";
import { ronin, swordsman } from "./people.ts";

/** Birds far off. */
export const birds = (e: Easel, x: number, y: number, colour: string, count = 7) =>
  stroke(
    times(count, (i) => {
      const size = e.u * e.random.between(7, 17);
      return `M${r(x + i * 44 * e.u + e.random.between(-20, 20))} ${r(y - i * 13 * e.u + e.random.between(-22, 22))}q${r(size * 0.6)} ${r(-size * 0.7)} ${r(size)} 0q${r(size * 0.5)} ${r(-size * 0.6)} ${r(size)} ${r(-size * 0.1)}`;
    }).join(""),
    colour,
    2.4 * e.u,
  );

/** Blossom on a branch that reaches in from a corner. */
const bough = (e: Easel, bark: string, leaf: string) =>
  `<g transform="translate(${r(e.W * 1.02)} ${r(e.H * 0.2)}) rotate(-78)">${tree(e, 0, 0, e.u * 520, bark, leaf, -0.1)}</g>`;

/** An island in the air, with a hall on it. */
function skyIsland(
  e: Easel,
  x: number,
  y: number,
  width: number,
  rock: string,
  moss: string,
  air: string,
  coat: Coat,
) {
  // The cosine is 1 in the middle and 0 at both ends, so the rock hangs deepest at its centre and
  // thins out to the rim. For a width of 200 the middle root reaches 70 to 150 down. The second
  // point of each pair steps back to 60 percent of that depth, which makes the jagged edge.
  const roots = times(13, (i) => {
    const along = i / 12 - 0.5;
    const depth = Math.cos(along * Math.PI) * width * e.random.between(0.35, 0.75);
    return `L${r(x + along * width)} ${r(y + depth)}L${r(x + (along + 0.035) * width)} ${r(y + depth * 0.6)}`;
  });
  // The hall comes first so that rock and moss are laid over its foot. The last path is a
  // waterfall that widens from 5 to 10 percent of the island's width and fades to nothing.
  return (
    at(x, y, width / 190, pagoda(e, coat, 2)) +
    path(
      `M${r(x - width / 2)} ${r(y)}${roots.join("")}L${r(x + width / 2)} ${r(y)}Z`,
      e.down([0, rock], [1, air]),
    ) +
    `<ellipse cx="${r(x)}" cy="${r(y)}" rx="${r(width * 0.52)}" ry="${r(width * 0.05)}" fill="${moss}"/>` +
    path(
      `M${r(x + width * 0.2)} ${r(y)}h${r(width * 0.05)}l${r(width * 0.02)} ${r(width * 1.1)}h${r(-width * 0.1)}Z`,
      e.down([0, "#ffffff", 0.9], [1, "#ffffff", 0]),
    )
  );
}

export function immortals(e: Easel, accent: string) {
  const air = "#f6ecd2";
  const coat = { wall: "#7c5a45", roof: "#2f6a66", lamp: "#ffcf7a", rim: "#ffe9b8" };
  const x = e.W * (e.upright ? 0.56 : 0.6);
  // Shared by the mountain and the hall on it: the peak's height is its base minus this line, and
  // the hall stands 62 units below it. With a picture height of 1080 that is 594, so the peak is
  // 507.6 tall from a base of 1101.6.
  const crest = e.H * 0.55;
  // The cloud sea goes on after the mountain and the hall but before the ledge and the swordsman,
  // or it would cover them. Ledge and feet both pass through e.stand, at 0.86 and 0.865, so
  // upright pictures lift them together; change the two as a pair.
  return (
    sky(e, [0, "#3c7d86"], [0.3, "#8fc0b4"], [0.56, "#f3dfb0"], [0.75, "#f8efd8"]) +
    sun(e, x, e.H * 0.3, e.u * 92, "#fff6da", "#ffd98a") +
    cloud(e, e.W * 0.2, e.H * 0.2, e.W * 0.42, "#fff7e4", "#bcd4c6", 0.5) +
    cloud(e, e.W * 0.9, e.H * 0.27, e.W * 0.35, "#fff7e4", "#bcd4c6", 0.5) +
    peaks(e, { base: e.H * 0.72, height: e.H * 0.44, colour: "#86b3ab", haze: air, count: 11, steep: 2 }) +
    haze(e, e.H * 0.6, e.H * 0.26, air, 0.75) +
    skyIsland(e, e.W * (e.upright ? 0.2 : 0.27), e.H * 0.35, e.u * 170, "#6f9c92", "#93b98f", air, coat) +
    skyIsland(e, e.W * 0.86, e.H * (e.upright ? 0.4 : 0.46), e.u * 110, "#7fa9a0", "#9cc09a", air, coat) +
    peaks(e, {
      base: e.H * 1.02,
      height: e.H * 0.63,
      colour: "#4d8a80",
      haze: lighter("#a9cdbb", 0.4),
      count: 8,
      steep: 2.1,
      gap: 0.8,
    }) +
    peak(e, {
      x,
      base: e.H * 1.02,
      width: e.u * 900,
      height: e.H * 1.02 - crest,
      colour: "#3f786c",
      haze: air,
      steep: 1.9,
    }) +
    at(x, crest + 62 * e.u, e.u * 2.5, pagoda(e, coat, 4)) +
    rays(e, "#fff3cf", 0.4) +
    cloudSea(e, e.H * 0.74, e.H * 0.16, "#fffaf0", "#a8c9c0") +
    birds(e, e.W * 0.36, e.H * 0.28, "#ffffff") +
    ledge(e, e.W * (e.upright ? 0.34 : 0.42), e.stand(0.86), e.u * 460, "#2b4d49") +
    at(
      e.W * (e.upright ? 0.36 : 0.43),
      e.stand(0.865),
      e.u * 2.7,
      swordsman({ body: "#1d3c42", trim: accent, rim: "#fff1c9" }),
    ) +
    bough(e, "#1c3330", "#2f6b5c") +
    specks(e, 50, "#fff7dc", 2.4, 0.3, 1)
  );
}

export function inkRivers(e: Easel, accent: string) {
  const paper = "#efe9dc";
  const ink = "#23272b";
  const red = mix("#b8352b", accent, 0.15);
  const wash = (y: number, height: number, colour: string, gap: number) =>
    peaks(e, { base: y, height, colour, haze: paper, count: 8, steep: 1.7, gap });
  // The paper rectangle from 0.75 of the height down covers the foot of the nearest range, whose
  // base is at 0.78, and so forms the shore; the ripples start at 0.77 to stay below it. The
  // bamboo keeps to the outer tenths of the width, away from the ronin.
  return (
    sky(e, [0, "#dcd6c8"], [0.4, paper], [1, "#e6dfcf"]) +
    sun(e, e.W * 0.62, e.H * 0.27, e.u * 84, red, "#e2a08a") +
    wash(e.H * 0.64, e.H * 0.42, "#b3b5b2", 0.35) +
    haze(e, e.H * 0.58, e.H * 0.2, paper, 0.85) +
    wash(e.H * 0.72, e.H * 0.4, "#7b8184", 0.72) +
    haze(e, e.H * 0.7, e.H * 0.2, paper, 0.95) +
    at(
      e.W * 0.2,
      e.H * 0.69,
      e.u * 1.5,
      pagoda(e, { wall: "#4b5053", roof: ink, lamp: "#d9a25f", rim: "#8d9293" }, 3),
    ) +
    wash(e.H * 0.78, e.H * 0.2, "#4c5256", 0.95) +
    rect(0, e.H * 0.75, e.W, e.H * 0.25, e.down([0, paper], [0.5, "#d5d0c4"], [1, "#8d8f8c"])) +
    stroke(
      times(
        46,
        () =>
          `M${r(e.random() * e.W)} ${r(e.H * e.random.between(0.77, 1))}q${r(60 * e.u)} ${r(-7 * e.u)} ${r(150 * e.u)} 0`,
      ).join(""),
      ink,
      1.5 * e.u,
      'opacity=".22"',
    ) +
    path(
      `M${r(e.W * 0.62)} ${r(e.H * 0.79)}q${r(56 * e.u)} ${r(20 * e.u)} ${r(130 * e.u)} ${r(-6 * e.u)}l${r(-14 * e.u)} ${r(16 * e.u)}h${r(-92 * e.u)}Z`,
      ink,
    ) +
    path(
      `M${r(e.W * 0.62 + 40 * e.u)} ${r(e.H * 0.79 + 6 * e.u)}q${r(26 * e.u)} ${r(-44 * e.u)} ${r(56 * e.u)} 0Z`,
      "#5a5f60",
    ) +
    birds(e, e.W * 0.42, e.H * 0.32, ink, 6) +
    ledge(e, e.W * 0.43, e.stand(0.86), e.u * 540, "#33383b") +
    at(e.W * 0.44, e.stand(0.866), e.u * 2.9, ronin({ body: "#1b1f22", trim: red, rim: "#f7f2e6" })) +
    [0.015, 0.06, 0.1, 0.93, 0.975]
      .map(
        (x, i) =>
          `<g opacity="${i % 2 ? 0.55 : 0.88}">${bamboo(e, e.W * x, e.H * e.random.between(0.72, 0.98), ink)}</g>`,
      )
      .join("") +
    mist(e, e.H * 0.9, e.H * 0.1, paper, 0.35)
  );
}

export function risingSun(e: Easel, accent: string) {
  // The horizon. The mountains have their bases 4 and 6 pixels lower, and the water painted after
  // them is given this same value, so the two overlap instead of leaving a gap.
  const sea = e.H * 0.66;
  const red = "#d0452f";
  const gate = { wall: red, roof: "#26324a", lamp: "#ffd27a", rim: "#ffd9b0" };
  // The three curves of a wave add up to exactly one size across and no change in height: 0.62 -
  // 0.02 + 0.4 is 1, and -0.3 + 0.24 + 0.06 is 0. Keep both sums when reshaping it, or the row
  // drifts up or down and its length no longer fits the count.
  const crest = (y: number, size: number, colour: string) => {
    // The two spare waves make up for the start left of the picture and for the rounding in times:
    // 1920 / 150 + 2 gives 15 waves, 2250 wide, which even from -150 still reach 2100.
    const waves = times(
      e.W / size + 2,
      () =>
        `q${r(size * 0.18)} ${r(-size * 0.34)} ${r(size * 0.62)} ${r(-size * 0.3)}q${r(-size * 0.16)} ${r(size * 0.12)} ${r(-size * 0.02)} ${r(size * 0.24)}q${r(size * 0.18)} ${r(size * 0.08)} ${r(size * 0.4)} ${r(size * 0.06)}`,
    ).join("");
    // Drawn once, because the filled water and the foam line must begin at the same place.
    const start = -size * e.random();
    return (
      path(
        `M${r(start)} ${r(y)}${waves}V${r(e.H + 9)}H${r(start)}Z`,
        e.down([0, colour], [1, darker(colour, 0.45)]),
      ) + stroke(`M${r(start)} ${r(y)}${waves}`, "#f6ecd8", 4.4 * e.u)
    );
  };
  return (
    sky(e, [0, "#2f5a7d"], [0.32, "#86a9ad"], [0.55, "#f3d9b0"], [0.7, "#f7b98d"]) +
    sun(e, e.W * 0.5, e.H * 0.36, e.u * 190, "#e8583c", "#ffb48a") +
    times(5, (i) =>
      rect(
        e.W * (0.1 + i * 0.17),
        e.H * (0.2 + (i % 3) * 0.09),
        e.u * 330,
        e.u * 11,
        "#fbeeda",
        `rx="${r(5 * e.u)}" opacity=".75"`,
      ),
    ).join("") +
    peak(e, {
      x: e.W * 0.5,
      base: sea + 4,
      width: e.u * 1250,
      height: e.u * 330,
      colour: "#47688a",
      haze: "#c99f94",
      snow: "#fff6ea",
    }) +
    peaks(e, { base: sea + 6, height: e.u * 130, colour: "#3e5d74", haze: "#b98f88", count: 9, gap: 0.85 }) +
    water(e, sea, "#d99b84", "#1f3a5c", "#ffe3bd") +
    at(e.W * 0.5, sea + 92 * e.u, e.u * 3, torii(gate)) +
    `<g opacity=".3">${at(e.W * 0.5, sea + 94 * e.u, e.u * 3, `<g transform="scale(1 -.55)">${torii(gate)}</g>`)}</g>` +
    crest(e.H * 0.93, 150 * e.u, "#2a4a70") +
    ledge(e, e.W * 0.37, e.stand(0.885), e.u * 360, "#26324a") +
    at(
      e.W * 0.375,
      e.stand(0.89),
      e.u * 2.3,
      ronin({ body: "#1c2438", trim: mix(accent, red, 0.5), rim: "#ffd9b0" }),
    ) +
    bough(e, "#3a2630", "#f2a3ad") +
    specks(e, 80, "#ffc9cf", 4, 0.1, 1)
  );
}

/** A palace at the lantern feast. */
export function palace(e: Easel, accent: string) {
  const red = "#c23a2b";
  const coat = { wall: "#a33a2a", roof: "#1f5c5a", lamp: "#ffd37a", rim: "#ffd88f" };
  // Lanterns of different sizes share their two gradients: e.define returns the known id for equal
  // content, and the gradients stretch to the shape they fill.
  const lantern = (x: number, y: number, size: number) =>
    circle(x, y, size * 3.2, e.round([0, "#ffb15a", 0.4], [1, "#ffb15a", 0])) +
    `<ellipse cx="${r(x)}" cy="${r(y)}" rx="${r(size)}" ry="${r(size * 0.84)}" fill="${e.round([0, "#ffd98a"], [0.5, "#f0643c"], [1, red])}"/>` +
    rect(x - size * 0.4, y - size, size * 0.8, size * 0.2, "#e8c26a") +
    rect(x - size * 0.4, y + size * 0.8, size * 0.8, size * 0.2, "#e8c26a") +
    stroke(
      `M${r(x)} ${r(y - size)}v${r(-size * 0.7)}M${r(x)} ${r(y + size)}v${r(size * 1.1)}`,
      "#e8c26a",
      size * 0.07,
    );
  // The middle path and the two side grounds have the same slanted edges, 0.42 to 0.22 and 0.58 to
  // 0.78 of the width, so move them together.
  return (
    sky(e, [0, "#152a4a"], [0.4, "#3a4a74"], [0.62, "#b8685e"], [0.8, "#f1b06f"]) +
    moon(e, e.W * 0.5, e.H * 0.27, e.u * 120, "#fff0cc", "#ffd08a") +
    peaks(e, {
      base: e.H * 0.72,
      height: e.H * 0.3,
      colour: "#4a5076",
      haze: "#c98268",
      count: 9,
      steep: 1.3,
    }) +
    haze(e, e.H * 0.66, e.H * 0.2, "#f3b078", 0.6) +
    [0.12, 0.27, 0.73, 0.88]
      .map((x, i) =>
        at(
          e.W * x,
          e.H * 0.76,
          e.u * (i % 3 ? 1.8 : 2.2),
          pagoda(e, { ...coat, wall: "#7d3436", roof: "#29506a" }, 2),
        ),
      )
      .join("") +
    at(e.W * 0.5, e.H * 0.8, e.u * 4.1, pagoda(e, coat, 3)) +
    path(
      `M${r(e.W * 0.42)} ${r(e.H * 0.79)}H${r(e.W * 0.58)}L${r(e.W * 0.78)} ${r(e.H)}H${r(e.W * 0.22)}Z`,
      e.down([0, "#e8b98a"], [1, "#5c2f30"]),
    ) +
    path(
      `M0 ${r(e.H * 0.8)}H${r(e.W * 0.42)}L${r(e.W * 0.22)} ${r(e.H)}H0ZM${r(e.W)} ${r(e.H * 0.8)}H${r(e.W * 0.58)}L${r(e.W * 0.78)} ${r(e.H)}H${r(e.W)}Z`,
      e.down([0, "#6c3434"], [1, "#26161f"]),
    ) +
    stroke(
      times(9, (i) => {
        // The power of 1.6 packs the far lines closely and spreads the near ones. Using it for the
        // width too keeps their ends along the slanted sides: at i = 3 the power gives 0.17, so
        // the line lies at about 0.83 of the height with a half width of 0.11.
        const y = e.H * (0.8 + 0.2 * (i / 9) ** 1.6);
        const half = e.W * (0.08 + 0.2 * (i / 9) ** 1.6);
        return `M${r(e.W / 2 - half)} ${r(y)}H${r(e.W / 2 + half)}`;
      }).join(""),
      "#5c2f30",
      2 * e.u,
      'opacity=".45"',
    ) +
    times(12, () =>
      lantern(
        e.W * e.random.between(0.05, 0.95),
        e.H * e.random.between(0.1, 0.5),
        e.u * e.random.between(7, 17),
      ),
    ).join("") +
    lantern(e.W * 0.07, e.H * 0.3, e.u * 50) +
    lantern(e.W * 0.94, e.H * 0.34, e.u * 42) +
    at(e.W * 0.5, e.stand(0.92), e.u * 2.2, swordsman({ body: "#2a1a2c", trim: accent, rim: "#ffdf9c" })) +
    glow(e, e.W / 2, e.H * 0.75, e.u * 260, "#ffcf86", 0.3) +
    specks(e, 70, "#ffd98a", 3, 0.2, 1)
  );
}
