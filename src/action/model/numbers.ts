import { clamp, thousandth } from "../../common/model/numbers.ts";

/** Below any difference that a user could see in a clip's length; keeps 28.000000001 frames from counting as 29. */
export const EPSILON = 0.000001;

/** A finite number held within the range; anything else, numeric text included, is the default. */
export const bounded = (value: unknown, min: number, max: number, otherwise: number): number =>
  clamp(typeof value === "number" && Number.isFinite(value) ? value : otherwise, min, max);

export const boundedWhole = (value: unknown, min: number, max: number, otherwise: number): number =>
  Math.round(bounded(value, min, max, otherwise));

/** The same direction within −180 to 180 degrees. */
export function wrapRotation(value: number): number {
  const angle = ((((value + 180) % 360) + 360) % 360) - 180;
  return thousandth(angle === -180 && value > 0 ? 180 : angle);
}

export const radians = (degrees: number): number => (degrees * Math.PI) / 180;
