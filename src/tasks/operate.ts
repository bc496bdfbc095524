import { fieldsOf, textOf } from "../common/fields.ts";
import type { TaskContext, TaskOperation, TaskOperationResult } from "./contract.ts";
import { pumpQueue } from "./pump.ts";
import {
  actionConsumesSlot,
  dequeueTaskEntry,
  enqueueTaskEntry,
  prioritizeTaskEntry,
  queuedEntry,
  queuePosition,
} from "./queue.ts";
import {
  activeSlotCount,
  drainSlotWaiters,
  prioritizeSlotWaiter,
  slotLimit,
  wakeSlotWaiterNow,
} from "./slots.ts";
import { collectTasks } from "./snapshot.ts";
import { startUnderWay } from "./starts.ts";
import { executeDirectAction, queuesItsSteps } from "./steps.ts";
import { deleteTask, stopTask, takeOut } from "./task-control.ts";
import type { Payload } from "./workshops/workshop.ts";

/** Does what a page asks to be done to a task of any workshop. Throws with the text for the user when refused. */
export async function operateTask(context: TaskContext & TaskOperation): Promise<TaskOperationResult> {
  const { owner, action, system = "", id = "", payload = {} } = context;
  if (!owner) throw new Error("请先登录");
  if (action === "enqueue_all") return enqueueAll(context, owner, payload);
  if (!system || !id) throw new Error("缺少任务标识");
  const task = { ...context, owner, system, id };
  switch (action) {
    case "stop":
      return stopTask(task);
    case "delete":
      if (payload.confirmed !== true) throw new Error("请先在确认窗口确认删除任务");
      return deleteTask({ ...task, deleteFiles: payload.deleteFiles !== false });
    case "dequeue":
      return takeOut(task) ? { ok: true, dequeued: true, message: "已移出排队队列" } : stopTask(task);
    case "prioritize":
      prioritizeSlotWaiter(owner, system, id);
      prioritizeTaskEntry(owner, system, id);
      drainSlotWaiters(context);
      await pumpQueue(context);
      return { ok: true, prioritized: true, message: "已置顶优先排队" };
    case "enqueue":
      return enqueue(task, payload);
    case "start_now":
      return startNow(task, payload);
    default:
      return runOrQueue(task, action, payload);
  }
}

type OwnTask = TaskContext & { readonly owner: string; readonly system: string; readonly id: string };

const STARTED = { ok: true, started: true, message: "当前有空闲槽位，已立即启动任务" } as const;

async function enqueueAll(
  context: TaskContext,
  owner: string,
  payload: Payload,
): Promise<TaskOperationResult> {
  const { system, parentId } = payload;
  const { tasks } = await collectTasks(context);
  const wanted = tasks.filter(
    (task) =>
      task.bucket === "unfinished" &&
      task.canContinue &&
      (!system || task.system === system) &&
      (!parentId || task.parentScope?.id === parentId),
  );
  if (wanted.length === 0) return { ok: true, count: 0, message: "当前没有可排队续跑的未完成任务" };
  for (const task of wanted)
    enqueueTaskEntry(owner, {
      system: task.system,
      id: task.id,
      nextAction: task.actionCapabilities.canEffectsRepair ? "effects_repair" : "continue",
      waitForIdle: Boolean(payload.sequential),
    });
  await pumpQueue(context);
  return { ok: true, count: wanted.length, message: `已将 ${wanted.length} 个未完成任务加入调度队列` };
}

const nextStep = (payload: Payload) => ({
  nextAction: textOf(payload.nextAction) || "continue",
  payload: fieldsOf(payload.nextPayload),
});

async function enqueue(task: OwnTask, payload: Payload): Promise<TaskOperationResult> {
  const { owner, system, id } = task;
  const running = activeSlotCount(task);
  const waitForIdle = Boolean(payload.waitForIdle ?? running > 0);
  const { key } = enqueueTaskEntry(owner, { system, id, ...nextStep(payload), waitForIdle });
  if (!waitForIdle && running < slotLimit(task)) {
    const outcome = (await pumpQueue(task)).get(key);
    if (!queuedEntry(owner, system, id)) {
      if (outcome?.status === "rejected") throw outcome.reason;
      return outcome?.value.ok === false ? outcome.value : STARTED;
    }
  }
  return queuedAnswer(task);
}

function queuedAnswer({ owner, system, id }: OwnTask): TaskOperationResult {
  const entry = queuedEntry(owner, system, id);
  const position = entry ? queuePosition(entry) : 1;
  const message = `已加入排队队列（#${position}），前序任务空出后自动执行`;
  return { ok: true, queued: true, queuePosition: position, message };
}

async function startNow(task: OwnTask, payload: Payload): Promise<TaskOperationResult> {
  const { owner, system, id } = task;
  if (wakeSlotWaiterNow(task, system, id)) return STARTED;
  const next = queuedEntry(owner, system, id) ?? nextStep(payload);
  const result = await (startUnderWay(task) ?? executeDirectAction(task, next.nextAction, next.payload));
  if (result.ok) dequeueTaskEntry(owner, system, id);
  return result;
}

async function runOrQueue(task: OwnTask, action: string, payload: Payload): Promise<TaskOperationResult> {
  const { owner, system, id } = task;
  const limit = slotLimit(task);
  if (
    queuesItsSteps(task) ||
    !actionConsumesSlot(action, payload) ||
    activeSlotCount(task) < limit ||
    payload.autoQueue === false
  )
    return executeDirectAction(task, action, payload);
  const position = queuePosition(enqueueTaskEntry(owner, { system, id, nextAction: action, payload }));
  return {
    ok: true,
    queued: true,
    queuePosition: position,
    message: `并行任务已满（${limit}/${limit}），已自动排入队列 #${position}，有空位后立即自动执行`,
  };
}
