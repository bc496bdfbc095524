// How an exported skill's character, shadow and effects look at a frame, by the stage's own rules.
import type { Tone } from "../common/model/effect-look.ts";
import { glows, haloPasses, type BloomSettings } from "../common/model/glow.ts";
import type { AtlasEffectPacket, EffectLayer, LayerCurve } from "../sources/contract.ts";
import type { ActionPose, ActionProject, ActionRole } from "./contract.ts";
import {
  attachedPoint,
  characterPose,
  DUMMY_BOX,
  effectDrawOrder,
  effectZoom,
  layerAt,
  objectPoseAt,
  radians,
  sourceTime,
  spanRange,
  STAGE,
  transformAt,
  type BodyPose,
  type PresenceSpan,
} from "./model/action-model.served.ts";

/** What the export needs of the effects runtime's parameter module. */
export interface EffectFunctions {
  readonly normalizeParameters: (parameters: unknown) => EffectParameters;
  readonly normalizePartParameters: (part: unknown) => {
    x: number;
    y: number;
    size: number;
    rotation: number;
    readonly hidden?: boolean;
  } & Colours;
  readonly sampleCurve: <Value>(keys: LayerCurve<Value>, progress: number, easing?: string) => Value;
  readonly tiltScale: (tilt: number) => number;
}

interface Colours {
  /** Degrees. */
  readonly hue?: number;
  readonly saturation?: number;
  readonly brightness?: number;
}

export interface EffectParameters extends Colours {
  readonly speed: number;
  readonly size: number;
  readonly rotation: number;
  readonly tilt: number;
  /** How many pixels become one. */
  readonly pixelSize?: number;
  readonly bloom?: BloomSettings;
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

/** Columns (a, b) and (c, d). */
type Matrix = readonly [a: number, b: number, c: number, d: number];

/** What an effect's user has changed about its whole picture. */
export interface EffectLook {
  tone?: Tone;
  glow?: {
    /** Lightness from 0 to 1 above which it glows. */
    threshold: number;
    /** In pixels of the stage. */
    halo: (readonly [blur: number, alpha: number])[];
    color?: string;
  };
}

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
    /** The colours of this part alone. */
    tone?: Tone;
    /** Of the skill's looks: what follows each other with one look is one picture. */
    look?: number;
    /** How many pixels of the stage become one. */
    pixels?: number;
  })[];
}

export const rounded = (value: number) => Math.round(value * 1e6) / 1e6 + 0; // no minus before a zero

const basis = (angle: number, sx: number, sy: number): Matrix => [
  Math.cos(angle) * sx,
  Math.sin(angle) * sx,
  -Math.sin(angle) * sy,
  Math.cos(angle) * sy,
];
const applied = ([a, b, c, d]: Matrix, x: number, y: number) => [a * x + c * y, b * x + d * y] as const;
const multiply = (left: Matrix, [a, b, c, d]: Matrix): Matrix => [
  ...applied(left, a, b),
  ...applied(left, c, d),
];

function toneOf({ hue = 0, saturation = 1, brightness = 1 }: Colours): { tone?: Tone } {
  return hue === 0 && saturation === 1 && brightness === 1 ? {} : { tone: [hue, saturation, brightness] };
}

function lookOf({ bloom, ...colours }: EffectParameters): EffectLook {
  if (!glows(bloom)) return toneOf(colours);
  const { threshold, color } = bloom;
  const isColor = typeof color === "string" && /^#[0-9a-f]{6}$/i.test(color.trim());
  const halo = haloPasses(bloom, STAGE.width).map((pass) => pass.map(rounded) as [number, number]);
  return { ...toneOf(colours), glow: { threshold, halo, ...(isColor ? { color: color.trim() } : {}) } };
}

const flipped = (scale: number, flip: boolean) => (flip ? -scale : scale);

type VisualEvent = ReturnType<typeof effectDrawOrder>[number];

export const isWithin = ({ start, end }: PresenceSpan, frame: number): boolean =>
  frame >= start && frame < end;

export class FramePainter {
  /** Those that differ from what the effects workshop once drew. */
  readonly looks: EffectLook[] = [];
  readonly #lookOf = new Map<PackagedEffect, number>();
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
    for (const effect of effects.values()) {
      const look = effect.demo ? {} : lookOf(effect.parameters);
      if (Object.keys(look).length > 0) this.#lookOf.set(effect, this.looks.push(look) - 1);
    }
  }

  /** From the role's own place on the stage, which is the skill's origin. */
  #relative(x: number, y: number) {
    return { x: rounded(x - this.#role.x), y: rounded(y - this.#role.y) };
  }

  at(frame: number): SkillFrame {
    const { keyframes, keyframeSpeed, dummy } = this.#project;
    const role = this.#role;
    const pose = transformAt(keyframes, frame * keyframeSpeed, role);
    const body = characterPose(pose, 0, this.#height);
    const drawn: SkillFrame = {};
    if (frame >= role.start && !role.hidden) drawn.role = this.#roleAt(frame, pose, body);
    if (role.shadow.enabled && !role.shadow.hidden && isWithin(this.#shadowSpan, frame))
      drawn.shadow = this.#shadowAt(frame, pose);
    const dummyPose =
      this.#dummySpan && isWithin(this.#dummySpan, frame) ? objectPoseAt(dummy, frame) : undefined;
    for (const event of this.#events)
      this.#addEffect(drawn, objectPoseAt(event, frame), frame, body, dummyPose);
    return drawn;
  }

  #roleAt(frame: number, pose: ActionPose, body: BodyPose): NonNullable<SkillFrame["role"]> {
    const role = this.#role;
    return {
      ...this.#relative(body.x, body.y),
      r: body.rotation,
      sx: body.scaleX,
      sy: body.scaleY,
      time: sourceTime(role, this.#clipDuration, this.#project.fps, frame - role.start, true) ?? 0,
      color: pose.color,
      alpha: pose.opacity,
    };
  }

  #shadowAt(frame: number, pose: ActionPose): NonNullable<SkillFrame["shadow"]> {
    const shadow = objectPoseAt(this.#role.shadow, frame);
    const size = pose.scale * shadow.scale;
    return {
      ...this.#relative(pose.x + shadow.x, pose.y + shadow.y + 3),
      w: shadow.width * size,
      h: shadow.height * size,
      r: shadow.rotation,
      color: shadow.color,
      alpha: shadow.opacity,
    };
  }

  #addEffect(
    drawn: SkillFrame,
    event: VisualEvent,
    frame: number,
    body: BodyPose,
    dummy: ActionPose | undefined,
  ): void {
    const effect = this.#effects.get(event.asset);
    const seconds = effect && sourceTime(event, effect.duration, this.#project.fps, frame - event.frame);
    if (!effect || seconds == null || event.opacity <= 0) return;
    const place = this.#placeOf(event, frame, body, dummy);
    if (!place) return;
    const { centre, anchor } = place;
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
      if (layers.length > 0) (drawn.effects ??= []).push(...layers.map((layer) => ({ ...layer, ...anchor })));
    }
  }

  /** The middle of an effect, and where the dummy stands when it hangs on that; undefined while its carrier isn't there. */
  #placeOf(event: VisualEvent, frame: number, body: BodyPose, dummy: ActionPose | undefined) {
    const role = this.#role;
    if (event.type === "hit" || event.anchor === "dummy") {
      if (!dummy) return undefined;
      const carrier = characterPose(dummy, DUMMY_BOX.width, DUMMY_BOX.height);
      const anchor = { anchorX: dummy.x - role.x, anchorY: dummy.y - role.y };
      return { centre: attachedPoint(carrier, event.x, event.y), anchor };
    }
    if (event.anchor !== "actor") return { centre: event };
    return frame < role.start ? undefined : { centre: attachedPoint(body, event.x, event.y) };
  }

  #layersAt(
    effect: Exclude<PackagedEffect, { demo: true }>,
    time: number,
    event: VisualEvent,
    centre: { readonly x: number; readonly y: number },
  ): NonNullable<SkillFrame["effects"]> {
    const { manifest, parameters, files } = effect;
    const { normalizePartParameters, sampleCurve, tiltScale } = this.#functions;
    const size = parameters.size * effectZoom(manifest);
    const look = this.#lookOf.get(effect);
    const { pixelSize = 1 } = parameters;
    const pixels = pixelSize > 1 ? Math.round(pixelSize * size * event.scale) : 1;
    const whole = { ...(look === undefined ? {} : { look }), ...(pixels > 1 ? { pixels } : {}) };
    const base = multiply(
      basis(radians(event.rotation), flipped(event.scale, event.flipX), flipped(event.scale, event.flipY)),
      basis(radians(parameters.rotation), size, size * tiltScale(parameters.tilt)),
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
      if (part.hidden) return [];
      const [x, y] = curve(layer.position, [0, 0]);
      const [dx, dy] = applied(base, x + part.x, y + part.y);
      const scale = curve(layer.scale, 1) * part.size;
      const turn = basis(radians(curve(layer.rotation, 0) + part.rotation), scale, scale);
      return [
        {
          ...this.#relative(centre.x + dx, centre.y + dy),
          file: files.get(layer.atlases[entry.page]?.path ?? "") ?? "",
          rect: entry.rect,
          pivot: layer.pivot ?? [0.5, 0.5],
          add: layer.blend === "add",
          transform: multiply(base, turn).map(rounded) as unknown as Matrix,
          color: event.color,
          alpha: rounded(alpha),
          ...toneOf(part),
          ...whole,
        },
      ];
    });
  }
}
