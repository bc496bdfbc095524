import type { Answers, Told } from "../common/answers.ts";
import { background } from "../common/background.ts";
import { Emitter } from "../common/emitter.ts";
import type { Desktop } from "../platform/contract.ts";
import type {
  AutoShutdownRequest,
  AutoShutdownState,
  SlotGate,
  TaskContext,
  TaskKey,
  TaskMedia,
  TaskMessages,
  TaskOperation,
  TaskOperationResult,
  TaskRecord,
  TaskRequests,
  TaskSnapshot,
} from "./contract.ts";
import { getTaskDetail } from "./detail.ts";
import { getTaskMedia } from "./media.ts";
import { operateTask } from "./operate.ts";
import { AutoShutdownController, type WorkObservation } from "./power-off/auto-shutdown.ts";
import { handleAutoShutdownAction } from "./power-off/power-off.ts";
import { invokeSystemShutdown } from "./power-off/system-shutdown.ts";
import { pumpQueue } from "./pump.ts";
import {
  assertCapacity,
  cancelSlotWaiter,
  drainSlotWaiters,
  hasFreeSlot,
  MAX_PARALLEL_TASKS,
  tryAcquireSlot,
  waitForExecutionSlot,
} from "./slots.ts";
import { collectTasks } from "./snapshot.ts";
import { hallAnswers, trayAction, type TaskServices } from "./task-requests.ts";
import { TaskSnapshots } from "./task-snapshots.ts";
import { TaskTray } from "./task-tray.ts";

export interface TaskCoordinatorOptions {
  readonly desktop: Desktop;
  /** Holds the client's own pages. */
  readonly app: string;
  /** A self-check: nobody looks at its tasks, and the computer stays on. */
  readonly smoke: boolean;
  /** Made anew for every call. */
  readonly context: () => TaskContext;
  /** Whether the client is busy in any way; never fails. */
  readonly busy: () => Promise<boolean>;
  /** A dialog of the hall is open, with which the tray must not interfere. */
  readonly covered: () => boolean;
  /** Gives the page below the tray the keyboard. */
  readonly focusBelow: () => void;
  readonly hall: Told<TaskMessages>;
  /** A task of the workshop was operated from outside its page. */
  readonly operated: (system: string) => void;
  /** Ends all work before the computer is powered off. */
  readonly stopWork: () => Promise<void>;
  readonly quit: () => void;
}

interface TaskHappenings {
  /** The power-off has another state. */
  readonly powerOff: AutoShutdownState;
  /** It counts down: the user should see that. */
  readonly countdown: AutoShutdownState;
}

/** The tasks of all workshops for the signed-in account: their list, the tray that shows them above every workshop, and
 * the power-off after the last one. */
export class TaskCoordinator implements TaskServices {
  readonly #options: TaskCoordinatorOptions;
  readonly #happenings = new Emitter<TaskHappenings>();
  readonly #shutdown: AutoShutdownController;
  readonly snapshots: TaskSnapshots;
  readonly tray: TaskTray;
  /** What the hall asks of the tasks, answered. */
  readonly answers: Answers<TaskRequests>;

  constructor(options: TaskCoordinatorOptions) {
    this.#options = options;
    const { desktop, app, smoke, busy, covered, hall } = options;
    this.#shutdown = new AutoShutdownController({
      checkWork: () => this.#work(),
      onStateChange: (state) => {
        this.snapshots.broadcastTaskSnapshot();
        this.#happenings.emit("powerOff", state);
      },
      onCountdownStart: (state) => this.#happenings.emit("countdown", state),
      onExecuteShutdown: () => this.#powerOff(),
    });
    this.snapshots = new TaskSnapshots({
      owner: () => (smoke ? undefined : this.#owner),
      collect: (owner) => this.#collect(owner),
      busy,
      limit: MAX_PARALLEL_TASKS,
      shutdown: this.#shutdown,
      push: (report) => {
        this.tray.push(report);
        hall.tell("tasks", report);
      },
    });
    this.tray = new TaskTray({
      desktop,
      app,
      latest: () => this.snapshots.latestTaskSnapshot,
      wanted: () => !smoke && this.#owner !== undefined && !covered(),
      answer: trayAction(this, {
        expand: (expanded) => (this.tray.taskTrayExpanded = expanded),
        leave: options.focusBelow,
        hall,
      }),
    });
    this.answers = hallAnswers(this);
  }

  get powerOff(): AutoShutdownState {
    return this.#shutdown.state;
  }

  readonly on: Emitter<TaskHappenings>["on"] = (name, listener) => this.#happenings.on(name, listener);

  get #owner(): string | undefined {
    return this.#options.context().owner;
  }

  #collect(owner: string): Promise<TaskSnapshot> {
    return collectTasks({ ...this.#options.context(), owner });
  }

  async #work(): Promise<WorkObservation> {
    const owner = this.#owner;
    if (!owner) return { running: 0, queued: 0, busy: false };
    const { running, queuedCount } = await this.#collect(owner);
    return { running, queued: queuedCount, busy: await this.#options.busy() };
  }

  /** Something about the tasks has changed: every view of them follows. */
  readonly changed = (): void => background("Tasks", this.snapshots.refreshTaskTray());

  /** A workshop's handle on the slots, for whoever is signed in at each call. */
  slotGateFor(system: string): SlotGate {
    const { context } = this.#options;
    return {
      hasFreeSlot: () => hasFreeSlot(context()),
      tryAcquire: (id) => tryAcquireSlot(context(), system, id),
      waitForSlot: (id, onPositionChange) => waitForExecutionSlot(context(), system, id, onPositionChange),
      cancelWaiter: (id) => cancelSlotWaiter(this.#owner, system, id),
      drainSlots: this.startWaiting,
    };
  }

  /** Lets what waits have the slots that are free now. */
  readonly startWaiting = (): void => {
    const now = this.#options.context();
    if (now.owner) {
      drainSlotWaiters(now);
      background("Starting queued tasks", pumpQueue(now));
    }
    this.changed();
  };

  /** Refuses while as many jobs run as may. */
  assertCapacity(): void {
    assertCapacity(this.#options.context());
  }

  detail({ system, id }: TaskKey): Promise<TaskRecord | null> {
    return getTaskDetail(this.#options.context(), system, id);
  }

  media({ system, id }: TaskKey, subKey: string): Promise<TaskMedia | null> {
    return getTaskMedia(this.#options.context(), system, id, subKey);
  }

  async operate(operation: TaskOperation): Promise<TaskOperationResult> {
    const { context, operated } = this.#options;
    const result = await operateTask({ ...context(), ...operation });
    if (operation.system) operated(operation.system);
    return result;
  }

  autoShutdown(request: AutoShutdownRequest): Promise<AutoShutdownState> {
    return handleAutoShutdownAction(
      {
        shutdown: this.#shutdown,
        tasks: this.snapshots,
        owner: () => this.#owner,
        collect: (owner) => this.#collect(owner),
        busy: this.#options.busy,
      },
      { action: "status", ...request },
    );
  }

  async #powerOff(): Promise<void> {
    const { smoke, stopWork, quit } = this.#options;
    await stopWork();
    invokeSystemShutdown({ dryRun: smoke || process.env.TOVIK_DRY_RUN_SHUTDOWN === "1" });
    if (!smoke) quit();
  }

  /** The session ends, and the power-off with it. */
  async cancelPowerOff(): Promise<void> {
    await this.#shutdown.cancel();
  }

  /** Nothing counts down any more. */
  close(): void {
    this.#shutdown.destroy();
  }
}
