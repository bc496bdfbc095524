import { clamp } from "../../common/model/numbers.ts";
import type { HitImpact } from "../../common/model/skill-hit.ts";
import type { ActionProject, HitEvent } from "../contract.ts";
import { spanRange } from "./keyframes.ts";

export const defaultImpact: Readonly<HitImpact> = Object.freeze({
  flash: 0,
  shake: 0,
  recoil: 0,
  stop: 0,
  shakePower: 8,
  recoilAngle: 14,
});

/** The frame count that a kind of feedback gets when it is switched on. */
export const hitFeedbackFrames = Object.freeze({ flash: 3, shake: 7, recoil: 8, stop: 3 });

export const newHitImpact: Readonly<HitImpact> = Object.freeze({
  ...defaultImpact,
  ...hitFeedbackFrames,
  stop: 0,
});

export interface CountedHit {
  event: HitEvent;
  /** What it took from the dummy: 0 once the dummy is down. */
  damage: number;
}

export interface HitTally {
  hp: number;
  hits: CountedHit[];
}

/** The hits up to a frame, and what they left of the dummy. */
export function hitsAt(project: ActionProject, frame: number): HitTally {
  const { dummy } = project;
  if (!dummy) return { hp: 0, hits: [] };
  const span = spanRange(dummy, 0, project.frames);
  let { hp } = dummy;
  const hits = project.events
    .filter((event) => event.type === "hit")
    .filter(
      (event) => !event.hidden && event.frame <= frame && event.frame >= span.start && event.frame < span.end,
    )
    .sort((a, b) => a.frame - b.frame)
    .map((event) => {
      const damage = Math.min(event.damage, hp);
      hp -= damage;
      return { event, damage };
    });
  return { hp, hits };
}

export interface HitStop {
  frame: number;
  /** Frames to hold. */
  length: number;
}

/** The hit-stop that playback crosses on its way from one frame to the next. */
export function hitStopBetween(project: ActionProject, previous: number, next: number): HitStop | null {
  if (previous === next || !project.dummy) return null;
  // A loop has wrapped, or an edit has cut off the frame that was shown: then nothing lies behind it.
  return previous > next
    ? (firstStop(project, previous, project.frames - 1) ?? firstStop(project, -1, next))
    : firstStop(project, previous, next);
}

function firstStop(project: ActionProject, previous: number, next: number): HitStop | null {
  const stopping = hitsAt(project, next)
    .hits.map(({ event }) => ({ frame: event.frame, length: event.impact?.stop ?? 0 }))
    .filter((stop) => stop.frame > previous && stop.length > 0);
  const frame = stopping[0]?.frame;
  if (frame === undefined) return null;
  return {
    frame,
    length: Math.max(...stopping.filter((stop) => stop.frame === frame).map((stop) => stop.length)),
  };
}

export interface HitFeedback {
  /** 0 to 1. */
  flash: number;
  /** Stage pixels. */
  shakeX: number;
  shakeY: number;
  /** The dummy's lean in degrees; below 0 to the left. */
  recoil: number;
}

/** What the hits so far make felt at a frame. `direction` is −1 when the attacker stands right of the dummy. */
export function hitFeedbackAt(hits: readonly CountedHit[], frame: number, direction = 1): HitFeedback {
  const sum = { flash: 0, shakeX: 0, shakeY: 0, recoil: 0 };
  for (const { event } of hits) {
    const { impact } = event;
    const age = frame - event.frame;
    if (!impact || age < 0) continue;
    const strength = (frames: number) => (frames > 0 && age < frames ? 1 - age / frames : 0);
    const amplitude = impact.shakePower * strength(impact.shake);
    sum.flash = Math.max(sum.flash, strength(impact.flash));
    sum.shakeX += age % 2 === 0 ? amplitude : -amplitude;
    sum.shakeY += Math.sin(age * 2.7 + 0.6) * amplitude * 0.45;
    sum.recoil += direction * impact.recoilAngle * strength(impact.recoil) ** 2;
  }
  return {
    flash: sum.flash,
    shakeX: clamp(sum.shakeX, -36, 36),
    shakeY: clamp(sum.shakeY, -20, 20),
    recoil: clamp(sum.recoil, -45, 45),
  };
}
