import { answerOf, type Answers, type Told } from "../common/answers.ts";
import { exactText, fieldsOf } from "../common/fields.ts";
import type {
  AutoShutdownRequest,
  AutoShutdownState,
  TaskKey,
  TaskMedia,
  TaskMessages,
  TaskOperation,
  TaskOperationResult,
  TaskRecord,
  TaskRequests,
  TrayRequests,
} from "./contract.ts";
import type { TaskSnapshots } from "./task-snapshots.ts";

/** What the pages' requests come down to. */
export interface TaskServices {
  readonly snapshots: TaskSnapshots;
  detail(task: TaskKey): Promise<TaskRecord | null>;
  media(task: TaskKey, subKey: string): Promise<TaskMedia | null>;
  operate(operation: TaskOperation): Promise<TaskOperationResult>;
  autoShutdown(request: AutoShutdownRequest): Promise<AutoShutdownState>;
}

/** Answers what the hall asks of the tasks. */
export const hallAnswers = (tasks: TaskServices): Answers<TaskRequests> => ({
  tasks: () => tasks.snapshots.refreshTaskTray(),
  autoShutdown: (request) => tasks.autoShutdown(autoShutdownRequest(request)),
  taskDetail: (task) => tasks.detail(taskKey(task)),
  taskMedia: (task) => tasks.media(taskKey(task), exactText(fieldsOf(task).subKey) ?? ""),
  async operateTask(operation) {
    const result = await tasks.operate(taskOperation(operation));
    const latest = () => tasks.snapshots.latestTaskSnapshot;
    return { ...result, snapshot: await tasks.snapshots.refreshTaskTray().catch(latest) };
  },
});

export interface TrayServices {
  /** Answers what the tray then is. */
  readonly expand: (expanded: boolean) => boolean;
  readonly leave: () => void;
  readonly hall: Told<TaskMessages>;
}

/** Answers everything that the task tray asks. */
export function trayAction(
  tasks: TaskServices,
  { expand, leave, hall }: TrayServices,
): (request: string, argument: unknown) => Promise<unknown> {
  const known = ({ system, id }: TaskKey) => {
    const { tasks: listed, recentCompleted } = tasks.snapshots.latestTaskSnapshot;
    return [...listed, ...recentCompleted].find((task) => task.system === system && task.id === id);
  };
  const answers: Answers<TrayRequests> = {
    expand: (expanded) => ({ expanded: expand(expanded === true) }),
    leave() {
      leave();
      return { ok: true };
    },
    openTask(task) {
      expand(false);
      const key = taskKey(task);
      if (key.system && key.id) hall.tell("openTask", known(key) ?? key);
      return { ok: true };
    },
    openQueue(spec) {
      expand(false);
      hall.tell("openQueue", fieldsOf(spec)); // the queue dialog reads it as it comes
      return { ok: true };
    },
    async operateTask(operation) {
      const result = await tasks.operate(taskOperation(operation));
      await tasks.snapshots.refreshTaskTray().catch(() => {});
      return result;
    },
    autoShutdown: (request) => tasks.autoShutdown(autoShutdownRequest(request)),
  };
  return async (request, argument) => {
    const answer = answerOf(answers, request);
    if (!answer) throw new Error("非法任务条调用");
    return answer(argument);
  };
}

const taskKey = (value: unknown): TaskKey => {
  const { system, id } = fieldsOf(value);
  return { system: exactText(system) ?? "", id: exactText(id) ?? "" };
};

function taskOperation(value: unknown): TaskOperation {
  const { action, system, id, payload } = fieldsOf(value);
  return {
    action: exactText(action) ?? "",
    ...(typeof system === "string" && { system }),
    ...(typeof id === "string" && { id }),
    payload: fieldsOf(payload),
  };
}

/** The action is checked where it is carried out. */
function autoShutdownRequest(value: unknown): AutoShutdownRequest {
  const { action, enabled } = fieldsOf(value);
  return { action: (exactText(action) ?? "status") as "status", enabled: enabled === true };
}
