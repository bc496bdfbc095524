// Where things lie on the timeline, as styles that the sheet turns into pixels.
import { styleMap } from "lit-html/directives/style-map.js";
import type { Lanes, TimelineClip } from "./timeline-rows.ts";

export const at = (frame: number, length?: number) =>
  styleMap({ "--at": String(frame), ...(length !== undefined && { "--len": String(length) }) });

/** Where a clip lies in a row of several lanes. */
export const laneStyle = (lanes: Lanes | undefined, clip: TimelineClip) =>
  lanes && lanes.lanes > 1 ? { "--lane": String(lanes.placements.get(clip) ?? 0) } : {};
