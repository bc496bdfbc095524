import type { ActionDummy, ActionPose, RoleShadow } from "../contract.ts";

export const elementPose = (x: number, y: number): ActionPose => ({
  x,
  y,
  scale: 1,
  rotation: 0,
  opacity: 1,
  color: "#ffffff",
  flipX: false,
  flipY: false,
});

/** Only the pose of an item that carries more. */
export const characterTransform = (item: ActionPose): ActionPose => ({
  x: item.x,
  y: item.y,
  scale: item.scale,
  rotation: item.rotation,
  opacity: item.opacity,
  color: item.color,
  flipX: item.flipX,
  flipY: item.flipY,
});

export const defaultDummy = (): ActionDummy => ({ ...elementPose(710, 424), hp: 500 });

export const defaultShadow = (enabled = false): RoleShadow => ({
  ...elementPose(0, 0),
  enabled,
  width: 118,
  height: 24,
  opacity: 0.56,
  color: "#0c0f0b",
});
