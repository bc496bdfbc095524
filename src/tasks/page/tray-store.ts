import { failureText } from "../../common/failure-text.ts";
import { background } from "../../common/background.ts";
import type { Bridge } from "../../common/page/bridge.ts";
import type {
  AutoShutdownRequest,
  AutoShutdownState,
  QueueOpenSpec,
  TaskBucket,
  TaskRecord,
  TaskReport,
  TrayMessages,
  TrayRequests,
} from "../contract.ts";

/** The tasks that the tray shows; finished ones are the hall's. */
export type TrayTab = Exclude<TaskBucket, "completed">;

const TABS: readonly TrayTab[] = ["running", "queued", "unfinished"];

export interface Feedback {
  readonly text: string;
  readonly tone: "ok" | "warn";
}

export interface TrayPage {
  readonly expanded: boolean;
  readonly limit: number;
  /** As the main process counts them, for what a task may do next. */
  readonly running: number;
  readonly lists: Readonly<Record<TrayTab, readonly TaskRecord[]>>;
  readonly shutdown: AutoShutdownState;
  readonly tab: TrayTab;
  /** Keys of tasks that something is being done to. */
  readonly busy: ReadonlySet<string>;
  readonly folded: ReadonlySet<string>;
  readonly shutdownBusy: boolean;
  readonly feedback: Feedback | undefined;
}

const OFF: AutoShutdownState = {
  enabled: false,
  phase: "off",
  sawWork: false,
  remainingSeconds: 0,
  totalSeconds: 60,
  message: "",
};

const COLLAPSE_MS = 200;
/** A click that follows the mouse onto the tab means to open it. */
const OPENING_MS = 500;
const FEEDBACK_MS = 4200;

/** The task tray's state and what the user can do in it. Tells `changed` after every change. */
export class TrayStore {
  readonly #bridge: Bridge<TrayRequests, TrayMessages>;
  readonly #changed: () => void;
  /** The user chose the tab, so it stays even when its list is empty. */
  #locked = false;
  #opened = -Infinity;
  #leaving: ReturnType<typeof setTimeout> | undefined;
  #fading: ReturnType<typeof setTimeout> | undefined;
  #page: TrayPage = {
    expanded: false,
    limit: 5,
    running: 0,
    lists: { running: [], queued: [], unfinished: [] },
    shutdown: OFF,
    tab: "running",
    busy: new Set(),
    folded: new Set(),
    shutdownBusy: false,
    feedback: undefined,
  };

  constructor(bridge: Bridge<TrayRequests, TrayMessages>, changed: () => void) {
    this.#bridge = bridge;
    this.#changed = changed;
  }

  get page(): TrayPage {
    return this.#page;
  }

  start(): void {
    this.#bridge.on("tasks", (report) => this.#show(report));
  }

  #set(change: Partial<TrayPage>): void {
    this.#page = { ...this.#page, ...change };
    this.#changed();
  }

  #show(report: Partial<TaskReport> | null): void {
    const tasks = report?.tasks ?? [];
    const inTab = (tab: TrayTab) => tasks.filter((task) => task.bucket === tab);
    const lists = { running: inTab("running"), queued: inTab("queued"), unfinished: inTab("unfinished") };
    const { tab } = this.#page;
    const next = this.#locked || lists[tab].length > 0 ? tab : firstWithTasks(lists);
    this.#set({
      lists,
      limit: report?.limit || 5,
      running: report?.running ?? 0,
      shutdown: report?.autoShutdown ?? OFF,
      tab: next ?? "running",
    });
  }

  choose(tab: TrayTab): void {
    this.#locked = true;
    this.#set({ tab });
  }

  fold(group: string): void {
    this.#set({ folded: toggled(this.#page.folded, group) });
  }

  expand(expanded: boolean): void {
    clearTimeout(this.#leaving);
    if (expanded === this.#page.expanded) return;
    if (expanded) this.#opened = performance.now();
    else this.#locked = false;
    this.#set({ expanded });
    this.#bridge.request("expand", expanded).catch(() => {}); // the next change of the window places the tray again
    if (!expanded && document.hasFocus()) this.#bridge.request("leave").catch(() => {});
  }

  toggle(): void {
    this.expand(!this.#page.expanded || performance.now() - this.#opened < OPENING_MS);
  }

  /** The mouse has left: it may come back at once. */
  leave(): void {
    clearTimeout(this.#leaving);
    this.#leaving = setTimeout(() => this.expand(false), COLLAPSE_MS);
  }

  openQueue(spec: QueueOpenSpec = {}): void {
    const statusFilter = this.#page.tab;
    this.expand(false);
    this.#bridge.request("openQueue", { statusFilter, ...spec }).catch(() => {});
  }

  openTask(task: TaskRecord, bucket: TaskBucket = task.bucket): void {
    const spec = { focusKey: task.key, focusTask: task };
    this.openQueue(bucket === "completed" ? spec : { ...spec, statusFilter: bucket });
  }

  invokeAction(task: TaskRecord, action: string, payload: Readonly<Record<string, unknown>> = {}): void {
    if (this.#page.busy.has(task.key)) return;
    this.#set({ busy: toggled(this.#page.busy, task.key) });
    background("Task operation", this.#invoke(task, action, payload));
  }

  async #invoke(task: TaskRecord, action: string, payload: object): Promise<void> {
    const { system, id } = task;
    try {
      const result = await this.#bridge.request("operateTask", {
        action,
        system,
        id,
        payload: { ...payload },
      });
      if (result.weaponChoiceRequired) this.openTask(task, "unfinished");
      else this.#tell(result.message ?? "", "ok");
    } catch (error) {
      this.#tell(failureText(error), "warn");
    }
    this.#set({ busy: toggled(this.#page.busy, task.key) });
  }

  requestShutdown(request: AutoShutdownRequest): void {
    if (this.#page.shutdownBusy) return;
    this.#set({ shutdownBusy: true });
    background("Power-off", this.#requestShutdown(request));
  }

  async #requestShutdown(request: AutoShutdownRequest): Promise<void> {
    try {
      const shutdown = await this.#bridge.request("autoShutdown", request);
      this.#set({ shutdown });
      if (request.action === "set") this.#tell(shutdownNews(shutdown), "ok");
      if (request.action === "cancel") this.#tell("已取消自动关机", "ok");
    } catch (error) {
      this.#tell(failureText(error), "warn");
    }
    this.#set({ shutdownBusy: false });
  }

  #tell(message: string, tone: Feedback["tone"]): void {
    clearTimeout(this.#fading);
    const text = message.trim();
    this.#set({ feedback: text ? { text, tone } : undefined });
    if (text) this.#fading = setTimeout(() => this.#set({ feedback: undefined }), FEEDBACK_MS);
  }
}

export const firstWithTasks = (lists: TrayPage["lists"]): TrayTab | undefined =>
  TABS.find((tab) => lists[tab].length > 0);

const shutdownNews = ({ enabled, phase }: AutoShutdownState): string =>
  !enabled
    ? "已关闭完成后自动关机"
    : phase === "waiting_task"
      ? "已开启自动关机（待命：启动任务完成后关机）"
      : "已开启：任务全部完成后将倒计时自动关机";

function toggled(keys: ReadonlySet<string>, key: string): ReadonlySet<string> {
  const next = new Set(keys);
  if (!next.delete(key)) next.add(key);
  return next;
}
