// What an exported skill shows at every frame, computed with the stage's own rules so that it looks the same in Godot.
import { setImmediate } from "node:timers/promises";
import type { CharacterPacket } from "../sources/contract.ts";
import type { ActionEvent, ActionProject, ActionRole, AudioEvent, EventHead, HitEvent } from "./contract.ts";
import {
  hitFeedbackAt,
  hitsAt,
  objectPoseAt,
  skeletonFit,
  spanRange,
  transformAt,
} from "./model/action-model.served.ts";
import {
  FramePainter,
  isWithin,
  rounded,
  type EffectFunctions,
  type EffectLook,
  type PackagedEffect,
  type SkillFrame,
} from "./skill-frames.ts";
import { isCardId } from "./store.ts";

export interface PackagedSound {
  readonly file: string;
  readonly duration: number;
}

/** What a game gets of a sound. */
export interface AudioCue extends Omit<AudioEvent, keyof EventHead | "type" | "muted"> {
  frame: number;
  file: string;
  speed: number;
  /** Seconds. */
  trimStart: number;
  /**
   * Seconds; 0 if the event has no `trimOut` or one that is not after `trimIn`.
   */
  trimDuration: number;
}

/**
 * The order in which `timelineData` fills these fields is the order in which `timelineText` writes
 * them.
 */
export interface SkillTimeline {
  action: string;
  fit: number;
  characterOffset: [number, number];
  /** Each is computed when its turn comes: the longest timeline would fill hundreds of megabytes. */
  frames: Iterable<SkillFrame>;
  looks: EffectLook[];
  audio: AudioCue[];
}

/**
 * Sets up everything but the frames, which the painter computes while somebody iterates
 * `data.frames`. Throws if the character has no action of the role's name. `audioCues` is the same
 * array as `data.audio`.
 */
export function timelineData(
  project: ActionProject,
  role: ActionRole,
  contract: CharacterPacket["contract"],
  effects: ReadonlyMap<string, PackagedEffect>,
  sounds: ReadonlyMap<string, PackagedSound>,
  functions: EffectFunctions,
): { data: SkillTimeline; damage: HitEvent[]; audioCues: AudioCue[] } {
  const clip = contract.actions.find((action) => action.name === role.action);
  if (!clip) throw new Error(`角色缺少动作：${role.action}`);
  const [x0 = 0, y0 = 0, x1 = 0, y1 = 0] = contract.bounds;
  const fit = skeletonFit(contract.bounds);
  const audioCues = cuesOf(project, sounds);
  // The painter gets the character's height after scaling: bounds from 0 to 400 and a fit of 0.758
  // give about 303.
  const painter = new FramePainter(project, role, (y1 - y0) * fit, clip.duration, effects, functions);
  // `looks` is the painter's own list, taken before a frame is painted. With `frames` ahead of it,
  // the text reaches the list after the painter has gone through all frames.
  const data: SkillTimeline = {
    action: role.action,
    fit,
    characterOffset: [(-(x0 + x1) * fit) / 2, ((y0 + y1) * fit) / 2],
    frames: framesOf(project, (frame) => painter.at(frame)),
    looks: painter.looks,
    audio: audioCues,
  };
  return { data, damage: damageOf(project), audioCues };
}

/**
 * Each iteration starts again at frame 0 and computes every frame anew, so a caller that needs
 * them twice should keep them in an array.
 */
const framesOf = <Frame>({ frames }: ActionProject, at: (frame: number) => Frame): Iterable<Frame> => ({
  *[Symbol.iterator]() {
    for (let frame = 0; frame < frames; frame++) yield at(frame);
  },
});

/** A timeline or battle as JSON, frame by frame, with everybody else's turn in between. */
export async function* timelineText(data: SkillTimeline | BattlePreviewPayload): AsyncGenerator<string> {
  let open = "{";
  for (const [name, value] of Object.entries(data)) {
    yield `${open}"${name}":`;
    open = ",";
    // `JSON.stringify` would turn this iterable into `{}`, as its iterator sits under a symbol.
    if (name === "frames") yield* framesText(data.frames);
    else yield JSON.stringify(value);
  }
  yield "}";
}

async function* framesText(frames: Iterable<SkillFrame | BattleFrame>): AsyncGenerator<string> {
  yield "[";
  let separator = "";
  for (const frame of frames) {
    yield separator + JSON.stringify(frame);
    separator = ",";
    // Gives the event loop a turn after each frame; a long timeline would otherwise hold up all
    // other work of the process.
    await setImmediate();
  }
  yield "]";
}

/**
 * Sorting is stable, so events of the same frame keep the project's order.
 */
const byFrame = (a: ActionEvent, b: ActionEvent) => a.frame - b.frame;

/** The hits that take something from their target, in order. */
function damageOf(project: ActionProject): HitEvent[] {
  // Without a dummy there is no span, and the filter below lets hits at any frame of the project
  // pass.
  const span = project.dummy && spanRange(project.dummy, 0, project.frames);
  return project.events
    .filter((event) => event.type === "hit")
    .filter(({ hidden, frame }) => !hidden && frame < project.frames)
    .filter(({ frame }) => !span || isWithin(span, frame))
    .sort(byFrame);
}

const isHeard = (event: ActionEvent): event is AudioEvent =>
  event.type === "audio" && event.asset !== "" && !event.muted && !event.hidden;

/**
 * Turns sound events into cues in order of their frames, with trims converted from frames to
 * seconds. An event whose sound was not packaged is dropped silently, and a speed of 0 or less
 * becomes 1.
 */
function cuesOf(project: ActionProject, sounds: ReadonlyMap<string, PackagedSound>): AudioCue[] {
  const { fps, frames } = project;
  return project.events
    .filter(isHeard)
    .filter((event) => event.frame < frames)
    .sort(byFrame)
    .flatMap((event) => {
      const sound = sounds.get(event.asset);
      if (!sound) return [];
      const { trimIn = 0, trimOut, speed = 1 } = event;
      return [
        {
          frame: event.frame,
          file: sound.file,
          volume: rounded(event.volume),
          pan: rounded(event.pan),
          speed: rounded(speed > 0 ? speed : 1),
          trimStart: rounded(trimIn / fps),
          trimDuration: trimOut != null && trimOut > trimIn ? rounded((trimOut - trimIn) / fps) : 0,
        },
      ];
    });
}

export interface BattleFrame {
  shake: [number, number];
  /** Hit-stop frames that begin here. */
  stop: number;
  /**
   * Left out at frames outside the dummy's span; shake and stop are given all the same.
   */
  dummy?: {
    x: number;
    y: number;
    rotation: number;
    scale: number;
    opacity: number;
    color: string;
    flipX: boolean;
    flipY: boolean;
    hp: number;
    maxHp: number;
    flash: number;
    labels: { age: number; damage: number; x: number }[];
  };
}

export interface BattlePreviewPayload {
  name: string;
  fps: number;
  origin: [number, number];
  frames: Iterable<BattleFrame>;
}

/** What the Godot battle preview shows around the skill itself. */
export function computeBattlePreviewPayload(project: ActionProject, id: string): BattlePreviewPayload {
  if (!isCardId(id)) throw new Error("技能场景编号无效");
  const { dummy, fps, keyframes, keyframeSpeed } = project;
  const role = project.characters[0];
  const span = dummy && spanRange(dummy, 0, project.frames);
  const frames = framesOf(project, (frame): BattleFrame => {
    const { hp, hits } = hitsAt(project, frame);
    const actor = role && transformAt(keyframes, frame * keyframeSpeed, role);
    // The side to which the dummy is pushed: -1 if the actor stands to its right, else 1, also if
    // either is missing.
    const direction = actor && dummy && actor.x > dummy.x ? -1 : 1;
    const felt = hitFeedbackAt(hits, frame, direction);
    // Counts the hits that land on this very frame, so that a stop is reported once and not again
    // while the hit is still felt.
    const stops = hits
      .filter(({ event }) => event.frame === frame)
      .map(({ event }) => event.impact?.stop ?? 0);
    const shown: BattleFrame = {
      shake: [rounded(felt.shakeX), rounded(felt.shakeY)],
      stop: Math.max(0, ...stops),
    };
    if (!span || !isWithin(span, frame)) return shown;
    const { x, y, rotation, scale, opacity, color, flipX, flipY } = objectPoseAt(dummy, frame);
    // Labels take three columns in turn, at -26, 0 and 26, by the hit's place among all hits; one
    // without damage uses up its column too. At 30 fps a label shows from age 0 to 24 frames (0.8
    // s), as 25 frames make 0.83 s.
    const labels = hits.flatMap(({ event, damage }, index) => {
      const age = (frame - event.frame) / fps;
      return damage > 0 && age < 0.82 ? [{ age: rounded(age), damage, x: ((index % 3) - 1) * 26 }] : [];
    });
    return {
      ...shown,
      dummy: {
        x: rounded(x + felt.recoil * 0.45),
        y,
        rotation: rounded(rotation + felt.recoil),
        scale,
        opacity,
        color,
        flipX,
        flipY,
        hp,
        maxHp: dummy.hp,
        flash: rounded(felt.flash),
        labels,
      },
    };
  });
  return { name: project.name, fps, origin: [role?.x ?? 0, role?.y ?? 0], frames };
}
