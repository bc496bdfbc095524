import type { Painting } from "../../common/stage/surface.ts";

const DOTS = 28;

/** Rows of dashes as long as they are thick. They move with the canvas but keep their distance at every zoom. */
export function _drawWorkbenchDots(
  context: Painting,
  width: number,
  height: number,
  panX: number,
  panY: number,
): void {
  const first = (pan: number) => ((pan % DOTS) + DOTS) % DOTS;
  context.beginPath();
  for (let y = first(panY); y < height; y += DOTS) {
    context.moveTo(first(panX), y + 0.75);
    context.lineTo(width, y + 0.75);
  }
  context.setLineDash([1.5, DOTS - 1.5]);
  context.strokeStyle = "rgba(118, 200, 232, 0.08)";
  context.lineWidth = 1.5;
  context.stroke();
  context.setLineDash([]);
}

export function _drawGrid(
  context: Painting,
  width: number,
  height: number,
  gridSize: number,
  zoom: number,
): void {
  const step = Math.max(8, gridSize || 16);
  context.beginPath();
  for (let x = step; x < width; x += step) {
    context.moveTo(x, 0);
    context.lineTo(x, height);
  }
  for (let y = step; y < height; y += step) {
    context.moveTo(0, y);
    context.lineTo(width, y);
  }
  context.strokeStyle = "rgba(118, 200, 232, 0.14)";
  context.lineWidth = 1 / zoom;
  context.stroke();
}

/** Where phones may cover the picture with rounded corners or a notch. */
export function _drawSafeArea(context: Painting, width: number, height: number, zoom: number): void {
  const [x, y] = [Math.round(0.025 * width), Math.round(0.03 * height)];
  context.strokeStyle = "rgba(201, 235, 134, 0.28)";
  context.lineWidth = 1 / zoom;
  context.setLineDash([6 / zoom, 5 / zoom]);
  context.strokeRect(x, y, width - 2 * x, height - 2 * y);
  context.setLineDash([]);
}
