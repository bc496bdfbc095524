import type { AudioEvent } from "../contract.ts";
import { clamp } from "../model/action-model.served.ts";

const finite = (value: number | null | undefined, otherwise: number) =>
  typeof value === "number" && Number.isFinite(value) ? value : otherwise;

/** Plays a sound as its event asks: volume, place, speed and the part that is kept. */
export function playSound(
  context: AudioContext,
  buffer: AudioBuffer,
  event: AudioEvent,
  fps: number,
): AudioBufferSourceNode {
  const source = context.createBufferSource();
  source.buffer = buffer;
  source.playbackRate.value = clamp(finite(event.speed, 1), 0.1, 4);
  const gain = context.createGain();
  gain.gain.value = clamp(finite(event.volume, 1), 0, 2);
  const pan = context.createStereoPanner();
  pan.pan.value = clamp(finite(event.pan, 0), -1, 1);
  source.connect(gain).connect(pan).connect(context.destination);

  const trimIn = finite(event.trimIn, 0);
  const offset = clamp(trimIn / fps, 0, Math.max(0, buffer.duration - 0.01));
  const kept = (finite(event.trimOut, 0) - trimIn) / fps;
  if (kept > 0.01) source.start(0, offset, Math.min(kept, Math.max(0.01, buffer.duration - offset)));
  else source.start(0, offset);
  return source;
}
