import { clamp } from "../../common/model/numbers.ts";
import type { Painting } from "../../common/stage/surface.ts";
import type { UiProject } from "../contract.ts";
import type { View } from "./view.ts";

/** The document's canvas, on which all its pages lie. */
export const artboardOf = ({ canvasWidth, canvasHeight }: Partial<UiProject>) => ({
  w: Number(canvasWidth) || 1280,
  h: Number(canvasHeight) || 720,
});

/** The colours of the art style, from top to bottom. */
export function drawBaseGradient(context: Painting, { project, theme }: View): void {
  const { w, h } = artboardOf(project);
  const base = context.createLinearGradient(0, 0, 0, h);
  base.addColorStop(0, theme.bgGrad[0]);
  base.addColorStop(1, theme.bgGrad[1]);
  context.fillStyle = base;
  context.fillRect(0, 0, w, h);
}

/** The map that the interface will lie over, once it has loaded. Answers whether it was drawn. */
export function drawReferenceMap(context: Painting, { project, getImage }: View): boolean {
  const map = project.showReferenceMapBackdrop ? getImage(project.referenceMapImageUrl) : null;
  if (!map) return false;
  const { w, h } = artboardOf(project);
  const cover = Math.max(w / map.naturalWidth, h / map.naturalHeight);
  const [width, height] = [map.naturalWidth * cover, map.naturalHeight * cover];
  context.drawImage(map, (w - width) / 2, (h - height) / 2, width, height);
  return true;
}

/** Darkens the map, so that the interface stands out. */
export function dimReferenceMap(context: Painting, { project }: View): void {
  const { w, h } = artboardOf(project);
  const dim = Number.isFinite(project.backdropDim) ? clamp(project.backdropDim, 0, 1) : 0.32;
  context.fillStyle = `rgba(6, 10, 12, ${dim})`;
  context.fillRect(0, 0, w, h);
}
