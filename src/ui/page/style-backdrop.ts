import type { Painting } from "../../common/stage/surface.ts";
import type { StylePresetSpec } from "./style-preset-specs.ts";

type Motif = (context: Painting, w: number, h: number, spec: StylePresetSpec) => void;

/** What lies behind the preview's screen. The style that follows a reference picture shows it. */
export function drawStyleBackdrop(
  context: Painting,
  w: number,
  h: number,
  spec: StylePresetSpec,
  refImage?: HTMLImageElement | null,
): void {
  const sky = context.createLinearGradient(0, 0, 0, h);
  for (const [index, stop] of [0, 0.6, 1].entries()) sky.addColorStop(stop, spec.sky[index] ?? spec.sky[0]);
  context.fillStyle = sky;
  context.fillRect(0, 0, w, h);
  if (spec.motifs === "stars" && refImage?.naturalWidth) return drawVeiled(context, w, h, refImage);
  (MOTIFS[spec.motifs] ?? drawHills)(context, w, h, spec);
}

function drawVeiled(context: Painting, w: number, h: number, image: HTMLImageElement): void {
  const { naturalWidth, naturalHeight } = image;
  const scale = Math.max(w / naturalWidth, h / naturalHeight);
  const [width, height] = [naturalWidth * scale, naturalHeight * scale];
  context.globalAlpha = 0.72;
  context.drawImage(image, (w - width) / 2, (h - height) / 2, width, height);
  context.globalAlpha = 1;
  context.fillStyle = "rgba(7, 15, 20, 0.34)";
  context.fillRect(0, 0, w, h);
}

/** The back hill, then the front one: where each begins, two curves as control and end, all as parts of the scene. */
const HILLS = [
  [0.64, 0.25, 0.38, 0.52, 0.62, 0.78, 0.42, 0.58],
  [0.74, 0.32, 0.56, 0.66, 0.76, 0.86, 0.62, 0.72],
] as const;

const drawHills: Motif = (context, w, h, { hill1, hill2 }) => {
  for (const [index, [from, x1, y1, x2, y2, x3, y3, to]] of HILLS.entries()) {
    context.fillStyle = index === 0 ? hill1 : hill2;
    context.beginPath();
    context.moveTo(0, h);
    context.lineTo(0, from * h);
    context.quadraticCurveTo(x1 * w, y1 * h, x2 * w, y2 * h);
    context.quadraticCurveTo(x3 * w, y3 * h, w, to * h);
    context.lineTo(w, h);
    context.fill();
  }
};

const drawMoonlitHills: Motif = (context, w, h, spec) => {
  fillGlow(context, 0.76 * w, 0.28 * h, 66, spec.accentGlow, w, h);
  drawHills(context, w, h, spec);
};

/** A colour of six digits that fades from its middle. */
function fillGlow(
  context: Painting,
  x: number,
  y: number,
  radius: number,
  color: string,
  w: number,
  h: number,
): void {
  const glow = context.createRadialGradient(x, y, 4, x, y, radius);
  glow.addColorStop(0, color);
  glow.addColorStop(1, `${color}00`);
  context.fillStyle = glow;
  context.fillRect(0, 0, w, h);
}

/** The motifs without hills, and those with more than hills. */
const MOTIFS: Partial<Record<StylePresetSpec["motifs"], Motif>> = {
  "gothic-moon": drawMoonlitHills,
  "cavern-lantern": drawMoonlitHills,

  "comic-burst"(context, w, h) {
    context.save();
    context.translate(0.5 * w, 0.55 * h);
    for (let ray = 0; ray < 16; ray++) {
      context.fillStyle = ray % 2 ? "rgba(0,0,0,0.06)" : "rgba(255,255,255,0.16)";
      context.beginPath();
      context.moveTo(0, 0);
      context.lineTo(w, -18);
      context.lineTo(w, 18);
      context.fill();
      context.rotate(Math.PI / 8);
    }
    context.restore();
    context.fillStyle = "rgba(0,0,0,0.12)";
    context.beginPath();
    for (let y = 8; y < h; y += 12)
      for (let x = 6; x < w; x += 12) {
        context.moveTo(x + 1.8, y);
        context.arc(x, y, 1.8, 0, 2 * Math.PI);
      }
    context.fill();
  },

  "watercolor-wash"(context, w, h) {
    for (const [x, y, radius, color, alpha] of [
      [0.2, 0.3, 90, "#82baae", 0.34],
      [0.78, 0.25, 96, "#d69eb2", 0.32],
      [0.52, 0.68, 110, "#e8c686", 0.3],
    ] as const) {
      context.globalAlpha = alpha;
      fillGlow(context, x * w, y * h, radius, color, w, h);
    }
    context.globalAlpha = 1;
  },

  "neon-skyline"(context, w, h) {
    context.fillStyle = "#0e1330";
    for (let i = 0; i < 12; i++) {
      const height = 68 + ((29 * i) % 78);
      context.fillRect(32 * i, h - height, 22 + ((13 * i) % 24), height);
    }
    const horizon = 0.68 * h;
    context.beginPath();
    for (let y = horizon; y <= h; y += 10) {
      context.moveTo(0, y);
      context.lineTo(w, y);
    }
    for (let x = 0; x <= w; x += 28) {
      context.moveTo(w / 2 + (x - w / 2) * 0.35, horizon);
      context.lineTo(x, h);
    }
    strokeLines(context, "rgba(0, 245, 212, 0.22)");
  },

  gears(context, w, h) {
    for (const [x, y, radius] of [
      [0.16, 0.75, 42],
      [0.84, 0.32, 54],
      [0.7, 0.78, 32],
    ] as const)
      for (const ring of [radius, 0.45 * radius]) {
        context.beginPath();
        context.arc(x * w, y * h, ring, 0, 2 * Math.PI);
        strokeLines(context, "rgba(217, 155, 67, 0.22)", 4);
      }
  },

  "hex-grid"(context, w, h) {
    context.beginPath();
    for (let y = 14; y < h; y += 22) {
      context.moveTo(0, y);
      context.lineTo(w, y);
    }
    for (let x = 18; x < w; x += 28) {
      context.moveTo(x, 0);
      context.lineTo(x, h);
    }
    strokeLines(context, "rgba(76, 201, 240, 0.14)");
  },
};

function strokeLines(context: Painting, color: string, width = 1): void {
  context.strokeStyle = color;
  context.lineWidth = width;
  context.stroke();
}
