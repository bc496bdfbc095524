import type { ActionEvent, ActionProject, ActionRole, PoseKeyframe } from "../contract.ts";
import { clipRange, maxTimelineFrames } from "./clip.ts";
import { spanRange } from "./keyframes.ts";
import { EPSILON } from "./numbers.ts";

const keysEnd = (keyframes: readonly PoseKeyframe[] | undefined) => {
  const last = keyframes?.at(-1);
  return last ? Math.ceil(last.frame) + 1 : 0;
};

/** How many frames the project's content takes. `durationOf` answers an item's source length in seconds, 0 where
 * it is unknown. */
export function timelineLength(
  project: ActionProject,
  durationOf: (item: ActionRole | ActionEvent) => number,
): number {
  const ends = [1];
  const role = project.characters[0];
  if (role) {
    ends.push(role.start + clipRange(role, durationOf(role), project.fps).length);
    if (role.shadow.enabled) {
      const span = spanRange(role.shadow, role.start, 0);
      ends.push(span.start + 1, span.end, keysEnd(role.shadow.keyframes));
    }
    const last = project.keyframes.at(-1);
    if (last) ends.push(Math.ceil(last.frame / (project.keyframeSpeed || 1) - EPSILON) + 1);
  }
  if (project.dummy) {
    const span = spanRange(project.dummy, 0, 0);
    ends.push(span.start + 1, span.end, keysEnd(project.dummy.keyframes));
  }
  for (const event of project.events) {
    const impact = event.type === "hit" ? event.impact : undefined;
    const tail = impact ? Math.max(impact.flash, impact.shake, impact.recoil) : 0;
    const { length } = clipRange(event, durationOf(event), project.fps);
    ends.push(event.frame + Math.max(tail, length), keysEnd(event.keyframes));
  }
  return Math.min(maxTimelineFrames, Math.max(...ends));
}
