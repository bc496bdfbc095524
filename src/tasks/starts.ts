import type { TaskOperationResult } from "./contract.ts";
import { slotKey } from "./slots.ts";

/** A task on its way to its workshop, which may have to start first: that takes up to a minute. */
interface Start {
  /** The step with all that it was given. */
  readonly what: string;
  readonly outcome: Promise<TaskOperationResult>;
  at: "opening" | "asked" | "withdrawn";
}

const starts = new Map<string, Start>();

interface Task {
  readonly owner: string;
  readonly system: string;
  readonly id: string;
}

const find = ({ owner, system, id }: Task) => starts.get(slotKey(owner, system, id));

/** Starts a task once: whoever wants the same meanwhile joins. `run` calls `asking` when the workshop is there, right
 * before it asks for the work. */
export function startOnce(
  task: Task,
  what: string,
  run: (asking: () => void) => Promise<TaskOperationResult>,
): Promise<TaskOperationResult> {
  const key = slotKey(task.owner, task.system, task.id);
  const known = starts.get(key);
  if (known?.what === what && known.at !== "withdrawn") return known.outcome;
  const asking = () => {
    if (start.at === "withdrawn") throw new Error("任务已移出排队");
    start.at = "asked";
  };
  const outcome = Promise.resolve()
    .then(() => run(asking))
    .finally(() => {
      if (starts.get(key) === start) starts.delete(key);
    });
  const start: Start = { what, outcome, at: "opening" };
  starts.set(key, start);
  return outcome;
}

export function startUnderWay(task: Task): Promise<TaskOperationResult> | undefined {
  const start = find(task);
  return start?.at === "withdrawn" ? undefined : start?.outcome;
}

/** Ends a start before its workshop has been asked, and tells whether there was one. */
export function withdrawStart(task: Task): boolean {
  const start = find(task);
  if (!start || start.at === "withdrawn") return false;
  if (start.at === "asked") throw new Error("任务刚刚开始制作，已来不及移出排队，请稍后再停止它");
  start.at = "withdrawn";
  return true;
}

export const isWithdrawn = (task: Task): boolean => find(task)?.at === "withdrawn";
