// The glow of effects, the same wherever an effect is drawn.
import { glows, haloPasses, type BloomSettings } from "../model/glow.ts";
import { clamp } from "../model/numbers.ts";
import { clearSurface, createSurface, pixelsAround, within, type Area, type Painting } from "./surface.ts";

export type { BloomSettings };

/** The longer side of the reduced picture that the glow is made from. */
const longestSide = 384;

type Tint = readonly [number, number, number];

function tintOf(color: unknown): Tint | undefined {
  const digits = typeof color === "string" ? /^#([0-9a-f]{6})$/i.exec(color.trim())?.[1] : undefined;
  if (!digits) return undefined;
  const value = parseInt(digits, 16);
  return [value >> 16, (value >> 8) & 255, value & 255];
}

/** Leaves only what is light enough to glow, softly cut out and tinted; answers the part that holds it, if any is. */
export function keepHighlights(
  { data: pixels, width }: Pick<ImageData, "data" | "width">,
  threshold: number,
  tint?: Tint,
): Area | undefined {
  const knee = Math.min(0.22, 1 - threshold);
  let [left, top, right, bottom] = [width, Infinity, 0, 0];
  for (let at = 0; at < pixels.length; at += 4) {
    const alpha = pixels[at + 3]!; // the four bytes of a pixel are always there
    if (alpha === 0) continue;
    const red = pixels[at]!;
    const green = pixels[at + 1]!;
    const blue = pixels[at + 2]!;
    const luma = 0.213 * red + 0.715 * green + 0.072 * blue;
    const light = (0.38 * luma + 0.62 * Math.max(red, green, blue)) / 255;
    const amount = clamp((light - threshold) / knee, 0, 1);
    const kept = Math.round(alpha * amount * amount * (3 - 2 * amount));
    pixels[at + 3] = kept;
    if (kept === 0) continue;
    const x = (at / 4) % width;
    const y = Math.floor(at / 4 / width);
    left = Math.min(left, x);
    top = Math.min(top, y);
    right = Math.max(right, x + 1);
    bottom = y + 1;
    if (!tint) continue;
    const strength = 0.45 + 0.55 * Math.min(1, light);
    pixels[at] = Math.round(tint[0] * strength);
    pixels[at + 1] = Math.round(tint[1] * strength);
    pixels[at + 2] = Math.round(tint[2] * strength);
  }
  return bottom > 0 ? { x: left, y: top, width: right - left, height: bottom - top } : undefined;
}

interface Surfaces {
  readonly mask: Painting;
  readonly halo: Painting;
}

const makeSurfaces = (width: number, height: number, read = false): Surfaces => ({
  mask: createSurface(width, height, read),
  halo: createSurface(width, height),
});

const sidesOf = ({ x, y, width, height }: Area) => [x, y, width, height] as const;

const scaled = ({ x, y, width, height }: Area, by: number): Area => ({
  x: x * by,
  y: y * by,
  width: width * by,
  height: height * by,
});

type Passes = readonly (readonly [blur: number, alpha: number])[];

/** Adds blurred copies of a mask's light to the halo and answers the part that they fill: up to `reach` times their blur
 * around the light. A blur costs by the area that it may fill, so each gets no more than that. */
function blurLight({ mask, halo }: Surfaces, light: Area, passes: Passes, reach = 3): Area {
  const { width, height } = halo.canvas;
  const litBy = (blur: number) => pixelsAround(light, reach * blur + 1, width, height);
  for (const [blur, alpha] of passes)
    within(halo, litBy(blur), () => {
      halo.globalCompositeOperation = "lighter";
      halo.filter = `blur(${blur}px)`;
      halo.globalAlpha = alpha;
      halo.drawImage(mask.canvas, ...sidesOf(light), ...sidesOf(light));
    });
  return litBy(Math.max(...passes.map(([blur]) => blur)));
}

/** From this many pixels on, a blur hides that it was made in a picture so many times smaller. */
const wideBlur = 8;
const smaller = 4;

/** Makes a painter that does as `blurLight`, with the wide blurs in a small picture. */
function createCoarseBlur() {
  let small: Surfaces | undefined;
  return (full: Surfaces, light: Area, passes: Passes): Area => {
    const wide = passes.filter(([blur]) => blur >= wideBlur);
    if (wide.length === 0) return blurLight(full, light, passes);
    blurLight(
      full,
      light,
      passes.filter(([blur]) => blur < wideBlur),
    );
    const { width, height } = full.halo.canvas;
    const [w, h] = [Math.ceil(width / smaller), Math.ceil(height / smaller)];
    small ??= makeSurfaces(w, h);
    clearSurface(small.mask, w, h);
    clearSurface(small.halo, w, h);
    const part = pixelsAround(light, 0, w * smaller, h * smaller, smaller); // so that the light keeps its place
    const smallPart = scaled(part, 1 / smaller);
    small.mask.drawImage(full.mask.canvas, ...sidesOf(part), ...sidesOf(smallPart));
    const smallPasses = wide.map(([blur, alpha]) => [blur / smaller, alpha] as const);
    const smallLit = blurLight(small, smallPart, smallPasses, 2.4);
    const lit = scaled(smallLit, smaller);
    full.halo.save();
    full.halo.globalCompositeOperation = "lighter";
    full.halo.drawImage(small.halo.canvas, ...sidesOf(smallLit), ...sidesOf(lit));
    full.halo.restore();
    return pixelsAround(lit, 0, width, height);
  };
}

/** Makes a painter that adds the glow of a picture onto a target. It keeps its surfaces: make one, use it often. The
 * picture covers the target, or only the area given: then that much of it, from its corner on, is taken as it is. With
 * `coarse` speed counts more than the last shade. */
export function createBloomPass() {
  let surfaces: Surfaces | undefined;
  const blurCoarsely = createCoarseBlur();
  return (
    target: Painting,
    source: OffscreenCanvas | HTMLCanvasElement,
    bloom: BloomSettings | undefined,
    filter = "none",
    area?: Area,
    coarse = false,
  ): void => {
    const { width, height } = target.canvas;
    if (!glows(bloom) || width === 0 || height === 0) return;
    const scale = Math.min(1, longestSide / Math.max(width, height));
    const w = Math.max(1, Math.round(width * scale));
    const h = Math.max(1, Math.round(height * scale));
    const reduced = (part: Area): Area => ({
      x: (part.x * w) / width,
      y: (part.y * h) / height,
      width: (part.width * w) / width,
      height: (part.height * h) / height,
    });
    const picture = pixelsAround(reduced(area ?? { x: 0, y: 0, width, height }), 1, w, h);
    if (picture.width === 0 || picture.height === 0) return;

    const { mask, halo } = (surfaces ??= makeSurfaces(w, h, true));
    clearSurface(mask, w, h);
    clearSurface(halo, w, h);
    within(mask, picture, () => {
      mask.filter = filter;
      if (!area) return mask.drawImage(source, 0, 0, w, h);
      const place = reduced(area);
      mask.drawImage(source, 0, 0, area.width, area.height, place.x, place.y, place.width, place.height);
    });
    const image = mask.getImageData(picture.x, picture.y, picture.width, picture.height);
    const found = keepHighlights(image, bloom.threshold, tintOf(bloom.color));
    if (!found) return;
    mask.putImageData(image, picture.x, picture.y);

    const light = { ...found, x: picture.x + found.x, y: picture.y + found.y };
    const lit = (coarse ? blurCoarsely : blurLight)(surfaces, light, haloPasses(bloom, w));

    target.save();
    target.filter = "none";
    target.globalCompositeOperation = "lighter";
    const [across, down] = [width / w, height / h];
    const place = [lit.x * across, lit.y * down, lit.width * across, lit.height * down] as const;
    target.drawImage(halo.canvas, lit.x, lit.y, lit.width, lit.height, ...place);
    target.restore();
  };
}

/** Makes a painter for one part of an effect: the part in a layer of its own, put down with its blend mode, then
 * its glow. */
export function createPartBloomPass() {
  const paintBloom = createBloomPass();
  let layer: Painting | undefined;
  return (
    target: Painting,
    draw: (context: Painting, mode: GlobalCompositeOperation) => void,
    blend: GlobalCompositeOperation,
    bloom: BloomSettings | undefined,
  ): void => {
    const { width, height } = target.canvas;
    if (width === 0 || height === 0) return;
    layer ??= createSurface(width, height);
    clearSurface(layer, width, height);
    layer.save();
    layer.setTransform(target.getTransform());
    draw(layer, "source-over");
    layer.restore();
    target.save();
    target.resetTransform();
    target.globalCompositeOperation = blend;
    target.drawImage(layer.canvas, 0, 0);
    paintBloom(target, layer.canvas, bloom);
    target.restore();
  };
}

export type PartBloomPass = ReturnType<typeof createPartBloomPass>;
