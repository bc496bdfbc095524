// The drawings that need no files: the sample fighter, the training dummy and the two sample effects.
// Figures stand on their origin and rise to negative y.
import { clamp, fighterSwing } from "../model/action-model.served.ts";
import type { Painting } from "../../common/stage/surface.ts";

function shape(context: Painting, path: string, fill: string, edge?: string): void {
  const outline = new Path2D(`${path}Z`);
  context.fillStyle = fill;
  context.fill(outline);
  if (edge) line(context, outline, edge, 2);
}

function line(context: Painting, path: string | Path2D, color: string, width: number): void {
  context.strokeStyle = color;
  context.lineWidth = width;
  context.stroke(typeof path === "string" ? new Path2D(path) : path);
}

function ellipse(context: Painting, x: number, y: number, rx: number, ry: number, fill: string): void {
  context.beginPath();
  context.ellipse(x, y, Math.max(0, rx), Math.max(0, ry), 0, 0, Math.PI * 2);
  context.fillStyle = fill;
  context.fill();
}

const roundLines = (context: Painting) => {
  context.lineCap = "round";
  context.lineJoin = "round";
};

/** The straw dummy on its post. */
export function drawDummy(context: Painting): void {
  roundLines(context);
  shape(context, "M-43 -5L-31 -17L-8 -20L14 -19L34 -17L45 -5L31 3L-28 4", "#4a3227", "#241b17");
  shape(context, "M-12 -106L13 -107L16 -4L-15 -3", "#80533a", "#36231d");
  line(context, "M-6 -44L-8 -9", "#b97d4f", 3);
  shape(context, "M-51 -84L-45 -88L48 -84L52 -79L50 -73L-46 -70L-51 -75", "#936444", "#3c2a21");
  line(context, "M-44 -83L-34 -83M36 -80L45 -79", "#be8d5d", 2);
  shape(
    context,
    "M-25 -107Q0 -114 26 -107Q35 -90 30 -62Q24 -45 0 -44Q-23 -45 -30 -63Q-35 -90 -25 -107",
    "#ad8157",
    "#503324",
  );
  shape(context, "M-22 -104Q-12 -108 -7 -107Q-13 -78 -11 -48Q-24 -50 -27 -65Q-31 -90 -22 -104", "#c29061");
  for (let row = 0; row < 5; row++)
    line(context, `M-29 ${row * 2 - 61}Q0 ${row * 2 - 57} 29 ${row * 2 - 61}`, "#594332", 1.5);
  shape(
    context,
    "M-14 -143Q0 -151 14 -143Q23 -133 19 -118Q14 -106 -1 -106Q-17 -107 -21 -119Q-25 -134 -14 -143",
    "#a76b41",
    "#422a21",
  );
  shape(context, "M-12 -141Q-4 -146 2 -145Q-9 -130 -9 -109Q-17 -112 -19 -121Q-21 -133 -12 -141", "#d09b62");
  line(context, "M-8 -129L-3 -127M8 -127L13 -129", "#482e25", 3);
  line(context, "M-3 -117Q3 -114 9 -117", "#c57552", 4);
  ellipse(context, 1, -80, 13, 13, "#81513c");
  ellipse(context, 1, -80, 10, 10, "#cd9664");
  ellipse(context, 1, -80, 5, 5, "#99513d");
}

/** The shadow that the dummy stands in. */
export const drawDummyGround = (context: Painting, x: number, y: number, scale: number): void =>
  ellipse(context, x, y + 3, 66 * scale, 12 * scale, "#12150dc4");

/** The sample fighter at a moment of one of its actions. */
export function drawFighter(context: Painting, action: string, seconds: number): void {
  const swing = fighterSwing(action, seconds);
  const rising = action === "上挑";
  const breath = action === "待机" ? 3 * Math.sin(2 * Math.PI * seconds) : 0;
  const [near, far] = [16 * swing, 17 * swing]; // how far the front knee and foot step out
  roundLines(context);

  line(context, "M-10 -56L-32 -32L-45 -6L-61 -2", "#151e1d", 15);
  line(context, `M14 -55L${32 + near} -33L${40 + far} -7L${57 + far} -4`, "#1b2523", 16);
  line(context, "M-15 -54L-35 -32L-46 -11", "#546959", 5);
  line(context, `M18 -52L${35 + near} -33L${42 + far} -12`, "#617563", 5);

  context.save();
  context.transform(1, 0, -0.28 * swing, 1, 0, 0); // leans into the blow
  shape(
    context,
    "M-19 -111Q2 -118 23 -109Q32 -92 27 -72L21 -53L-17 -53L-22 -72Q-27 -94 -19 -111",
    "#637e64",
    "#1e2d27",
  );
  shape(context, "M4 -112L20 -107Q28 -92 23 -72L9 -71Q14 -92 4 -112", "#93aa82");
  line(context, "M-18 -64Q4 -59 26 -66", "#293c33", 8);
  line(context, "M-14 -65Q4 -61 22 -67", "#b2b77e", 2);
  shape(context, "M-12 -118Q-30 -126 -48 -118T-77 -116Q-64 -107 -48 -107T-15 -107", "#b86349", "#633c2f");
  line(context, "M-20 -114Q-36 -118 -50 -113T-66 -112", "#eeaa68", 2);
  shape(
    context,
    "M-12 -137Q4 -144 18 -136Q23 -126 17 -118Q8 -111 -4 -115Q-15 -120 -12 -137",
    "#c99267",
    "#352d24",
  );
  shape(
    context,
    "M-21 -146Q-2 -158 15 -151L23 -142L19 -136L4 -138L-6 -131L-9 -121L-18 -120Q-25 -133 -21 -146",
    "#222d28",
    "#151e1c",
  );
  shape(context, "M-31 -140Q-10 -146 2 -159Q14 -146 32 -141Q2 -133 -31 -140", "#556b57", "#272f24");
  line(context, "M-20 -142Q2 -138 22 -142", "#99aa77", 2);
  line(context, "M10 -126L16 -126", "#39281d", 2);
  line(context, "M-13 -100L-32 -86L-26 -69", "#405e4d", 11);

  const [handX, handY] = [37 + 17 * swing, -77 + (rising ? -44 : 6) * swing + breath];
  line(context, `M16 -103L27 -84L${handX} ${handY}`, "#718d70", 13);
  ellipse(context, handX, handY, 7, 6, "#c99064");
  context.translate(handX, handY);
  context.rotate(-1.02 + swing * (rising ? -1.32 : 1.68));
  line(context, "M-11 0L8 0", "#433329", 5);
  line(context, "M7 -9L7 9", "#c6a56d", 4);
  shape(context, "M9 -4L68 -4Q82 -3 90 1Q80 5 68 5L9 4", "#c4d4bd", "#33453b");
  line(context, "M14 -1L80 0", "#f8edc3", 1.6);
  context.restore();
}

/** A still of the idle fighter that fills a card. */
export function demoFighterPreview(context: Painting, width: number, height: number): void {
  const scale = Math.min(width / 230, height / 185);
  context.save();
  context.translate(0.48 * width, 0.9 * height);
  context.scale(scale, scale);
  drawFighter(context, "待机", 0);
  context.restore();
}

/** A sample effect around the origin, `progress` from 0 to 1; `size` widens it. */
export function demoEffect(context: Painting, id: string, progress: number, size = 1): void {
  const t = progress;
  context.save();
  context.globalCompositeOperation = "lighter";
  roundLines(context);
  const alpha = context.globalAlpha;
  if (id === "demo-slash") {
    context.rotate(0.23);
    context.scale(1, 0.6);
    context.globalAlpha = alpha * clamp((1 - t) * 0.83, 0, 1);
    const angle = -1.52 + 2.7 * t;
    for (const [width, color] of [
      [17, "#ad6f23"],
      [8, "#ffac43"],
      [2, "#fff1b0"],
    ] as const) {
      context.beginPath();
      context.arc(-8, 22, 90 * size, angle - 0.7, angle + 0.95);
      context.strokeStyle = color;
      context.lineWidth = width * size;
      context.stroke();
    }
  } else {
    context.globalAlpha = alpha * clamp((1 - t) * 0.92, 0, 1);
    for (let ray = 0; ray < 14; ray++) {
      const angle = ray * 2.39996;
      const radius = (20 + t * (52 + 3 * ray)) * size;
      const x = Math.cos(angle) * radius;
      const y = Math.sin(angle) * radius * 0.79;
      const strong = ray % 3 === 0;
      const path = `M${0.78 * x} ${0.78 * y}L${x} ${y}`;
      line(context, path, strong ? "#fff4bd" : "#ffac6e", strong ? 2.6 : 1.5);
    }
    ellipse(context, 0, 0, 10 * (1 - t), 8 * (1 - t), "#fff0b5");
  }
  context.restore();
}
