import { layerAt, type EffectLayer, type LayerCurve } from "../model/atlas-effect.ts";

/** The effects runtime's module that paints them. Hosts serve it beside their pages; whoever draws effects hands it in,
 * since not every page can count on it. */
export type EffectModule = typeof import("./effect-parameters.mjs");
export type EffectParameters = import("./effect-parameters.mjs").EffectParameters;

/** How an effect as a whole is turned, sized and laid back. */
export const effectMatrix = (
  { tiltScale }: Pick<EffectModule, "tiltScale">,
  parameters: EffectParameters,
  zoom = 1,
): DOMMatrix => {
  const size = parameters.size * zoom;
  return new DOMMatrix().rotateSelf(parameters.rotation).scaleSelf(size, size * tiltScale(parameters.tilt));
};

/** The corners of everything that an effect draws at a moment of its own clock. */
export function effectCorners(
  { normalizePartParameters, sampleCurve }: Pick<EffectModule, "normalizePartParameters" | "sampleCurve">,
  layers: readonly EffectLayer[],
  time: number,
  parameters: EffectParameters,
  base: DOMMatrix,
): DOMPoint[] {
  return layers.flatMap((layer, index) => {
    const sample = layerAt(layer, time);
    if (!sample) return [];
    const { entry, progress } = sample;
    const at = <Value>(curve: LayerCurve<Value> | undefined, otherwise: Value): Value =>
      curve?.length ? sampleCurve(curve, progress, layer.easing) : otherwise;
    if (at(layer.alpha, 1) < 0.004) return [];
    const part = normalizePartParameters(parameters.parts[layer.id ?? String(index)]);
    const [x, y] = at(layer.position, [0, 0]);
    const scale = at(layer.scale, 1) * part.size;
    const place = base
      .translate(x + part.x, y + part.y)
      .scaleSelf(scale, scale)
      .rotateSelf(at(layer.rotation, 0) + part.rotation);
    const [, , width, height] = entry.rect;
    const [pivotX, pivotY] = layer.pivot ?? [0.5, 0.5];
    return [0, 1].flatMap((right) =>
      [0, 1].map((down) =>
        place.transformPoint({ x: (right - pivotX) * width, y: (down - pivotY) * height }),
      ),
    );
  });
}

/** The upright rectangle around points; undefined without any. */
export function around(points: readonly DOMPoint[]): DOMRect | undefined {
  if (points.length === 0) return undefined;
  const xs = points.map((point) => point.x);
  const ys = points.map((point) => point.y);
  const [left, top] = [Math.min(...xs), Math.min(...ys)];
  return new DOMRect(left, top, Math.max(...xs) - left, Math.max(...ys) - top);
}
