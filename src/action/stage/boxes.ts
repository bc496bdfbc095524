import { STAGE } from "../model/action-model.served.ts";

const percent = (part: number, whole: number) => `${(part / whole) * 100}%`;

/** Puts an element over a point of the stage, in stage units; the page's style centres it there. */
export function placeOnStage(element: HTMLElement, x: number, y: number, rotation: number, scale = ""): void {
  element.style.left = percent(x, STAGE.width);
  element.style.top = percent(y, STAGE.height);
  element.style.transform = `rotate(${rotation}rad) ${scale}`;
}

/** Places and shows one of the page's drag boxes. Small ones stay large enough to be caught. */
export function showBox(
  box: HTMLElement,
  x: number,
  y: number,
  width: number,
  height: number,
  rotation: number,
): void {
  placeOnStage(box, x, y, rotation);
  box.style.width = percent(Math.max(28, width), STAGE.width);
  box.style.height = percent(Math.max(18, height), STAGE.height);
  box.hidden = false;
}

/** How far it is from a box's upper edge to the rim of the stage, in heights of the box; below 0 where it reaches out. */
export function roomAbove(x: number, y: number, height: number, rotation: number): number {
  const [right, down] = [Math.sin(rotation), -Math.cos(rotation)];
  const across = right > 0 ? (STAGE.width - x) / right : x / -right;
  const along = down > 0 ? (STAGE.height - y) / down : y / -down;
  return Math.min(right ? across : Infinity, down ? along : Infinity) / height - 0.5;
}

/** Turns pointer movement on the stage into movement within a body's own frame. */
export function localDragDelta(
  pose: { readonly rotation: number; readonly scaleX: number; readonly scaleY: number } | null | undefined,
  dx: number,
  dy: number,
): [x: number, y: number] {
  if (!pose) return [dx, dy];
  const cos = Math.cos(pose.rotation);
  const sin = Math.sin(pose.rotation);
  return [(dx * cos + dy * sin) / pose.scaleX, (-dx * sin + dy * cos) / pose.scaleY];
}
