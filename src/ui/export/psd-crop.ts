/** The part of a picture that a layer keeps: its place on the canvas, and its pixels row by row. */
export interface PsdCrop {
  readonly top: number;
  readonly left: number;
  /** Exclusive, as `right` is. */
  readonly bottom: number;
  readonly right: number;
  readonly width: number;
  readonly height: number;
  /** Red, green, blue and alpha, not premultiplied. */
  readonly rgba: Uint8Array;
}

export const EMPTY_CROP: PsdCrop = {
  top: 0,
  left: 0,
  bottom: 0,
  right: 0,
  width: 0,
  height: 0,
  rgba: new Uint8Array(),
};

/** Cuts a picture that lies at (`offsetX`, `offsetY`) to its visible pixels on the canvas. */
export function cropRgbaToCanvasBounds(
  rgba: Uint8Array | Uint8ClampedArray | null | undefined,
  width: number,
  height: number,
  offsetX = 0,
  offsetY = 0,
  canvasWidth = width,
  canvasHeight = height,
): PsdCrop {
  if (!rgba?.length || !(width > 0 && height > 0)) return EMPTY_CROP;
  const x = Math.round(offsetX);
  const y = Math.round(offsetY);
  const box = {
    left: Math.max(0, -x),
    top: Math.max(0, -y),
    right: Math.min(width, canvasWidth - x),
    bottom: Math.min(height, canvasHeight - y),
  };
  const isVisible = (column: number, row: number) => (rgba[(row * width + column) * 4 + 3] ?? 0) > 0;
  const rowHolds = (row: number) => {
    for (let column = box.left; column < box.right; column++) if (isVisible(column, row)) return true;
    return false;
  };
  const columnHolds = (column: number) => {
    for (let row = box.top; row < box.bottom; row++) if (isVisible(column, row)) return true;
    return false;
  };
  while (box.top < box.bottom && !rowHolds(box.top)) box.top++;
  while (box.top < box.bottom && !rowHolds(box.bottom - 1)) box.bottom--;
  if (box.left >= box.right || box.top >= box.bottom) return EMPTY_CROP;
  while (!columnHolds(box.left)) box.left++;
  while (!columnHolds(box.right - 1)) box.right--;

  return {
    top: y + box.top,
    left: x + box.left,
    bottom: y + box.bottom,
    right: x + box.right,
    width: box.right - box.left,
    height: box.bottom - box.top,
    rgba: cut(rgba, width, box),
  };
}

interface Box {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

function cut(
  rgba: Uint8Array | Uint8ClampedArray,
  width: number,
  { left, top, right, bottom }: Box,
): Uint8Array {
  const stride = (right - left) * 4;
  const pixels = new Uint8Array(stride * (bottom - top));
  for (let row = top; row < bottom; row++) {
    const from = (row * width + left) * 4;
    pixels.set(rgba.subarray(from, from + stride), (row - top) * stride);
  }
  // What can't be seen would only make the file larger.
  const whole = new Uint32Array(pixels.buffer);
  for (let pixel = 0; pixel < whole.length; pixel++) if (pixels[pixel * 4 + 3] === 0) whole[pixel] = 0;
  return pixels;
}
