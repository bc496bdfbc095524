import { fieldsOf, isFields, listOf, textOf, type Fields } from "../../common/fields.ts";
import type { HitImpact } from "../../common/model/skill-hit.ts";
import type {
  ActionBinding,
  ActionDummy,
  ActionEvent,
  ActionPose,
  ActionProject,
  ActionRole,
  ActionTrack,
  PoseKeyframe,
  RoleShadow,
} from "../contract.ts";
import { bindingKey } from "./bindings.ts";
import { scenes } from "./catalog.ts";
import { clipTrim, maxTimelineFrames, speedRange } from "./clip.ts";
import { defaultImpact } from "./hits.ts";
import { bounded, boundedWhole, wrapRotation } from "./numbers.ts";
import { defaultDummy, defaultShadow, elementPose } from "./pose.ts";
import { normalizeShaderAngle } from "./shader-angle.ts";
import { rememberTrack } from "./tracks.ts";
import { uid } from "./uid.ts";

const recordsOf = (value: unknown, most = Infinity): Fields[] =>
  listOf(value).slice(0, most).filter(isFields);
const unique = <T>(values: Iterable<T>): T[] => [...new Set(values)];

export const validId = (value: unknown): value is string =>
  typeof value === "string" && /^[a-z0-9-]{1,80}$/.test(value);
const idsOf = (value: unknown): string[] => unique(listOf(value).slice(0, 512).filter(validId));

const title = (value: unknown, otherwise: string): string =>
  (typeof value === "string" && value.trim().slice(0, 100)) || otherwise;
/** A category's or tag's name: one blank for each run of white space. */
const label = (value: string): string => value.replace(/\s+/g, " ").trim().slice(0, 24);

const frameOf = (value: unknown) => boundedWhole(value, 0, maxTimelineFrames - 1, 0);
const lengthOf = (value: unknown) => boundedWhole(value, 1, maxTimelineFrames, 72);

function poseOf(input: Fields, otherwise: ActionPose = elementPose(0, 0)): ActionPose {
  const { rotation, color } = input;
  return {
    x: bounded(input.x, -1500, 2000, 0),
    y: bounded(input.y, -1500, 2000, 0),
    scale: bounded(input.scale, 0.1, 4, 1),
    rotation: Number.isFinite(rotation) ? wrapRotation(rotation as number) : 0,
    opacity: bounded(input.opacity, 0, 1, otherwise.opacity),
    color: typeof color === "string" && /^#[0-9a-f]{6}$/i.test(color) ? color.toLowerCase() : otherwise.color,
    flipX: input.flipX === true,
    flipY: input.flipY === true,
  };
}

/** Keys may lie beyond the timeline: the role's are stored in keyframe time, up to four times the frame. */
const lastKeyframe = (maxTimelineFrames - 1) * speedRange.max;

function keyframesOf(value: unknown): PoseKeyframe[] {
  const byFrame = new Map<number, PoseKeyframe>();
  for (const key of recordsOf(value, maxTimelineFrames)) {
    if (!Number.isFinite(key.frame)) continue;
    const frame = bounded(key.frame, 0, lastKeyframe, 0);
    byFrame.set(frame, { frame, ...poseOf(key) });
  }
  return [...byFrame.values()].sort((a, b) => a.frame - b.frame);
}

const locksOf = (input: Fields) => ({ locked: input.locked === true, hidden: input.hidden === true });
const motionOf = (input: Fields) => ({ keyframes: keyframesOf(input.keyframes), ...locksOf(input) });

const trackKey = /^(character|shadow|dummy|(effect|hit|audio):[a-z0-9-]{1,80})$/;
const trackOrderOf = (value: unknown): string[] =>
  unique(
    listOf(value)
      .slice(0, 260)
      .filter((key): key is string => typeof key === "string" && trackKey.test(key)),
  );

const impactRange: Readonly<Partial<Record<keyof HitImpact, number>>> = { shakePower: 36, recoilAngle: 45 };

function impactOf(value: unknown): HitImpact {
  const input = fieldsOf(value);
  const fields = Object.keys(defaultImpact) as (keyof HitImpact)[];
  return Object.fromEntries(
    fields.map((field) => [
      field,
      boundedWhole(input[field], 0, impactRange[field] ?? 60, defaultImpact[field]),
    ]),
  ) as unknown as HitImpact;
}

function shadowOf(value: unknown, enabled: boolean): RoleShadow {
  const input = fieldsOf(value);
  const otherwise = defaultShadow(enabled);
  const spanStart = Number.isFinite(input.spanStart) ? frameOf(input.spanStart) : null;
  const earliestEnd = (spanStart ?? 0) + 1;
  return {
    ...poseOf(input, otherwise),
    spanStart,
    spanEnd: Number.isFinite(input.spanEnd)
      ? boundedWhole(input.spanEnd, earliestEnd, maxTimelineFrames, earliestEnd)
      : null,
    ...motionOf(input),
    enabled: typeof input.enabled === "boolean" ? input.enabled : otherwise.enabled,
    width: boundedWhole(input.width, 4, 360, otherwise.width),
    height: boundedWhole(input.height, 2, 160, otherwise.height),
  };
}

const roleOf = (input: Fields & { id: string; asset: string }): ActionRole => ({
  id: input.id,
  asset: input.asset,
  name: title(input.name, "角色"),
  action: title(input.action, ""),
  start: frameOf(input.start),
  ...clipTrim(input),
  ...poseOf(input),
  ...locksOf(input),
  shadow: shadowOf(input.shadow, input.asset === "demo-fighter"),
});

/** The dummy is there for the whole timeline, whatever the input says. */
const dummyOf = (value: unknown): ActionDummy =>
  isFields(value)
    ? {
        ...poseOf(value),
        spanStart: null,
        spanEnd: null,
        ...motionOf(value),
        hp: boundedWhole(value.hp, 1, 999_999, 500),
      }
    : defaultDummy();

/** Reads a list of events; `actorOf` answers whom an effect follows that names a given role. */
function eventsOf(value: unknown, actorOf: (actor: unknown) => string): ActionEvent[] {
  return recordsOf(value, 256).flatMap((input): ActionEvent[] => {
    const { id, type } = input;
    if (!validId(id)) return [];
    const asset = validId(input.asset) ? input.asset : "";
    const frame = frameOf(input.frame);
    if (type === "audio")
      return [
        {
          id,
          type,
          asset,
          name: title(input.name, "配音"),
          frame,
          volume: bounded(input.volume, 0, 2, 1),
          pan: bounded(input.pan, -1, 1, 0),
          muted: input.muted === true,
          ...clipTrim(input),
          keyframes: [],
          ...locksOf(input),
        },
      ];
    const name = title(input.name, "");
    const shaderAngle = normalizeShaderAngle(input.shaderAngle);
    const visual = {
      ...poseOf(input),
      ...clipTrim(input),
      ...motionOf(input),
      ...(shaderAngle && { shaderAngle }),
    };
    if (type === "hit")
      return [
        {
          id,
          type,
          asset,
          name,
          frame,
          ...visual,
          damage: boundedWhole(input.damage, 0, 999_999, 100),
          impact: impactOf(input.impact),
        },
      ];
    if (type !== "effect") return [];
    const { anchor } = input;
    return [
      {
        id,
        type,
        asset,
        name,
        frame,
        ...visual,
        anchor: anchor === "actor" || anchor === "dummy" ? anchor : "stage",
        actor: actorOf(input.actor),
      },
    ];
  });
}

function bindingsOf(value: unknown): ActionBinding[] {
  const byKey = new Map<string, ActionBinding>();
  for (const input of recordsOf(value)) {
    const key = bindingKey(input.key);
    const action = title(input.action, "");
    if (validId(input.asset) && key && action)
      byKey.set(`${input.asset} ${key}`, { asset: input.asset, key, action });
  }
  return [...byKey.values()];
}

function tagsOf(value: unknown): string[] {
  const tags = new Map<string, string>();
  for (const entry of listOf(value)) {
    if (tags.size === 20) break;
    const tag = label(textOf(entry || ""));
    const same = tag.toLowerCase();
    if (tag && !tags.has(same)) tags.set(same, tag);
  }
  return [...tags.values()];
}

const isSound = (event: ActionEvent) => event.type === "audio";
const assetsOf = (events: readonly ActionEvent[]) => events.map((event) => event.asset).filter(Boolean);

/** Repairs anything that carries a valid id into a whole project; stored files keep its order of fields. */
export function normalizeProject(value: unknown): ActionProject {
  const input = fieldsOf(value);
  const { id } = input;
  if (!validId(id)) throw new Error("动作项目编号无效");

  const [first, ...extras] = recordsOf(input.characters, 256).filter(
    (one): one is Fields & { id: string; asset: string } => validId(one.id) && validId(one.asset),
  );
  const role = first && roleOf(first);
  // Projects once held several characters: what followed one of the others now follows the first.
  const dropped = new Set(extras.map((extra) => extra.id));
  const actorOf = (actor: unknown) => (!validId(actor) ? "" : role && dropped.has(actor) ? role.id : actor);

  const events = eventsOf(input.events, actorOf);
  const actionTracks = recordsOf(input.actionTracks).flatMap((track): ActionTrack[] => {
    const action = title(track.action, "");
    if (!validId(track.asset) || !action) return [];
    return [
      {
        asset: track.asset,
        action,
        frames: lengthOf(track.frames),
        start: frameOf(track.start),
        ...clipTrim(track),
        events: eventsOf(track.events, actorOf),
        trackOrder: trackOrderOf(track.trackOrder),
        ...locksOf(track),
        shadowKeys: keyframesOf(track.shadowKeys),
        shadowLocked: track.shadowLocked === true,
        shadowHidden: track.shadowHidden === true,
        keyframes: keyframesOf(track.keyframes),
        keyframeSpeed: bounded(track.keyframeSpeed, speedRange.min, speedRange.max, 1),
        dummy: dummyOf(track.dummy),
      },
    ];
  });
  const everyEvent = [events, ...actionTracks.map((track) => track.events)].flat();

  const project: ActionProject = {
    id,
    name: title(input.name, "未命名动作"),
    category: typeof input.category === "string" ? label(input.category) : "",
    tags: tagsOf(input.tags),
    scene: scenes.find((scene) => scene.id === input.scene)?.id ?? "bamboo",
    fps: boundedWhole(input.fps, 1, 60, 30),
    frames: lengthOf(input.frames),
    characters: role ? [role] : [],
    characterLibrary: unique([
      ...idsOf(input.characterLibrary),
      ...(role ? [role.asset] : []),
      ...extras.map((extra) => extra.asset),
    ]),
    actionTracks,
    bindings: bindingsOf(input.bindings),
    effectLibrary: Array.isArray(input.effectLibrary)
      ? idsOf(input.effectLibrary)
      : unique(assetsOf(everyEvent.filter((event) => !isSound(event)))),
    audioLibrary: unique([...idsOf(input.audioLibrary), ...assetsOf(everyEvent.filter(isSound))]),
    hiddenAudio: idsOf(input.hiddenAudio),
    trackOrder: trackOrderOf(input.trackOrder),
    dummy: dummyOf(input.dummy),
    events,
    keyframes: keyframesOf(input.keyframes),
    keyframeSpeed: bounded(input.keyframeSpeed, speedRange.min, speedRange.max, 1),
    ...(isFields(input.saves) && { saves: input.saves }),
  };
  rememberTrack(project);
  return project;
}

export const newProject = (name = "未命名动作"): ActionProject => ({
  id: uid(),
  name,
  category: "",
  tags: [],
  scene: "bamboo",
  fps: 30,
  frames: 1,
  characters: [],
  characterLibrary: [],
  actionTracks: [],
  bindings: [],
  effectLibrary: [],
  audioLibrary: [],
  trackOrder: [],
  dummy: defaultDummy(),
  events: [],
  keyframes: [],
  keyframeSpeed: 1,
});
