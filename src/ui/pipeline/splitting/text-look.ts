import type { Fields } from "../../../common/fields.ts";
import type { UiWidget } from "../../contract.ts";
import {
  calibrateFontSizeFromRefBox,
  fitWidgetTextBoxForDirection,
  inferWidgetTextDirection,
} from "../../model/text-layout.ts";
import { asNumber, oneOf } from "../../model/values.ts";
import { type Canvas, type Place, roomyPlace } from "./layer-place.ts";

/** How far inside its box the stage begins a text. */
const INSET = { left: 2, center: 0, right: -2 } as const;

/** Place, size and direction of a layer and its text. Only what the editor writes itself needs room for its letters. */
export function textLook(
  { entry, type }: { readonly entry: Fields; readonly type: string },
  text: string,
  textMode: UiWidget["textMode"],
  exact: Place,
  canvas: Canvas,
  otherwise: UiWidget["textAlign"],
) {
  const { layerRole, textAlign: align, textDirection: direction, fontSize: given } = entry;
  const [w, h] = [Math.max(16, Math.round(exact.w)), Math.max(14, Math.round(exact.h))];
  const textAlign = oneOf(align, ["left", "center", "right"], otherwise);
  const textDirection = inferWidgetTextDirection({
    type,
    layerRole,
    textDirection: direction,
    text,
    w,
    h,
  });
  const fontSize = calibrateFontSizeFromRefBox({
    text,
    boxW: w,
    boxH: h,
    rawFontSize: asNumber(given) || 0,
    canvasHeight: canvas.height,
    refImageHeight: canvas.height, // sizes are told in pixels of the canvas
    widgetType: type,
    textDirection,
  });
  const look = { fontSize, textAlign, textDirection };
  if (type !== "text-label") return { ...look, ...roomyPlace(exact, canvas) };
  const x = exact.x - (textDirection === "vertical" ? 0 : INSET[textAlign]);
  if (textMode !== "text") return { ...look, ...roomyPlace({ ...exact, x }, canvas) };
  return fitWidgetTextBoxForDirection(
    { type, text, ...look, x: Math.round(x), y: Math.round(exact.y), w, h },
    { canvasWidth: canvas.width, canvasHeight: canvas.height },
  );
}
