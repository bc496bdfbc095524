import type { PartAdjustment } from "../model/packet.ts";
import type { Slot } from "../model/rig.ts";

/** Moves, turns and scales single parts as the user has set them. */
export function adjustParts(
  slots: readonly Slot[],
  parts: Readonly<Record<string, PartAdjustment>> = {},
): Slot[] {
  return slots.map((slot) => {
    const by = Object.hasOwn(parts, slot.image) ? parts[slot.image] : undefined;
    if (!by) return slot;
    const scale = by.scale ?? 1;
    return {
      ...slot,
      x: slot.x + (by.x ?? 0),
      y: slot.y + (by.y ?? 0),
      width: slot.width * scale,
      height: slot.height * scale,
      angle: (slot.angle ?? 0) + (by.angle ?? 0),
    };
  });
}
