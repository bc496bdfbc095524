// Sky, land and what grows on it. Everything takes the easel first and gives SVG text.
import { darker, lighter, mix } from "./colour.ts";
import {
  circle,
  line,
  path,
  r,
  rect,
  shape,
  stroke,
  times,
  type Easel,
  type Point,
  type Stop,
} from "./easel.ts";

/**
 * Fills the whole picture, so its text has to come first in a scene: SVG paints later elements
 * over earlier ones, and a sky added afterwards would cover them.
 */
export const sky = (e: Easel, ...stops: readonly Stop[]) => rect(0, 0, e.W, e.H, e.down(...stops));

/** Light that thins out. */
export const glow = (e: Easel, x: number, y: number, radius: number, colour: string, strength = 0.8) =>
  circle(x, y, radius, e.round([0, colour, strength], [0.35, colour, strength * 0.42], [1, colour, 0]));

/** A bright disc with its halo; it becomes the light of the scene. */
export function sun(e: Easel, x: number, y: number, radius: number, colour: string, halo: string = colour) {
  // rays, cloud, peak, tree and water read this point when they are called, so the sun or moon has
  // to be made before them, even if its text is placed elsewhere.
  e.light = { x, y };
  // Painted from widest to narrowest, so that the disc stays on top. A radius of 50 gives a halo
  // of 300, an inner glow of 120 and then the disc itself.
  return (
    glow(e, x, y, radius * 6, halo, 0.55) +
    glow(e, x, y, radius * 2.4, colour, 0.75) +
    circle(x, y, radius, e.round([0, lighter(colour, 0.5)], [0.85, colour], [1, colour, 0.7]))
  );
}

/** A moon with its seas. */
export function moon(e: Easel, x: number, y: number, radius: number, colour: string, halo: string = colour) {
  const sea = mix(colour, "#44506a", 0.35);
  const seas = times(7, () => {
    const turn = e.random.between(0, 6.28);
    // The farthest centre lies at 0.66 of the radius and the largest sea measures 0.26 of it.
    // Together that is 0.92, so no sea sticks out over the rim.
    const reach = radius * e.random.between(0, 0.66);
    return circle(
      x + Math.cos(turn) * reach,
      y + Math.sin(turn) * reach,
      radius * e.random.between(0.08, 0.26),
      sea,
      'opacity=".3"',
    );
  });
  // The seas follow the disc in the text and so lie on it. Going through sun also moves the light
  // of the scene to the moon.
  return sun(e, x, y, radius, colour, halo) + seas.join("");
}

/** Shafts that fan out from the light. */
export function rays(e: Easel, colour: string, strength = 0.16) {
  const { x, y } = e.light;
  const reach = e.H * 1.3;
  // With userSpaceOnUse the gradient is measured in picture coordinates around the light, so all
  // the shafts share one fill and fade with distance from it. Measured by bounding box, each
  // triangle would fade around its own middle. At strength 0.16 one layer starts at 0.072, and the
  // three together reach about 0.2 in the core.
  const fill = e.define(
    "radialGradient",
    ` gradientUnits="userSpaceOnUse" cx="${r(x)}" cy="${r(y)}" r="${r(reach)}"><stop stop-color="${colour}" stop-opacity="${strength * 0.45}"/><stop offset="1" stop-color="${colour}" stop-opacity="0"/>`,
  );
  const shafts = times(9, (i) => {
    // The nine directions run from about 0.17 to 2.81 radians. Since y grows downwards and the
    // sine is positive in that range, the shafts point down from the light.
    const turn = 0.25 + i * 0.31 + e.random.between(-0.08, 0.08);
    const half = e.random.between(0.02, 0.07);
    // Three on top of each other make a soft edge, at a tenth of a blur's price.
    return [half, half * 0.7, half * 0.4].map((wide) =>
      path(
        shape(
          [x, y],
          [x + Math.cos(turn - wide) * reach, y + Math.sin(turn - wide) * reach],
          [x + Math.cos(turn + wide) * reach, y + Math.sin(turn + wide) * reach],
        ),
        fill,
      ),
    );
  });
  // Each shaft is a list of three paths. Without flat, join would turn the inner lists into text
  // with commas between the paths.
  return shafts.flat().join("");
}

/** A band of haze, thickest in its middle. */
export const haze = (e: Easel, y: number, height: number, colour: string, strength = 0.7) =>
  rect(0, y - height / 2, e.W, height, e.down([0, colour, 0], [0.5, colour, strength], [1, colour, 0]));

/** Haze that ends in land or water below. */
export const mist = (e: Easel, y: number, height: number, colour: string, strength = 0.8) =>
  rect(0, y, e.W, height, e.down([0, colour, 0], [1, colour, strength]));

export const stars = (e: Easel, count: number, bottom: number, colour = "#ffffff") =>
  times(count, () => {
    // One number sets both size and opacity, so that the large stars are also the bright ones.
    const depth = e.random();
    // The power draws stars towards the top: a draw of 0.5 becomes about 0.41 of `bottom`.
    const y = bottom * e.random() ** 1.3;
    // The fifth power keeps large stars rare. A depth of 0.5 gives a radius of about 0.78 units,
    // and only a depth close to 1 comes near 3.3.
    return circle(
      e.W * e.random(),
      y,
      e.u * (0.7 + depth ** 5 * 2.6),
      colour,
      `opacity="${r(0.25 + depth * 0.7)}"`,
    );
  }).join("");

/** Snow, sparks, petals of light. */
export const specks = (e: Easel, count: number, colour: string, size: number, top = 0, bottom = 1) =>
  times(count, () => {
    // Cubing makes most specks small and far. `near` passes 0.5 only for draws above about 0.79,
    // roughly one speck in five.
    const near = e.random() ** 3;
    const radius = e.u * size * (0.35 + near * 1.5);
    // Near specks get twice the radius and a fill that fades to nothing, which looks out of focus
    // without a blur filter.
    return circle(
      e.W * e.random(),
      e.H * e.random.between(top, bottom),
      radius * (near > 0.5 ? 2 : 1),
      near > 0.5 ? e.round([0, colour, 0.7], [1, colour, 0]) : colour,
      `opacity="${r(0.35 + e.random() * 0.6)}"`,
    );
  }).join("");

/** As path data, so that a heap of discs is one shape. */
const disc = (x: number, y: number, radius: number) =>
  `M${r(x - radius)} ${r(y)}a${r(radius)} ${r(radius)} 0 1 1 ${r(radius * 2)} 0a${r(radius)} ${r(radius)} 0 1 1 ${r(-radius * 2)} 0Z`;

/** A heap of vapour that thins out downwards; its edge towards the light is bright. */
export function cloud(
  e: Easel,
  x: number,
  y: number,
  across: number,
  colour: string,
  shadow: string,
  strength = 0.9,
) {
  const width = across * (e.upright ? 1.5 : 1);
  // Math.sign gives 0 when the light stands exactly above the cloud. The fallback then treats it
  // as coming from the right, since a side of 0 would stop the shading from moving sideways.
  const side = Math.sign(e.light.x - x) || 1;
  const heaps = times(26, (i) => {
    // Each disc has its own slot of 1/26 of the width and moves only within it, so chance cannot
    // tear a wide hole in the cloud. The result stays between -0.5 and 0.5.
    const along = (i + e.random()) / 26 - 0.5;
    // High in the middle and flat at both ends. `along` has to stay within half a unit of 0:
    // beyond that the cosine is negative, and a negative number to the power 0.8 is NaN.
    const arch = Math.cos(along * Math.PI) ** 0.8 * e.random.between(0.45, 1.1);
    return { x: x + along * width, y: y - arch * width * 0.1, size: width * (0.03 + arch * 0.052) };
  });
  // All discs go into one path, so overlaps do not add up. As separate translucent circles they
  // would show darker lenses where they cross.
  const body = heaps.map((h) => disc(h.x, h.y, h.size)).join("");
  // The same discs, moved away from the light and down and made a little smaller. What they leave
  // uncovered is the bright edge. With the light on the right, a disc of size 100 moves 24 left
  // and 34 down.
  const inner = heaps
    .map((h) => disc(h.x - side * h.size * 0.24, h.y + h.size * 0.34, h.size * 0.92))
    .join("");
  const low = heaps.map((h) => disc(h.x - side * h.size * 0.5, h.y + h.size * 0.95, h.size * 0.8)).join("");
  return (
    path(body, e.down([0, lighter(colour, 0.25), strength], [0.6, colour, strength * 0.85], [1, colour, 0])) +
    path(
      inner,
      e.down(
        [0, mix(colour, shadow, 0.22), strength * 0.8],
        [0.55, mix(colour, shadow, 0.4), strength * 0.55],
        [1, shadow, 0],
      ),
    ) +
    path(low, e.down([0, mix(colour, shadow, 0.6), strength * 0.5], [1, shadow, 0]))
  );
}

/** Clouds seen from above, in rows. */
export function cloudSea(e: Easel, y: number, height: number, colour: string, shadow: string) {
  const rows = times(3, (row) => {
    // Rows run from far to near: the first lies at `y`, the next ones a third and two thirds of
    // the height lower, with fewer, wider clouds in each.
    const top = y + (height * row) / 3;
    // The divisor is one less than the number of clouds, so the last one starts at the right edge
    // or beyond it. In the first row that is 6/6 of the width, which leaves no bare strip.
    return times(7 - row, (i) =>
      cloud(
        e,
        (e.W * (i + e.random.between(0, 0.9))) / (6 - row),
        top,
        e.W * (0.2 + row * 0.08),
        mix(shadow, colour, 0.65 + row * 0.17),
        shadow,
        0.72,
      ),
    ).join("");
  });
  const top = y + height * 0.2;
  // This sheet lies over the rows and is clear at its top, so the clouds seem to sink into it. It
  // reaches down to the bottom of the picture.
  return (
    rows.join("") +
    rect(
      0,
      top,
      e.W,
      e.H - top,
      e.down([0, colour, 0], [0.5, colour, 0.85], [1, mix(colour, shadow, 0.45), 0.95]),
    )
  );
}

/** A broken line between two points. */
export function crag(e: Easel, from: Point, to: Point, wild: number, steps = 9): Point[] {
  // Gives one point more than `steps`, both ends included. `steps` has to be at least 1, as 0 / 0
  // would make the only point NaN.
  return times(steps + 1, (i) => {
    const share = i / steps;
    // The ends are never shifted, so that two lines which share a point meet there without a gap.
    const loose = i === 0 || i === steps ? 0 : wild;
    return [
      from[0] + (to[0] - from[0]) * share + e.random.between(-loose, loose),
      from[1] + (to[1] - from[1]) * share + e.random.between(-loose, loose) * 0.6,
    ];
  });
}

/** A peak with a lit and a shaded face. `haze` is what its foot fades into. */
export function peak(
  e: Easel,
  {
    x,
    base,
    width,
    height,
    colour,
    haze: air,
    steep = 1,
    snow,
  }: {
    x: number;
    /**
     * The y of the foot. The summit lies at `base - height`, because y grows downwards.
     */
    base: number;
    width: number;
    height: number;
    colour: string;
    haze: string;
    /**
     * Moves the shoulder of each slope. At 1 it sits 0.48 of the way out and 0.46 of the height
     * up, at 2 it sits 0.54 out and 0.76 up. Undefined is allowed so that peaks can pass its own
     * optional value on and the default still applies.
     */
    steep?: number | undefined;
    snow?: string | undefined;
  },
) {
  const top = [x, base - height] as Point;
  const wild = width * 0.025;
  const side = e.light.x < x ? -1 : 1;
  const slope = (to: number): Point[] => {
    // A steep mountain keeps its width: it falls off its shoulders first.
    const shoulder = [
      x + (to - x) * (0.42 + steep * 0.06),
      base - height * (0.46 + (steep - 1) * 0.3),
    ] as Point;
    // Both parts contain the shoulder, so the second drops its first point. That leaves 15 points:
    // the summit at index 0, the shoulder at 7, the foot at 14.
    return [...crag(e, top, shoulder, wild, 7), ...crag(e, shoulder, [to, base], wild, 7).slice(1)];
  };
  const lit = slope(x + (side * width) / 2);
  const dark = slope(x - (side * width) / 2);
  // The ridge parts light from shade. It ends a tenth of the width towards the light, so the
  // shaded face shows wider than the lit one.
  const ridge = crag(e, top, [x + side * width * 0.1, base], width * 0.03, 8);
  const light = e.down([0, lighter(colour, 0.24)], [0.45, colour], [1, air]);
  const shade = e.down([0, darker(colour, 0.3)], [0.5, darker(colour, 0.1)], [1, air]);
  const gullies = times(6, (i) => {
    // Takes the odd points 1 to 11 of the lit slope. All of them exist among its 15, so the summit
    // is only a fallback for the type of the index.
    const start = lit[1 + i * 2] ?? top;
    const reach = height * e.random.between(0.12, 0.3);
    // The gullies lean away from the light, which leads them from the outer edge into the face and
    // not out into the sky.
    return shape(
      start,
      [start[0] - side * reach * 0.12, start[1] + reach],
      [start[0] - side * reach * 0.42, start[1] + reach * 0.5],
    );
  });
  // Down the outer slope and back up the ridge. Without the reversal the outline would jump from
  // foot to summit and cross itself.
  const litFace = shape(...lit, ...[...ridge].reverse());
  const wholeFace = shape(...dark, ...[...lit].reverse());
  /** Snow ends in tongues that run down the face. */
  const snowOn = (face: string, white: string) => {
    // Even points hang down to about 0.56 of the height and odd ones stop at about 0.7, which
    // makes the tongues. The jitter of 0.05 is too small to swap them.
    const edge = times(
      25,
      (i) =>
        [
          x + (i / 24 - 0.5) * width,
          base - height * (i % 2 ? 0.7 : 0.56) - height * e.random.between(-0.05, 0.05),
        ] as Point,
    );
    // The snow is drawn wider and higher than the mountain, and the clip cuts it to the face. The
    // text starts with `>` because it has to close the opening tag itself.
    const clip = e.define("clipPath", `><path d="${face}"/>`);
    return path(
      shape([x - width / 2, base - height * 1.1], ...edge, [x + width / 2, base - height * 1.1]),
      white,
      `clip-path="${clip}"`,
    );
  };
  // The order matters. The shaded colour and its duller snow cover the whole mountain, then the
  // lit face hides them on its side and gets bright snow of its own.
  return (
    path(wholeFace, shade) +
    (snow ? snowOn(wholeFace, mix(snow, colour, 0.42)) : "") +
    path(litFace, light) +
    path(gullies.join(""), darker(colour, 0.2), 'opacity=".28"') +
    (snow ? snowOn(litFace, snow) : "")
  );
}

/** A range of peaks that leaves the middle lower, so that the focus stands free. */
export function peaks(
  e: Easel,
  {
    base,
    height,
    colour,
    haze: air,
    count = 7,
    steep,
    snow,
    gap = 0.5,
  }: {
    base: number;
    height: number;
    colour: string;
    haze: string;
    count?: number;
    steep?: number;
    snow?: string;
    /**
     * The share of its height that a peak in the very middle loses: 0 keeps the range level, 0.5
     * halves it there.
     */
    gap?: number;
  },
) {
  const list = times(count, (i) => {
    const along = (i + 0.5 + e.random.between(-0.3, 0.3)) / count;
    // It is 1 in the centre and reaches 0 at about 0.31 of the width to either side. At `along`
    // 0.3 it is 0.36, so a gap of 0.5 leaves 0.82 of the height.
    const middle = 1 - Math.min(1, Math.abs(along - 0.5) * 3.2);
    return { along, tall: height * (1 - gap * middle) * e.random.between(0.7, 1.08) };
  }).sort((a, b) => b.tall - a.tall);
  // The list is sorted from tall to low, so that the tallest are painted first and the lower ones
  // stand before them.
  return list
    .map(({ along, tall }) =>
      peak(e, {
        x: along * e.W,
        base,
        height: tall,
        width: (steep ? tall * 0.75 : tall * 2.1) * e.random.between(0.85, 1.2),
        colour,
        haze: air,
        steep,
        snow,
      }),
    )
    .join("");
}

/** A rolling outline. */
export function rolling(e: Easel, y: number, rise: number): (x: number) => number {
  // The random turns are drawn once, here, so the returned function gives the same y for the same
  // x each time. Pass one and the same function to land, grass and pines, or the plants will not
  // stand on the ground.
  const waves = [1.1, 2.3, 5.1].map((pace, i) => ({
    pace,
    turn: e.random.between(0, 6.28),
    size: rise / (1 + i * 1.5),
  }));
  // The three waves measure 1, 0.4 and 0.25 of `rise`, so the outline stays within 1.65 times
  // `rise` of `y`.
  return (x) => y + waves.reduce((sum, w) => sum + Math.sin((x / e.W) * w.pace * 4 + w.turn) * w.size, 0);
}

/** Land under an outline. */
export function land(e: Easel, top: (x: number) => number, colour: string, below: string) {
  const edge = times(61, (i) => [(i / 60) * e.W, top((i / 60) * e.W)] as Point);
  // The fill closes through the two bottom corners, but the bright line follows only the upper
  // edge.
  return (
    path(
      shape(...edge, [e.W, e.H], [0, e.H]),
      e.down([0, colour], [0.5, mix(colour, below, 0.6)], [1, below]),
    ) + stroke(line(edge), lighter(colour, 0.35), 2.5 * e.u, 'opacity=".45"')
  );
}

/** Blades along an outline, denser than they are many. */
export function grass(e: Easel, top: (x: number) => number, colour: string, size: number, count = 260) {
  const blades = times(count, () => {
    const x = e.random() * e.W;
    // The roots lie a little under the outline, so no gap shows on a slope. The shortest blade,
    // 0.4 of the size, still stands out by 0.1.
    const y = top(x) + size * 0.3;
    const tall = size * e.random.between(0.4, 1.2);
    const lean = tall * e.random.between(-0.3, 0.55);
    const w = size * 0.07;
    return `M${r(x - w)} ${r(y)}Q${r(x)} ${r(y - tall * 0.6)} ${r(x + lean)} ${r(y - tall)}Q${r(x + w * 2)} ${r(y - tall * 0.5)} ${r(x + w)} ${r(y)}Z`;
  });
  return path(blades.join(""), colour);
}

/** As path data. */
export function pine(e: Easel, x: number, y: number, tall: number): string {
  const tiers = 7;
  const left: Point[] = [];
  const right: Point[] = [];
  for (let i = 1; i <= tiers; i++) {
    const reach = tall * 0.21 * (i / tiers) ** 0.8;
    // The tiers end from 0.87 of the height down to 0.1, which leaves a short piece of bare trunk.
    const low = y - tall * (1 - (i / tiers) * 0.9);
    // First the tip of the tier, then the notch above it, nearer the trunk. The right side runs
    // down in this order, and the left is reversed at the end so that the outline goes round once.
    left.push([x - reach * e.random.between(0.8, 1.2), low], [x - reach * 0.42, low - tall * 0.03]);
    right.push([x + reach * e.random.between(0.8, 1.2), low], [x + reach * 0.42, low - tall * 0.03]);
  }
  return shape(
    [x, y - tall],
    ...right,
    [x + tall * 0.02, y - tall * 0.08],
    [x + tall * 0.02, y],
    [x - tall * 0.02, y],
    [x - tall * 0.02, y - tall * 0.08],
    ...left.reverse(),
  );
}

/** A wood on an outline; it thins out towards the middle. */
export function pines(
  e: Easel,
  top: (x: number) => number,
  colour: string,
  tall: number,
  count: number,
  clearing = 0.3,
) {
  const trees = times(count, () => {
    const x = e.random() * e.W;
    // Trees in the clearing are not left out but cut to 0.35 of their height. With a clearing of
    // 0.3 that holds between 0.35 and 0.65 of the width.
    const open = Math.abs(x / e.W - 0.5) < clearing / 2 ? 0.35 : 1;
    return pine(e, x, top(x) + tall * 0.05, tall * open * e.random.between(0.55, 1.1));
  });
  return path(trees.join(""), colour);
}

/** A trunk that forks, with leaf clouds if it has `leaf`. */
export function tree(e: Easel, x: number, y: number, tall: number, bark: string, leaf?: string, lean = 0.1) {
  const wood: string[] = [];
  const ends: Point[] = [];
  // Draws one branch, then calls itself for two thinner ones until no forks are left. `turn` is
  // measured from straight up. Four forks make 1 + 2 + 4 + 8 + 16 = 31 branches.
  const grow = (fromX: number, fromY: number, turn: number, length: number, thick: number, forks: number) => {
    const toX = fromX + Math.sin(turn) * length;
    const toY = fromY - Math.cos(turn) * length;
    const bend = e.random.between(-0.16, 0.16) * length;
    wood.push(
      stroke(
        `M${r(fromX)} ${r(fromY)}Q${r((fromX + toX) / 2 + bend)} ${r((fromY + toY) / 2)} ${r(toX)} ${r(toY)}`,
        bark,
        thick,
      ),
    );
    if (forks === 0) return void ends.push([toX, toY]);
    // Leaves also sit where the last branches fork. These 12 points and the 16 tips make 28 places
    // for leaves.
    if (forks < 3) ends.push([toX, toY]);
    for (const side of [-1, 1])
      grow(
        toX,
        toY,
        turn + side * e.random.between(0.28, 0.72),
        length * e.random.between(0.6, 0.8),
        thick * 0.6,
        forks - 1,
      );
  };
  grow(x, y, lean, tall * 0.34, tall * 0.055, 4);
  if (!leaf) return wood.join("");
  const side = e.light.x < x ? -1 : 1;
  // A small tree needs fewer, larger leaves.
  const few = Math.min(1, 0.25 + tall / (700 * e.u));
  /** Leaves around every twig, more of them towards the light. */
  const leaves = (count: number, spread: number, size: number, lift: number) =>
    ends
      .flatMap(([cx, cy]) =>
        times(count * few, () => {
          const turn = e.random() * 6.28;
          // The square root spreads leaves evenly over the area. Without it they would crowd
          // around the twig.
          const reach = tall * spread * Math.sqrt(e.random());
          // Fewer leaves are drawn larger, so they cover the same area: half as many are each
          // about 1.41 times as long and wide.
          const s = (tall * size * e.random.between(0.6, 1.3)) / Math.sqrt(few);
          const lx = cx + Math.cos(turn) * reach * 1.25 + side * lift * tall;
          const ly = cy + Math.sin(turn) * reach * 0.8 - lift * tall;
          return `M${r(lx - s)} ${r(ly)}q${r(s * 0.5)} ${r(-s)} ${r(s * 2)} ${r(-s * 0.3)}q${r(-s * 0.7)} ${r(s * 1.3)} ${r(-s * 2)} ${r(s * 0.3)}Z`;
        }),
      )
      .join("");
  // Dark leaves lie behind the wood, the others in front of it. The palest are lifted most towards
  // the light, the dark ones slightly away from it.
  return (
    path(leaves(16, 0.1, 0.017, -0.012), darker(leaf, 0.42)) +
    wood.join("") +
    path(leaves(16, 0.085, 0.014, 0.004), leaf) +
    path(leaves(9, 0.06, 0.011, 0.022), lighter(leaf, 0.32))
  );
}

/** Leans by `lean` of its height. */
export function palm(e: Easel, x: number, y: number, tall: number, lean: number) {
  const [tx, ty] = [x + lean * tall, y - tall];
  const fronds = times(9, (i) => {
    // The fronds fan from just below level on the left, over the top at `i` 4, to just below level
    // on the right.
    const turn = -Math.PI * (1.14 - (i / 8) * 1.28);
    const reach = tall * e.random.between(0.4, 0.52);
    const [mx, my] = [tx + Math.cos(turn) * reach * 0.6, ty + Math.sin(turn) * reach * 0.62];
    // The added 0.42 makes the tips droop: even the frond that starts straight up ends about level
    // with the crown.
    const [ex, ey] = [tx + Math.cos(turn) * reach * 1.12, ty + Math.sin(turn) * reach * 0.4 + reach * 0.42];
    return (
      path(
        `M${r(tx)} ${r(ty)}Q${r(mx)} ${r(my - reach * 0.12)} ${r(ex)} ${r(ey)}Q${r(mx)} ${r(my + reach * 0.16)} ${r(tx)} ${r(ty)}Z`,
        i % 2 ? "#2f8f5b" : "#58b565",
      ) + stroke(`M${r(tx)} ${r(ty)}Q${r(mx)} ${r(my)} ${r(ex)} ${r(ey)}`, "#c9ea8f", tall * 0.006)
    );
  });
  return (
    path(
      `M${r(x - tall * 0.04)} ${r(y)}Q${r(x + lean * tall * 0.2)} ${r(y - tall * 0.55)} ${r(tx - tall * 0.016)} ${r(ty)}H${r(tx + tall * 0.02)}Q${r(x + lean * tall * 0.2 + tall * 0.07)} ${r(y - tall * 0.5)} ${r(x + tall * 0.05)} ${r(y)}Z`,
      e.across([0, "#c08d5c"], [1, "#7d5238"]),
    ) +
    fronds.join("") +
    circle(tx - tall * 0.02, ty + tall * 0.03, tall * 0.028, "#8a5a35") +
    circle(tx + tall * 0.035, ty + tall * 0.035, tall * 0.028, "#6f4529")
  );
}

/** Canes with leaves, at the edge of a picture. */
export function bamboo(e: Easel, x: number, tall: number, colour: string) {
  const lean = e.random.between(-0.06, 0.06) * tall;
  const thick = tall * 0.014;
  const joints = times(9, (i) => {
    const share = i / 9;
    // The square keeps the cane upright at its root and bends it more the higher it gets. The
    // leaves use the same formula, or they would float beside it.
    const jx = x + lean * share ** 2;
    const y = e.H - tall * share;
    // Each piece is a little shorter than its ninth of the height, and the gap that remains reads
    // as a joint.
    return stroke(
      `M${r(jx)} ${r(y)}L${r(x + lean * ((i + 0.94) / 9) ** 2)} ${r(y - tall / 9.8)}`,
      colour,
      thick * (1.2 - share * 0.6),
    );
  });
  const leaves = times(34, () => {
    const share = e.random.between(0.3, 1.02);
    const lx = x + lean * share ** 2;
    const ly = e.H - tall * share;
    const length = tall * e.random.between(0.05, 0.11);
    const turn = e.random.between(0.15, 1) * (e.random() < 0.5 ? -1 : 1);
    const tipX = lx + Math.sin(turn) * length * 1.3;
    const tipY = ly + Math.cos(turn) * length * 0.7;
    return `M${r(lx)} ${r(ly)}Q${r((lx + tipX) / 2 + length * 0.1)} ${r(ly + length * 0.05)} ${r(tipX)} ${r(tipY)}Q${r((lx + tipX) / 2 - length * 0.1)} ${r((ly + tipY) / 2 + length * 0.12)} ${r(lx)} ${r(ly)}Z`;
  });
  return joints.join("") + path(leaves.join(""), colour);
}

/** Water with a path of light. */
export function water(e: Easel, y: number, colour: string, deep: string, shine: string) {
  const depth = e.H - y;
  const glints = times(190, () => {
    // Near 0 is the far shore, near 1 the bottom of the picture. The power crowds glints towards
    // the shore, and the same number makes the close ones larger and wider apart.
    const near = e.random() ** 1.5;
    const gy = y + depth * near;
    const spread = e.W * (0.02 + near * 0.13);
    // Two draws minus 1 fall around 0 most often, so the glints are thickest right below the light
    // and thin out sideways.
    const gx = e.light.x + (e.random() + e.random() - 1) * spread * 1.7;
    const w = e.u * (5 + near * 70) * e.random.between(0.4, 1.2);
    const h = e.u * (0.8 + near * 4);
    return `M${r(gx - w)} ${r(gy)}Q${r(gx)} ${r(gy - h)} ${r(gx + w)} ${r(gy)}Q${r(gx)} ${r(gy + h)} ${r(gx - w)} ${r(gy)}Z`;
  });
  const ripples = times(150, () => {
    const near = e.random() ** 1.4;
    const gy = y + depth * near;
    const w = e.u * (12 + near * 130);
    const gx = e.random() * e.W;
    return `M${r(gx - w)} ${r(gy)}q${r(w)} ${r(-e.u * (2 + near * 9))} ${r(w * 2)} 0`;
  });
  return (
    rect(0, y, e.W, depth, e.down([0, colour], [0.4, mix(colour, deep, 0.55)], [1, deep])) +
    stroke(ripples.join(""), lighter(colour, 0.3), 1.6 * e.u, 'opacity=".28"') +
    path(glints.join(""), shine, 'opacity=".75"')
  );
}

/** A ledge in front, where somebody can stand: its top lies at `y` around `x`. */
export function ledge(e: Easel, x: number, y: number, width: number, colour: string) {
  const half = width / 2;
  // The rock ends 20 below the picture, so that its lower edge stays out of sight.
  const drop = e.H - y + 20;
  // The middle stretch is almost level and the ends fall away. At a width of 1000 it runs from `x`
  // - 225 to `x` + 250, drops by 4 and wavers by less than 2.
  const top = [
    ...crag(e, [x - half, y + width * 0.05], [x - half * 0.5, y], width * 0.008, 5),
    ...crag(e, [x - half * 0.45, y], [x + half * 0.5, y + width * 0.004], width * 0.003, 7),
    ...crag(e, [x + half * 0.55, y + width * 0.01], [x + half, y + width * 0.07], width * 0.008, 5),
  ];
  // Runs once round the rock: along the top, down the right flank and up the left one, which is
  // why the left flank starts at its foot. Both flanks share their upper point with the top.
  const rock = shape(
    ...top,
    ...crag(e, [x + half, y + width * 0.07], [x + half * 1.25, y + drop], width * 0.03, 6),
    ...crag(e, [x - half * 1.3, y + drop], [x - half, y + width * 0.05], width * 0.03, 6),
  );
  const cracks = times(12, () => {
    const cx = x + e.random.between(-half, half) * 0.9;
    const cy = y + width * e.random.between(0.03, 0.16);
    return shape(
      [cx, cy],
      [cx + width * 0.05, cy + width * 0.02],
      [cx + width * 0.01, cy + width * e.random.between(0.08, 0.2)],
    );
  });
  return (
    path(rock, e.down([0, lighter(colour, 0.1)], [0.25, colour], [1, darker(colour, 0.6)])) +
    path(cracks.join(""), lighter(colour, 0.22), 'opacity=".3"') +
    stroke(line(top), lighter(colour, 0.55), 3 * e.u, 'opacity=".6"')
  );
}
