import { fieldsOf, numberOf, textOf } from "../fields.ts";
import { clamp } from "./numbers.ts";

/** A turn of the hue in degrees, the saturation and the brightness. */
export type Tone = readonly [hue: number, saturation: number, brightness: number];

/** What of an effect's tuning counts wherever it is shown. */
export interface LayerLook {
  readonly isHidden: boolean;
  /** Its own, then that of the whole effect; none where the colours are as they were drawn. */
  readonly tones: readonly Tone[];
}

/** How a layer of an effect looks, by the effect's parameters as they are stored. */
export function layerLook(parameters: unknown, layer: { readonly id?: unknown }, index: number): LayerLook {
  const whole = fieldsOf(parameters);
  const part = fieldsOf(fieldsOf(whole.parts)[textOf(layer.id ?? index)]);
  const tones = [part, whole].map(({ hue, saturation, brightness }): Tone => [
    clamp(numberOf(hue), -360, 360),
    clamp(numberOf(saturation, 1), 0, 4),
    clamp(numberOf(brightness, 1), 0, 4),
  ]);
  return {
    isHidden: part.hidden === true,
    tones: tones.filter(([hue, saturation, brightness]) => hue !== 0 || saturation !== 1 || brightness !== 1),
  };
}
