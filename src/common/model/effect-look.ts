import { fieldsOf, listOf, numberOf, textOf } from "../fields.ts";
import { clamp } from "./numbers.ts";

/** A turn of the hue in degrees, the saturation and the brightness. */
export type Tone = readonly [hue: number, saturation: number, brightness: number];

/** What of an effect's tuning counts wherever it is shown. */
export interface LayerLook {
  readonly isHidden: boolean;
  /** Its own, then that of the whole effect; none where the colours are as they were drawn. */
  readonly tones: readonly Tone[];
}

/** When and how the frames of an effect's layer are shown. */
export interface LayerPlace {
  /** In seconds after the effect. */
  readonly start: number;
  /** A size that changes counts at its largest. */
  readonly scale: number;
  /** The point of a frame that stands in the effect's middle, in parts of its sides. */
  readonly pivot: readonly [x: number, y: number];
}

export function layerPlace({
  start,
  scale,
  pivot,
}: { readonly [field in keyof LayerPlace]?: unknown }): LayerPlace {
  const sizes = listOf(scale).map((key) => numberOf(listOf(key)[1], 1));
  const [x = 0.5, y = 0.5] = listOf(pivot).map((value) => numberOf(value, 0.5));
  return { start: numberOf(start), scale: sizes.length > 0 ? Math.max(...sizes) : 1, pivot: [x, y] };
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
