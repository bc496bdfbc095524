// A small effects runtime for tests: enough of the real module's behaviour to see an effect on the stage.
export const normalizeParameters = (parameters) => ({
  speed: 1,
  size: 1,
  rotation: 0,
  hue: 0,
  tilt: 0,
  saturation: 1,
  brightness: 1,
  parts: {},
  ...parameters,
});
export const normalizePartParameters = (part) => ({ x: 0, y: 0, size: 1, rotation: 0, ...part });
/**
 * The cosine of the angle in degrees: 0 gives 1, 60 gives 0.5.
 */
export const tiltScale = (tilt) => Math.cos((tilt * Math.PI) / 180);
export const effectFilter = ({ hue, saturation, brightness }) =>
  `hue-rotate(${hue}deg) saturate(${saturation}) brightness(${brightness})`;

/**
 * Keys are [position, value] pairs in ascending order, at least one. Before the first key
 * findIndex gives 0, past the last it gives -1, and at() turns both into the nearest end's value.
 * Between [0, 0] and [0.5, 10], progress 0.25 gives 5.
 */
export function sampleCurve(keys, progress) {
  const next = keys.findIndex(([at]) => at >= progress);
  if (next <= 0) return keys.at(next)[1];
  const [from, a] = keys[next - 1];
  const [to, b] = keys[next];
  const mix = (x, y) => x + ((y - x) * (progress - from)) / (to - from);
  return Array.isArray(a) ? a.map((value, index) => mix(value, b[index])) : mix(a, b);
}

export function paintEffect(context, packet, seconds, parameters, width, height, view) {
  context.save();
  context.translate(width / 2 + view.x, height / 2 + view.y);
  context.rotate((parameters.rotation * Math.PI) / 180);
  // Tilt narrows the height alone, while zoom and size act on both axes.
  context.scale(view.zoom * parameters.size, view.zoom * parameters.size * tiltScale(parameters.tilt));
  for (const layer of packet.layers) {
    const local = seconds - (layer.start ?? 0);
    // A layer shows from its start up to, but not including, its end.
    if (local < 0 || local >= layer.duration) continue;
    const index = Math.floor(local * (layer.fps ?? 24));
    // At 24 frames a second, 0.5 seconds is index 12; with 8 frames a looping clip shows frame 4,
    // and any other stays on the last, 7.
    const entry =
      layer.frames[layer.clip_loop ? index % layer.frames.length : Math.min(index, layer.frames.length - 1)];
    const image = layer.images?.[entry.page];
    if (!image) continue;
    const at = (curve, otherwise) => (curve?.length ? sampleCurve(curve, local / layer.duration) : otherwise);
    const [x, y, w, h] = entry.rect;
    const scale = at(layer.scale, 1);
    const [px, py] = at(layer.position, [0, 0]);
    const [pivotX, pivotY] = layer.pivot ?? [0.5, 0.5];
    context.save();
    context.globalAlpha *= at(layer.alpha, 1);
    if (layer.blend === "add") context.globalCompositeOperation = "lighter";
    // Moving before scaling keeps the layer's own scale from stretching its position.
    context.translate(px, py);
    context.scale(scale, scale);
    context.drawImage(image, x, y, w, h, -pivotX * w, -pivotY * h, w, h);
    context.restore();
  }
  context.restore();
}
