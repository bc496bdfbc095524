import { entryOf } from "../../common/fields.ts";
import type { Painting } from "../../common/stage/surface.ts";
import { rrect } from "../stage/rounded-rectangle.ts";
import type { StylePresetSpec } from "./style-preset-specs.ts";

type FrameType = StylePresetSpec["frameType"];

/** Frames whose corners are cut; the others are rounded. */
const CUT: ReadonlySet<FrameType> = new Set(["cyber", "scifi"]);
const RADIUS: Partial<Record<FrameType, number>> = { bubble: 11, comic: 2, "pixel-wood": 0 };
const BORDER: Partial<Record<FrameType, number>> = { comic: 3, bubble: 2.6 };
const ORNATE: ReadonlySet<FrameType> = new Set(["scroll", "gothic", "filigree"]);

/** Begins a path along a rectangle without its corners. */
function chamferRect(context: Painting, x: number, y: number, w: number, h: number, cut = 8): void {
  context.beginPath();
  context.moveTo(x + cut, y);
  context.lineTo(x + w - cut, y);
  context.lineTo(x + w, y + cut);
  context.lineTo(x + w, y + h - cut);
  context.lineTo(x + w - cut, y + h);
  context.lineTo(x + cut, y + h);
  context.lineTo(x, y + h - cut);
  context.lineTo(x, y + cut);
  context.closePath();
}

/** One frame of the preview: a plaque, or the button to press when it is primary. */
export function drawPresetFrame(
  context: Painting,
  x: number,
  y: number,
  w: number,
  h: number,
  spec: StylePresetSpec,
  coloringStyle: string,
  isPrimary: boolean,
): void {
  const { frameType } = spec;
  const isCut = CUT.has(frameType);
  const radius = RADIUS[frameType] ?? 7;
  const outline = (offset = 0) =>
    isCut
      ? chamferRect(context, x + offset, y + offset, w, h, Math.min(8, 0.28 * h))
      : rrect(context, x + offset, y + offset, w, h, radius);
  if (frameType === "comic") {
    outline(4);
    context.fillStyle = "#000000";
    context.fill();
  }

  outline();
  const [top, bottom] = isPrimary ? spec.btnFill : spec.plaqueFill;
  const shade = context.createLinearGradient(0, y, 0, y + h);
  shade.addColorStop(0, top);
  shade.addColorStop(1, bottom);
  context.fillStyle = coloringStyle === "flat" ? top : shade;
  context.fill();
  context.save();
  context.clip();
  entryOf(SURFACES, coloringStyle)?.(context, x, y, w, h);
  context.restore();

  outline();
  context.lineWidth = BORDER[frameType] ?? 2;
  context.strokeStyle = spec.plaqueBorder;
  context.stroke();
  if (w > 28 && h > 18) {
    if (isCut) chamferRect(context, x + 3, y + 3, w - 6, h - 6, 5);
    else rrect(context, x + 3, y + 3, w - 6, h - 6, Math.max(0, radius - 2));
    context.globalAlpha = 0.55;
    context.lineWidth = 1;
    context.strokeStyle = spec.plaqueInner;
    context.stroke();
    context.globalAlpha = 1;
  }
  drawCorners(context, x, y, w, h, spec);
}

type Surface = (context: Painting, x: number, y: number, w: number, h: number) => void;

const sheen: Surface = (context, x, y, w, h) => {
  const light = context.createRadialGradient(
    x + 0.35 * w,
    y + 0.2 * h,
    2,
    x + 0.5 * w,
    y + 0.5 * h,
    0.7 * Math.max(w, h),
  );
  light.addColorStop(0, "rgba(255,255,255,0.22)");
  light.addColorStop(1, "rgba(0,0,0,0.18)");
  context.fillStyle = light;
  context.fillRect(x, y, w, h);
};

/** What a colouring style does to a surface. The others leave it alone. */
const SURFACES: Readonly<Record<string, Surface>> = {
  cel(context, x, y, w, h) {
    context.fillStyle = "rgba(255,255,255,0.22)";
    context.fillRect(x, y, w, Math.max(4, 0.34 * h));
    context.fillStyle = "rgba(0,0,0,0.16)";
    context.fillRect(x, y + 0.72 * h, w, 0.28 * h);
  },
  soft: sheen,
  painterly: sheen,
  brush(context, x, y, w, h) {
    context.beginPath();
    for (let start = x - 12; start < x + w + 12; start += 11) {
      context.moveTo(start, y + h);
      context.lineTo(start + 10, y);
    }
    context.lineWidth = 2;
    context.strokeStyle = "rgba(255,255,255,0.11)";
    context.stroke();
  },
};

function drawCorners(
  context: Painting,
  x: number,
  y: number,
  w: number,
  h: number,
  { frameType, plaqueInner }: StylePresetSpec,
): void {
  const corners = (inset: number) =>
    [x + inset, x + w - inset].flatMap((cx) => [y + inset, y + h - inset].map((cy) => [cx, cy] as const));
  if (frameType === "brass" && w >= 40) {
    context.fillStyle = "#ffe29a";
    for (const [cx, cy] of corners(5)) {
      context.beginPath();
      context.arc(cx, cy, 2, 0, 2 * Math.PI);
      context.fill();
    }
  }
  if (ORNATE.has(frameType) && w >= 48) {
    context.fillStyle = plaqueInner;
    for (const [cx, cy] of corners(5.75)) context.fillRect(cx - 1.75, cy - 1.75, 3.5, 3.5);
  }
}
