import { balloon, pagoda } from "./built.ts";
import { darker, lighter, mix } from "./colour.ts";
import { at, circle, path, r, rect, shape, stroke, times, type Easel, type Point } from "./easel.ts";
import { birds } from "./east.ts";
import {
  cloud,
  glow,
  grass,
  haze,
  land,
  ledge,
  palm,
  peak,
  peaks,
  pines,
  rays,
  rolling,
  sky,
  specks,
  sun,
  tree,
  water,
} from "./land.ts";
import { knight, wanderer } from "./people.ts";

/** Armies before a walled pass, at the end of a day. */
export function besiegedPass(e: Easel, accent: string) {
  const red = mix("#b3261e", accent, 0.15);
  const foot = e.H * 0.72;
  const wall = foot - 176 * e.u;
  const merlons = (from: number, to: number, y: number, size: number) =>
    times(
      (to - from) / (size * 2),
      (i) => `M${r(from + i * size * 2)} ${r(y + 1)}v${r(-size)}h${r(size)}v${r(size)}Z`,
    ).join("");
  const gate = e.u * 330;
  const middle = e.W * 0.5;
  const banner = (x: number, y: number, s: number, colour: string) =>
    at(
      x,
      y,
      s,
      stroke("M0 0V-150", "#3b2418", 3.4) +
        path("M0-152L-4-144H4Z", "#ffd98a") +
        path(
          "M2-140C24-146 40-132 62-138V-74C40-66 24-82 2-74Z",
          e.across([0, darker(colour, 0.3)], [0.5, colour], [1, darker(colour, 0.15)]),
        ) +
        path("M62-138L74-128 62-118 74-108 62-98 74-88 62-74Z", darker(colour, 0.35)) +
        stroke("M20-118H42M31-126V-90M22-104H40M22-92Q31-86 40-92", "#ffe2a0", 3.2),
    );
  /** Ranks of spears; those in front are larger. */
  const ranks = (from: number, to: number) =>
    times(5, (row) => {
      const s = e.u * (0.52 + row * 0.16);
      const y = foot + (24 + row * 38) * e.u;
      const step = 34 * s;
      const men = times((to - from) / step, (i) => {
        const x = from + i * step + e.random.between(-5, 5) * s;
        return (
          `M${r(x - 11 * s)} ${r(y)}V${r(y - 30 * s)}Q${r(x)} ${r(y - 44 * s)} ${r(x + 11 * s)} ${r(y - 30 * s)}V${r(y)}Z` +
          `M${r(x - 7 * s)} ${r(y - 40 * s)}Q${r(x)} ${r(y - 62 * s)} ${r(x + 7 * s)} ${r(y - 40 * s)}Z`
        );
      });
      const spears = times((to - from) / step, (i) => {
        const x = from + i * step + 13 * s;
        return `M${r(x)} ${r(y)}V${r(y - e.random.between(84, 98) * s)}`;
      });
      const colour = mix("#6b3a30", "#24141a", row / 4);
      return (
        stroke(spears.join(""), darker(colour, 0.1), 2.2 * s) +
        path(men.join(""), e.down([0, lighter(colour, 0.16)], [1, colour]))
      );
    }).join("");
  const smoke = (x: number) =>
    times(7, (i) =>
      circle(
        x + Math.sin(i * 1.1) * 16 * e.u + i * 15 * e.u,
        e.H * 0.5 - i * 46 * e.u,
        (17 + i * 9) * e.u,
        "#4a2a30",
        `opacity="${r(0.42 - i * 0.05)}"`,
      ),
    ).join("") + glow(e, x, e.H * 0.52, 80 * e.u, "#ffb04a", 0.9);
  return (
    sky(e, [0, "#3b2140"], [0.3, "#94394a"], [0.5, "#e9804a"], [0.68, "#ffd38a"]) +
    sun(e, middle, e.H * 0.36, e.u * 104, "#ffe9b4", "#ff9c4a") +
    cloud(e, e.W * 0.2, e.H * 0.24, e.W * 0.4, "#f2a06a", "#7a3450", 0.7) +
    cloud(e, e.W * 0.84, e.H * 0.2, e.W * 0.38, "#f2a06a", "#7a3450", 0.7) +
    peaks(e, {
      base: foot,
      height: e.H * 0.4,
      colour: "#a05a5a",
      haze: "#f0a56c",
      count: 9,
      steep: 1.3,
      gap: 0.55,
    }) +
    haze(e, foot - 150 * e.u, e.H * 0.24, "#ffc98a", 0.6) +
    smoke(e.W * 0.16) +
    smoke(e.W * 0.8) +
    rect(-4, wall, e.W + 8, foot - wall + 10, e.down([0, "#a4674a"], [1, "#5c342f"])) +
    path(merlons(0, e.W, wall, 17 * e.u), "#a4674a") +
    stroke(
      times(5, (i) => `M0 ${r(wall + (i + 1) * 30 * e.u)}H${r(e.W)}`).join(""),
      "#4a2826",
      2 * e.u,
      'opacity=".35"',
    ) +
    path(
      shape(
        [middle - gate * 0.9, wall - 62 * e.u],
        [middle + gate * 0.9, wall - 62 * e.u],
        [middle + gate, foot + 10],
        [middle - gate, foot + 10],
      ),
      e.across([0, "#7a4638"], [0.5, "#b97552"], [1, "#7a4638"]),
    ) +
    path(merlons(middle - gate * 0.9, middle + gate * 0.9, wall - 62 * e.u, 17 * e.u), "#b97552") +
    at(
      middle,
      wall - 50 * e.u,
      e.u * 2.9,
      pagoda(e, { wall: "#7c3a2c", roof: "#3b4a4c", lamp: "#ffc76a", rim: "#ffe0a0" }, 2),
    ) +
    path(
      `M${r(middle - 62 * e.u)} ${r(foot + 10)}v${r(-104 * e.u)}a${r(62 * e.u)} ${r(62 * e.u)} 0 0 1 ${r(124 * e.u)} 0v${r(104 * e.u)}Z`,
      "#2a1518",
    ) +
    stroke(`M${r(middle)} ${r(foot + 10)}v${r(-166 * e.u)}`, "#8a5a34", 5 * e.u) +
    rect(0, foot, e.W, e.H - foot, e.down([0, "#c98455"], [0.3, "#7d4a38"], [1, "#2a161b"])) +
    ranks(e.W * -0.01, e.W * 0.37) +
    ranks(e.W * 0.63, e.W * 1.02) +
    [0.05, 0.17, 0.3, 0.7, 0.83, 0.95]
      .map((x, i) => banner(e.W * x, foot + (150 - (i % 3) * 34) * e.u, e.u * 1.35, i < 3 ? red : "#2f5f8c"))
      .join("") +
    ledge(e, middle, e.stand(0.9), e.u * 440, "#3a2025") +
    at(middle, e.stand(0.906), e.u * 3, knight({ body: "#2a1a24", trim: red, rim: "#ffdf9a" })) +
    specks(e, 70, "#ffc27a", 3.2, 0.3, 1)
  );
}

/** Under the sea, with a whale over the corals. */
export function reef(e: Easel, accent: string) {
  const bed = rolling(e, e.H * 0.84, 26 * e.u);
  const coral = (x: number, tall: number, colour: string) => {
    const grow = (
      px: number,
      py: number,
      turn: number,
      length: number,
      thick: number,
      forks: number,
    ): string => {
      const [tx, ty] = [px + Math.sin(turn) * length, py - Math.cos(turn) * length];
      const twig = stroke(`M${r(px)} ${r(py)}L${r(tx)} ${r(ty)}`, colour, thick);
      if (forks === 0) return twig + circle(tx, ty, thick * 0.8, lighter(colour, 0.35));
      return (
        twig +
        [-0.42, 0.38]
          .map((by) =>
            grow(tx, ty, turn + by + e.random.between(-0.15, 0.15), length * 0.74, thick * 0.76, forks - 1),
          )
          .join("")
      );
    };
    return grow(x, bed(x) + 24 * e.u, e.random.between(-0.1, 0.1), tall * 0.34, tall * 0.085, 4);
  };
  const weed = (x: number, tall: number, colour: string) => {
    const foot = bed(x) + 30 * e.u;
    const bend = e.random.between(20, 46) * e.u;
    const w = 11 * e.u;
    return path(
      `M${r(x - w)} ${r(foot)}C${r(x - bend)} ${r(foot - tall * 0.35)} ${r(x + bend)} ${r(foot - tall * 0.6)} ${r(x)} ${r(foot - tall)}C${r(x + bend * 1.5)} ${r(foot - tall * 0.6)} ${r(x - bend * 0.4)} ${r(foot - tall * 0.35)} ${r(x + w)} ${r(foot)}Z`,
      e.down([0, lighter(colour, 0.3)], [1, darker(colour, 0.3)]),
    );
  };
  const fish = (x: number, y: number, s: number, colour: string) =>
    at(
      x,
      y,
      s,
      path("M-20 0C-10-13 12-13 22 0C12 13-10 13-20 0Z", e.down([0, lighter(colour, 0.35)], [1, colour])) +
        path("M-17 0L-32-11-28 0-32 11Z", darker(colour, 0.12)) +
        path("M-2-10Q6-20 10-9ZM0 10Q6 17 8 9Z", darker(colour, 0.12)) +
        path("M4-10Q9 0 4 10L0 10Q5 0 0-10Z", "#ffffff", 'opacity=".75"') +
        circle(13, -3, 2.4, "#10202e"),
    );
  const shoal = (x: number, y: number, count: number, colour: string) =>
    times(count, () =>
      fish(
        x + e.random.between(-150, 150) * e.u,
        y + e.random.between(-70, 70) * e.u,
        e.u * e.random.between(0.7, 1.5),
        colour,
      ),
    ).join("");
  const whale =
    path(
      "M-128 6C-150-8-166-26-190-34C-184-18-176-8-164 0C-178 6-188 16-194 32C-170 26-150 20-126 18Z",
      "#275a86",
    ) +
    path(
      "M-140 10C-90-14-40-48 40-50C100-52 142-28 150-2C152 22 120 40 70 44C0 48-80 36-140 10Z",
      e.down([0, "#6fb2d6"], [0.5, "#2f6f9f"], [1, "#1b4569"]),
    ) +
    path(
      "M150 0C148 24 118 41 70 44C30 46-10 42-44 35C10 32 70 30 104 14C124 8 140 4 150 0Z",
      "#cfe6ee",
      'opacity=".85"',
    ) +
    stroke("M146 12C120 26 80 34 30 36M138 20C110 32 70 39 24 40M104 14C124 8 140 4 150 0", "#5f93b3", 1.5) +
    path("M30 24C20 50-6 70-34 74C-22 56-14 38-2 24Z", "#225079") +
    circle(104, -2, 3.6, "#0d1c2a") +
    circle(105, -3.2, 1.2, "#ffffff");
  const bubbles = times(60, () => {
    const near = e.random() ** 2;
    return circle(
      e.W * e.random(),
      e.H * e.random(),
      e.u * (3 + near * 15),
      "#ffffff",
      `fill-opacity=".12" stroke="#e6fbff" stroke-width="${r(1.8 * e.u)}" opacity=".6"`,
    );
  });
  e.light = { x: e.W * 0.52, y: -e.H * 0.1 };
  return (
    sky(e, [0, "#8fe9ea"], [0.2, "#37b2cf"], [0.6, "#126a9e"], [1, "#0a3560"]) +
    glow(e, e.W * 0.52, 0, e.u * 620, "#f2fff2", 0.9) +
    rays(e, "#eafff6", 0.75) +
    land(e, rolling(e, e.H * 0.68, 60 * e.u), "#2d86ac", "#17587f") +
    times(9, (i) =>
      peak(e, {
        x: e.W * (i / 8),
        base: e.H * 0.82,
        width: e.u * 300,
        height: e.u * e.random.between(90, 300) * Math.abs(i / 4 - 1),
        colour: "#2a7da3",
        haze: "#226d95",
        steep: 1.6,
      }),
    ).join("") +
    haze(e, e.H * 0.72, e.H * 0.3, "#2f95bd", 0.5) +
    shoal(e.W * 0.24, e.H * 0.5, 13, "#ffb347") +
    at(
      e.W * 0.53,
      e.H * (e.upright ? 0.4 : 0.46),
      e.u * (e.upright ? 2 : 2.6),
      `<g transform="rotate(-6)">${whale}</g>`,
    ) +
    shoal(e.W * 0.74, e.H * 0.67, 9, mix("#ff7f6b", accent, 0.2)) +
    land(e, bed, "#f0dca6", "#7a8f86") +
    times(26, () =>
      weed(
        e.W * e.random(),
        e.u * e.random.between(110, 280),
        e.random.pick(["#2f9c7a", "#57b36a", "#1f7f86"]),
      ),
    ).join("") +
    times(13, (i) =>
      coral(
        e.W * ((i + 0.5) / 13),
        e.u * e.random.between(190, 330) * (0.55 + Math.abs(i / 6 - 1) * 0.75),
        ["#ff7f8f", "#ffb35c", "#c77dff", "#ff9fc0"][i % 4] ?? "#ff7f8f",
      ),
    ).join("") +
    bubbles.join("") +
    specks(e, 60, "#eaffff", 3)
  );
}

/** Pyramids behind the dunes, a caravan between them. */
export function desert(e: Easel, accent: string) {
  const far = rolling(e, e.H * 0.62, 16 * e.u);
  const middle = rolling(e, e.H * 0.7, 30 * e.u);
  const near = rolling(e, e.H * 0.83, 40 * e.u);
  const pyramid = (x: number, width: number) => {
    const base = e.H * 0.66;
    const top: Point = [x, base - width * 0.6];
    const ridge: Point = [x + width * 0.14, base];
    const courses = times(13, (i) => {
      const k = (i + 1) / 14;
      return `M${r(x - (width / 2) * k)} ${r(top[1] + width * 0.6 * k)}H${r(x + width * 0.14 * k)}`;
    });
    return (
      path(shape(top, [x - width / 2, base], ridge), e.down([0, "#ffe2a6"], [1, "#e8b46c"])) +
      path(shape(top, ridge, [x + width / 2, base]), e.down([0, "#b97848"], [1, "#d69a60"])) +
      stroke(courses.join(""), "#b47f45", 1.8 * e.u, 'opacity=".5"')
    );
  };
  const camel =
    stroke("M-20-30L-23 0M-12-30L-10 0M14-30L12 0M21-30L25 0", "#4a2b20", 4) +
    path(
      "M-28-34C-28-48-14-46-10-58C-6-66 4-66 8-56C14-46 26-46 30-50C36-56 36-68 42-72C48-76 58-72 58-67L48-64C44-54 42-36 28-30C10-26-12-26-24-28Z",
      "#4a2b20",
    ) +
    path("M-13-52C-8-68 6-70 12-50L8-36H-10Z", mix("#c43f3a", accent, 0.2)) +
    path("M-4-62C-8-76 4-88 8-74L9-60Z", "#3a2430") +
    circle(3, -83, 6, "#f2e6cf") +
    stroke("M-26-36Q-34-30-32-18", "#4a2b20", 2.4);
  return (
    sky(e, [0, "#3f8fc4"], [0.32, "#9fd0dc"], [0.5, "#ffe3b0"], [0.64, "#ffcd8a"]) +
    sun(e, e.W * 0.4, e.H * 0.27, e.u * 78, "#fffbe6", "#ffe09a") +
    cloud(e, e.W * 0.84, e.H * 0.22, e.W * 0.3, "#fff6e0", "#d6b99a", 0.6) +
    pyramid(e.W * 0.8, e.u * 430) +
    pyramid(e.W * 0.56, e.u * 760) +
    pyramid(e.W * 0.24, e.u * 330) +
    haze(e, e.H * 0.63, e.H * 0.12, "#ffe2b0", 0.75) +
    land(e, far, "#f6cf8c", "#dd9f5a") +
    land(e, middle, "#f2bf76", "#c17f48") +
    times(5, (i) => {
      const x = e.W * 0.5 + (i - 2) * 134 * e.u;
      return at(x, middle(x) + 12 * e.u, e.u * 1.15, camel);
    }).join("") +
    land(e, near, "#e8a964", "#8a4f33") +
    stroke(
      times(
        16,
        (i) =>
          `M${r(e.W * e.random.between(-0.05, 0.8))} ${r(near(e.W / 2) + (20 + i * 13) * e.u)}q${r(130 * e.u)} ${r(-24 * e.u)} ${r(300 * e.u)} ${r(4 * e.u)}`,
      ).join(""),
      "#ffd9a0",
      2.6 * e.u,
      'opacity=".35"',
    ) +
    palm(e, e.W * 0.05, near(e.W * 0.05) + 12 * e.u, e.u * 430, 0.14) +
    palm(e, e.W * 0.12, near(e.W * 0.12) + 12 * e.u, e.u * 300, 0.14) +
    palm(e, e.W * 0.92, near(e.W * 0.92) + 12 * e.u, e.u * 390, -0.14) +
    birds(e, e.W * 0.62, e.H * 0.2, "#6b4a45", 6) +
    at(
      e.W * 0.46,
      e.stand(0.93),
      e.u * 2.9,
      wanderer({ body: "#5a3a3c", trim: mix("#d9553f", accent, 0.3), rim: "#ffeec0" }),
    ) +
    specks(e, 60, "#fff0c6", 3, 0.4, 1)
  );
}

/** A valley long before mankind. */
export function lostValley(e: Easel, accent: string) {
  const meadow = rolling(e, e.H * 0.72, 20 * e.u);
  const front = rolling(e, e.H * 0.88, 22 * e.u);
  const longNeck =
    path(
      "M-96-40C-130-30-160-6-196 2C-158 10-124 4-92-10L-84 0H-66L-62-24C-40-18-14-18 8-24L14 0H33L34-34C48-50 56-78 64-110C70-136 86-140 104-134C112-132 116-138 110-143C96-156 64-156 52-126C42-100 34-80 12-74C-20-82-66-74-96-40Z",
      e.down([0, "#9fc27a"], [0.5, "#5f8f62"], [1, "#38604f"]),
    ) +
    stroke("M-92-44C-62-74-20-80 12-72C34-78 44-100 54-124", "#d6e6a0", 2.2, 'opacity=".75"') +
    circle(92, -143, 2.2, "#16241c") +
    path("M-60-66L-54-50-46-66ZM-34-72L-28-56-20-72ZM-8-72L-2-58 5-72Z", "#3f6b55", 'opacity=".5"');
  const fern = (x: number, size: number) =>
    times(9, (i) => {
      const turn = (i - 4) * 0.33 + e.random.between(-0.06, 0.06);
      const reach = size * e.random.between(0.8, 1.1);
      const [tx, ty] = [x + Math.sin(turn) * reach, e.H + 10 * e.u - Math.cos(turn) * reach];
      const [mx, my] = [x + Math.sin(turn) * reach * 0.35, e.H - Math.cos(turn) * reach * 0.85];
      const leaves = times(11, (k) => {
        const t = 0.2 + k * 0.075;
        const u = 1 - t;
        const [px, py] = [
          u * u * x + 2 * u * t * mx + t * t * tx,
          u * u * (e.H + 10 * e.u) + 2 * u * t * my + t * t * ty,
        ];
        const s = size * 0.16 * (1.15 - t);
        return `M${r(px)} ${r(py)}q${r(-s * 0.7)} ${r(-s * 0.2)} ${r(-s)} ${r(s * 0.55)}q${r(s * 0.8)} ${r(s * 0.1)} ${r(s)} ${r(-s * 0.55)}q${r(s * 0.7)} ${r(-s * 0.2)} ${r(s)} ${r(s * 0.55)}q${r(-s * 0.8)} ${r(s * 0.1)} ${r(-s)} ${r(-s * 0.55)}Z`;
      });
      const colour = ["#1f5a45", "#2b7350", "#184a3c"][i % 3] ?? "#1f5a45";
      return (
        stroke(`M${r(x)} ${r(e.H + 10 * e.u)}Q${r(mx)} ${r(my)} ${r(tx)} ${r(ty)}`, colour, size * 0.018) +
        path(leaves.join(""), colour)
      );
    }).join("");
  const [vx, vy] = [e.W * 0.7, e.H * 0.28];
  const flyer = (x: number, y: number, s: number) =>
    at(
      x,
      y,
      s,
      path(
        "M0 0C-16-14-38-16-60-4C-44-4-32 0-22 8L-6 6 0 12 6 6 22 8C32 0 44-4 60-4C38-16 16-14 0 0ZM-3-2L0-16 12-22 4-10 3 0Z",
        "#4a4a58",
      ),
    );
  return (
    sky(e, [0, "#3f7f9c"], [0.34, "#8fc3b4"], [0.55, "#f8e2a4"], [0.7, "#ffd08a"]) +
    sun(e, e.W * 0.36, e.H * 0.25, e.u * 66, "#fff8d6", "#ffe09a") +
    peak(e, {
      x: vx,
      base: e.H * 0.72,
      width: e.u * 1050,
      height: e.H * 0.72 - vy,
      colour: "#7a6f7c",
      haze: "#e6c79a",
      steep: 1.2,
    }) +
    path(
      `M${r(vx - 50 * e.u)} ${r(vy + 26 * e.u)}Q${r(vx)} ${r(vy - 10 * e.u)} ${r(vx + 50 * e.u)} ${r(vy + 26 * e.u)}L${r(vx + 24 * e.u)} ${r(vy + 130 * e.u)} ${r(vx + 4 * e.u)} ${r(vy + 62 * e.u)} ${r(vx - 18 * e.u)} ${r(vy + 190 * e.u)}Z`,
      e.down([0, "#ffd45e"], [1, "#e2502f"]),
    ) +
    glow(e, vx, vy, 190 * e.u, "#ff9c4a", 0.8) +
    times(9, (i) =>
      circle(
        vx + (i * 26 + Math.sin(i * 1.7) * 20) * e.u,
        vy - (24 + i * 25) * e.u,
        (26 + i * 9) * e.u,
        "#6b5a66",
        `opacity="${r(0.6 - i * 0.06)}"`,
      ),
    ).join("") +
    peaks(e, {
      base: e.H * 0.74,
      height: e.H * 0.22,
      colour: "#6fa08a",
      haze: "#dbe3ae",
      count: 9,
      steep: 1.4,
      gap: 0.7,
    }) +
    haze(e, e.H * 0.66, e.H * 0.18, "#fff0c0", 0.6) +
    flyer(e.W * 0.3, e.H * 0.2, e.u * 1.5) +
    flyer(e.W * 0.2, e.H * 0.3, e.u) +
    flyer(e.W * 0.44, e.H * 0.14, e.u * 0.8) +
    pines(e, () => e.H * 0.74, "#4f8a6a", 130 * e.u, 60, 0.5) +
    land(e, meadow, "#a6c96a", "#4f8a55") +
    at(e.W * 0.24, e.H * 0.745, e.u * 1.15, longNeck, true) +
    at(e.W * 0.56, e.H * (e.upright ? 0.755 : 0.83), e.u * 2.5, longNeck) +
    [0.05, 0.93].map((x) => tree(e, e.W * x, e.H * 0.88, e.u * 560, "#5a4436", "#3f8a52", 0.05)).join("") +
    land(e, front, "#5f9a52", "#1d4a3a") +
    grass(e, front, "#2f6f48", 60 * e.u, 200) +
    at(
      e.W * 0.38,
      e.stand(0.94),
      e.u * 2.5,
      wanderer({ body: "#3a3a36", trim: mix("#d9823f", accent, 0.3), rim: "#fff0b8" }),
    ) +
    [0.02, 0.17, 0.83, 0.98].map((x) => fern(e.W * x, e.u * e.random.between(230, 330))).join("") +
    specks(e, 60, "#fff3b8", 3.4, 0.2, 1)
  );
}

/** A way over the hills, into whatever a game is about. */
export function openRoad(e: Easel, accent: string) {
  const far = rolling(e, e.H * 0.6, 34 * e.u);
  const middle = rolling(e, e.H * 0.69, 30 * e.u);
  const near = e.H * 0.8;
  const road = `M${r(e.W * 0.566)} ${r(middle(e.W * 0.57))}C${r(e.W * 0.64)} ${r(e.H * 0.74)} ${r(e.W * 0.36)} ${r(e.H * 0.76)} ${r(e.W * 0.42)} ${r(e.H * 0.84)}S${r(e.W * 0.4)} ${r(e.H * 0.94)} ${r(e.W * 0.3)} ${r(e.H)}H${r(e.W * 0.64)}C${r(e.W * 0.6)} ${r(e.H * 0.92)} ${r(e.W * 0.5)} ${r(e.H * 0.86)} ${r(e.W * 0.5)} ${r(e.H * 0.82)}S${r(e.W * 0.68)} ${r(e.H * 0.75)} ${r(e.W * 0.578)} ${r(middle(e.W * 0.58))}Z`;
  return (
    sky(e, [0, "#4a7fc0"], [0.3, "#8fbfe0"], [0.5, "#fbe0c0"], [0.64, "#ffd6a0"]) +
    sun(e, e.W * 0.57, e.H * 0.42, e.u * 74, "#fff6dc", "#ffd79a") +
    cloud(e, e.W * 0.18, e.H * 0.3, e.W * 0.44, "#fff4e6", "#a9b4d6", 0.85) +
    cloud(e, e.W * 0.86, e.H * 0.27, e.W * 0.4, "#fff4e6", "#a9b4d6", 0.85) +
    peaks(e, {
      base: e.H * 0.66,
      height: e.H * 0.27,
      colour: "#7f9cc0",
      haze: "#f6dcc0",
      count: 8,
      snow: "#ffffff",
      gap: 0.7,
    }) +
    rays(e, "#fff0cc", 0.5) +
    land(e, far, "#a9c9a0", "#7fae86") +
    pines(e, far, "#6f9f86", 54 * e.u, 70, 0.24) +
    water(e, e.H * 0.655, "#a9d3e0", "#6fa6c0", "#fff6d6") +
    land(e, middle, "#9cc47c", "#5a9468") +
    path(road, e.down([0, "#fff0cf"], [1, "#dcb98a"])) +
    [0.06, 0.16, 0.84, 0.95]
      .map((x, i) =>
        tree(
          e,
          e.W * x,
          e.H * (0.79 + (i % 3) * 0.03),
          e.u * e.random.between(260, 400),
          "#5f4638",
          i % 2 ? "#5f9f5a" : "#e0a04f",
          0.04,
        ),
      )
      .join("") +
    at(e.W * 0.33, e.H * 0.36, e.u * 1.35, balloon(mix("#e2605a", accent, 0.35))) +
    at(e.W * 0.74, e.H * 0.3, e.u * 0.9, balloon("#4f8fc0")) +
    at(e.W * 0.66, e.H * 0.2, e.u * 0.55, balloon("#f0b04f")) +
    grass(e, () => near + 120 * e.u, "#4a8458", 60 * e.u, 90) +
    birds(e, e.W * 0.44, e.H * 0.24, "#ffffff", 6) +
    at(
      e.W * 0.47,
      e.stand(0.92),
      e.u * 2.9,
      wanderer({ body: "#33415c", trim: mix("#e2605a", accent, 0.35), rim: "#fff3d0" }),
    ) +
    specks(e, 60, "#fff6d6", 3.4, 0.3, 1)
  );
}

/** Soft land under a mild sky, with nobody and nothing in it. */
export function openField(e: Easel): string {
  const [above, middle, low, light] = ["#7fabc9", "#c3dbe2", "#f6ecd8", "#fff7e0"] as const;
  const disc = sun(e, e.W * 0.64, e.H * 0.27, e.u * 62, light, mix(light, middle, 0.4));
  const clouds = [0.2, 0.8].map((across, i) =>
    cloud(e, e.W * across, e.H * (0.3 + i * 0.1), e.W * 0.42, lighter(middle, 0.25), middle, 0.6),
  );
  const hills = times(5, (i) => {
    const colour = mix("#b4cbc0", "#557f74", i / 4);
    const top = rolling(e, e.H * (0.58 + i * 0.09), e.u * (46 - i * 4));
    const far = land(e, top, colour, mix(colour, "#557f74", 0.5));
    return far + haze(e, e.H * (0.68 + i * 0.09), e.H * 0.12, low, 0.22);
  });
  const ground = sky(e, [0, above], [0.36, middle], [0.62, low]) + disc + clouds.join("") + hills.join("");
  return ground + specks(e, 36, light, 3, 0.2, 1);
}
