import type { OwnWeapon } from "../model/packet.ts";
import type { Slot } from "../model/rig.ts";

export const OWN_WEAPON = "own-weapon";

/** Puts the user's weapon picture into the hand, in the place of the weapon that the figure was drawn with. */
export function holdWeapon(slots: readonly Slot[], weapon: OwnWeapon | null | undefined): Slot[] {
  if (!weapon) return [...slots];
  const { width, height, angle = 0, grip = [0.5, 0.85] } = weapon;
  const turn = (angle * Math.PI) / 180;
  const [across, up] = [(0.5 - grip[0]) * width, (grip[1] - 0.5) * height];
  const drawn = slots.findIndex((slot) => slot.image === "weapon");
  const held: Slot = {
    bone: slots[drawn]?.bone ?? "weapon", // a bow is in the other hand
    image: OWN_WEAPON,
    x: across * Math.cos(turn) - up * Math.sin(turn),
    y: across * Math.sin(turn) + up * Math.cos(turn),
    width,
    height,
    angle,
  };
  const before = drawn >= 0 ? drawn : slots.findIndex((slot) => slot.bone === "near-arm");
  return [...slots.slice(0, before), held, ...slots.slice(drawn >= 0 ? before + 1 : before)];
}
