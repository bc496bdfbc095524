import { castle, cottage, manor } from "./built.ts";
import { darker, lighter, mix } from "./colour.ts";
import { at, circle, path, r, shape, stroke, times, type Easel } from "./easel.ts";
import { birds } from "./east.ts";
import {
  cloud,
  crag,
  glow,
  grass,
  haze,
  land,
  ledge,
  mist,
  moon,
  peak,
  peaks,
  pine,
  pines,
  rays,
  rolling,
  sky,
  specks,
  stars,
  sun,
  tree,
  water,
} from "./land.ts";
import { knight, lanternBearer, mage } from "./people.ts";

/** Wings spread, seen against the sky; about 200 wide. */
const dragon = (colour: string, rim: string) => {
  const wing =
    "M4-6C-14-30-34-52-66-66C-62-56-66-48-74-42C-84-50-96-50-108-44C-94-38-88-30-88-20C-76-24-66-20-58-12C-50-18-42-16-36-8C-28-12-18-8-8 2Z";
  const body =
    "M-10 2C0-10 18-14 34-20C46-26 54-36 66-40L74-46 73-39 84-38 92-32 82-28 72-30C64-24 58-12 46-4C34 6 16 8 4 8C-14 12-34 18-50 32C-60 42-72 46-84 42L-96 48-90 38-98 32-84 36C-70 36-60 26-50 18C-38 8-22 6-10 2Z";
  return `<g transform="translate(1 -1.4)">${path(wing + body, rim)}</g>${path(wing, mix(colour, rim, 0.12))}${stroke("M4-6C-20-24-46-34-74-42M4-4C-24-14-56-20-88-20M0-2C-20-6-40-10-58-12", colour, 1.4)}<g transform="translate(8 -6) rotate(24) scale(.92 1)">${path(wing, colour)}</g>${path(body, colour)}`;
};

export function kingdom(e: Easel, accent: string) {
  const gold = "#ffd491";
  const hall = { wall: "#8a7f94", roof: "#3b5684", lamp: "#ffd98c", rim: "#ffe0b0" };
  const x = e.W * (e.upright ? 0.58 : 0.62);
  const hill = e.H * 0.62;
  const meadow = rolling(e, e.H * 0.78, 26 * e.u);
  return (
    sky(e, [0, "#2c4474"], [0.3, "#7c7ba6"], [0.5, "#eda98a"], [0.68, "#ffdba4"]) +
    sun(e, e.W * 0.48, e.H * 0.47, e.u * 60, "#fff3d0", "#ffbe78") +
    cloud(e, e.W * 0.14, e.H * 0.26, e.W * 0.5, "#ffc9a0", "#7d6d96", 0.8) +
    cloud(e, e.W * 0.86, e.H * 0.2, e.W * 0.52, "#ffd0a8", "#6f6a98", 0.8) +
    peaks(e, {
      base: e.H * 0.72,
      height: e.H * 0.4,
      colour: "#7d7ca4",
      haze: "#f3c6a4",
      count: 9,
      snow: "#ffe9d6",
      gap: 0.7,
    }) +
    haze(e, e.H * 0.66, e.H * 0.16, "#ffd9ae", 0.7) +
    peaks(e, {
      base: e.H * 0.8,
      height: e.H * 0.24,
      colour: "#55648a",
      haze: "#c99c94",
      count: 7,
      gap: 0.75,
    }) +
    peak(e, {
      x,
      base: e.H * 0.86,
      width: e.u * 900,
      height: e.H * 0.86 - hill + 12 * e.u,
      colour: "#4d5a70",
      haze: "#8b7f80",
      steep: 1.35,
    }) +
    at(x, hill + 34 * e.u, e.u * 3.1, castle(e, hall)) +
    rays(e, "#fff0cc", 0.34) +
    mist(e, e.H * 0.66, e.H * 0.14, "#ffd8b0", 0.5) +
    pines(e, meadow, "#39485a", 92 * e.u, 110, 0.2) +
    land(e, meadow, "#5d6a52", "#1c2733") +
    at(e.W * (e.upright ? 0.3 : 0.33), e.H * 0.25, e.u * 1.35, dragon("#2b3050", gold)) +
    birds(e, e.W * 0.66, e.H * 0.3, "#44496b", 5) +
    grass(e, meadow, "#46543f", 26 * e.u) +
    ledge(e, e.W * 0.43, e.stand(0.87), e.u * 520, "#3a4150") +
    at(
      e.W * 0.43,
      e.stand(0.876),
      e.u * 2.8,
      knight({ body: "#252b40", trim: mix("#9a2f35", accent, 0.25), rim: gold }),
    ) +
    grass(e, () => e.H * 1.01, "#141c26", 90 * e.u, 260) +
    specks(e, 46, "#ffe6b0", 2.6, 0.4, 1)
  );
}

export function abyss(e: Easel, accent: string) {
  const blood = "#d8402e";
  const hall = { wall: "#2a2330", roof: "#1a1520", lamp: "#ff9a4d", rim: "#c4554a" };
  const x = e.W * 0.52;
  const ground = rolling(e, e.H * 0.83, 16 * e.u);
  return (
    sky(e, [0, "#0d0a13"], [0.35, "#301722"], [0.62, "#7a2a2a"], [0.8, "#b4553a"]) +
    moon(e, x, e.H * 0.31, e.u * 170, "#f2a07a", blood) +
    cloud(e, e.W * 0.16, e.H * 0.24, e.W * 0.6, "#4a2430", "#150d17", 0.85) +
    cloud(e, e.W * 0.88, e.H * 0.2, e.W * 0.6, "#4a2430", "#150d17", 0.85) +
    peaks(e, {
      base: e.H * 0.78,
      height: e.H * 0.5,
      colour: "#4a2632",
      haze: "#9a4636",
      count: 11,
      steep: 1.9,
      gap: 0.75,
    }) +
    haze(e, e.H * 0.7, e.H * 0.16, "#c25c3e", 0.5) +
    peak(e, {
      x,
      base: e.H * 0.88,
      width: e.u * 820,
      height: e.H * 0.3,
      colour: "#2a1c26",
      haze: "#5c2c2c",
      steep: 1.5,
    }) +
    at(x, e.H * 0.62, e.u * 3.3, castle(e, hall)) +
    peaks(e, {
      base: e.H * 0.9,
      height: e.H * 0.34,
      colour: "#1f1620",
      haze: "#3c1e24",
      count: 8,
      steep: 2.2,
      gap: 0.98,
    }) +
    mist(e, e.H * 0.7, e.H * 0.14, "#a4503c", 0.42) +
    land(e, ground, "#241820", "#08060a") +
    times(9, (i) => {
      const gx = e.W * (0.08 + i * 0.105 + e.random.between(-0.02, 0.02));
      const s = e.u * e.random.between(0.8, 1.4);
      return at(
        gx,
        ground(gx) + 8 * e.u,
        s,
        i % 3
          ? path("M-14 0V-34Q0-50 14-34V0Z", "#151017") + stroke("M-14-34Q0-50 14-34", "#8a3a34", 1.6)
          : stroke("M0 0V-56M-15-40H15", "#151017", 7),
      );
    }).join("") +
    tree(e, e.W * 0.05, e.H * 0.98, e.u * 640, "#0a070c", undefined, 0.16) +
    tree(e, e.W * 0.955, e.H * 0.99, e.u * 560, "#0a070c", undefined, -0.18) +
    birds(e, e.W * 0.33, e.H * 0.36, "#120c14", 8) +
    ledge(e, x, e.stand(0.875), e.u * 480, "#1b141c") +
    at(
      x,
      e.stand(0.88),
      e.u * 2.9,
      knight({ body: "#0f0c13", trim: mix("#5d1a22", accent, 0.15), rim: "#ff9166" }),
    ) +
    specks(e, 130, "#ff9a55", 2.6, 0.3, 1)
  );
}

export function haunted(e: Easel, accent: string) {
  const pale = "#b9d3c0";
  const hall = { wall: "#1c2629", roof: "#11191c", lamp: "#ffc765", rim: "#8fb3a6" };
  const x = e.W * (e.upright ? 0.54 : 0.58);
  const hill = (at: number) => e.H * 0.7 - Math.exp(-(((at - x) / (e.u * 330)) ** 2)) * e.H * 0.12;
  const yard = rolling(e, e.stand(0.87), 10 * e.u);
  const fence = times(e.W / (26 * e.u), (i) => {
    const px = i * 26 * e.u;
    return Math.abs(px - e.W * 0.44) < 120 * e.u
      ? ""
      : `M${r(px)} ${r(yard(px) + 20 * e.u)}V${r(yard(px) - 76 * e.u)}l${r(-5 * e.u)} ${r(10 * e.u)}M${r(px)} ${r(yard(px) - 76 * e.u)}l${r(5 * e.u)} ${r(10 * e.u)}M${r(px)} ${r(yard(px) - 56 * e.u)}h${r(26 * e.u)}M${r(px)} ${r(yard(px) - 10 * e.u)}h${r(26 * e.u)}`;
  });
  return (
    sky(e, [0, "#0a1216"], [0.4, "#21383a"], [0.68, "#5e7f74"]) +
    moon(e, e.W * 0.46, e.H * 0.25, e.u * 110, "#e6f0d8", "#9cc4ae") +
    cloud(e, e.W * 0.32, e.H * 0.3, e.W * 0.5, "#54716c", "#16262a", 0.7) +
    cloud(e, e.W * 0.86, e.H * 0.2, e.W * 0.5, "#3f5a58", "#132024", 0.7) +
    path(pinesBehind(e, e.H * 0.72, 150 * e.u, 90), "#35504d") +
    haze(e, e.H * 0.66, e.H * 0.18, pale, 0.42) +
    land(e, hill, "#24383a", "#0d1618") +
    at(x, hill(x) + 5 * e.u, e.u * 3.3, manor(e, hall)) +
    glow(e, x, hill(x) - 190 * e.u, 130 * e.u, "#ffc765", 0.35) +
    path(
      `M${r(x - 14 * e.u)} ${r(hill(x))}C${r(x - 120 * e.u)} ${r(e.H * 0.7)} ${r(x + 60 * e.u)} ${r(e.H * 0.76)} ${r(e.W * 0.4)} ${r(e.H)}H${r(e.W * 0.56)}C${r(x + 130 * e.u)} ${r(e.H * 0.76)} ${r(x - 40 * e.u)} ${r(e.H * 0.68)} ${r(x + 20 * e.u)} ${r(hill(x))}Z`,
      e.down([0, "#6a8378", 0.4], [1, "#8ba394", 0.5]),
    ) +
    haze(e, e.H * 0.8, e.H * 0.16, pale, 0.34) +
    tree(e, e.W * 0.07, e.H * 0.99, e.u * 700, "#070c0e", undefined, 0.2) +
    tree(e, e.W * 0.94, e.H * 0.99, e.u * 640, "#070c0e", undefined, -0.22) +
    stroke(fence.join(""), "#070c0e", 4 * e.u) +
    land(e, yard, "#10191b", "#040708") +
    grass(e, yard, "#10191b", 34 * e.u, 320) +
    birds(e, e.W * 0.62, e.H * 0.24, "#0a1214", 6) +
    at(
      e.W * 0.44,
      e.stand(0.9),
      e.u * 2.5,
      lanternBearer({ body: mix("#162125", accent, 0.08), trim: "#3a4a48", rim: "#ffcf7a" }),
    ) +
    haze(e, e.H * 0.95, e.H * 0.1, pale, 0.2)
  );
}

const pinesBehind = (e: Easel, y: number, tall: number, count: number) =>
  times(count, (i) => pine(e, (e.W * (i + e.random())) / count, y, tall * e.random.between(0.6, 1.15))).join(
    "",
  );

export function frozen(e: Easel, accent: string) {
  const ice = "#dff3ff";
  const hall = { wall: "#86a9cc", roof: "#4d76a8", lamp: "#fff0b8", rim: "#ffffff" };
  const drift = rolling(e, e.H * 0.8, 26 * e.u);
  const veil = (y: number, colour: string) => {
    const wave = rolling(e, y, 60 * e.u);
    const strips = times(90, (i) => {
      const vx = (i / 90) * e.W;
      const tall = e.u * e.random.between(120, 260);
      return `M${r(vx)} ${r(wave(vx))}v${r(-tall)}h${r(e.W / 80)}V${r(wave(vx + e.W / 90))}Z`;
    });
    return path(strips.join(""), e.down([0, colour, 0], [1, colour, 0.55]), `filter="${e.blur(r(9 * e.u))}"`);
  };
  return (
    sky(e, [0, "#0e2348"], [0.4, "#2c5e94"], [0.66, "#a6d3ea"]) +
    stars(e, 220, e.H * 0.5) +
    veil(e.H * 0.33, "#7dffd0") +
    veil(e.H * 0.25, "#9fa8ff") +
    moon(e, e.W * 0.4, e.H * 0.22, e.u * 54, "#ffffff", "#bfe6ff") +
    peaks(e, {
      base: e.H * 0.74,
      height: e.H * 0.46,
      colour: "#6794bf",
      haze: "#c4e2f1",
      count: 9,
      snow: "#f7fcff",
      gap: 0.6,
    }) +
    haze(e, e.H * 0.68, e.H * 0.18, ice, 0.7) +
    peak(e, {
      x: e.W * 0.6,
      base: e.H * 0.84,
      width: e.u * 900,
      height: e.H * 0.24,
      colour: "#5f8cb8",
      haze: "#b5d6ea",
      snow: ice,
      steep: 1.3,
    }) +
    at(e.W * 0.6, e.H * 0.64, e.u * 2.8, castle(e, hall)) +
    mist(e, e.H * 0.64, e.H * 0.16, ice, 0.7) +
    pines(e, drift, "#3c6486", 120 * e.u, 90, 0.5) +
    land(e, drift, "#e9f6fd", "#6f9cc4") +
    times(9, (i) => {
      const cx = e.W * (i < 5 ? 0.01 + i * 0.045 : 0.8 + (i - 5) * 0.06);
      const tall = e.u * e.random.between(90, 280);
      const w = tall * 0.17;
      const lean = e.u * e.random.between(-40, 40);
      return (
        path(
          shape([cx - w, e.H], [cx - w + lean, e.H - tall * 0.8], [cx + lean, e.H - tall], [cx + w, e.H]),
          e.down([0, "#f2fbff"], [1, "#5c95c8"]),
        ) +
        path(
          shape([cx, e.H], [cx + lean, e.H - tall], [cx + w * 0.9 + lean, e.H - tall * 0.76], [cx + w, e.H]),
          "#3f74ab",
          'opacity=".55"',
        )
      );
    }).join("") +
    at(e.W * 0.43, e.stand(0.9), e.u * 2.7, mage({ body: "#24406b", trim: accent, rim: "#bff0ff" })) +
    specks(e, 170, "#ffffff", 3.2)
  );
}

export function oldWood(e: Easel, accent: string) {
  const floor = rolling(e, e.H * 0.8, 18 * e.u);
  const trunk = (x: number, width: number, colour: string) =>
    path(
      shape(
        ...crag(e, [x - width * 0.42, -10], [x - width * 0.5, e.H * 0.74], width * 0.06, 8),
        [x - width * 0.95, e.H * 0.86],
        [x - width * 1.1, e.H * 1.02],
        [x + width * 1.1, e.H * 1.02],
        [x + width * 0.95, e.H * 0.86],
        ...crag(e, [x + width * 0.5, e.H * 0.74], [x + width * 0.42, -10], width * 0.06, 8),
      ),
      e.across([0, darker(colour, 0.3)], [0.5, colour], [1, lighter(colour, 0.12)]),
    );
  const toadstool = (x: number, y: number, s: number, cap: string) =>
    glow(e, x, y - s * 50, s * 90, cap, 0.4) +
    at(
      x,
      y,
      s,
      path("M-7 0Q-3-24-5-40H5Q3-24 8 0Z", "#f7ead0") +
        path("M-36-38C-32-76 32-76 36-38C20-32-20-32-36-38Z", e.down([0, lighter(cap, 0.45)], [1, cap])) +
        circle(-13, -52, 5, "#fff4dc") +
        circle(9, -58, 4, "#fff4dc") +
        circle(19, -46, 4.4, "#fff4dc"),
    );
  return (
    sky(e, [0, "#1f5a54"], [0.4, "#7fc08a"], [0.64, "#f4f0b4"], [1, "#8fc084"]) +
    sun(e, e.W * 0.52, e.H * 0.3, e.u * 60, "#fffbe0", "#f9f0a8") +
    times(15, (i) => trunk(e.W * ((i + e.random.between(0.1, 0.9)) / 15), e.u * 32, "#7fb295")).join("") +
    haze(e, e.H * 0.56, e.H * 0.5, "#f2f2bf", 0.45) +
    [0.03, 0.14, 0.25, 0.33, 0.7, 0.78, 0.88, 0.98].map((x) => trunk(e.W * x, e.u * 58, "#47806f")).join("") +
    rays(e, "#fffbd2", 0.5) +
    land(e, floor, "#4f9465", "#173c3a") +
    at(
      e.W * 0.58,
      e.H * 0.81,
      e.u * 2.7,
      cottage(e, { wall: "#e5cfa0", roof: "#c05a48", lamp: "#ffe08a", rim: "#ffe9b8" }),
    ) +
    [0.05, 0.95].map((x) => trunk(e.W * x, e.u * 140, "#1f4744")).join("") +
    grass(e, floor, "#3c7f58", 34 * e.u, 380) +
    toadstool(e.W * 0.17, e.H * 0.9, e.u * 1.9, "#e8654f") +
    toadstool(e.W * 0.225, e.H * 0.92, e.u * 1.1, "#f2a24e") +
    toadstool(e.W * 0.83, e.H * 0.91, e.u * 1.7, "#6fb8e8") +
    toadstool(e.W * 0.78, e.H * 0.93, e.u * 1, "#b48ae8") +
    at(e.W * 0.42, e.stand(0.9), e.u * 2.2, mage({ body: "#27534f", trim: accent, rim: "#fff5b0" })) +
    grass(e, () => e.H * 1.01, "#0f2c2c", 120 * e.u, 260) +
    specks(e, 120, "#fffbb0", 4, 0.2, 1)
  );
}

export function cavern(e: Easel, accent: string) {
  const cold = "#6fe0f0";
  const mouth = e.H * 0.42;
  /** Rock that hangs or stands, longer towards the walls. */
  const teeth = (y: number, reach: number, colour: string, way: 1 | -1) => {
    let x = -20;
    let d = `M-20 ${way > 0 ? -20 : r(e.H + 20)}`;
    while (x < e.W + 20) {
      const wide = e.u * e.random.between(26, 120);
      const open = Math.sin(Math.min(1, Math.max(0, x / e.W)) * Math.PI) ** 0.7;
      const root = y + way * reach * (1 - open) * 1.5;
      const tip = root + way * wide * e.random.between(0.5, 2.6) * (1.1 - open * 0.5);
      d += `L${r(x)} ${r(root)}Q${r(x + wide * 0.36)} ${r(root + way * wide * 0.2)} ${r(x + wide * 0.46)} ${r(tip)}Q${r(x + wide * 0.62)} ${r(root + way * wide * 0.3)} ${r(x + wide)} ${r(root)}`;
      x += wide;
    }
    return path(`${d}V${way > 0 ? -20 : r(e.H + 20)}Z`, colour);
  };
  const crystal = (x: number, y: number, s: number, colour: string) =>
    glow(e, x, y - 40 * s, 190 * s, colour, 0.4) +
    at(
      x,
      y,
      s,
      [-34, -14, 12, 36]
        .map((lean, i) => {
          const tall = [52, 96, 78, 44][i] ?? 50;
          return (
            path(
              `M${lean * 0.5 - 9} 0L${lean - 8}-${tall * 0.8}L${lean}-${tall}L${lean * 0.5} 0Z`,
              lighter(colour, 0.55),
            ) +
            path(
              `M${lean * 0.5} 0L${lean}-${tall}L${lean + 9}-${tall * 0.74}L${lean * 0.5 + 10} 0Z`,
              mix(colour, "#1c4a70", 0.35),
            )
          );
        })
        .join(""),
    );
  return (
    sky(e, [0, "#081420"], [0.45, "#1d5468"], [0.7, "#2d7482"], [1, "#0b1c2a"]) +
    ((e.light = { x: e.W * 0.52, y: mouth }), glow(e, e.W * 0.52, mouth, e.u * 620, "#a8f3ee", 0.8)) +
    teeth(e.H * 0.1, e.H * 0.3, "#2c6a7a", 1) +
    teeth(e.H * 0.76, e.H * 0.22, "#2c6a7a", -1) +
    rays(e, "#d6fff8", 0.3) +
    water(e, e.H * 0.72, "#3a8b98", "#0a2230", "#c8fff6") +
    teeth(e.H * 0.03, e.H * 0.3, "#143a4c", 1) +
    crystal(e.W * 0.24, e.H * 0.8, e.u * 1.5, cold) +
    crystal(e.W * 0.77, e.H * 0.79, e.u * 1.8, "#a78bff") +
    teeth(e.H * 0.93, e.H * 0.16, "#0d2836", -1) +
    teeth(-e.H * 0.03, e.H * 0.27, "#071722", 1) +
    ledge(e, e.W * 0.5, e.stand(0.85), e.u * 500, "#0d2431") +
    at(
      e.W * 0.5,
      e.stand(0.855),
      e.u * 2.7,
      knight({ body: "#08151f", trim: mix("#16374a", accent, 0.3), rim: "#b6fff4" }),
    ) +
    crystal(e.W * 0.06, e.H * 0.98, e.u * 2.2, cold) +
    crystal(e.W * 0.95, e.H * 0.99, e.u * 1.9, cold) +
    specks(e, 90, "#b8fff2", 3, 0.2, 1)
  );
}
