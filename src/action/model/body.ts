// Where a body stands and how an effect hangs on it. The stage, the baked frames and the exported package all
// place things by these rules.
import { clamp } from "../../common/model/numbers.ts";
import type { ActionPose, ActionRole } from "../contract.ts";
import { radians } from "./numbers.ts";

export const STAGE = Object.freeze({ width: 960, height: 540 });
/** The share of the stage that a character's canvas takes. */
const ACTOR_AREA = Object.freeze({ width: STAGE.width * 0.41, height: STAGE.height * 0.72 });
export const DUMMY_BOX = Object.freeze({ width: 118, height: 148 });
export const FIGHTER_BOX = Object.freeze({ width: 130, height: 158 });

/** The middle of a body's box; its own x and y are the foot point. */
export interface BodyPose {
  x: number;
  y: number;
  width: number;
  height: number;
  /** The scale with the sign of the flips. */
  scaleX: number;
  scaleY: number;
  /** Radians. */
  rotation: number;
}

export function characterPose(item: ActionPose, width: number, height: number, forward = 0): BodyPose {
  const scaleX = item.flipX ? -item.scale : item.scale;
  return {
    x: item.x + forward * scaleX,
    y: item.y - (height * item.scale) / 2,
    width,
    height,
    scaleX,
    scaleY: item.flipY ? -item.scale : item.scale,
    rotation: radians(item.rotation),
  };
}

/** The stage point of an offset from a body's foot, measured in the body's own turned and scaled frame. */
export function attachedPoint(body: BodyPose, x: number, y: number): { x: number; y: number } {
  const cos = Math.cos(body.rotation);
  const sin = Math.sin(body.rotation);
  const dx = x * body.scaleX;
  const dy = (y + body.height / 2) * body.scaleY;
  return { x: body.x + dx * cos - dy * sin, y: body.y + dx * sin + dy * cos };
}

/** How much a skeleton of these bounds [x0, y0, x1, y1] is scaled to stand on the stage. */
export function skeletonFit([x0 = 0, y0 = 0, x1 = 0, y1 = 0]: readonly number[]): number {
  const width = Math.max(1, x1 - x0);
  const height = Math.max(1, y1 - y0);
  return Math.min(ACTOR_AREA.width / width, ACTOR_AREA.height / height) * 0.78;
}

/** How far the sample fighter has swung, from 0 to 1 and back. */
export const fighterSwing = (action: string, seconds: number): number =>
  action === "待机" ? 0 : Math.sin(Math.PI * clamp((seconds - 0.11) / 0.68, 0, 1));

/** How far the sample fighter has stepped forward, in its own units. */
export const fighterStep = (role: Pick<ActionRole, "action">, seconds: number): number =>
  fighterSwing(role.action, seconds) * (role.action === "上挑" ? 72 : 146);
