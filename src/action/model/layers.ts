import type { EffectPacket } from "../../sources/contract.ts";

/** The scale at which an effect stands on the stage before its own parameters. */
export const effectZoom = (packet: EffectPacket | undefined): number =>
  Math.min(1, 342 / Math.max(...(packet?.canvas ?? [600, 600])));
