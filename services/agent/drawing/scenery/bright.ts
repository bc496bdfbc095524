import { balloon, castle, cottage, sailingShip, school, windmill } from "./built.ts";
import { lighter, mix } from "./colour.ts";
import { at, circle, path, r, rect, shape, stroke, times, type Easel } from "./easel.ts";
import { birds } from "./east.ts";
import {
  cloud,
  grass,
  haze,
  land,
  palm,
  peaks,
  pines,
  rolling,
  sky,
  specks,
  sun,
  tree,
  water,
} from "./land.ts";
import { smallHero, student } from "./people.ts";

/** Clouds of a fine day, towering at the sides. */
const fineDay = (e: Easel, base: number, shadow = "#8fbfe6") =>
  cloud(e, e.W * 0.5, base - 20 * e.u, e.W * 0.5, "#ffffff", shadow, 0.75) +
  cloud(e, e.W * 0.12, base - 60 * e.u, e.W * 0.52, "#ffffff", shadow) +
  cloud(e, e.W * 0.17, base - 150 * e.u, e.W * 0.28, "#ffffff", shadow) +
  cloud(e, e.W * 0.9, base - 30 * e.u, e.W * 0.46, "#ffffff", shadow) +
  cloud(e, e.W * 0.86, base - 130 * e.u, e.W * 0.3, "#ffffff", shadow);

/** Small blossoms strewn over the ground, larger in front. */
const flowers = (e: Easel, top: number, count: number, colours: readonly string[]) =>
  times(count, () => {
    const near = e.random();
    const s = e.u * (2 + near * 8);
    const [x, y] = [e.W * e.random(), top + (e.H - top) * near];
    return (
      [0, 1, 2, 3, 4]
        .map((i) =>
          circle(
            x + Math.cos(i * 1.257) * s * 0.7,
            y + Math.sin(i * 1.257) * s * 0.5,
            s * 0.48,
            colours[Math.floor(near * 97) % colours.length] ?? "#fff",
          ),
        )
        .join("") + circle(x, y, s * 0.3, "#ffd75e")
    );
  }).join("");

export function farm(e: Easel, accent: string) {
  const far = rolling(e, e.H * 0.58, 26 * e.u);
  const middle = rolling(e, e.H * 0.66, 22 * e.u);
  const near = e.H * 0.76;
  const rows = times(17, (i) => {
    const place = (i - 8) / 8;
    const x = (k: number) => e.W * 0.5 + place * e.W * (0.13 + k * 0.75);
    const y = (k: number) => near + (e.H - near) * k;
    return (
      path(
        shape([x(0), y(0)], [x(0) + 16 * e.u, y(0)], [x(1) + 70 * e.u, y(1)], [x(1), y(1)]),
        "#7a4c31",
        'opacity=".8"',
      ) +
      times(13, (j) => {
        const k = (j / 12) ** 1.7;
        const s = e.u * (6 + k * 27);
        const [cx, cy] = [x(k) + (8 + k * 27) * e.u, y(k)];
        return (
          path(
            `M${r(cx)} ${r(cy)}q${r(-s * 1.3)} ${r(-s * 0.4)} ${r(-s * 1.1)} ${r(-s * 1.2)}q${r(s * 0.9)} 0 ${r(s * 1.1)} ${r(s * 0.8)}q${r(-s * 0.3)} ${r(-s * 1.2)} ${r(s * 0.1)} ${r(-s * 1.6)}q${r(s * 0.5)} ${r(s * 0.6)} ${r(s * 0.1)} ${r(s * 1.5)}q${r(s * 0.3)} ${r(-s * 0.8)} ${r(s * 1.1)} ${r(-s * 0.7)}q${r(s * 0.1)} ${r(s * 0.9)} ${r(-s * 1.3)} ${r(s * 1.2)}Z`,
            j % 2 ? "#5fa83f" : "#7cc04e",
          ) +
          ((i + j) % 4 === 0
            ? circle(cx + s * 0.2, cy - s * 0.3, s * 0.36, i % 2 ? "#f2653d" : "#ffb52e")
            : "")
        );
      }).join("")
    );
  });
  const post = times(e.W / (64 * e.u) + 1, (i) =>
    rect(i * 64 * e.u, near - 52 * e.u, 11 * e.u, 62 * e.u, "#f7ead0", `rx="${r(3 * e.u)}"`),
  );
  return (
    sky(e, [0, "#3f9be0"], [0.36, "#97d4f4"], [0.56, "#f3f6d8"]) +
    sun(e, e.W * 0.36, e.H * 0.17, e.u * 50, "#fffbe2", "#fff0b0") +
    fineDay(e, e.H * 0.46) +
    peaks(e, {
      base: e.H * 0.63,
      height: e.H * 0.17,
      colour: "#86b8c9",
      haze: "#cfe6cf",
      count: 8,
      gap: 0.6,
    }) +
    land(e, far, "#b7d982", "#7fb65a") +
    pines(e, far, "#6ea267", 46 * e.u, 70, 0.1) +
    land(e, middle, "#9ccf62", "#5d9c45") +
    [0.03, 0.1, 0.2, 0.44, 0.8, 0.9, 0.98]
      .map((x, i) =>
        tree(
          e,
          e.W * x,
          middle(e.W * x) + 10 * e.u,
          e.u * e.random.between(120, 210),
          "#6d4a35",
          i % 3 ? "#4f9a49" : "#f0a24a",
        ),
      )
      .join("") +
    at(
      e.W * (e.upright ? 0.2 : 0.33),
      e.H * 0.71,
      e.u * 2.5,
      windmill(e, { wall: "#f4e6cb", roof: "#cf5a44", lamp: "#7fc4e6", rim: "#ffffff" }),
    ) +
    at(
      e.W * (e.upright ? 0.62 : 0.56),
      e.H * 0.755,
      e.u * 3.1,
      cottage(e, { wall: "#f6e2ba", roof: mix("#d9573f", accent, 0.15), lamp: "#a9dcf2", rim: "#ffe9b8" }),
    ) +
    tree(e, e.W * (e.upright ? 0.93 : 0.7), e.H * 0.765, e.u * 330, "#74503a", "#59a84a", 0.02) +
    post.join("") +
    rect(0, near - 42 * e.u, e.W, 9 * e.u, "#f7ead0") +
    rect(0, near - 20 * e.u, e.W, 9 * e.u, "#e6d3ae") +
    rect(0, near, e.W, e.H - near, e.down([0, "#a9724a"], [1, "#74452c"])) +
    rows.join("") +
    birds(e, e.W * 0.58, e.H * 0.2, "#ffffff", 5) +
    specks(e, 40, "#fff6c0", 3.4, 0.3, 1)
  );
}

export function campus(e: Easel, accent: string) {
  const lawn = e.H * 0.7;
  const bloom = "#ffb3c9";
  return (
    sky(e, [0, "#2f8fe0"], [0.4, "#8fd0f7"], [0.66, "#eaf8ff"]) +
    sun(e, e.W * 0.66, e.H * 0.13, e.u * 44, "#ffffff", "#fff6cf") +
    fineDay(e, e.H * 0.44, "#8ec0ea") +
    haze(e, e.H * 0.6, e.H * 0.2, "#ffffff", 0.6) +
    times(12, (i) =>
      tree(e, e.W * (i / 11), lawn, e.u * e.random.between(110, 170), "#6b5a50", "#6fb56a"),
    ).join("") +
    at(
      e.W * 0.5,
      lawn + 6 * e.u,
      e.u * 3.5,
      school(e, { wall: "#f2e6d4", roof: mix("#4d7fb8", accent, 0.2), lamp: "#8cc8ee", rim: "#ffffff" }),
    ) +
    rect(0, lawn, e.W, e.H - lawn, e.down([0, "#a8d977"], [1, "#4c9a55"])) +
    path(
      shape([e.W * 0.47, lawn], [e.W * 0.53, lawn], [e.W * 0.74, e.H], [e.W * 0.26, e.H]),
      e.down([0, "#fbf0dc"], [1, "#d9c3a6"]),
    ) +
    stroke(
      times(9, (i) => {
        const k = (i / 9) ** 1.7;
        return `M${r(e.W * (0.47 - 0.21 * k))} ${r(lawn + (e.H - lawn) * k)}H${r(e.W * (0.53 + 0.21 * k))}`;
      }).join(""),
      "#c9ae8c",
      2 * e.u,
      'opacity=".5"',
    ) +
    path(
      times(9, () => {
        const k = e.random.between(0.1, 0.95);
        const s = e.u * (60 + 170 * k);
        const x = e.W * e.random.between(0.1, 0.9);
        const y = lawn + (e.H - lawn) * k;
        return `M${r(x - s)} ${r(y)}q${r(s)} ${r(-s * 0.2)} ${r(s * 2)} 0q${r(-s)} ${r(s * 0.2)} ${r(-s * 2)} 0Z`;
      }).join(""),
      "#2f6a58",
      'opacity=".18"',
    ) +
    [
      [0.235, 300, 0.06],
      [0.765, 300, -0.06],
      [0.05, 640, 0.16],
      [0.95, 640, -0.16],
    ]
      .map(([x = 0, tall = 0, lean], i) =>
        tree(e, e.W * x, lawn + (i < 2 ? 40 : 250) * e.u, e.u * tall, "#6b4a4a", bloom, lean),
      )
      .join("") +
    at(
      e.W * 0.5,
      e.stand(0.91),
      e.u * 3,
      `<ellipse cx="12" cy="0" rx="34" ry="4" fill="#5d4a4a" opacity=".3"/>${student({ body: mix("#2f4f86", accent, 0.2), trim: "#e0565b", rim: "#ffffff" })}`,
    ) +
    specks(e, 110, "#ffc4d6", 5, 0.05, 1)
  );
}

export function openSea(e: Easel, accent: string) {
  const horizon = e.H * 0.58;
  const swell = (y: number, rise: number, colour: string, deep: string) => {
    const top = rolling(e, y, rise);
    const crest = times(
      97,
      (i) =>
        `${i ? "L" : "M"}${r((i / 96) * e.W)} ${r(top((i / 96) * e.W) - Math.abs(Math.sin(i * 0.55)) * rise * 0.6)}`,
    ).join("");
    return (
      path(`${crest}V${r(e.H)}H0Z`, e.down([0, colour], [1, deep])) +
      stroke(crest, "#ffffff", 3 * e.u, 'opacity=".7"') +
      stroke(
        times(
          26,
          () =>
            `M${r(e.W * e.random())} ${r(y + rise * e.random.between(1, 6))}q${r(30 * e.u)} ${r(-10 * e.u)} ${r(80 * e.u)} 0`,
        ).join(""),
        "#ffffff",
        2.4 * e.u,
        'opacity=".35"',
      )
    );
  };
  return (
    sky(e, [0, "#1c6fb4"], [0.3, "#6dbce2"], [0.5, "#ffe7bd"], [0.58, "#ffd093"]) +
    sun(e, e.W * 0.44, horizon - 96 * e.u, e.u * 70, "#fff8dc", "#ffdf9a") +
    fineDay(e, e.H * 0.5, "#86abcb") +
    peaks(e, {
      base: horizon + 3,
      height: e.H * 0.14,
      colour: "#5f9aa8",
      haze: "#e6d3b0",
      count: 10,
      gap: 1,
    }) +
    water(e, horizon, "#74bcc9", "#0f4d77", "#fff2c9") +
    at(
      e.W * 0.22,
      horizon + 14 * e.u,
      e.u * 0.55,
      sailingShip(e, { wall: "#5a6f7a", roof: "#e9e6d6", lamp: "#e98a5b", rim: "#fff" }),
    ) +
    swell(e.H * 0.74, 12 * e.u, "#3c9dba", "#125a86") +
    at(
      e.W * 0.53,
      e.H * 0.79,
      e.u * 4.9,
      `<g transform="rotate(-3)">${sailingShip(e, { wall: "#7c4a30", roof: "#f7ecd2", lamp: mix("#d9433a", accent, 0.25), rim: "#ffd98f" })}</g>`,
    ) +
    swell(e.H * 0.785, 15 * e.u, "#2b8db2", "#0e4a74") +
    swell(e.H * 0.9, 26 * e.u, "#17709b", "#07304f") +
    birds(e, e.W * 0.64, e.H * 0.26, "#ffffff", 8) +
    birds(e, e.W * 0.24, e.H * 0.36, "#ffffff", 4) +
    specks(e, 50, "#ffffff", 3, 0.7, 1)
  );
}

export function lagoon(e: Easel, accent: string) {
  const horizon = e.H * 0.54;
  const beach = rolling(e, e.H * 0.8, 22 * e.u);
  return (
    sky(e, [0, "#1fa2dc"], [0.36, "#8ae0ee"], [0.54, "#fdf3cf"]) +
    sun(e, e.W * 0.6, e.H * 0.2, e.u * 56, "#fffce6", "#fff0b4") +
    fineDay(e, horizon - 30 * e.u, "#8fd0e2") +
    water(e, horizon, "#5fd6d6", "#1294b4", "#ffffff") +
    `<ellipse cx="${r(e.W * 0.5)}" cy="${r(horizon + 66 * e.u)}" rx="${r(e.u * 440)}" ry="${r(e.u * 36)}" fill="#fbe6b0"/><ellipse cx="${r(e.W * 0.5)}" cy="${r(horizon + 44 * e.u)}" rx="${r(e.u * 350)}" ry="${r(e.u * 46)}" fill="#6cbc5c"/>` +
    [
      [-270, 210, -0.2],
      [-170, 270, 0.12],
      [240, 260, 0.18],
      [310, 180, 0.3],
    ]
      .map(([x = 0, tall = 0, lean = 0]) =>
        palm(e, e.W * 0.5 + x * e.u, horizon + 46 * e.u, tall * e.u, lean),
      )
      .join("") +
    at(
      e.W * 0.5,
      horizon + 56 * e.u,
      e.u * 2.5,
      cottage(e, { wall: "#f2d49a", roof: mix("#e2805a", accent, 0.2), lamp: "#5fc3dc", rim: "#fff" }),
    ) +
    at(
      e.W * 0.8,
      e.H * 0.68,
      e.u * 1.15,
      sailingShip(e, { wall: "#8a5236", roof: "#fff4dc", lamp: "#ff6f5b", rim: "#ffe0a0" }),
    ) +
    land(e, beach, "#fdebbd", "#e3b878") +
    stroke(
      times(61, (i) => `${i ? "L" : "M"}${r((i / 60) * e.W)} ${r(beach((i / 60) * e.W) - 5 * e.u)}`).join(""),
      "#ffffff",
      12 * e.u,
      'opacity=".75"',
    ) +
    palm(e, e.W * 0.03, e.H * 0.98, e.u * 620, 0.2) +
    palm(e, e.W * 0.985, e.H * 0.99, e.u * 560, -0.2) +
    birds(e, e.W * 0.36, e.H * 0.24, "#ffffff", 6) +
    specks(e, 50, "#ffffff", 3, 0.5, 1)
  );
}

export function sweetLand(e: Easel, accent: string) {
  const hillFar = rolling(e, e.H * 0.6, 40 * e.u);
  const hillNear = rolling(e, e.H * 0.74, 24 * e.u);
  const lolly = (x: number, y: number, s: number, colour: string) => {
    const swirl = times(
      6,
      (i) =>
        `<path d="M0 0Q${r(22 * s)} ${r(-16 * s)} ${r(9 * s)} ${r(-38 * s)}A${r(39 * s)} ${r(39 * s)} 0 0 1 ${r(31 * s)} ${r(-24 * s)}Q${r(30 * s)} ${r(-2 * s)} 0 0Z" fill="#fff" opacity=".75" transform="rotate(${i * 60})"/>`,
    ).join("");
    return `<g transform="translate(${r(x)} ${r(y)})">${rect(-4 * s, -90 * s, 8 * s, 92 * s, "#fff7ee", `rx="${r(4 * s)}"`)}<g transform="translate(0 ${r(-108 * s)})">${circle(0, 0, 40 * s, colour, `stroke="#ffffff" stroke-width="${r(5 * s)}"`)}${swirl}${circle(-14 * s, -16 * s, 8 * s, "#fff", 'opacity=".6"')}</g></g>`;
  };
  const bush = (x: number, y: number, s: number, colour: string) =>
    path(
      `M${r(x - 70 * s)} ${r(y)}a${r(30 * s)} ${r(30 * s)} 0 0 1 ${r(28 * s)} ${r(-44 * s)}a${r(40 * s)} ${r(40 * s)} 0 0 1 ${r(76 * s)} ${r(-2 * s)}a${r(30 * s)} ${r(30 * s)} 0 0 1 ${r(34 * s)} ${r(46 * s)}Z`,
      e.down([0, lighter(colour, 0.35)], [1, colour]),
    );
  const rainbow = ["#ff8f9c", "#ffc38a", "#fff1a0", "#a8e8b0", "#9fd6ff", "#cdb4ff"].map(
    (colour, i) =>
      `<ellipse cx="${r(e.W / 2)}" cy="${r(e.H * 0.66)}" rx="${r(e.u * (620 - i * 21))}" ry="${r(e.u * (480 - i * 21))}" fill="none" stroke="${colour}" stroke-width="${r(22 * e.u)}" opacity=".62"/>`,
  );
  return (
    sky(e, [0, "#6fc3ff"], [0.4, "#bfe6ff"], [0.64, "#ffe3ee"]) +
    sun(e, e.W * 0.5, e.H * 0.24, e.u * 46, "#fffbe6", "#fff3bf") +
    rainbow.join("") +
    fineDay(e, e.H * 0.52, "#f3c3e0") +
    land(e, hillFar, "#bfeaa0", "#86cf8c") +
    times(9, (i) => {
      const x = e.W * (0.04 + i * 0.115);
      return bush(
        x,
        hillFar(x) + 12 * e.u,
        e.u * e.random.between(0.6, 1.1),
        ["#ffb0c8", "#9fdc9a", "#ffd590"][i % 3] ?? "#9fdc9a",
      );
    }).join("") +
    at(
      e.W * 0.5,
      e.H * 0.69,
      e.u * 3.5,
      castle(e, { wall: "#ffd6e2", roof: mix("#ff7f9f", accent, 0.25), lamp: "#7fc9f0", rim: "#ffffff" }),
    ) +
    land(e, hillNear, "#9fe08a", "#4fae74") +
    path(
      `M${r(e.W * 0.488)} ${r(e.H * 0.7)}C${r(e.W * 0.44)} ${r(e.H * 0.8)} ${r(e.W * 0.6)} ${r(e.H * 0.84)} ${r(e.W * 0.36)} ${r(e.H)}H${r(e.W * 0.66)}C${r(e.W * 0.68)} ${r(e.H * 0.86)} ${r(e.W * 0.5)} ${r(e.H * 0.8)} ${r(e.W * 0.512)} ${r(e.H * 0.7)}Z`,
      e.down([0, "#fff1cf"], [1, "#ffd69a"]),
    ) +
    at(e.W * 0.28, e.H * 0.4, e.u * 1.25, balloon("#ff9a76")) +
    at(e.W * 0.74, e.H * 0.33, e.u * 0.85, balloon("#8fa8ff")) +
    [
      [0.07, 0.95, 2, "#ff87a8"],
      [0.145, 0.9, 1.3, "#ffc04f"],
      [0.93, 0.95, 2.1, "#76c6ff"],
      [0.86, 0.89, 1.3, "#b794ff"],
    ]
      .map(([x, y, s, colour]) => lolly(e.W * Number(x), e.H * Number(y), e.u * Number(s), String(colour)))
      .join("") +
    flowers(e, e.H * 0.8, 90, ["#ffffff", "#ffb3cf", "#fff0a0"]) +
    at(
      e.W * 0.5,
      e.stand(e.upright ? 0.88 : 0.93),
      e.u * 2.1,
      `<ellipse cx="0" cy="0" rx="38" ry="6" fill="#2f7a55" opacity=".35"/>${smallHero({ body: "#5aa9ec", trim: mix("#ff6b6b", accent, 0.3), rim: "#ffffff" })}`,
    ) +
    specks(e, 60, "#ffffff", 4)
  );
}

/** Blocks of earth to jump over. */
export function blockWorld(e: Easel, accent: string) {
  const size = 60 * e.u;
  const columns = Math.ceil(e.W / size);
  const step = (i: number) =>
    Math.round(e.stand(0.84) / size) -
    (i < columns * 0.14 ? 2 : i < columns * 0.25 ? 1 : i > columns * 0.86 ? 3 : i > columns * 0.75 ? 1 : 0);
  const block = (x: number, y: number, top: boolean) =>
    rect(x, y, size + 1, size + 1, top ? "#a8683c" : "#8a5230") +
    rect(x + size * 0.1, y + size * 0.55, size * 0.2, size * 0.1, "#6b3d24") +
    rect(x + size * 0.6, y + size * 0.75, size * 0.25, size * 0.1, "#6b3d24") +
    rect(x + size * 0.5, y + size * 0.4, size * 0.1, size * 0.1, "#c58752") +
    (top
      ? rect(x, y, size + 1, size * 0.3, "#6cc24a") +
        rect(x, y, size + 1, size * 0.1, "#a6e36a") +
        [0.1, 0.4, 0.8]
          .map((k, i) =>
            rect(x + k * size, y + size * 0.3, size * 0.1, size * (0.1 + (i % 2) * 0.1), "#4b9a3c"),
          )
          .join("")
      : "");
  const ground = times(columns + 1, (i) =>
    times(12, (k) => {
      const y = (step(i) + k) * size;
      return y < e.H ? block(i * size, y, k === 0) : "";
    }).join(""),
  );
  const chest = (x: number, y: number) =>
    rect(x + size * 0.1, y - size * 0.7, size * 0.8, size * 0.7, "#a3562b") +
    rect(x + size * 0.1, y - size * 0.7, size * 0.8, size * 0.14, "#d98a45") +
    rect(x, y - size * 0.42, size, size * 0.12, "#f2c14e") +
    rect(x + size * 0.4, y - size * 0.5, size * 0.2, size * 0.28, "#ffe99a");
  const coin = (x: number, y: number) =>
    circle(x, y, size * 0.27, "#ffcf3f", `stroke="#a8651c" stroke-width="${r(size * 0.07)}"`) +
    rect(x - size * 0.05, y - size * 0.14, size * 0.1, size * 0.28, "#fff3b0");
  const high = step(Math.floor(columns * 0.5)) * size;
  const middle = Math.floor(columns / 2) * size;
  return (
    sky(e, [0, "#3f7fd6"], [0.4, "#76c3ee"], [0.7, "#d6f3e6"]) +
    sun(e, e.W * 0.66, e.H * 0.18, e.u * 56, "#fff6bd", "#fff0a0") +
    fineDay(e, e.H * 0.5, "#8cbfe6") +
    peaks(e, {
      base: e.H * 0.84,
      height: e.H * 0.36,
      colour: "#6fa7c9",
      haze: "#bfe3d8",
      count: 8,
      snow: "#ffffff",
      gap: 0.4,
    }) +
    land(e, rolling(e, e.H * 0.69, 40 * e.u), "#7fc57a", "#4d9a6a") +
    at(
      e.W * 0.66,
      e.H * 0.72,
      e.u * 2.4,
      castle(e, { wall: "#c7bfd2", roof: mix("#d9574f", accent, 0.2), lamp: "#ffe38a", rim: "#ffffff" }),
    ) +
    pines(e, rolling(e, e.H * 0.77, 12 * e.u), "#357a5a", 120 * e.u, 46, 0.2) +
    grass(e, () => e.H * 0.85, "#357a5a", 60 * e.u, 120) +
    [-6, -5, -4, 4, 5, 6].map((i) => block(middle + i * size, high - size * (i < 0 ? 3 : 4), true)).join("") +
    [-6, -5, -4, 4, 6]
      .map((i) => coin(middle + (i + 0.5) * size, high - size * (i < 0 ? 3.6 : 4.6)))
      .join("") +
    chest(middle + 5 * size, high - size * 4) +
    ground.join("") +
    at(
      middle + size / 2,
      high,
      e.u * 1.7,
      smallHero({ body: "#4a7fd6", trim: mix("#d94a4a", accent, 0.25), rim: "#ffffff" }),
    )
  );
}
