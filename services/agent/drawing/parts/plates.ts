// The plates that parts lie on, one material after the other. Each is painted from the outside in: shadow, rim, face,
// light, ornaments.
import { brightness, darker, lighter, mix, saturate } from "../scenery/colour.ts";
import { circle, path, r, rect, stroke, times, type Easel } from "../scenery/easel.ts";
import type { Tones, Look } from "./looks.ts";
import { outline, type Form } from "./outline.ts";
import type { Box } from "./words.ts";

/** "tray" is a panel whose content reaches into the corners. */
export type Kind = "panel" | "tray" | "title" | "button" | "primary" | "well" | "round";

/** What a material paints with: `at` is the plate's outline further inside, `t` the strength of its lines. */
interface Plate {
  /**
   * Supplies the drawing helpers. Its define() takes a tag name and a body and returns a reference
   * that the materials use as a paint or a mask.
   */
  readonly e: Easel;
  readonly box: Box;
  /**
   * Corner size as shapeOf chose it. Its meaning depends on the form: a radius for "round", one
   * step for "stairs".
   */
  readonly corner: number;
  /**
   * Gives path data for the same form and corner at another inset. 0 is the plate's edge and
   * larger values go inwards, so stacking at(0), at(t), at(t * 2) leaves rings of width t visible.
   */
  readonly at: (inset: number) => string;
  /**
   * Between 1 and 5. The materials state most insets and line widths as multiples of it, so frames
   * grow with the plate but stop at a limit.
   */
  readonly t: number;
  readonly kind: Kind;
  readonly face: string;
  readonly tones: Tones;
  /**
   * True for a "panel" whose shorter side exceeds 130, which puts t at 4.24 or more. A "tray"
   * never counts, so no corner ornaments get under content that reaches into its corners.
   */
  readonly large: boolean;
}

/**
 * Works out box, line strength, form and face colour once, then hands them as one Plate to the
 * method named by look.material, which returns the SVG. A given colour replaces the face only;
 * rims and lines still come from the tones.
 */
export function drawPlate(e: Easel, place: Box, kind: Kind, look: Look, tones: Tones, colour?: string) {
  // Pixel looks need whole coordinates, because the pixels material adds whole insets to them and
  // draws without smoothing.
  const box =
    look.icons === "pixel"
      ? { x: Math.round(place.x), y: Math.round(place.y), w: Math.round(place.w), h: Math.round(place.h) }
      : place;
  const short = Math.min(box.w, box.h);
  // A short side of 40 gives 1.72 and one of 100 gives 3.4. The upper limit of 5 is reached at
  // about 157, the lower limit of 1 at about 14.
  const t = Math.min(5, Math.max(1, short * 0.028 + 0.6));
  const { form, corner } = shapeOf(box, kind, look, t);
  // An explicit colour wins. Otherwise a button is the face colour tinted with the accent, and
  // "brushed" is tested before light or dark tones, so it gets 0.04 in both cases.
  const face =
    colour ??
    {
      panel: tones.face,
      tray: tones.face,
      title: tones.face,
      button: mix(tones.face, tones.accent, look.material === "brushed" ? 0.04 : tones.light ? 0.14 : 0.1),
      primary: tones.accent,
      well: tones.well,
      round: tones.well,
    }[kind];
  // Form, box and corner are fixed here, so all layers of one plate share a shape and differ only
  // in inset.
  const at = (inset: number) => outline(form, box, corner, inset);
  // The result is a string of SVG elements in painting order: what a material lists later covers
  // what it lists earlier.
  return MATERIALS[look.material]({
    e,
    box,
    corner,
    at,
    t,
    kind,
    face,
    tones,
    large: kind === "panel" && short > 130,
  });
}

/**
 * Chooses the form and its corner size from kind, look and proportions. drawPlate and windowOf
 * both ask here, which keeps a picture's window in line with the frame around it.
 */
function shapeOf({ w, h }: Box, kind: Kind, look: Look, t: number): { form: Form; corner: number } {
  const short = Math.min(w, h);
  const pixels = look.icons === "pixel";
  // Round plates ignore the forms that the look asks for. Half the short side makes a full circle
  // of a square box; a pixel look takes steps instead, 9 units for a short side of 100.
  if (kind === "round")
    return pixels
      ? { form: "stairs", corner: Math.round(short * 0.09) }
      : { form: "round", corner: short / 2 };
  // Wells ignore the look's forms too and use only its corner ratio, capped at 14 so that big
  // wells don't turn into pills.
  if (kind === "well")
    return pixels
      ? { form: "stairs", corner: Math.max(2, Math.round(t)) }
      : { form: "round", corner: Math.min(short * look.corner, 14) };
  const large = kind === "panel" || kind === "tray";
  const asked = large ? look.panel : kind === "title" ? look.title : look.button;
  // Points and slopes need length.
  const form = (asked === "spear" || asked === "slant") && w < h * 1.7 ? look.panel : asked;
  // The caps keep corners from growing with big plates, while the ratios keep them from eating up
  // small ones. A button 40 high with look.corner 0.3 gets 40 * 0.3 * 1.6 = 19.2, just under the
  // limit of 20, where its ends become half circles.
  const corners = {
    fret: Math.min(14, short * 0.08),
    stairs: Math.max(2, Math.round(t)),
    spear: Math.min(short * 0.42, 46),
    slant: Math.min(short * 0.28, 30),
    torn: Math.min(short * 0.3, 22),
    scoop: Math.min(short * 0.2, 22),
    wing: Math.min(short * 0.3, 26),
    cut: Math.min(short * 0.24, 24),
    round: large ? Math.min(short * look.corner * 0.7, 30) : Math.min(short * look.corner * 1.6, short / 2),
  };
  return { form, corner: corners[form] };
}

/** The inside of a plate's frame, for pictures that fill it. */
export function windowOf(box: Box, kind: Kind, look: Look, inset: number) {
  // Repeats drawPlate's formula for t without the lower limit of 1. In shapeOf t matters only for
  // "stairs", whose corner is at least 2 anyway, so the result is the same. A change to the
  // formula belongs in both places.
  const { form, corner } = shapeOf(box, kind, look, Math.min(5, Math.min(box.w, box.h) * 0.028 + 0.6));
  return outline(form, box, corner, inset);
}

/** A soft rim of light or shade. Strokes paint it much faster than a blur does. */
export const halo = (figure: string, colour: string, reach: number, opacity: number) =>
  times(8, (i) =>
    stroke(
      figure,
      colour,
      reach * 0.25 * (8 - i),
      `opacity="${Math.round((1 - (1 - opacity) ** 0.125) * 1000) / 1000}"`,
    ),
  ).join("");

/**
 * The halo's widest stroke reaches t * 2.6 beyond an outline inset by t * 0.6, so it shows t * 2
 * around the plate before the shift. With the default drop of 2 that leaves nothing above and t *
 * 4 below. It has to be painted first, since the body hides its inner half.
 */
const shadow = ({ at, t }: Plate, drop = 2, opacity = 0.42) =>
  `<g transform="translate(0 ${r(t * drop)})">${halo(at(t * 0.6), "#05040a", t * 2.6, opacity)}</g>`;

/** Polished metal. */
const metal = (e: Plate["e"], colour: string) =>
  e.define(
    "linearGradient",
    ` x2="1" y2="1">${[
      [0, lighter(colour, 0.55)],
      [0.22, colour],
      [0.46, darker(colour, 0.42)],
      [0.62, lighter(colour, 0.3)],
      [0.82, colour],
      [1, darker(colour, 0.5)],
    ]
      .map(([at, stop]) => `<stop offset="${at}" stop-color="${stop}"/>`)
      .join("")}`,
  );

/**
 * The body handed to define() starts with attributes, closes the tag with ">" and goes on with the
 * content, so `more` can only hold attributes. Tiles are measured in the picture's units and don't
 * stretch with the plate.
 */
const pattern = (e: Plate["e"], size: number, content: string, more = "") =>
  e.define("pattern", ` width="${size}" height="${size}" patternUnits="userSpaceOnUse" ${more}>${content}`);

/** The same ornament in all four corners, drawn for the upper left. */
const inCorners = ({ x, y, w, h }: Box, inset: number, ornament: string) =>
  [
    [x + inset, y + inset, 1, 1],
    [x + w - inset, y + inset, -1, 1],
    [x + w - inset, y + h - inset, -1, -1],
    [x + inset, y + h - inset, 1, -1],
  ]
    .map(
      ([px = 0, py = 0, sx, sy]) =>
        `<g transform="translate(${r(px)} ${r(py)}) scale(${sx} ${sy})">${ornament}</g>`,
    )
    .join("");

/** Light on the upper half. */
const sheen = ({ e, at }: Plate, inset: number, strength: number) =>
  path(
    at(inset),
    e.down(
      [0, "#ffffff", strength],
      [0.48, "#ffffff", strength * 0.15],
      [0.5, "#ffffff", 0],
      [1, "#000000", strength * 0.5],
    ),
  );

/**
 * One painter per material, each turning a Plate into SVG. `satisfies` checks the signature but
 * keeps the exact keys, from which Material is derived. Wells and round plates are mostly handled
 * apart, as sunken: darker above, or without light at the top.
 */
const MATERIALS = {
  /** Lacquer or jade in a double gold frame. */
  gilded(plate) {
    const { e, box, at, t, face, tones, large, kind } = plate;
    const gold = tones.edge;
    // Sunken plates get no light at their upper edge and no inner gold line.
    const deep = kind === "well" || kind === "round";
    const cloud = pattern(
      e,
      72,
      stroke(
        "M6 40c0-10 14-10 14 0s-20 12-20-4 26-20 30-2c4-8 18-6 18 4H72M42 4c0-8 10-8 10 0s-14 8-14-2 20-14 22 0h12",
        lighter(gold, 0.2),
        1.6,
      ),
    );
    // Two nested angles and a short mark inside them, with s as the step. Only large plates use
    // it, so t * 2 is at least 8.48 and s stays between that and 9.
    const hook = (s: number) =>
      stroke(`M0 ${s * 3}V0H${s * 3}M${s} ${s * 3}V${s}H${s * 3}M${s * 2} ${s * 2}h.1`, gold, t * 0.55);
    // With t = 4 the gold rim is 3.6 wide, a dark gap follows up to 5.6, and the face begins
    // there. The second, thin gold line runs on the face at 10.
    return [
      shadow(plate),
      path(at(0), metal(e, gold)),
      path(at(t * 0.9), darker(face, 0.7)),
      path(
        at(t * 1.4),
        kind === "primary"
          ? e.down([0, lighter(face, 0.34)], [0.55, face], [1, darker(face, 0.28)])
          : e.down([0, lighter(face, deep ? 0 : 0.13)], [1, darker(face, deep ? 0.15 : 0.22)]),
      ),
      large ? path(at(t * 1.4), cloud, 'opacity="0.13"') : "",
      deep
        ? ""
        : stroke(
            at(t * 2.5),
            kind === "primary" ? darker(face, 0.45) : gold,
            Math.max(0.7, t * 0.3),
            'opacity="0.7"',
          ),
      large ? inCorners(box, t * 5.5, hook(Math.min(9, t * 2))) : "",
    ].join("");
  },

  /** Rice paper, or night, edged by a wet brush. */
  brushed(plate) {
    const { e, at, t, face, tones, kind } = plate;
    // Light tones get a fixed near-black. Dark ones get a much lightened face colour, because
    // black strokes would vanish on them.
    const ink = tones.light ? "#211d1a" : lighter(tones.face, 0.72);
    const fibre = pattern(
      e,
      90,
      stroke("M4 12l18 4M50 30l14-6M22 60l20 3M70 74l12-5M10 84l9-3", ink, 0.7),
      'patternTransform="rotate(12)"',
    );
    // Moves right and up by the same amount. A face inset by t * 0.95 and moved by t * 0.35 leaves
    // an ink edge of t * 1.3 at the left and bottom but t * 0.6 at the right and top.
    const shifted = (by: number, svg: string) => `<g transform="translate(${r(by)} ${r(-by)})">${svg}</g>`;
    if (kind === "round" || kind === "well")
      return (
        path(at(0), ink, 'opacity="0.85"') +
        shifted(t * 0.35, path(at(t * 0.95), e.down([0, lighter(face, 0.08)], [1, darker(face, 0.1)])))
      );
    // The primary plate is coloured like a seal: shaded from side to side, with a pale inner line
    // instead of an ink one.
    const seal = kind === "primary";
    const paper = seal
      ? e.across([0, darker(face, 0.16)], [0.4, face], [1, lighter(face, 0.1)])
      : e.down([0, lighter(face, 0.06)], [1, darker(face, 0.05)]);
    // The brush line is one path made of both outlines. The even-odd rule fills only the band
    // between them; filled separately, they would cover the paper.
    return [
      shadow(plate, 1.6, 0.34),
      path(at(0), paper),
      path(at(0), fibre, 'opacity="0.1"'),
      // Two outlines that waver apart and together make a brush's line.
      path(at(0) + at(t * 1.3), seal ? darker(face, 0.5) : ink, 'fill-rule="evenodd" opacity="0.88"'),
      seal
        ? stroke(at(t * 2.4), lighter(face, 0.75), t * 0.45, 'opacity="0.8"')
        : stroke(at(t * 2.6), ink, t * 0.3, 'opacity="0.35"'),
    ].join("");
  },

  /** Sweets: a thick lip below, a white rim, gloss above. */
  candy(plate) {
    const { e, box, corner, at, t, face, tones, kind } = plate;
    // A primary plate takes its rim from its own face, so a passed colour changes both. The others
    // take it from the edge tone.
    const rim =
      kind === "primary"
        ? darker(saturate(face, 1.25), 0.38)
        : mix(tones.edge, darker(tones.edge, 0.5), 0.35);
    const { x, y, w, h } = box;
    const deep = kind === "well" || kind === "round";
    // Sunken plates return early with three nested layers and neither lip, gloss nor shadow.
    if (deep)
      return (
        path(at(0), "#ffffff") +
        path(at(t * 0.8), rim) +
        path(at(t * 1.5), e.down([0, darker(face, 0.14)], [0.3, face], [1, lighter(face, 0.16)]))
      );
    // The coloured body is inset by half the lip and moved up by the same half. It ends flush with
    // the plate's top and leaves the whole lip visible below: for a lip of 3.6, 1.8 at each side,
    // 0 above and 3.6 beneath.
    const lip = Math.min(h * 0.09, t * 2.4);
    // Keeps the gloss clear of the rounded corners, so it follows the corner size once that
    // outweighs the rim.
    const side = Math.max(t * 2.6, corner * 0.62);
    // On narrow plates both margins together can exceed the width; the lower limit of 1 keeps the
    // rectangle from getting a negative one.
    const gloss = { x: x + side, y: y + t * 2.2, w: Math.max(1, w - side * 2), h: Math.min(h * 0.3, 30) };
    return [
      shadow(plate, 2.2, 0.35),
      path(at(0), darker(rim, 0.18)),
      `<g transform="translate(0 ${r(-lip / 2)})">${path(at(lip / 2), rim)}${path(at(lip / 2 + t * 0.6), "#ffffff")}</g>`,
      `<g transform="translate(0 ${r(-lip / 2)})">${path(at(lip / 2 + t * 1.5), e.down([0, lighter(face, 0.3)], [0.5, face], [1, saturate(darker(face, 0.1), 1.15)]))}</g>`,
      rect(
        gloss.x,
        gloss.y,
        gloss.w,
        gloss.h,
        e.down([0, "#ffffff", 0.6], [1, "#ffffff", 0.05]),
        `rx="${r(gloss.h / 2)}"`,
      ),
    ].join("");
  },

  /** Forged iron with rivets and a thread of old gold. */
  iron(plate) {
    const { e, box, at, t, face, tones, kind, large } = plate;
    // Mostly a fixed grey with some of the face colour in it, so the frame suits the look.
    const iron = mix("#5a5660", tones.face, 0.25);
    const deep = kind === "well" || kind === "round";
    const grain = pattern(
      e,
      46,
      `${circle(9, 12, 5, "#fff", 'opacity=".5"')}${circle(30, 8, 3, "#000")}${circle(20, 33, 6, "#000")}${circle(40, 36, 4, "#fff", 'opacity=".4"')}`,
    );
    // Drawn for the upper left from -4, so it juts slightly over the corner where inCorners puts
    // it. The rivet comes last and sits on the metal spikes.
    const thorn =
      path("M-4 -4L34 -3L12 2L6 6L2 12L-3 34Z", metal(e, iron)) +
      circle(5, 5, 3.6, metal(e, tones.edge)) +
      circle(5, 5, 1.4, "#0b080c");
    // With t = 4 black shows up to 1.6, iron from there to 6.8, a dark groove up to 8.4, then the
    // face. The gold thread lies at 12, fainter on sunken plates.
    return [
      shadow(plate, 2.4, 0.6),
      path(at(0), "#0a080c"),
      path(at(t * 0.4), metal(e, iron)),
      path(at(t * 1.7), "#09070b"),
      path(
        at(t * 2.1),
        kind === "primary"
          ? e.down([0, lighter(face, 0.16)], [0.5, darker(face, 0.14)], [1, darker(face, 0.55)])
          : e.down([0, lighter(face, deep ? 0 : 0.08)], [1, darker(face, 0.45)]),
      ),
      large ? path(at(t * 2.1), grain, 'opacity="0.05"') : "",
      stroke(at(t * 3), tones.edge, Math.max(0.7, t * 0.28), `opacity="${deep ? 0.4 : 0.75}"`),
      large ? inCorners(box, t * 0.6, `<g transform="scale(${r(Math.min(1.5, t / 3.2))})">${thorn}</g>`) : "",
    ].join("");
  },

  /** Glass in a glowing tube. */
  neon(plate) {
    const { e, box, at, t, face, tones, kind, large } = plate;
    const { x, y, w, h } = box;
    // A primary plate glows in its own colour, so a passed colour carries over to halo and tube.
    const glow = kind === "primary" ? face : tones.edge;
    const lines = pattern(e, 4, rect(0, 0, 4, 1.2, "#ffffff"));
    // `arm` is the length of the second-coloured corner stroke along the top, `tip` its width. A
    // plate 200 by 100 gets 44 along the top and ends 35 below the upper edge.
    const [arm, tip] = [Math.min(w * 0.22, 70), Math.max(1.6, t * 0.95)];
    // The halo stands in for a shadow and isn't shifted, so light spreads evenly. The corner
    // stroke runs at the tube's own inset of t * 0.4 and is left out on round plates, which have
    // no corner, and on those under 20 high.
    return [
      halo(at(t * 0.4), glow, t * 3, 0.5),
      path(
        at(0),
        kind === "primary"
          ? e.across([0, lighter(face, 0.1)], [1, mix(face, tones.second, 0.45)])
          : e.down([0, mix(face, glow, 0.16)], [1, darker(face, 0.3)]),
        kind === "primary" ? "" : 'fill-opacity="0.9"',
      ),
      path(at(0), lines, 'opacity="0.05"'),
      stroke(at(t * 0.4), lighter(glow, kind === "primary" ? 0.5 : 0.12), Math.max(1, t * 0.45)),
      kind === "round" || h < 20
        ? ""
        : stroke(
            `M${r(x + w - arm)} ${r(y + t * 0.4)}H${r(x + w - t * 0.4)}V${r(y + Math.min(h * 0.35, arm))}`,
            tones.second,
            tip,
          ),
      large
        ? times(4, (i) => rect(x + 26 + i * 9, y + h - t * 3, 5, 2.4, i ? glow : tones.second)).join("")
        : "",
    ].join("");
  },

  /** Whole pixels: a dark line, a light edge above and a shaded one below. */
  pixels(plate) {
    const { box, at, face, tones, kind, e } = plate;
    const { w, h } = box;
    // A whole number from 2 to 5, by the same formula as the "stairs" corner in shapeOf, so one
    // layer is as thick as one step. Fractions here would take the edges off the pixel grid.
    const p = Math.max(2, Math.round(plate.t));
    const line = tones.light ? darker(tones.edge, 0.62) : "#0d0b14";
    const deep = kind === "well" || kind === "round";
    // For sunken plates `up` is the darkened face, and it also replaces the edge colour in the
    // ring at p.
    const [up, down] = deep
      ? [darker(face, 0.3), lighter(face, 0.16)]
      : [lighter(face, 0.42), darker(face, 0.3)];
    const move = (dx: number, dy: number, svg: string) => `<g transform="translate(${dx} ${dy})">${svg}</g>`;
    // Two squares on the diagonal of a tile four pixels wide, which repeats as a sparse chequer.
    const dots = pattern(e, p * 4, rect(0, 0, p, p, "#000") + rect(p * 2, p * 2, p, p, "#000"));
    // Raised plates with a short side above 44 have room for a frame of p * 4, others get p * 2.
    // At 60, p is 2 and the face keeps 44; at 40 it keeps 32. Large plates are past that
    // threshold, so the dots' inset matches their face.
    return `<g shape-rendering="crispEdges">${[
      deep ? "" : move(0, p, path(at(0), darker(line, 0.3), 'opacity="0.6"')),
      path(at(0), line),
      path(at(p), deep ? up : tones.edge),
      path(at(p * 2), Math.min(w, h) > 44 && !deep ? line : up),
      Math.min(w, h) > 44 && !deep ? path(at(p * 3), up) + path(at(p * 4), down) : "",
      path(at(Math.min(w, h) > 44 && !deep ? p * 4 : p * 2), face),
      plate.large ? path(at(p * 4), dots, 'opacity="0.035"') : "",
    ].join("")}</g>`;
  },

  /** Enamel in a heavy gold frame, with leaves in the corners. */
  royal(plate) {
    const { e, box, at, t, face, tones, kind, large } = plate;
    const gold = tones.edge;
    const deep = kind === "well" || kind === "round";
    // Grows from the corner point at 0, 0 along both sides, so mirroring in inCorners fits it to
    // the other three. The round stone covers the place where the leaves meet.
    const leaf =
      path(
        "M0 0C12 1 24 -1 34 5C26 5 21 8 18 12C14 10 11 11 10 10C11 11 10 14 12 18C8 21 5 26 5 34C-1 24 1 12 0 0Z",
        metal(e, gold),
        `stroke="${darker(gold, 0.7)}" stroke-width="1"`,
      ) + circle(7, 7, 3.4, tones.second, `stroke="${lighter(gold, 0.4)}" stroke-width="1.2"`);
    // Two metal rings with a dark groove between them: from t * 0.3 to t * 1.3 and from t * 1.7 to
    // t * 2.1. The sheen uses the face's inset, otherwise it would spill onto the frame.
    return [
      shadow(plate, 2.4, 0.5),
      path(at(0), darker(gold, 0.72)),
      path(at(t * 0.3), metal(e, gold)),
      path(at(t * 1.3), darker(gold, 0.6)),
      path(at(t * 1.7), metal(e, lighter(gold, 0.12))),
      path(
        at(t * 2.1),
        kind === "primary"
          ? e.down([0, lighter(face, 0.4)], [0.5, face], [1, darker(face, 0.34)])
          : e.down([0, lighter(face, deep ? 0 : 0.16)], [1, darker(face, 0.3)]),
      ),
      deep ? "" : sheen(plate, t * 2.1, 0.12),
      large ? inCorners(box, t * 2.6, `<g transform="scale(${r(Math.min(1.7, t / 2.6))})">${leaf}</g>`) : "",
    ].join("");
  },

  /** Moonlight: thin lines with curls, and dusk between them. */
  silver(plate) {
    const { e, box, at, t, face, tones, kind, large } = plate;
    const { x, y, w } = box;
    const line = lighter(tones.edge, 0.25);
    const curl = stroke(
      "M0 44C-3 16 16 -3 44 0M3 30C5 12 20 14 18 22C16 28 9 25 11 20M30 3C12 5 14 20 22 18C28 16 25 9 20 11",
      line,
      1.5,
    );
    // A pale halo replaces the shadow. The small diamond on large panels and titles starts t * 2
    // above the box and is t * 4.8 high, so its middle lies at t * 0.4, right on the outer line.
    // It needs that much free space above the plate.
    return [
      halo(at(t * 0.4), line, t * 3, 0.3),
      path(
        at(0),
        kind === "primary"
          ? e.down([0, lighter(face, 0.2)], [1, mix(face, tones.face, 0.55)])
          : e.down([0, lighter(face, 0.1)], [1, darker(face, 0.35)]),
        'fill-opacity="0.93"',
      ),
      stroke(at(t * 0.4), line, Math.max(1, t * 0.42)),
      kind === "round" || kind === "well"
        ? ""
        : stroke(at(t * 1.7), line, Math.max(0.6, t * 0.2), 'opacity="0.5"'),
      large ? inCorners(box, t * 2.2, curl) : "",
      large || kind === "title"
        ? path(
            `M${r(x + w / 2)} ${r(y - t * 2)}l${r(t * 2)} ${r(t * 2.4)}l${r(-t * 2)} ${r(t * 2.4)}l${r(-t * 2)} ${r(-t * 2.4)}Z`,
            line,
          )
        : "",
    ].join("");
  },

  /** Black ink, flat colour, dots, and a shadow as hard as the line. */
  inked(plate) {
    const { e, at, t, face, tones, kind, box } = plate;
    const ink = "#0c090d";
    const deep = kind === "well" || kind === "round";
    // These kinds get a coloured band between two ink lines, which moves the face from t * 1.1 in
    // to t * 2.2. The dots have to use the same inset as the face.
    const framed = kind === "panel" || kind === "tray" || kind === "title";
    // The second dot sits half a tile, 4.5, further right and down, which gives staggered rows as
    // in print.
    const dots = pattern(
      e,
      9,
      circle(2.2, 2.2, 1.9, darker(face, 0.5)) + circle(6.7, 6.7, 1.9, darker(face, 0.5)),
    );
    // In a mask black hides and white shows, so the dots are missing from the upper 45 percent and
    // come out towards the bottom. The body starts with ">" because this tag has no attributes.
    const fade = e.define(
      "mask",
      `>${rect(box.x, box.y, box.w, box.h, e.down([0, "#000000"], [0.45, "#000000"], [1, "#ffffff"]))}`,
    );
    // The hard shadow is the outline inset by t * 0.6 and moved by t * 1.7 and t * 1.9, so t * 1.1
    // of it shows at the right and t * 1.3 below.
    return [
      deep ? "" : `<g transform="translate(${r(t * 1.7)} ${r(t * 1.9)})">${path(at(t * 0.6), ink)}</g>`,
      path(at(0), ink),
      framed ? path(at(t), tones.edge) + path(at(t * 1.8), ink) : "",
      path(at(framed ? t * 2.2 : t * 1.1), face),
      deep ? "" : path(at(framed ? t * 2.2 : t * 1.1), dots, `opacity="0.5" mask="${fade}"`),
      deep || kind === "panel" || kind === "tray"
        ? ""
        : stroke(
            `M${r(box.x + Math.min(box.w, box.h) * 0.42)} ${r(box.y + t * 2.6)}h${r(box.w * 0.36)}`,
            "#ffffff",
            t * 0.8,
            'opacity="0.75"',
          ),
    ].join("");
  },

  /** Riveted brass around leather. */
  brass(plate) {
    const { e, box, at, t, face, tones, kind, large } = plate;
    const { x, y, w, h } = box;
    const brass = tones.edge;
    const deep = kind === "well" || kind === "round";
    const size = Math.max(1.6, t * 0.8);
    // The bright disc is smaller and moved to the upper left, so the dark one beneath shows as
    // shade at the lower right.
    const rivet =
      circle(0, 0, size, darker(brass, 0.65)) +
      circle(-size * 0.12, -size * 0.16, size * 0.8, metal(e, lighter(brass, 0.15)));
    const hide = pattern(e, 26, stroke("M2 6q6-5 11 1t11-2M0 18q7 5 12 0t14 2", "#000", 1.2));
    // Number of sections between rivets, about 90 wide each. A width of 360 gives 4 sections and
    // so 3 rivets per edge; the minimum of 2 guarantees one in the middle.
    const along = Math.max(2, Math.round(w / 90));
    // Rivets sit at t * 1.45, about the middle of the brass between t * 0.3 and t * 2.5. Sunken
    // plates have a narrower frame, but they are never large and get no rivets.
    return [
      shadow(plate, 2.2, 0.5),
      path(at(0), darker(brass, 0.75)),
      path(at(t * 0.3), metal(e, brass)),
      path(at(t * (deep ? 1.2 : 2.5)), darker(brass, 0.8)),
      path(
        at(t * (deep ? 1.5 : 2.9)),
        kind === "primary"
          ? e.down([0, lighter(face, 0.3)], [0.5, face], [1, darker(face, 0.4)])
          : e.down([0, lighter(face, deep ? 0 : 0.09)], [1, darker(face, 0.28)]),
      ),
      large ? path(at(t * 2.9), hide, 'opacity="0.12"') : "",
      deep || kind === "primary"
        ? ""
        : stroke(
            at(t * 4),
            lighter(brass, 0.2),
            Math.max(0.8, t * 0.28),
            `stroke-dasharray="${r(t * 1.8)} ${r(t * 1.5)}" opacity="0.6"`,
          ),
      large
        ? times(along - 1, (i) =>
            [y + t * 1.45, y + h - t * 1.45]
              .map((py) => `<g transform="translate(${r(x + (w * (i + 1)) / along)} ${r(py)})">${rivet}</g>`)
              .join(""),
          ).join("") + inCorners(box, t * 4.2, `<g transform="scale(1.5)">${rivet}</g>`)
        : "",
    ].join("");
  },

  /** A projection: thin light, brackets and measuring marks. */
  holo(plate) {
    const { e, box, at, t, face, tones, kind, large } = plate;
    const { x, y, w, h } = box;
    const line = tones.edge;
    const grid = pattern(
      e,
      28,
      stroke("M7 0L14 4V12L7 16L0 12V4ZM21 14L28 18V26L21 30L14 26V18Z", line, 0.9),
    );
    // Arm length of the corner brackets. The shares of width and height keep opposite arms apart:
    // 100 by 40 gives the smallest of 30, 16 and 12.
    const reach = Math.min(30, w * 0.16, h * 0.3);
    // The negative inset puts the brackets just outside the plate. A primary plate has an upright
    // bar at its left instead, and large panels get nine marks along the top, the fifth twice as
    // tall.
    return [
      shadow(plate, 1.2, 0.35),
      path(
        at(0),
        kind === "primary"
          ? e.down([0, lighter(face, 0.22)], [1, darker(face, 0.22)])
          : e.down([0, lighter(face, 0.09)], [1, darker(face, 0.2)]),
        kind === "primary" ? "" : 'fill-opacity="0.9"',
      ),
      large ? path(at(0), grid, 'opacity="0.09"') : "",
      stroke(at(t * 0.3), line, Math.max(0.8, t * 0.24), 'opacity="0.6"'),
      kind === "round" || kind === "well" || kind === "primary"
        ? ""
        : inCorners(
            box,
            -t * 0.5,
            stroke(`M0 ${r(reach)}V0H${r(reach)}`, lighter(line, 0.25), Math.max(1.2, t * 0.7)),
          ),
      kind === "primary"
        ? rect(x + t * 2, y + h * 0.25, t * 0.9, h * 0.5, tones.onAccent, 'opacity="0.7"')
        : "",
      large
        ? times(9, (i) =>
            rect(x + w / 2 - 44 + i * 10, y + t * 1.2, 2, i === 4 ? 8 : 4, line, 'opacity="0.8"'),
          ).join("")
        : "",
    ].join("");
  },

  /** Planks, soft at the edges. */
  wood(plate) {
    const { e, box, at, t, face, tones, kind, large } = plate;
    // A fixed brown with a little of the edge tone. Frame, grain and wells derive from it, so the
    // wood stays brown in different looks.
    const oak = mix("#9a6234", tones.edge, 0.22);
    const deep = kind === "well" || kind === "round";
    const grain = pattern(
      e,
      120,
      stroke(
        "M0 14q30-8 60 0t60 0M0 40q26 9 56 0t64 0M0 70q34-7 62 1t58-1M0 98q30 8 66 0t54 0",
        darker(oak, 0.5),
        1.6,
      ),
    );
    const sprig =
      path("M-2 4C6 -10 22 -10 30 -6C24 4 12 10 -2 4Z", "#6fae4f") +
      path("M4 -2C-8 8 -8 22 -4 30C6 24 10 12 4 -2Z", "#4f8f43") +
      circle(4, 3, 5, "#f7c65a") +
      circle(4, 3, 2.2, "#c9722a");
    // Wells are a plain wooden ring around a face that is darker at the top, without shadow, grain
    // or leaves.
    if (deep)
      return (
        path(at(0), darker(oak, 0.25)) +
        path(at(t * 0.9), e.down([0, darker(face, 0.16)], [0.25, face], [1, lighter(face, 0.12)]))
      );
    // The grain is painted before the dark seam and the face, so it remains visible only on the
    // frame between t * 0.5 and t * 2.4. On large plates t / 3.4 is already above 1.2, so the
    // sprig has that fixed scale.
    return [
      shadow(plate, 2.2, 0.34),
      path(at(0), darker(oak, 0.55)),
      path(at(t * 0.5), e.down([0, lighter(oak, 0.3)], [0.5, oak], [1, darker(oak, 0.25)])),
      path(at(t * 0.5), grain, 'opacity="0.3"'),
      path(at(t * 2.4), darker(oak, 0.45), 'opacity="0.75"'),
      path(
        at(t * 2.9),
        kind === "primary"
          ? e.down([0, lighter(face, 0.32)], [0.5, face], [1, darker(face, 0.16)])
          : e.down([0, lighter(face, 0.16)], [1, darker(face, 0.05)]),
      ),
      large ? inCorners(box, t * 2, `<g transform="scale(${r(Math.min(1.2, t / 3.4))})">${sprig}</g>`) : "",
    ].join("");
  },

  /** One colour and a soft shadow. */
  flat(plate) {
    const { at, t, face, tones, kind, box } = plate;
    const deep = kind === "well" || kind === "round";
    // The accent bar has its own test and appears on panels more than 90 high, even if they aren't
    // large. The outline is darker on a bright face and lighter on a dark one, so it stands out on
    // both.
    return [
      deep ? "" : shadow(plate, 1.8, 0.26),
      path(at(0), face),
      kind === "panel" && box.h > 90
        ? `<g opacity="0.9">${rect(box.x + box.w / 2 - 22, box.y + t * 2, 44, 4, tones.accent, 'rx="2"')}</g>`
        : "",
      deep
        ? ""
        : stroke(
            at(t * 0.3),
            brightness(face) > 0.6 ? darker(face, 0.12) : lighter(face, 0.12),
            Math.max(0.8, t * 0.3),
          ),
    ].join("");
  },
} satisfies Record<string, (plate: Plate) => string>;

/**
 * Follows the keys above: adding or removing a painter changes which materials can be named.
 */
export type Material = keyof typeof MATERIALS;
