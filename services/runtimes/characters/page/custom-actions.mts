import type { Animation, Rig } from "../model/rig.ts";

/** Adds the actions that were made for this one character to those that all figures have. */
export function addCustomActions(rig: Rig, actions: Readonly<Record<string, Animation>> = {}): Rig {
  const playable = Object.entries(actions).filter(([, action]) => typeof action.bones === "object");
  return { ...rig, animations: { ...rig.animations, ...Object.fromEntries(playable) } };
}
