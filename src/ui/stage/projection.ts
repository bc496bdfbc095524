import type { UiWidget } from "../contract.ts";
import { getWidgetAncestors, type LayerMap } from "../model/ui-model.served.ts";

// Widgets turn in space about their own centre and are seen in perspective. The axes: x to the right, y down, z
// toward the viewer, who stands before the centre at the focal distance.

export interface Point {
  readonly x: number;
  readonly y: number;
}

/** Where a point is drawn, from the pivot, how near it is, and what its distance divides by. */
export interface Projected extends Point {
  readonly z: number;
  readonly wp: number;
}

type Box = Pick<UiWidget, "x" | "y" | "w" | "h">;
type Angles = Partial<Pick<UiWidget, "rotX" | "rotY" | "rotZ">>;
type Vector = readonly [x: number, y: number, z: number];

export const turns = (degrees = 0): boolean => Math.abs(degrees) > 0.001;

export const _has3dRotation = ({ rotX, rotY, rotZ }: Angles): boolean =>
  turns(rotX) || turns(rotY) || turns(rotZ);

export const _focalDistForBox = (w: number, h: number): number =>
  Math.max(640, 2.35 * Math.hypot(w || 120, h || 60));

export const centreOf = ({ x, y, w, h }: Box): Point => ({ x: x + w / 2, y: y + h / 2 });

export const eyeDistance = (focalDist: number) => Math.max(200, focalDist);
const radians = (degrees: number) => (degrees * Math.PI) / 180;
const dot = (a: Vector, b: Vector) => a[0] * b[0] + a[1] * b[1] + a[2] * b[2];

/** Where the plane's axes and its normal point once it has turned about x, then y, then z. */
export function turnedAxes(rotX: number, rotY: number, rotZ: number) {
  const [cx, sx] = [Math.cos(radians(rotX)), Math.sin(radians(rotX))];
  const [cy, sy] = [Math.cos(radians(rotY)), Math.sin(radians(rotY))];
  const [cz, sz] = [Math.cos(radians(rotZ)), Math.sin(radians(rotZ))];
  const u: Vector = [cy * cz, cy * sz, -sy];
  const v: Vector = [-sx * sy * cz - cx * sz, -sx * sy * sz + cx * cz, -sx * cy];
  const n: Vector = [cx * sy * cz - sx * sz, cx * sy * sz + sx * cz, cx * cy];
  return { u, v, n };
}

/** Where a point of the plane is drawn; both are measured from the pivot. */
export function _project3dOffset(
  localX: number,
  localY: number,
  rotX = 0,
  rotY = 0,
  rotZ = 0,
  focalDist = 800,
): Projected {
  const { u, v } = turnedAxes(rotX, rotY, rotZ);
  const z = u[2] * localX + v[2] * localY;
  const wp = Math.max(0.12, 1 - z / eyeDistance(focalDist));
  return { x: (u[0] * localX + v[0] * localY) / wp, y: (u[1] * localX + v[1] * localY) / wp, z, wp };
}

/** The point of the unturned plane that is seen at a point of the canvas; null where none is. */
export function _unproject3dToPlane(
  worldX: number,
  worldY: number,
  pivotX: number,
  pivotY: number,
  rotX = 0,
  rotY = 0,
  rotZ = 0,
  focalDist = 800,
): Point | null {
  if (!_has3dRotation({ rotX, rotY, rotZ })) return { x: worldX, y: worldY };
  const distance = eyeDistance(focalDist);
  const [dx, dy] = [worldX - pivotX, worldY - pivotY];
  const { u, v, n } = turnedAxes(rotX, rotY, rotZ);
  const facing = distance * n[2] - dx * n[0] - dy * n[1];
  if (Math.abs(facing) < 0.00001) return null;
  const along = (distance * n[2]) / facing;
  if (along <= 0) return null;
  const seen: Vector = [along * dx, along * dy, distance * (1 - along)];
  return { x: pivotX + dot(seen, u), y: pivotY + dot(seen, v) };
}

/** A point of the widget's own plane, as the widget is drawn when nothing around it turns. */
export function projectOnce(widget: UiWidget, point: Point): Point {
  if (!_has3dRotation(widget)) return point;
  const { w, h, rotX, rotY, rotZ } = widget;
  const { x, y } = centreOf(widget);
  const drawn = _project3dOffset(point.x - x, point.y - y, rotX, rotY, rotZ, _focalDistForBox(w, h));
  return { x: x + drawn.x, y: y + drawn.y };
}

function unprojectOnce(widget: UiWidget, point: Point | null): Point | null {
  if (!point || !_has3dRotation(widget)) return point;
  const { w, h, rotX, rotY, rotZ } = widget;
  const { x, y } = centreOf(widget);
  return _unproject3dToPlane(point.x, point.y, x, y, rotX, rotY, rotZ, _focalDistForBox(w, h));
}

/** Where a point of the widget's unturned box is drawn. A child lies on the surfaces of all its ancestors. */
export const _projectPointForWidget = (
  widget: UiWidget,
  x: number,
  y: number,
  byId?: LayerMap<UiWidget> | null,
): Point =>
  [widget, ...(byId ? getWidgetAncestors(widget, byId) : [])].reduce<Point>(
    (point, layer) => projectOnce(layer, point),
    { x, y },
  );

/** The point of the widget's unturned box that is drawn at a point of the canvas; null where none is. */
export const _unprojectPointForWidget = (
  widget: UiWidget,
  x: number,
  y: number,
  byId?: LayerMap<UiWidget> | null,
): Point | null =>
  [widget, ...(byId ? getWidgetAncestors(widget, byId) : [])].reduceRight<Point | null>(
    (point, layer) => unprojectOnce(layer, point),
    { x, y },
  );
