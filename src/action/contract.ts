import type { Fields } from "../common/fields.ts";
import type { SkillHit } from "../common/model/skill-hit.ts";
import type { WorkshopCoreSession, WorkshopHost } from "../hosting/contract.ts";
import type { EffectRuntime, RoleAction } from "../sources/contract.ts";

// What other features know of the action workshop. A project is edited in place by its page, so its fields are
// writable. Fields marked optional are absent in projects that were never normalised (new ones and samples):
// every reader takes their default.

/** Where and how something stands on the 960 × 540 stage: x to the right, y downwards, degrees, "#rrggbb". */
export interface ActionPose {
  x: number;
  y: number;
  scale: number;
  rotation: number;
  opacity: number;
  color: string;
  flipX: boolean;
  flipY: boolean;
}

export interface PoseKeyframe extends ActionPose {
  frame: number;
}

/** Which part of a source is played, how fast, and how long the source was when last seen (seconds). */
export interface ClipFields {
  trimIn?: number;
  trimOut?: number | null;
  speed?: number;
  sourceDuration?: number;
}

/** What every row of the timeline can carry. */
export interface TimelineItem {
  keyframes?: PoseKeyframe[];
  locked?: boolean;
  hidden?: boolean;
}

/** From when to when something is present; null is open. */
export interface PresenceFields {
  spanStart?: number | null;
  spanEnd?: number | null;
}

export interface RoleShadow extends ActionPose, TimelineItem, PresenceFields {
  enabled: boolean;
  width: number;
  height: number;
}

export interface ActionRole extends ActionPose, ClipFields {
  id: string;
  asset: string;
  name: string;
  action: string;
  start: number;
  locked?: boolean;
  hidden?: boolean;
  shadow: RoleShadow;
}

export interface ActionDummy extends ActionPose, TimelineItem, PresenceFields {
  hp: number;
}

export interface ShaderAngle {
  x: number;
  y: number;
  z: number;
}

export interface EventHead extends ClipFields, TimelineItem {
  id: string;
  /** An asset's id, or empty. */
  asset: string;
  name: string;
  frame: number;
}

export interface EffectEvent extends EventHead, ActionPose {
  type: "effect";
  anchor: "actor" | "dummy" | "stage";
  /** The id of the role that the effect follows, or empty. */
  actor: string;
  shaderAngle?: ShaderAngle;
}

/** What a game gets of it stands in `SkillHit`. */
export interface HitEvent extends EventHead, ActionPose, SkillHit {
  type: "hit";
  shaderAngle?: ShaderAngle;
}

export interface AudioEvent extends EventHead {
  type: "audio";
  volume: number;
  pan: number;
  muted: boolean;
}

export type ActionEvent = EffectEvent | HitEvent | AudioEvent;

/** The timeline that one character remembers for one of its actions. */
export interface ActionTrack extends ClipFields {
  asset: string;
  action: string;
  start: number;
  frames: number;
  events: ActionEvent[];
  trackOrder: string[];
  locked: boolean;
  hidden: boolean;
  shadowKeys: PoseKeyframe[];
  shadowLocked: boolean;
  shadowHidden: boolean;
  /** The role's, in keyframe time: timeline frame × keyframeSpeed. */
  keyframes: PoseKeyframe[];
  keyframeSpeed: number;
  dummy: ActionDummy;
}

export interface ActionBinding {
  asset: string;
  key: string;
  action: string;
}

export type SceneId = "bamboo" | "cliff" | "moon";

/** The document of one skill: a character plays one of its actions against a training dummy. */
export interface ActionProject {
  id: string;
  name: string;
  category: string;
  tags: string[];
  scene: SceneId;
  fps: number;
  frames: number;
  /** None or one. */
  characters: ActionRole[];
  characterLibrary: string[];
  actionTracks: ActionTrack[];
  bindings: ActionBinding[];
  effectLibrary: string[];
  audioLibrary: string[];
  hiddenAudio?: string[];
  trackOrder: string[];
  dummy: ActionDummy;
  events: ActionEvent[];
  /** The role's, in keyframe time: timeline frame × keyframeSpeed. */
  keyframes: PoseKeyframe[];
  keyframeSpeed: number;
  /** The card in the action list that holds this project; the host adds it. */
  skillCardId?: string;
  /** Names of the saves that it stands on, by computer. */
  saves?: Fields;
}

// ---- assets ----

export interface CharacterSummary {
  id: string;
  kind: "character";
  name: string;
  source: string;
  actions: RoleAction[];
  archived?: boolean;
  templateKind?: "personal" | "system";
  category?: string;
  /** Another one when any of its files has changed. */
  revision?: string;
}

export type ShaderView = "side" | "action" | "iso" | "top";

export interface EffectSummary {
  id: string;
  kind: "effect";
  name: string;
  source: string;
  collection: "library" | "personal";
  category: string;
  /** Seconds, at the effect's own speed. */
  duration: number;
  runtimeType?: EffectRuntime;
  shaderDefaultView?: string;
  previewRevision?: string | number;
}

export interface AudioSummary {
  id: string;
  kind: "audio";
  name: string;
  source: string;
  collection?: "library" | "personal";
  category: string;
  duration: number;
  waveform?: readonly number[];
  audioUrl: string;
}

export type ActionAssetSummary = CharacterSummary | EffectSummary | AudioSummary;

export interface ActionAssetCatalog {
  assets: ActionAssetSummary[];
  /** The effects workshop's own records, passed on as they are. */
  categories: readonly unknown[];
  audioCategories: readonly { id: string; name: string }[];
  charactersConnected: boolean;
  templatesConnected: boolean;
  includeAllTemplates: boolean;
  effectsConnected: boolean;
  audioConnected: boolean;
  /** How many assets could not be read. */
  skipped: number;
}

// ---- the account's projects and its action list ----

/** One item of the action list, with the project that it was made from. */
export interface SkillCard {
  /** 32 hex digits. */
  id: string;
  name: string;
  category: string;
  tags: string[];
  role: string;
  action: string;
  /** How the action is called on screen, when that differs from its name. */
  actionLabel?: string;
  scene: SceneId;
  frames: number;
  fps: number;
  /** A WebP data URL, or empty. */
  preview: string;
  exportable: boolean;
  project: ActionProject;
}

/** A card in the list. */
export type SkillCardSummary = Omit<SkillCard, "project"> & {
  projectId?: string;
  characterAsset?: string;
};

export type ProjectListEntry = Omit<ActionProject, "skillCardId"> & {
  skillCardId: string | null;
  cardArchived: boolean;
};

export interface CardMeta {
  category: string;
  tags: string[];
}

export interface ActionTaxonomy {
  categories: string[];
  tags: string[];
  /** What the user gave single items, by card, project or sample id. It holds over the item's own. */
  cardMeta: Record<string, CardMeta>;
}

// ---- host ----

/** The host as the main process sees it. It takes no execution slot and no agent events: it is busy while `pending`
 * is not empty. */
export interface ActionHostFace extends WorkshopHost {
  storage: string;
  readonly pending: ReadonlySet<unknown>;
  readonly core: WorkshopCoreSession;
}
