// What an exported skill shows at every frame, computed with the stage's own rules so that it looks the same in Godot.
import { setImmediate } from "node:timers/promises";
import type { AtlasEffectPacket, CharacterPacket, EffectLayer, LayerCurve } from "../sources/contract.ts";
import type { ActionEvent, ActionProject, ActionRole, AudioEvent, HitEvent } from "./contract.ts";
import {
  attachedPoint,
  characterPose,
  DUMMY_BOX,
  effectDrawOrder,
  effectZoom,
  hitFeedbackAt,
  hitsAt,
  layerAt,
  objectPoseAt,
  radians,
  skeletonFit,
  sourceTime,
  spanRange,
  transformAt,
  type BodyPose,
} from "./model/action-model.served.ts";
import { isCardId } from "./store.ts";

/** What the export needs of the effects runtime's parameter module. */
export interface EffectFunctions {
  readonly normalizeParameters: (parameters: unknown) => EffectParameters;
  readonly normalizePartParameters: (part: unknown) => {
    x: number;
    y: number;
    size: number;
    rotation: number;
  };
  readonly sampleCurve: <Value>(keys: LayerCurve<Value>, progress: number, easing?: string) => Value;
  readonly tiltScale: (tilt: number) => number;
}

export interface EffectParameters {
  readonly speed: number;
  readonly size: number;
  readonly rotation: number;
  readonly tilt: number;
  readonly parts: Readonly<Record<string, unknown>>;
}

/** An effect in the package. Godot draws the samples by itself. */
export type PackagedEffect =
  | { readonly demo: true; readonly duration: number }
  | {
      readonly demo?: never;
      readonly manifest: AtlasEffectPacket;
      readonly parameters: EffectParameters;
      /** Where the package holds each atlas, from the skill's folder. */
      readonly files: ReadonlyMap<string, string>;
      /** Seconds at the effect's own speed. */
      readonly duration: number;
    };

export interface PackagedSound {
  readonly file: string;
  readonly duration: number;
}

/** Columns (a, b) and (c, d). */
type Matrix = readonly [a: number, b: number, c: number, d: number];

interface Placed {
  x: number;
  y: number;
  /** Where the dummy stands, for what hangs on it. */
  anchorX?: number;
  anchorY?: number;
  color: string;
  alpha: number;
}

export interface SkillFrame {
  role?: Placed & { r: number; sx: number; sy: number; time: number };
  shadow?: Placed & { w: number; h: number; r: number };
  demo?: (Placed & { demo: string; size: number; t: number; r: number })[];
  effects?: (Placed & {
    file: string;
    rect: readonly number[];
    pivot: readonly number[];
    add: boolean;
    transform: Matrix;
  })[];
}

export interface AudioCue {
  frame: number;
  file: string;
  volume: number;
  pan: number;
  speed: number;
  /** Seconds. */
  trimStart: number;
  trimDuration: number;
}

export interface SkillTimeline {
  action: string;
  fit: number;
  characterOffset: [number, number];
  /** Each is computed when its turn comes: the longest timeline would fill hundreds of megabytes. */
  frames: Iterable<SkillFrame>;
  audio: AudioCue[];
}

const rounded = (value: number) => Math.round(value * 1e6) / 1e6 + 0; // no minus before a zero

const turned = (angle: number, sx: number, sy: number): Matrix => [
  Math.cos(angle) * sx,
  Math.sin(angle) * sx,
  -Math.sin(angle) * sy,
  Math.cos(angle) * sy,
];
const applied = ([a, b, c, d]: Matrix, x: number, y: number) => [a * x + c * y, b * x + d * y] as const;
const multiplied = (left: Matrix, [a, b, c, d]: Matrix): Matrix => [
  ...applied(left, a, b),
  ...applied(left, c, d),
];

const flipped = (scale: number, flip: boolean) => (flip ? -scale : scale);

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
  const painter = new FramePainter(project, role, (y1 - y0) * fit, clip.duration, effects, functions);
  const data: SkillTimeline = {
    action: role.action,
    fit,
    characterOffset: [(-(x0 + x1) * fit) / 2, ((y0 + y1) * fit) / 2],
    frames: framesOf(project, (frame) => painter.at(frame)),
    audio: audioCues,
  };
  return { data, damage: damageOf(project), audioCues };
}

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
    await setImmediate();
  }
  yield "]";
}

class FramePainter {
  readonly #project: ActionProject;
  readonly #role: ActionRole;
  readonly #height: number;
  readonly #clipDuration: number;
  readonly #effects: ReadonlyMap<string, PackagedEffect>;
  readonly #functions: EffectFunctions;
  readonly #events;
  readonly #dummySpan;
  readonly #shadowSpan;

  constructor(
    project: ActionProject,
    role: ActionRole,
    height: number,
    clipDuration: number,
    effects: ReadonlyMap<string, PackagedEffect>,
    functions: EffectFunctions,
  ) {
    this.#project = project;
    this.#role = role;
    this.#height = height;
    this.#clipDuration = clipDuration;
    this.#effects = effects;
    this.#functions = functions;
    this.#events = effectDrawOrder(project).filter((event) => !event.hidden);
    this.#dummySpan = project.dummy && spanRange(project.dummy, 0, project.frames);
    this.#shadowSpan = spanRange(role.shadow, role.start, project.frames);
  }

  /** From the role's own place on the stage, which is the skill's origin. */
  #relative(x: number, y: number) {
    return { x: rounded(x - this.#role.x), y: rounded(y - this.#role.y) };
  }

  at(frame: number): SkillFrame {
    const { keyframes, keyframeSpeed, fps, dummy } = this.#project;
    const role = this.#role;
    const pose = transformAt(keyframes, frame * keyframeSpeed, role);
    const body = characterPose(pose, 0, this.#height);
    const drawn: SkillFrame = {};
    if (frame >= role.start && !role.hidden)
      drawn.role = {
        ...this.#relative(body.x, body.y),
        r: body.rotation,
        sx: body.scaleX,
        sy: body.scaleY,
        time: sourceTime(role, this.#clipDuration, fps, frame - role.start, true) ?? 0,
        color: pose.color,
        alpha: pose.opacity,
      };
    const { start, end } = this.#shadowSpan;
    if (frame >= role.start && role.shadow.enabled && !role.shadow.hidden && frame >= start && frame < end) {
      const shadow = objectPoseAt(role.shadow, frame);
      const size = pose.scale * shadow.scale;
      drawn.shadow = {
        ...this.#relative(pose.x + shadow.x, pose.y + shadow.y + 3),
        w: shadow.width * size,
        h: shadow.height * size,
        r: shadow.rotation,
        color: shadow.color,
        alpha: shadow.opacity,
      };
    }

    const span = this.#dummySpan;
    const dummyPose =
      span && frame >= span.start && frame < span.end ? objectPoseAt(dummy, frame) : undefined;
    const dummyBody = dummyPose && characterPose(dummyPose, DUMMY_BOX.width, DUMMY_BOX.height);
    for (const original of this.#events) {
      const event = objectPoseAt(original, frame);
      const effect = this.#effects.get(event.asset);
      const seconds = effect && sourceTime(event, effect.duration, fps, frame - event.frame);
      if (!effect || seconds == null || event.opacity <= 0) continue;
      const onDummy = event.type === "hit" || event.anchor === "dummy";
      const onRole = !onDummy && event.anchor === "actor";
      if ((onDummy && !dummyBody) || (onRole && frame < role.start)) continue;
      const carrier: BodyPose | undefined = onDummy ? dummyBody : onRole ? body : undefined;
      const centre = carrier ? attachedPoint(carrier, event.x, event.y) : event;
      const anchor =
        onDummy && dummyPose ? { anchorX: dummyPose.x - role.x, anchorY: dummyPose.y - role.y } : {};
      if (effect.demo)
        (drawn.demo ??= []).push({
          ...this.#relative(centre.x, centre.y),
          ...anchor,
          demo: event.asset,
          size: event.scale,
          t: seconds / effect.duration,
          r: radians(event.rotation),
          color: event.color,
          alpha: event.opacity,
        });
      else {
        const layers = this.#layersAt(effect, seconds * effect.parameters.speed, event, centre);
        if (layers.length > 0)
          (drawn.effects ??= []).push(...layers.map((layer) => ({ ...layer, ...anchor })));
      }
    }
    return drawn;
  }

  #layersAt(
    { manifest, parameters, files }: Exclude<PackagedEffect, { demo: true }>,
    time: number,
    event: ReturnType<typeof effectDrawOrder>[number],
    centre: { readonly x: number; readonly y: number },
  ): NonNullable<SkillFrame["effects"]> {
    const { normalizePartParameters, sampleCurve, tiltScale } = this.#functions;
    const size = parameters.size * effectZoom(manifest);
    const base = multiplied(
      turned(radians(event.rotation), flipped(event.scale, event.flipX), flipped(event.scale, event.flipY)),
      turned(radians(parameters.rotation), size, size * tiltScale(parameters.tilt)),
    );
    return manifest.layers.flatMap((layer: EffectLayer, index) => {
      const sample = layerAt(layer, time);
      if (!sample) return [];
      const { entry, progress } = sample;
      const curve = <Value>(keys: LayerCurve<Value> | undefined, otherwise: Value) =>
        keys?.length ? sampleCurve(keys, progress, layer.easing) : otherwise;
      const alpha = curve(layer.alpha, 1) * event.opacity;
      if (alpha <= 0.001) return [];
      const part = normalizePartParameters(parameters.parts[layer.id ?? String(index)]);
      const [x, y] = curve(layer.position, [0, 0]);
      const [dx, dy] = applied(base, x + part.x, y + part.y);
      const scale = curve(layer.scale, 1) * part.size;
      const turn = turned(radians(curve(layer.rotation, 0) + part.rotation), scale, scale);
      return [
        {
          ...this.#relative(centre.x + dx, centre.y + dy),
          file: files.get(layer.atlases[entry.page]?.path ?? "") ?? "",
          rect: entry.rect,
          pivot: layer.pivot ?? [0.5, 0.5],
          add: layer.blend === "add",
          transform: multiplied(base, turn).map(rounded) as unknown as Matrix,
          color: event.color,
          alpha: rounded(alpha),
        },
      ];
    });
  }
}

const byFrame = (a: ActionEvent, b: ActionEvent) => a.frame - b.frame;

/** The hits that take something from their target, in order. */
function damageOf(project: ActionProject): HitEvent[] {
  const span = project.dummy && spanRange(project.dummy, 0, project.frames);
  return project.events
    .filter((event) => event.type === "hit")
    .filter(({ hidden, frame }) => !hidden && frame < project.frames)
    .filter(({ frame }) => !span || (frame >= span.start && frame < span.end))
    .sort(byFrame);
}

const isHeard = (event: ActionEvent): event is AudioEvent =>
  event.type === "audio" && event.asset !== "" && !event.muted && !event.hidden;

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
    const direction = actor && dummy && actor.x > dummy.x ? -1 : 1;
    const felt = hitFeedbackAt(hits, frame, direction);
    const stops = hits
      .filter(({ event }) => event.frame === frame)
      .map(({ event }) => event.impact?.stop ?? 0);
    const shown: BattleFrame = {
      shake: [rounded(felt.shakeX), rounded(felt.shakeY)],
      stop: Math.max(0, ...stops),
    };
    if (!span || frame < span.start || frame >= span.end) return shown;
    const { x, y, rotation, scale, opacity, color, flipX, flipY } = objectPoseAt(dummy, frame);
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
