import type { Hall } from "../../common/page/hall.ts";
import type { TaskMessages, TaskRequests } from "../contract.ts";

/** What the task queue asks of the hall: its own requests, and the way into a workshop. */
interface QueueRequests extends TaskRequests {
  enter(place: {
    readonly system: string;
    readonly page: "tasks" | "map-editor";
    readonly mapId?: string;
    readonly jobId: string;
    readonly kind?: string;
  }): null;
}

export type TaskHall = Hall<QueueRequests, TaskMessages>;
