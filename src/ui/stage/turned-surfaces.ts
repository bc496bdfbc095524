import { createSurface, type Area, type Painting } from "../../common/stage/surface.ts";
import type { UiWidget } from "../contract.ts";
import { Perspective, type Corner } from "./perspective.ts";
import {
  _focalDistForBox,
  _project3dOffset,
  centreOf,
  eyeDistance,
  turnedAxes,
  turns,
  type Projected,
} from "./projection.ts";
import type { View } from "./view.ts";

/** No surface has a longer side, in pixels. */
const LONGEST = 4096;
/** Room for the smooth edge of a turned picture. */
const EDGE = 3;

type Picture = OffscreenCanvas | HTMLCanvasElement;

/** Surfaces that widgets are drawn on flat, to be turned in space then: one for each depth of turned groups. */
export class TurnedSurfaces {
  readonly #perspective = new Perspective();
  readonly #pool: Painting[] = [];
  #depth = 0;

  /** Draws an area of the canvas flat and puts it onto the target as the widget is turned. `draw` gets a surface that
   * takes canvas units, and its view. */
  paint(
    target: Painting,
    widget: UiWidget,
    { x, y, width, height }: Area,
    view: View,
    draw: (surface: Painting, view: View) => void,
  ): void {
    const scale = Math.min(view.scale, LONGEST / Math.max(width, height));
    if (!(scale > 0)) return; // larger than numbers go
    const surface = this.#surface(Math.ceil(width * scale), Math.ceil(height * scale));
    this.#depth++;
    try {
      surface.scale(scale, scale);
      surface.translate(-x, -y);
      surface.imageSmoothingEnabled = !view.isPixel;
      draw(surface, { ...view, scale });
    } finally {
      this.#depth--;
    }
    const { x: pivotX, y: pivotY } = centreOf(widget);
    const { w, h, rotX, rotY, rotZ, pixelated } = widget;
    const isPixel = view.isPixel || pixelated;
    const from = [x, y, pivotX, pivotY] as const;
    const turn = [rotX, rotY, rotZ, _focalDistForBox(w, h)] as const;
    this._drawSurfaceWith3dTransform(target, surface.canvas, ...from, ...turn, isPixel, scale);
  }

  /** An empty one of this size; setting the size would be enough, but makes the browser fetch new memory. */
  #surface(width: number, height: number): Painting {
    const [w, h] = [Math.max(2, width), Math.max(2, height)];
    const surface = (this.#pool[this.#depth] ??= createSurface(w, h));
    const { canvas } = surface;
    if (canvas.width === w && canvas.height === h) surface.reset();
    else Object.assign(canvas, { width: w, height: h });
    return surface;
  }

  /** Draws a picture, whose corner stands at a point of the canvas, turned about the pivot. `scale` tells how many of
   * its pixels a canvas unit has. */
  _drawSurfaceWith3dTransform(
    target: Painting,
    source: Picture,
    srcOffsetX: number,
    srcOffsetY: number,
    pivotX: number,
    pivotY: number,
    rotX: number,
    rotY: number,
    rotZ: number,
    focalDist: number,
    isPixel = false,
    scale = 1,
  ): void {
    if (source.width === 0 || source.height === 0) return;
    const [left, top] = [srcOffsetX - pivotX, srcOffsetY - pivotY];
    const [width, height] = [source.width / scale, source.height / scale];
    const project = (x: number, y: number) => _project3dOffset(x, y, rotX, rotY, rotZ, focalDist);
    const corners = () => [top, top + height].flatMap((y) => [project(left, y), project(left + width, y)]);

    target.save();
    target.translate(pivotX, pivotY);
    if (isPixel) target.imageSmoothingEnabled = false;
    if (!turns(rotX) && !turns(rotY)) {
      target.rotate((rotZ * Math.PI) / 180);
      target.drawImage(source, left, top, width, height);
    } else if (!this.#drawInPerspective(target, source, corners(), eyeDistance(focalDist), isPixel, scale)) {
      // It still leans the right way, only its far side is as large as the near one.
      const { u, v } = turnedAxes(rotX, rotY, rotZ);
      target.transform(u[0], u[1], v[0], v[1], 0, 0);
      target.drawImage(source, left, top, width, height);
    }
    target.restore();
  }

  /** Around the pivot; false where the machine can't. */
  #drawInPerspective(
    target: Painting,
    source: Picture,
    corners: readonly Projected[],
    distance: number,
    isPixel: boolean,
    wantedScale: number,
  ): boolean {
    const along = (values: readonly number[]) => [Math.min(...values), Math.max(...values)] as const;
    const [minX, maxX] = along(corners.map(({ x }) => x));
    const [minY, maxY] = along(corners.map(({ y }) => y));
    const scale = Math.min(wantedScale, (LONGEST - 4 * EDGE) / Math.max(maxX - minX, maxY - minY));
    const [left, top] = [Math.floor(minX * scale) - EDGE, Math.floor(minY * scale) - EDGE];
    const [width, height] = [Math.ceil(maxX * scale) + EDGE - left, Math.ceil(maxY * scale) + EDGE - top];
    // Beyond all reason, where pixels are finer than numbers, there is nothing to see.
    if (![width, height].every((length) => length > 0 && length <= LONGEST)) return true;
    const placed = corners.map(({ x, y, z, wp }, i): Corner => {
      // Where a corner reaches the eye, only its true depth keeps the rest of the picture in place.
      const depth = 1 - z / distance;
      const clipX = (2 * (x * wp * scale - left * depth)) / width - depth;
      const clipY = depth - (2 * (y * wp * scale - top * depth)) / height;
      return [clipX, clipY, 0, depth, i % 2, i >> 1];
    });
    const picture = this.#perspective.draw(source, placed, width, height, isPixel);
    if (picture) target.drawImage(picture, left / scale, top / scale, width / scale, height / scale);
    return picture !== undefined;
  }
}
