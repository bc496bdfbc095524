/** Where our painters draw: a canvas on the page or one off screen. */
export type Painting = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

/** A canvas that is never shown. `read` tells the browser that its pixels are fetched often. */
export function createSurface(width: number, height: number, read = false): Painting {
  const context = new OffscreenCanvas(width, height).getContext("2d", { willReadFrequently: read });
  if (!context) throw new Error("无法创建绘图画布");
  return context;
}

/** Empties a surface, in a new size if asked. Setting the size of a canvas resets all of its state. */
export function clearSurface(
  surface: Painting,
  width = surface.canvas.width,
  height = surface.canvas.height,
): void {
  const { canvas } = surface;
  if (canvas.width !== width || canvas.height !== height) {
    canvas.width = width;
    canvas.height = height;
    return;
  }
  surface.save();
  surface.resetTransform();
  surface.clearRect(0, 0, width, height);
  surface.restore();
}
