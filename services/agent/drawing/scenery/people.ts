// People about 100 high, seen from behind, with their feet at the origin. The light falls on their edge.
import { darker, lighter, mix } from "./colour.ts";
import { circle, path, stroke } from "./easel.ts";

/** `body` is the colour of the mass, `trim` that of cloth that shows, `rim` that of the light. */
interface Dress {
  /**
   * Most figures also make their darker folds, legs and lighter sleeves from this colour, so one
   * change moves the whole figure. It has to be a colour that the helpers in colour.ts can read.
   */
  readonly body: string;
  /**
   * It marks different things from figure to figure: the cape of the knight, the glowing lines of
   * the runner, the shirt band and shorts of the athlete. The small hero mixes it into the hair as
   * well, so a strong colour shows there too.
   */
  readonly trim: string;
  /**
   * Mostly seen as the thin strip that `lit` leaves beside a mass. The mage and the lantern bearer
   * also use it for the glow of their own lights, so it should look right as a light source. The
   * student's white shirt and sleeves keep a white edge whatever is given here.
   */
  readonly rim: string;
}

/**
 * Gives SVG text and nothing else: no easel, no chance, no position. The same dress always gives
 * the same figure, and the caller places and scales it by wrapping the text in a transform.
 * Upwards is negative y, so a head lies near -90 and the soles near 0.
 */
export type Person = (dress: Dress) => string;

/** Marks who or what stands in front in a scene, so that it can be shown without them. */
export const inFront = (drawn: string): string => `<g class="in-front">${drawn}</g>`;

/**
 * Wraps a drawing so that its result always carries the mark from `inFront`, and no figure has to
 * remember it. A figure made without this would stay visible inside `deserted`. It has to be
 * defined above the figures, because they call it while the module loads, and a `const` cannot be
 * used before its line has run.
 */
const someone =
  (draw: Person): Person =>
  (dress) =>
    inFront(draw(dress));

/** Around a scene in which nobody stands. */
export const deserted = (scene: string): string =>
  `<style>.deserted .in-front{display:none}</style><g class="deserted">${scene}</g>`;

/** A mass with light along the edge that faces up and to the side. */
const lit = (d: string, fill: string, rim: string, width = 0.9) =>
  `<g transform="translate(${width} ${-width * 0.8})">${path(d, rim, 'opacity=".85"')}</g>${path(d, fill)}`;

/** Robe and hair in the wind, a sword on the back. */
export const swordsman: Person = someone(({ body, trim, rim }) => {
  // One step lighter than the robe, for the parts that lie on or stream from it. In the same
  // colour they would melt into the mass, with only the rim to tell them apart.
  const cloth = lighter(body, 0.1);
  // Later shapes cover earlier ones. The sword comes first, so the robe hides its middle and
  // leaves the upper end free over the shoulder. Trim and dark folds follow the robe they lie on,
  // and the head comes last so that it covers the neck. Small parts pass a width of 0.5 to 0.7 to
  // `lit`, since the usual 0.9 would look heavy on them.
  return (
    stroke("M-15-104L15-50", rim, 1.3) +
    lit("M3-97C14-101 25-95 40-100C32-91 20-86 9-86L2-90Z", body, rim, 0.5) +
    lit("M8-80C17-76 22-66 33-60C42-55 53-56 60-60C55-50 43-42 31-43C19-45 12-55 6-66Z", cloth, rim) +
    lit(
      "M-7-83C-10-74-10-63-8-53C-12-37-17-18-21-2C-10 1 4 0 16-3C26-7 37-5 50-10C62-15 70-13 78-17C66-27 50-26 37-34C25-41 14-48 9-55C11-64 10-75 7-83C3-86-3-86-7-83Z",
      body,
      rim,
    ) +
    lit("M-6-82C-15-76-19-64-23-51L-27-39L-15-36C-12-46-8-56-5-66Z", cloth, rim, 0.7) +
    path("M-9-57C-3-54 4-54 10-58L11-53C4-49-3-49-10-52Z", trim) +
    path("M4-52C12-42 20-30 34-24C27-22 12-30 1-50Z", trim) +
    path(
      "M-4-48C-8-32-11-17-13-4L-8-3C-6-18-4-34-1-48ZM5-46C12-34 20-24 30-17L27-14C15-20 7-32 2-46Z",
      darker(body, 0.45),
      'opacity=".55"',
    ) +
    path("M-3-88V-82H4V-88Z", mix(trim, body, 0.5)) +
    lit("M-6-92C-6-101 7-101 7-92C7-86 4-84 0-84C-4-84-6-88-6-92Z", body, rim, 0.6) +
    lit("M-2-98C-4-106 5-107 4-98Z", body, rim, 0.5) +
    stroke("M-3-100L6-101", trim, 1.4)
  );
});

/** Armour and a long cape, the sword's point on the ground. */
export const knight: Person = someone(({ body, trim, rim }) => {
  // Mixed from body and rim, so that the armour takes on some of the colour of the light and suits
  // scenes of any hue without a colour of its own.
  const steel = mix(body, rim, 0.26);
  // The sword stands at x -25, just outside the cape, whose left edge reaches only about -19, so
  // it stays visible although it is painted first. The arm ends at its hilt, so move both
  // together. The cape is painted after the legs and hides most of them, then shoulders, helmet
  // and plume go on top.
  return (
    stroke("M-25-54V-1", mix(body, rim, 0.7), 2.2) +
    stroke("M-32-54H-18M-25-54V-62", rim, 1.8) +
    lit("M-9-50L-13 0H-3L1-40 5 0H15L10-50Z", body, rim, 0.5) +
    lit("M-11-78L-24-66-29-55-22-52-10-62Z", body, rim, 0.6) +
    lit(
      "M-11-81C-13-62-15-38-19-8C-8-3 0-7 10-4C24 0 40-4 58-18C42-30 24-54 12-81C4-86-4-86-11-81Z",
      trim,
      rim,
    ) +
    path(
      "M-7-78C-9-54-10-30-12-6L-6-6C-5-30-4-54-2-79ZM3-79C7-52 14-28 24-4L33-5C20-26 12-50 8-79Z",
      darker(trim, 0.5),
      'opacity=".5"',
    ) +
    lit(
      "M-19-74C-20-83-10-87-3-84L-6-75C-10-72-16-71-19-74ZM19-74C20-83 10-87 3-84L6-75C10-72 16-71 19-74Z",
      steel,
      rim,
      0.7,
    ) +
    lit("M-7-85L-8-96C-6-104 6-104 8-96L7-85C4-82-4-82-7-85Z", steel, rim, 0.6) +
    stroke("M0-102V-84M-7-92H7", darker(steel, 0.45), 0.9) +
    lit("M-1-102C2-110 12-108 20-112C18-103 11-99 3-98Z", trim, rim, 0.5)
  );
});

/** A hood, a staff with a burning stone. */
export const mage: Person = someone(
  ({ body, trim, rim }) =>
    stroke("M26-104L20 0", mix(body, trim, 0.35), 2.2) +
    circle(26, -108, 16, rim, 'opacity=".2"') +
    circle(26, -108, 9, rim, 'opacity=".35"') +
    path("M26-118L31-108 26-98 21-108Z", lighter(rim, 0.6)) +
    lit("M-8-84C-18-60-22-30-28-2C-12 3 14 3 31-2C24-28 18-60 9-84Z", body, rim) +
    lit("M8-80C17-74 22-66 27-62L23-54C15-58 8-62 5-68Z", lighter(body, 0.08), rim, 0.7) +
    lit("M-11-82C-10-98-4-106 8-109C6-102 10-94 12-82C6-74-6-74-11-82Z", lighter(body, 0.05), rim) +
    path("M-10-80C-5-75 6-75 11-80L13-74C6-68-6-68-13-74Z", trim) +
    path(
      "M-3-68C-6-44-8-20-9 0H-4C-3-22-1-46 1-68ZM7-66C11-42 15-20 19-1L24-2C18-24 14-46 10-66Z",
      darker(body, 0.5),
      'opacity=".6"',
    ),
);

/** A long coat, short hair, a glowing line on collar and back. */
export const runner: Person = someone(
  ({ body, trim, rim }) =>
    lit("M-8-40L-11 0H-3L0-32 4 0H12L8-40Z", darker(body, 0.4), rim, 0.5) +
    lit("M-13-78C-19-52-21-34-23-18L-8-12 0-22 10-10 31-19C25-36 19-56 13-78C6-85-6-85-13-78Z", body, rim) +
    lit(
      "M-13-77C-21-66-22-52-21-40L-14-38-10-58ZM13-77C21-68 24-54 25-42L18-38 10-58Z",
      lighter(body, 0.07),
      rim,
      0.7,
    ) +
    stroke("M-11-77C-5-72 5-72 11-77M0-73V-24M-19-44L-15-42M24-46L19-43", trim, 1.5) +
    lit("M-8-90C-11-104 10-106 9-90C9-82 4-79 0-79C-5-79-8-84-8-90Z", body, rim, 0.8) +
    lit("M-8-88C-13-98-8-107 0-104C8-108 14-99 9-87L3-84H-4Z", mix(body, trim, 0.3), rim, 0.8) +
    stroke("M7-92L11-91", trim, 1.8),
);

/** A broad hat, a short cloak, a long blade at the hip. */
export const ronin: Person = someone(
  ({ body, trim, rim }) =>
    stroke("M-34-32L24-52", rim, 1.6) +
    lit("M-8-44C-12-28-18-12-20 0H-2L1-26 6 0H22C19-14 14-30 10-44Z", darker(body, 0.3), rim, 0.6) +
    lit("M-9-82C-21-70-25-54-27-38C-16-32-4-34 4-34C14-33 26-38 38-46C27-56 19-72 10-82Z", body, rim) +
    path(
      "M-8-76C-14-64-17-52-18-38L-13-36C-11-50-7-64-4-76ZM5-76C9-64 14-52 22-42L26-43C17-54 12-66 9-76Z",
      darker(body, 0.5),
      'opacity=".6"',
    ) +
    path("M-13-48C-3-43 7-43 17-49L18-45C8-39-3-39-14-43Z", trim) +
    path("M14-46C22-38 32-36 44-40C36-32 22-32 12-42Z", trim) +
    lit("M-27-84C-14-92-6-99 0-105C6-99 15-92 28-84C12-78-11-78-27-84Z", mix(body, trim, 0.28), rim, 0.8) +
    path("M0-105L-17-83-8-81ZM0-105L6-81 16-83Z", darker(body, 0.35), 'opacity=".45"'),
);

/** A pack, a hood, a rifle across the back. */
export const wanderer: Person = someone(
  ({ body, trim, rim }) =>
    lit("M-9-44L-13 0H-3L0-34 4 0H14L10-44Z", darker(body, 0.3), rim, 0.5) +
    lit("M-13-80C-18-62-19-44-18-28C-6-23 8-23 22-30C20-48 18-64 13-80Z", body, rim) +
    lit(
      "M-13-77C-21-66-23-54-20-42L-13-42-10-58ZM13-77C21-68 24-56 22-42L15-41 10-58Z",
      lighter(body, 0.06),
      rim,
      0.7,
    ) +
    lit("M-11-76H11C15-64 14-52 12-44H-12C-14-56-15-66-11-76Z", mix(body, trim, 0.4), rim, 0.7) +
    stroke("M-12-60H12M-6-74V-46M6-74V-46", darker(body, 0.4), 1.1) +
    path("M-14-80C-14-87 14-87 14-80C14-74-14-74-14-80Z", mix(trim, body, 0.2)) +
    stroke("M-24-98L18-42", darker(body, 0.5), 2.6) +
    lit("M-8-92C-9-106 9-106 9-92C9-85 4-82 0-82C-5-82-8-86-8-92Z", body, rim, 0.8) +
    lit("M6-86C18-91 26-84 40-89C32-79 18-76 6-80Z", trim, rim, 0.5),
);

/** Summer uniform, a satchel, hair in the wind. */
export const student: Person = someone(
  ({ body, trim, rim }) =>
    path("M-7-36L-8-4H-2L-1-36ZM2-36L3-4H9L8-36Z", "#f0c4a2") +
    path("M-8-17L-9-2H-2V-17ZM3-17V-2H10L9-17Z", "#f7f7fb") +
    path("M-10-4H-1V1H-11ZM2-4H11L12 1H2Z", body) +
    lit("M-9-54C-14-44-16-38-18-30C-6-25 10-25 21-30C17-40 13-48 9-54Z", body, rim, 0.6) +
    stroke("M-5-52L-9-29M0-52V-27M5-52L11-28", darker(body, 0.4), 0.8) +
    lit(
      "M-11-78C-18-66-19-56-19-46L-14-45-9-62ZM11-78C19-68 21-58 20-46L15-45 9-62Z",
      "#e6ecf6",
      "#ffffff",
      0.5,
    ) +
    lit("M-11-79C-12-68-10-58-9-51H9C11-58 13-68 11-79C5-83-5-83-11-79Z", "#f1f4fa", "#ffffff", 0.5) +
    path("M-11-79L0-82 11-79 9-68H-9Z", body) +
    stroke("M-10-78L13-46", trim, 1.6) +
    lit("M9-50H25V-37H9Z", trim, rim, 0.5) +
    lit(
      "M-9-91C-11-108 11-108 10-92C14-84 24-80 34-83C28-73 15-70 7-73C-2-68-10-72-11-80C-11-84-9-87-9-91Z",
      mix(body, "#5b3526", 0.75),
      rim,
      0.8,
    ),
);

/** Shirt and shorts, a number on the back, ready to run. */
export const athlete: Person = someone(
  ({ body, trim, rim }) =>
    path("M-9-40L-13-22-11-2H-4L-3-22 0-38ZM1-38L7-22 9-2H16L14-24 11-40Z", "#e3ae86") +
    path("M-13-20L-12-2H-3L-3-20ZM5-20L8-2H17L15-20Z", trim) +
    path("M-14-4H-3V1H-16ZM7-4H18L20 1H7Z", darker(body, 0.6)) +
    lit("M-12-52L-15-30H-1L1-40 4-30H18L13-52Z", trim, rim, 0.5) +
    lit(
      "M-13-78C-22-70-27-60-29-50L-23-48-12-60ZM13-78C22-72 28-62 29-52L23-50 12-60Z",
      "#e3ae86",
      rim,
      0.5,
    ) +
    lit("M-14-80L-25-66-17-58-12-64-13-48H14L13-64 18-59 25-68 14-80C5-85-5-85-14-80Z", body, rim) +
    stroke("M-4-72V-57M4-72V-57M-13-50H14", trim, 2.6) +
    path("M-4-88H4V-80H-4Z", "#d39a72") +
    lit("M-8-92C-9-106 10-106 9-92C9-84 4-82 0-82C-5-82-8-85-8-92Z", "#4a2d20", rim, 0.8) +
    stroke("M-8-95Q0-99 9-95", trim, 2),
);

/** Small, with a lantern. */
export const lanternBearer: Person = someone(
  ({ body, trim, rim }) =>
    circle(25, -40, 34, rim, 'opacity=".12"') +
    circle(25, -40, 18, rim, 'opacity=".25"') +
    path("M-6-30L-8 0H-2L0-26 3 0H9L7-30Z", darker(body, 0.5)) +
    lit("M-9-76C-14-54-18-36-22-16C-8-11 10-11 22-16C18-38 14-56 9-76Z", body, rim) +
    lit("M9-72C17-68 21-62 26-58L24-53C16-55 10-60 6-64Z", lighter(body, 0.08), rim, 0.6) +
    stroke("M25-56V-49", trim, 1) +
    path("M20-49H30L32-34H18Z", lighter(rim, 0.45)) +
    stroke("M19-49H31M18-34H32M25-49V-34", trim, 1.3) +
    lit("M-9-86C-11-102 10-104 10-87C10-79 5-75 0-75C-6-75-9-80-9-86Z", lighter(body, 0.05), rim, 0.8),
);

/** Big head, small body, a sword held up: for cute worlds, with a face. */
export const smallHero: Person = someone(({ body, trim, rim }) => {
  // The outline is a dark brown tinted by the body colour, so it fits the dress better than plain
  // black would. Eyes and mouth use it too.
  const ink = darker(mix(body, "#5a2f2a", 0.5), 0.45);
  // Ready-made attributes that go to `path` as its last argument. This figure gets an even outline
  // in place of the lit edge the others have, so `lit` is not used here. Round joins keep the
  // thick line from growing spikes at sharp corners.
  const edge = `stroke="${ink}" stroke-width="2.4" stroke-linejoin="round"`;
  // Built from back to front: cape, legs, body, then the sword and the hand that covers its grip,
  // then the head over the shoulders, the hair over the head and the face last. Both eye
  // highlights sit 1.5 to the right of and 3 above their eye's centre. Keep these offsets equal
  // when moving an eye, or the two will seem to look different ways. The rim colour appears only
  // in the blade.
  return (
    path("M-14-34C-26-20-32-10-34-2C-22 2-10-4 0-4C12-4 22 2 32-4C28-16 22-26 14-34Z", trim, edge) +
    path("M-10-14V0H-1V-10H2V0H11V-14Z", darker(trim, 0.35), edge) +
    path("M-14-38C-17-24-14-14-12-9H13C15-14 18-24 15-38Z", body, edge) +
    path("M33-46L38-86 45-46Z", lighter(rim, 0.5), edge) +
    path("M27-47H50V-41H27ZM35-41H41V-31H35Z", "#e9b44c", edge) +
    path("M13-36C22-38 28-40 34-39L35-31C26-29 18-28 13-28Z", "#f6cfa9", edge) +
    path("M-32-66C-34-98 33-99 32-66C31-44 17-35 0-35C-18-35-31-45-32-66Z", "#fbdcbc", edge) +
    path(
      "M-34-60C-43-106-14-117 3-111C31-113 43-92 33-60C31-72 24-80 15-85C4-75-14-76-20-83C-28-78-31-70-34-60Z",
      mix(trim, "#7a4526", 0.7),
      edge,
    ) +
    path("M-22-97C-14-106 0-107 8-103C-2-102-12-99-18-92Z", "#ffffff", 'opacity=".35"') +
    `<ellipse cx="-12" cy="-60" rx="4.6" ry="6.6" fill="${ink}"/><ellipse cx="13" cy="-60" rx="4.6" ry="6.6" fill="${ink}"/>` +
    circle(-10.5, -63, 1.9, "#fff") +
    circle(14.5, -63, 1.9, "#fff") +
    `<ellipse cx="-20" cy="-50" rx="5" ry="3" fill="#f58d8d" opacity=".6"/><ellipse cx="21" cy="-50" rx="5" ry="3" fill="#f58d8d" opacity=".6"/>` +
    stroke("M-3-49Q1-44 5-49", ink, 2)
  );
});
