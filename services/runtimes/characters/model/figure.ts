import { actionsFor } from "./actions.ts";
import { BONES, drawBody } from "./body.ts";
import type { Look } from "./look.ts";
import type { CharacterPacket } from "./packet.ts";
import { boundsOf, poseAt, type Rig } from "./rig.ts";
import type { Sheet } from "./sheet.ts";

export interface Figure {
  readonly rig: Rig;
  readonly images: ReadonlyMap<string, Sheet>;
  readonly contract: CharacterPacket["contract"] & {
    readonly rig: string;
    readonly skins: readonly string[];
  };
}

export const RIG_FILE = "character.json";
export const partFile = (image: string): string => `parts/${image}.png`;

/** The actions in which a character must stay whole on the stage. */
const ROOMY = ["idle", "run", "attack", "skill", "hit"];

/** Builds a figure that can play all its actions. */
export function buildFigure(look: Look): Figure {
  const { slots, images } = drawBody(look);
  const animations = actionsFor(look);
  const rig: Rig = { version: 1, bones: BONES, slots, animations };
  const names = [...images.keys()];
  return {
    rig,
    images,
    contract: {
      rig: RIG_FILE,
      skins: ["default"],
      images: Object.fromEntries(names.map((name) => [name, { file: partFile(name) }])),
      bounds: roomFor(rig),
      actions: Object.entries(animations).map(([name, { duration, label }]) => ({ name, duration, label })),
    },
  };
}

/** Its lower edge is the ground: whoever shows the figure lets it stand on that. */
function roomFor(rig: Rig): number[] {
  const room = [Infinity, 0, -Infinity, -Infinity];
  for (const action of ROOMY) {
    const long = rig.animations[action]?.duration ?? 0;
    for (let step = 0; step <= 12; step++) {
      const [left, , right, top] = boundsOf(poseAt(rig, action, (long * step) / 12));
      room[0] = Math.min(room[0]!, left);
      room[2] = Math.max(room[2]!, right);
      room[3] = Math.max(room[3]!, top);
    }
  }
  return room.map(Math.round);
}
