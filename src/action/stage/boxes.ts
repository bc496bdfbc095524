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
