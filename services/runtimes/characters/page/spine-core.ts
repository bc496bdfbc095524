// The skeleton player's mathematics as a plain script, for pages that load it before the player.
import { boundsOf, poseAt } from "../model/rig.ts";

const skeleton = { poseAt, boundsOf };
export type Skeleton = typeof skeleton;

Object.assign(globalThis, { TovikSkeleton: skeleton });
