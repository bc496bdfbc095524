import { entryOf } from "../common/fields.ts";
import type { TaskRecord } from "./contract.ts";
import { slotKey } from "./slots.ts";
import { bucketOf } from "./task-record.ts";

export type Payload = Readonly<Record<string, unknown>>;

/** An operation on a task that is to run later: when a slot is free, or when nothing runs at all. */
export interface QueueEntry {
  readonly owner: string;
  /** The task's key, as in its record. */
  readonly key: string;
  readonly system: string;
  readonly id: string;
  readonly nextAction: string;
  readonly payload: Payload;
  readonly waitForIdle: boolean;
  readonly priority: number;
  readonly sequence: number;
}

export type NewEntry = Pick<QueueEntry, "system" | "id"> &
  Partial<Pick<QueueEntry, "nextAction" | "payload" | "waitForIdle" | "priority">>;

/** The operations that start AI work and so need a slot, with what the task views call them. */
const QUEUE_ACTION_LABELS: Readonly<Record<string, string>> = {
  continue: "断点续跑",
  confirm_map: "确认效果图并自动拆解",
  regen_map: "重新生成地图效果图",
  confirm_ui: "确认主界面并自动拆件",
  regen_ui: "重新生成主界面设计图",
  confirm_ui_subpages: "确认子界面并拆件装配",
  regen_ui_subpage: "重绘子界面设计图",
  effects_repair: "智能修复续跑",
  effects_retry: "重新生成特效",
  skeleton_recover: "角色补齐恢复",
};

const SLOT_CONSUMING_ACTIONS: ReadonlySet<string> = new Set(Object.keys(QUEUE_ACTION_LABELS));

const CONFIRMATIONS = new Set(["confirm_map", "confirm_ui", "confirm_ui_subpages"]);

const coordinatorQueue = new Map<string, QueueEntry>();
let sequence = 0;

/** Queues an operation. A task that is queued already keeps its place and takes the new values. */
export function enqueueTaskEntry(owner: string | undefined, wanted: NewEntry): QueueEntry {
  const { system, id, nextAction = "continue", payload = {}, waitForIdle = false, priority = 0 } = wanted;
  if (!owner || !system || !id) throw new Error("缺少排队任务标识");
  const slot = slotKey(owner, system, id);
  const known = coordinatorQueue.get(slot);
  const entry: QueueEntry = {
    owner,
    key: `${system}:${id}`,
    system,
    id,
    nextAction,
    payload,
    waitForIdle,
    priority: priority || (known?.priority ?? 0),
    sequence: known?.sequence ?? ++sequence,
  };
  coordinatorQueue.set(slot, entry);
  return entry;
}

export const dequeueTaskEntry = (owner: string | undefined, system: string, id: string): boolean =>
  coordinatorQueue.delete(slotKey(owner, system, id));

export const queuedEntry = (owner: string, system: string, id: string): QueueEntry | undefined =>
  coordinatorQueue.get(slotKey(owner, system, id));

/** Moves a queued operation to the front, where it no longer waits for the other jobs to end. */
export function prioritizeTaskEntry(owner: string, system: string, id: string): boolean {
  const entry = queuedEntry(owner, system, id);
  if (!entry) return false;
  const priority = 1 + Math.max(0, ...listOwnerQueue(owner).map((other) => other.priority));
  coordinatorQueue.set(slotKey(owner, system, id), { ...entry, priority, waitForIdle: false });
  return true;
}

/** The account's entries in the order in which they start. */
export const listOwnerQueue = (owner: string | undefined): QueueEntry[] =>
  [...coordinatorQueue.values()]
    .filter((entry) => entry.owner === owner)
    .sort((a, b) => b.priority - a.priority || a.sequence - b.sequence);

/** An entry's place from 1. */
export const queuePosition = (entry: QueueEntry): number =>
  1 + listOwnerQueue(entry.owner).findIndex(({ key }) => key === entry.key);

/** Whether an operation starts AI work; a confirmation that skips the split does not. */
export const actionConsumesSlot = (action: string, payload: Payload): boolean =>
  SLOT_CONSUMING_ACTIONS.has(action) && !(CONFIRMATIONS.has(action) && payload["skipSplit"] === true);

/** The task as the views show it while the queue holds an operation for it. */
export function decorateWithQueueState(
  task: TaskRecord,
  entry: QueueEntry | undefined,
  position: number,
): TaskRecord {
  if (!entry || task.active || task.done) return { ...task, bucket: bucketOf(task) };
  const label = entryOf(QUEUE_ACTION_LABELS, entry.nextAction) ?? "排队等待执行";
  return {
    ...task,
    queued: true,
    queueSource: "coordinator",
    queuePosition: position,
    queuedAction: entry.nextAction,
    queuedActionLabel: label,
    waitForIdle: entry.waitForIdle,
    statusLabel: `排队中 #${position}`,
    stage: `已加入队列（#${position} · ${label}）${
      entry.waitForIdle ? " · 等待前序任务完成" : " · 空出槽位自动执行"
    }`,
    bucket: "queued",
    actionCapabilities: {
      ...task.actionCapabilities,
      canDequeue: true,
      canPrioritize: position > 1 || entry.waitForIdle,
      canStartNow: true,
      canEnqueue: false,
    },
  };
}
