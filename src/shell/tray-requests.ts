import { fieldsOf } from "../common/fields.ts";
import type { QueueOpenSpec, TaskOperation, TaskOperationResult } from "../tasks/contract.ts";
import type {
  AutoShutdownRequest,
  AutoShutdownState,
  HallMessages,
  TaskKey,
  TrayRequests,
} from "./contract.ts";
import { answerOf, autoShutdownRequest, taskKey, taskOperation, type Answers } from "./requests.ts";
import type { TaskSnapshots } from "./task-snapshots.ts";

export interface TrayServices {
  /** Answers what the tray then is. */
  readonly expand: (expanded: boolean) => boolean;
  readonly tasks: TaskSnapshots;
  readonly openTask: (task: HallMessages["openTask"]) => void;
  readonly openQueue: (spec: QueueOpenSpec) => void;
  readonly operateTask: (operation: TaskOperation) => Promise<TaskOperationResult>;
  readonly autoShutdown: (request: AutoShutdownRequest) => Promise<AutoShutdownState>;
}

/** Answers everything that the task tray asks. */
export function trayAction(services: TrayServices): (request: string, argument: unknown) => Promise<unknown> {
  const { expand, tasks, openTask, openQueue, operateTask, autoShutdown } = services;
  const known = ({ system, id }: TaskKey) => {
    const { tasks: listed, recentCompleted } = tasks.latestTaskSnapshot;
    return [...listed, ...recentCompleted].find((task) => task.system === system && task.id === id);
  };
  const answers: Answers<TrayRequests> = {
    expand: (expanded) => ({ expanded: expand(expanded === true) }),
    openTask(task) {
      expand(false);
      const key = taskKey(task);
      if (key.system && key.id) openTask(known(key) ?? key);
      return { ok: true };
    },
    openQueue(spec) {
      expand(false);
      openQueue(fieldsOf(spec)); // the queue dialog reads it as it comes
      return { ok: true };
    },
    async operateTask(operation) {
      const result = await operateTask(taskOperation(operation));
      await tasks.refreshTaskTray().catch(() => {});
      return result;
    },
    autoShutdown: (request) => autoShutdown(autoShutdownRequest(request)),
  };
  return async (request, argument) => {
    const answer = answerOf(answers, request);
    if (!answer) throw new Error("非法任务条调用");
    return answer(argument);
  };
}
