import { clamp } from "../../common/model/numbers.ts";
import type { ClipFields } from "../contract.ts";
import { bounded, EPSILON } from "./numbers.ts";

export const maxTimelineFrames = 1800;
export const speedRange = Object.freeze({ min: 0.1, max: 4 });

/** The longest source, in frames. */
const longestClip = 36000;

export interface ClipRange {
  /** The first source frame kept. */
  first: number;
  /** The source frame where the kept part ends. */
  end: number;
  /** The source's length in frames. */
  total: number;
  speed: number;
  /** The timeline frames that the clip takes. */
  length: number;
}

/** The clip fields, repaired. */
export function clipTrim(input: Readonly<Record<string, unknown>> | ClipFields): Required<ClipFields> {
  const trimIn = bounded(input.trimIn, 0, longestClip - EPSILON, 0);
  return {
    trimIn,
    trimOut: Number.isFinite(input.trimOut)
      ? bounded(input.trimOut, trimIn + EPSILON, longestClip, longestClip)
      : null,
    speed: bounded(input.speed, speedRange.min, speedRange.max, 1),
    sourceDuration: bounded(input.sourceDuration, 0, 600, 0),
  };
}

export function clipRange(item: ClipFields, duration: number, fps: number): ClipRange {
  const total = clamp((Number.isFinite(duration) ? duration : 0) * fps, 1, longestClip);
  const speed = item.speed || 1;
  const first = clamp(item.trimIn ?? 0, 0, total - EPSILON);
  const end = clamp(item.trimOut ?? total, first + EPSILON, total);
  return { first, end, total, speed, length: Math.max(1, Math.ceil((end - first) / speed - EPSILON)) };
}

/** Drags one edge of a clip to a timeline frame. The head never leaves the source's beginning, the tail its end. */
export function trimClip(
  item: ClipFields,
  start: number,
  duration: number,
  fps: number,
  limit: number,
  edge: string,
  target: number,
): { start: number; trimIn: number; trimOut: number | null; speed: number } {
  const range = clipRange(item, duration, fps);
  const { speed } = range;
  if (edge === "start") {
    const earliest = Math.max(0, start - Math.floor((range.first + EPSILON) / speed));
    const moved = clamp(target, earliest, Math.min(limit - 1, start + range.length - 1));
    const trimIn = Math.max(0, range.first + (moved - start) * speed);
    return { start: moved, trimIn, trimOut: item.trimOut ?? null, speed };
  }
  const full = Math.ceil((range.total - range.first) / speed - EPSILON);
  const end = clamp(target, start + 1, Math.min(limit, start + full));
  const trimOut = range.first + (end - start) * speed;
  return { start, trimIn: range.first, trimOut: trimOut >= range.total - EPSILON ? null : trimOut, speed };
}

/** The moment of the source, in seconds, that shows `elapsed` frames after the item's start; null where nothing
 * shows. With `hold` the last kept frame stays. */
export function sourceTime(
  item: ClipFields,
  duration: number,
  fps: number,
  elapsed: number,
  hold = false,
): number | null {
  if (elapsed < 0 || (!hold && !(duration > 0))) return null;
  const range = clipRange(item, duration, fps);
  const last = Math.max(0, duration - EPSILON);
  if (elapsed >= range.length) {
    if (!hold) return null;
    if (item.trimOut == null) return last;
  }
  const frame = range.first + Math.min(elapsed, range.length - 1) * range.speed;
  return clamp(frame / fps, 0, last);
}
