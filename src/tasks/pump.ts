import { errorMessage } from "../common/error-message.ts";
import type { TaskContext, TaskOperationResult } from "./contract.ts";
import { dequeueTaskEntry, enqueueTaskEntry, listOwnerQueue, queuedEntry, type QueueEntry } from "./queue.ts";
import { activeSlotCount, slotLimit } from "./slots.ts";
import { isWithdrawn } from "./starts.ts";
import { executeDirectAction } from "./steps.ts";

/** How the operations that one pump started went, by their task's key. */
export type PumpOutcomes = ReadonlyMap<string, PromiseSettledResult<TaskOperationResult>>;

/** Accounts whose queue is being worked off, with the entry that is being started. */
const pumping = new Map<string, QueueEntry | undefined>();

/** The operation that has left the queue but that its workshop has not taken up yet. */
export function startingEntry(owner: string): QueueEntry | undefined {
  const entry = pumping.get(owner);
  return entry && !isWithdrawn(entry) ? entry : undefined;
}

/** Starts an account's queued operations in their order, as far as jobs may run. One pump an account at a time. */
export async function pumpQueue(context: TaskContext): Promise<PumpOutcomes> {
  const outcomes = new Map<string, PromiseSettledResult<TaskOperationResult>>();
  const { owner } = context;
  if (!owner || pumping.has(owner)) return outcomes;
  const entries = listOwnerQueue(owner);
  if (entries.length === 0) return outcomes;
  pumping.set(owner, undefined);
  try {
    for (const { system, id, sequence } of entries) {
      if (!(await sessionHolds(context, owner))) break;
      const running = activeSlotCount(context);
      if (running >= slotLimit(context) || context.connecting) break;
      const entry = queuedEntry(owner, system, id);
      if (entry?.sequence !== sequence) continue; // taken out while an earlier one was started
      if (entry.waitForIdle && running > 0) continue;
      dequeueTaskEntry(owner, system, id);
      pumping.set(owner, entry);
      try {
        const value = await executeDirectAction(
          { ...context, owner, system, id },
          entry.nextAction,
          entry.payload,
        );
        outcomes.set(entry.key, { status: "fulfilled", value });
      } catch (reason) {
        outcomes.set(entry.key, { status: "rejected", reason });
        // The hosts' refusals arrive as text; this word stands in all that speak of the limit.
        if (errorMessage(reason).includes("上限")) {
          if (!queuedEntry(owner, system, id)) enqueueTaskEntry(owner, entry);
          break;
        }
      } finally {
        pumping.set(owner, undefined);
      }
    }
  } finally {
    pumping.delete(owner);
  }
  return outcomes;
}

/** While the account server is out of reach no workshop starts work, and the queue would be lost to that. */
async function sessionHolds(context: TaskContext, owner: string): Promise<boolean> {
  try {
    await context.checkSession?.(owner);
    return true;
  } catch {
    return false;
  }
}
