/*
 * Paints the whole scene on an off-screen surface first, backdrop below and mock game screen above
 * it. The scene then reaches the visible canvas either directly or by way of a smaller surface
 * that turns it into coarse pixels. The caption is drawn last and straight onto the visible
 * canvas, so it stays sharp in both cases. Unknown style names never stop the drawing; they fall
 * back to defaults.
 */
import { entryOf } from "../../common/fields.ts";
import { createSurface, type Painting } from "../../common/stage/surface.ts";
import { ART_STYLE_BY_ID, COLORING_BY_ID } from "../model/ui-model.served.ts";
import { rrect } from "../stage/rounded-rectangle.ts";
import { drawPresetFrame } from "./style-preset-frame.ts";
import { STYLE_PRESET_SPECS, type StylePresetSpec } from "./style-preset-specs.ts";
import { drawStyleBackdrop } from "./style-backdrop.ts";

export interface ArtStylePreview {
  readonly artStyle?: string;
  /** "pixel", or hand-drawn. */
  readonly renderStyle?: string;
  readonly coloringStyle?: string;
  /** 2 for the fine grain of pixel pictures. */
  readonly pixelScale?: number;
  /** Loaded; shown by the style that follows it. */
  readonly refImage?: HTMLImageElement | null;
}

/**
 * Both sides divide by 2 and by 3, so the coarse surface is exactly 180 by 102 or 120 by 68 and
 * its pixels enlarge to equal squares.
 */
const WIDTH = 360;
const HEIGHT = 204;

/** Paints a small game screen in the chosen style, the same for every style, with the choice named in its corner. */
export function renderArtStylePresetPreview(
  canvas: HTMLCanvasElement | null | undefined,
  {
    artStyle = "guofeng",
    renderStyle = "smooth",
    coloringStyle = "cel",
    pixelScale = 3,
    refImage,
  }: ArtStylePreview = {},
): void {
  const context = canvas?.getContext("2d");
  if (!canvas || !context) return;
  // Setting the size clears the canvas and resets its context, including the smoothing that an
  // earlier pixel preview switched off.
  canvas.width = WIDTH;
  canvas.height = HEIGHT;
  const spec = entryOf<StylePresetSpec>(STYLE_PRESET_SPECS, artStyle) ?? STYLE_PRESET_SPECS.guofeng;
  const scene = createSurface(WIDTH, HEIGHT);
  drawStyleBackdrop(scene, WIDTH, HEIGHT, spec, refImage);
  drawScreen(scene, spec, coloringStyle);

  const isPixel = renderStyle === "pixel";
  // Anything but 2 counts as 3, so a scale of 7 gives squares of 3 pixels and the "16-bit"
  // caption.
  const grain = pixelScale === 2 ? 2 : 3;
  if (isPixel) {
    const coarse = createSurface(Math.round(WIDTH / grain), Math.round(HEIGHT / grain));
    // Both copies need this: the shrinking one would otherwise blend neighbouring colours, and the
    // enlarging one would blur the edges of the squares.
    for (const surface of [coarse, context]) surface.imageSmoothingEnabled = false;
    coarse.drawImage(scene.canvas, 0, 0, coarse.canvas.width, coarse.canvas.height);
    context.drawImage(coarse.canvas, 0, 0, WIDTH, HEIGHT);
  } else context.drawImage(scene.canvas, 0, 0);

  // An id without an entry is printed as it stands, although the picture above uses the fallback
  // colours.
  const style = ART_STYLE_BY_ID.get(artStyle)?.name ?? artStyle;
  const manner = isPixel
    ? `像素 ${grain === 2 ? "32" : "16"}-bit`
    : (COLORING_BY_ID.get(coloringStyle)?.name ?? "赛璐璐");
  drawCaption(context, `${style} · ${manner}`);
}

const BUTTONS = [
  ["背包", "#f4a261"],
  ["商城", "#2ec4b6"],
  ["功法", "#e76f51"],
  ["设置", "#72efdd"],
] as const;

function drawScreen(context: Painting, spec: StylePresetSpec, coloringStyle: string): void {
  const frame = (x: number, y: number, w: number, h: number, isPrimary = false) =>
    drawPresetFrame(context, x, y, w, h, spec, coloringStyle, isPrimary);
  const bar = (color: string, x: number, y: number, w: number, h: number) => {
    context.fillStyle = color;
    context.fillRect(x, y, w, h);
  };
  // Leaves its circle as the current path, so a caller can stroke a ring around it right
  // afterwards.
  const dot = (color: string, x: number, y: number, radius: number) => {
    context.fillStyle = color;
    context.beginPath();
    context.arc(x, y, radius, 0, 2 * Math.PI);
    context.fill();
  };
  const write = (
    text: string,
    x: number,
    y: number,
    size: number,
    align: CanvasTextAlign,
    color = spec.titleText,
  ) => {
    context.font = `bold ${size}px ${spec.font}`;
    context.textAlign = align;
    context.fillStyle = color;
    context.fillText(text, x, y);
  };
  /** Text with an outline, which must not cover it. */
  const title = (text: string, x: number, y: number, size: number, outline: number) => {
    context.font = `bold ${size}px ${spec.font}`;
    context.textAlign = "center";
    context.lineJoin = "round";
    // Half of the stroke falls outside the letters, so a width of 3 shows as a rim of about 1.5
    // pixels.
    context.lineWidth = outline;
    context.strokeStyle = spec.titleStroke;
    context.strokeText(text, x, y);
    write(text, x, y, size, "center");
  };
  context.textBaseline = "middle";

  frame(108, 12, 144, 34);
  title("山海问道", 180, 29, 15, 3);

  frame(12, 12, 86, 38);
  dot(spec.accentGlow, 29, 31, 12);
  // Nothing that begins a new path may come between the dot and this stroke.
  context.lineWidth = 2;
  context.strokeStyle = spec.plaqueBorder;
  context.stroke();
  bar("rgba(0,0,0,0.45)", 45, 22, 44, 6);
  bar("rgba(0,0,0,0.45)", 45, 32, 38, 5);
  // The fills sit one pixel inside their dark tracks: 34 of 42 usable pixels here, 28 of 36 in the
  // bar below.
  bar("#e45858", 46, 23, 34, 4);
  bar("#4cc9f0", 46, 33, 28, 3);

  frame(262, 14, 86, 26);
  dot("#ffd166", 274, 27, 4.5);
  write("98K", 282, 27, 10, "left");
  dot("#72efdd", 312, 27, 4.5);
  write("680", 320, 27, 10, "left");

  frame(24, 68, 124, 80);
  context.textBaseline = "alphabetic";
  write("主线任务 · 秘境试炼", 34, 86, 11, "left");
  context.textBaseline = "middle";
  // Applies to everything drawn until it is set back, which must happen before the button's frame.
  context.globalAlpha = 0.78;
  bar(spec.plaqueInner, 34, 96, 98, 5);
  bar(spec.plaqueInner, 34, 108, 76, 5);
  context.globalAlpha = 1;
  frame(36, 120, 100, 22, true);
  write("开始冒险", 86, 131, 11, "center", spec.btnText);

  for (const [index, [label, color]] of BUTTONS.entries()) {
    // The frames start at 176, 220, 264 and 308, and the last ends at 344. A fifth would run past
    // the width of 360.
    const x = 176 + 44 * index;
    frame(x, 148, 36, 36);
    dot(color, x + 18, 166, 9);
    context.lineWidth = 1.2;
    context.strokeStyle = "rgba(255,255,255,0.65)";
    context.stroke();
    title(label, x + 18, 192, 9.5, 2.5);
  }
}

/**
 * Sets its own font, alignment and baseline, because those of drawScreen belong to the off-screen
 * surface.
 */
function drawCaption(context: Painting, text: string): void {
  rrect(context, 10, 180, 152, 18, 9);
  context.fillStyle = "rgba(6, 12, 14, 0.72)";
  context.fill();
  context.lineWidth = 1;
  context.strokeStyle = "rgba(255,255,255,0.16)";
  context.stroke();
  context.font = '600 10px "Microsoft YaHei UI"';
  context.textAlign = "left";
  context.textBaseline = "middle";
  context.fillStyle = "#e8f4f2";
  // The last argument is the greatest width: longer text is condensed to end by 154, 8 pixels
  // before the box does.
  context.fillText(text, 18, 189, 136);
}
