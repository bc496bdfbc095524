import type { ActionProject, AudioEvent } from "../contract.ts";
import { clamp } from "../model/action-model.served.ts";

/** How a sound is heard, and which part of it. Times are seconds of the sound itself. */
export interface Voice {
  readonly volume?: number | undefined;
  readonly pan?: number | undefined;
  readonly speed?: number | undefined;
  readonly offsetSec?: number | undefined;
  /** To the sound's end when absent. */
  readonly durationSec?: number | undefined;
}

const numberOr = (value: number | undefined, otherwise: number) =>
  value !== undefined && Number.isFinite(value) ? value : otherwise;

/** Starts a sound and answers how long it will be heard, in seconds. */
export function startVoice(
  context: AudioContext,
  buffer: AudioBuffer,
  voice: Voice,
): { source: AudioBufferSourceNode; seconds: number } {
  const source = context.createBufferSource();
  source.buffer = buffer;
  const rate = clamp(numberOr(voice.speed, 1) || 1, 0.1, 4);
  source.playbackRate.value = rate;
  const gain = context.createGain();
  gain.gain.value = clamp(numberOr(voice.volume, 1), 0, 2);
  const pan = context.createStereoPanner();
  pan.pan.value = clamp(numberOr(voice.pan, 0), -1, 1);
  source.connect(gain).connect(pan).connect(context.destination);

  const offset = clamp(numberOr(voice.offsetSec, 0), 0, Math.max(0, buffer.duration - 0.01));
  const rest = Math.max(0.01, buffer.duration - offset);
  const kept = numberOr(voice.durationSec, 0);
  if (kept > 0.01) source.start(0, offset, Math.min(kept, rest));
  else source.start(0, offset);
  return { source, seconds: (kept > 0.01 ? Math.min(kept, rest) : rest) / rate };
}

/** The part of its sound that an event plays. */
export function voiceOf(event: AudioEvent, fps: number): Voice {
  const { trimIn = 0, trimOut, volume, pan, speed } = event;
  const durationSec = trimOut != null && trimOut > trimIn ? (trimOut - trimIn) / fps : undefined;
  return { volume, pan, speed, offsetSec: trimIn / fps, durationSec };
}

/** The sounds that playback meets on its way from one frame to the next; a loop may have wrapped in between. */
export function soundsBetween(
  { events, frames }: Pick<ActionProject, "events" | "frames">,
  previous: number,
  current: number,
): AudioEvent[] {
  const isPassed = (frame: number) =>
    previous > current
      ? (frame > previous && frame < frames) || (frame >= 0 && frame <= current)
      : frame > previous && frame <= current;
  return events
    .filter((event) => event.type === "audio")
    .filter((event) => event.asset && !event.muted && !event.hidden && isPassed(event.frame));
}
