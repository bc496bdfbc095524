import { clamp } from "../../common/model/numbers.ts";
import type { ActionPose, PoseKeyframe, PresenceFields, TimelineItem } from "../contract.ts";
import { maxTimelineFrames } from "./clip.ts";
import { wrapRotation } from "./numbers.ts";
import { characterTransform } from "./pose.ts";

const lastFrame = maxTimelineFrames - 1;

const between = (from: number, to: number, amount: number) => from + (to - from) * amount;

function mixColor(from: string, to: string, amount: number): string {
  if (from === to) return from;
  const channel = (at: number) =>
    Math.round(between(parseInt(from.slice(at, at + 2), 16), parseInt(to.slice(at, at + 2), 16), amount))
      .toString(16)
      .padStart(2, "0");
  return `#${channel(1)}${channel(3)}${channel(5)}`;
}

/** The pose at a position in the keys' own time; the first and the last key hold beyond their ends. */
export function transformAt(
  keyframes: readonly PoseKeyframe[],
  position: number,
  fallback: ActionPose,
): ActionPose {
  const last = keyframes.at(-1);
  if (!last) return characterTransform(fallback);
  const index = keyframes.findIndex((key) => key.frame >= position);
  const next = keyframes[index];
  if (!next) return characterTransform(last);
  const previous = keyframes[index - 1];
  if (!previous || next.frame === position) return characterTransform(next);
  const amount = (position - previous.frame) / (next.frame - previous.frame);
  return {
    x: between(previous.x, next.x, amount),
    y: between(previous.y, next.y, amount),
    scale: between(previous.scale, next.scale, amount),
    rotation: wrapRotation(previous.rotation + wrapRotation(next.rotation - previous.rotation) * amount),
    opacity: between(previous.opacity, next.opacity, amount),
    color: mixColor(previous.color, next.color, amount),
    flipX: previous.flipX,
    flipY: previous.flipY,
  };
}

/** The item with its own keys applied; itself when it has none. */
export const objectPoseAt = <T extends ActionPose & TimelineItem>(item: T, frame: number): T =>
  item.keyframes?.length ? { ...item, ...transformAt(item.keyframes, frame, item) } : item;

/** From which frame up to, and not including, which frame something is present. */
export interface PresenceSpan {
  start: number;
  end: number;
}

export const spanRange = (item: PresenceFields, defaultStart: number, frames: number): PresenceSpan => ({
  start: Math.max(defaultStart, item.spanStart ?? defaultStart),
  end: item.spanEnd ?? frames,
});

export const shiftKeyframes = (keyframes: readonly PoseKeyframe[], delta: number, rate = 1): PoseKeyframe[] =>
  keyframes.map((key) => ({ ...key, frame: Math.max(0, key.frame + delta * rate) }));

/** How far a clip may start from where it does, so that none of its keys leaves the timeline. */
export function moveClipStart(
  start: number,
  requested: number,
  keyframes: readonly PoseKeyframe[] | undefined,
  rate = 1,
  { minimum = 0, maximum = lastFrame }: { minimum?: number; maximum?: number } = {},
): number {
  const first = keyframes?.[0] ? keyframes[0].frame / rate : start;
  const last = keyframes?.length ? (keyframes.at(-1)?.frame ?? 0) / rate : start;
  const lower = Math.max(minimum - start, -Math.floor(first));
  const upper = Math.max(0, Math.min(maximum - start, lastFrame - Math.ceil(last)));
  return start + clamp(requested - start, lower, upper);
}

export interface KeyframeMove {
  keys: readonly PoseKeyframe[];
  /** Where on the timeline the key is now. */
  frame: number;
  moved: boolean;
  /** Another key already sits there. */
  conflict: boolean;
}

export function moveKeyframe(
  keyframes: readonly PoseKeyframe[],
  index: number,
  requested: number,
  { min = 0, max = lastFrame }: { min?: number; max?: number } = {},
  rate = 1,
): KeyframeMove {
  const key = Array.isArray(keyframes) ? keyframes[index] : undefined;
  if (!key) return { keys: keyframes, frame: requested, moved: false, conflict: false };
  const scale = Number.isFinite(rate) && rate > 0 ? rate : 1;
  const positionOf = (one: PoseKeyframe) => Math.round(one.frame / scale);
  const lower = Math.max(0, Math.min(min, max));
  const target = clamp(Math.round(requested), lower, Math.max(lower, Math.min(lastFrame, max)));
  const current = positionOf(key);
  const stays = { keys: keyframes, frame: current, moved: false };
  if (target === current) return { ...stays, conflict: false };
  if (keyframes.some((other) => other !== key && positionOf(other) === target))
    return { ...stays, conflict: true };
  const keys = keyframes
    .map((other) => (other === key ? { ...key, frame: target * scale } : other))
    .sort((a, b) => a.frame - b.frame);
  return { keys, frame: target, moved: true, conflict: false };
}
