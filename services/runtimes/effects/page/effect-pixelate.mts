// Served as written, without a bundler: each import stands on a line of its own, each export in front of a declaration.
import type { Painting } from "../../../../src/common/stage/surface.ts";

let surface: OffscreenCanvasRenderingContext2D | undefined;

/** Lets `paint` draw into a smaller picture and enlarges that with hard edges, so that `size` pixels become one. */
export function paintPixelated(context: Painting, size: number, paint: (context: Painting) => void): void {
  if (size <= 1) {
    paint(context);
    return;
  }
  const width = Math.ceil(context.canvas.width / size);
  const height = Math.ceil(context.canvas.height / size);
  surface ??= new OffscreenCanvas(width, height).getContext("2d") ?? undefined;
  if (!surface) return;
  surface.canvas.width = width; // this also empties it
  surface.canvas.height = height;
  surface.setTransform(new DOMMatrix([1 / size, 0, 0, 1 / size, 0, 0]).multiply(context.getTransform()));
  paint(surface);
  context.save();
  context.resetTransform();
  context.imageSmoothingEnabled = false;
  context.drawImage(surface.canvas, 0, 0, width * size, height * size);
  context.restore();
}
