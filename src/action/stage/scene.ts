// Who stands where at one frame: the same for a frame drawn live and for one baked ahead.
import type { ActionDummy, ActionPose, ActionProject, ActionRole } from "../contract.ts";
import {
  characterPose,
  DUMMY_BOX,
  FIGHTER_BOX,
  fighterStep,
  hitFeedbackAt,
  hitsAt,
  sourceTime,
  spanRange,
  type BodyPose,
  type CountedHit,
  type HitFeedback,
} from "../model/action-model.served.ts";
import type { Assets, DisplayItem } from "./effects.ts";

/** What effects can hang on. A character that has not loaded has no body yet. */
export interface Scene {
  readonly project: ActionProject;
  readonly frame: number;
  readonly assets: Assets;
  readonly displayItem: DisplayItem;
  readonly role: ActionRole | null;
  readonly roleBody: BodyPose | undefined;
  readonly dummy: ActionDummy | undefined;
  readonly dummyBody: BodyPose | undefined;
  /** Playback that may draw glows coarsely. */
  readonly coarse?: boolean;
}

/** The hits so far and what they make felt: the dummy leans away from the character. */
export function hitsFelt(
  project: ActionProject,
  frame: number,
  role: ActionPose | null,
): { hp: number; hits: CountedHit[]; felt: HitFeedback } {
  const { hp, hits } = hitsAt(project, frame);
  const direction = role && project.dummy && role.x > project.dummy.x ? -1 : 1;
  return { hp, hits, felt: hitFeedbackAt(hits, frame, direction) };
}

/** The dummy as it stands, leaning; undefined while it is not there. */
export function dummyAt(
  project: ActionProject,
  frame: number,
  displayItem: DisplayItem,
  recoil: number,
): ActionDummy | undefined {
  const { dummy } = project;
  const span = dummy && spanRange(dummy, 0, project.frames);
  if (!span || frame < span.start || frame >= span.end) return undefined;
  const posed = displayItem(dummy);
  return { ...posed, rotation: posed.rotation + recoil, x: posed.x + recoil * 0.45 };
}

export const bodyOfDummy = (dummy: ActionDummy | undefined): BodyPose | undefined =>
  dummy && characterPose(dummy, DUMMY_BOX.width, DUMMY_BOX.height);

/** The moment of its action that the sample fighter shows; it holds the last one. */
export function fighterTime(role: ActionRole, fps: number, elapsed: number, assets: Assets): number {
  const asset = assets.get(role.asset);
  const action =
    asset?.kind === "character" ? asset.actions.find((one) => one.name === role.action) : undefined;
  return sourceTime(role, action?.duration ?? 0.93, fps, elapsed, true) ?? 0;
}

export const bodyOfFighter = (role: ActionRole, seconds: number): BodyPose =>
  characterPose(role, FIGHTER_BOX.width, FIGHTER_BOX.height, fighterStep(role, seconds));
