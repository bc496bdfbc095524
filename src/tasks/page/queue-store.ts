import { failureText } from "../../common/failure-text.ts";
import type {
  DecomposeOptions,
  QueueOpenSpec,
  TaskBucket,
  TaskOperationResult,
  TaskRecord,
  TaskReport,
} from "../contract.ts";
import { MediaCache } from "./media-cache.ts";
import { redrawPayload, type RedrawDraft } from "./redraw-draft.ts";
import type { TaskHall } from "./task-hall.ts";

export type StatusFilter = "all" | TaskBucket;

export interface Feedback {
  readonly text: string;
  readonly tone: "ok" | "warn";
}

export interface Payload {
  readonly [field: string]: unknown;
}

/** The hall's dialogs that the queue opens. */
export interface QueueDialogs {
  readonly queue: HTMLDialogElement;
  readonly deletion: HTMLDialogElement;
  readonly lightbox: HTMLDialogElement;
}

const FEEDBACK_MS = 4800;

/** The queue dialog's state and what the user can do in it. Tells `changed` after every change. */
export class QueueStore {
  readonly #hall: TaskHall;
  readonly #dialogs: () => QueueDialogs;
  readonly #changed: () => void;
  readonly #applied: (snapshot: TaskReport) => void;

  queueSnapshot: TaskReport | undefined;
  queueStatusFilter: StatusFilter = "all";
  queueSystemFilter = "all";
  /** The task that is brought forward. */
  focusedQueueKey = "";
  /** The dialog is there, so its content is drawn. */
  open = false;
  feedback: Feedback | undefined;
  refreshing = false;
  lightbox = { title: "", image: "" };
  pendingDeleteTask: TaskRecord | undefined;
  deletion = { deleteFiles: true, busy: false, error: "" };
  activeAudioKey = "";

  readonly queueBusyKeys = new Set<string>();
  readonly collapsedModalGroups = new Set<string>();
  readonly expandedStepKeys = new Set<string>();
  readonly weaponChoiceNeededKeys = new Set<string>();
  readonly promptDrafts = new Map<string, RedrawDraft>();
  readonly mediaCache: MediaCache;

  readonly #decomposeDrafts = new Map<
    string,
    { -readonly [Name in keyof DecomposeOptions]: DecomposeOptions[Name] }
  >();
  /** What the user has taken out: sub-pages that are drawn while the card stands open are chosen like all others. */
  readonly #subpageSelectDrafts = new Map<string, Set<string>>();
  /** What a redraw was refused with: the next one starts from there. */
  readonly #failedDrafts = new Map<string, RedrawDraft>();
  #activeAudioEl: HTMLAudioElement | undefined;
  /** Counts the sounds that were asked for or stopped: one that comes late is not played. */
  #audition = 0;
  #fading: ReturnType<typeof setTimeout> | undefined;

  /** `applied` hears of every snapshot that the dialog takes. */
  constructor(
    hall: TaskHall,
    dialogs: () => QueueDialogs,
    changed: () => void,
    applied: (snapshot: TaskReport) => void,
  ) {
    this.#hall = hall;
    this.#dialogs = dialogs;
    this.#changed = changed;
    this.#applied = applied;
    this.mediaCache = new MediaCache(async ({ system, id }, subKey) => {
      const media = await hall.request("taskMedia", { system, id, subKey });
      return media?.kind === "image" ? media.dataUrl : undefined;
    }, changed);
  }

  async openQueueDialog({ focusKey }: QueueOpenSpec = {}): Promise<void> {
    this.focusedQueueKey = focusKey ?? "";
    this.queueStatusFilter = "all";
    if (focusKey) this.queueSystemFilter = "all";
    const fresh = await this.#hall.request("tasks").catch(() => undefined);
    if (fresh) this.queueSnapshot = fresh;
    if (this.queueSnapshot?.recentCompleted.some(({ key }) => key === focusKey))
      this.queueStatusFilter = "completed";
    this.open = true;
    this.#changed(); // whole before it shows, so that the focus finds its place
    const { queue } = this.#dialogs();
    try {
      await this.#hall.dialog(queue);
    } finally {
      if (!queue.open) this.closed();
    }
  }

  applyQueueSnapshot(snapshot: TaskReport | undefined): void {
    if (!Array.isArray(snapshot?.tasks)) return;
    this.queueSnapshot = snapshot;
    this.#applied(snapshot);
    this.#changed();
  }

  /** The dialog has closed, in whatever way. */
  closed(): void {
    this.open = false;
    this.stopQueueAudio();
    this.focusedQueueKey = "";
    this.#changed();
  }

  async refresh(): Promise<void> {
    this.refreshing = true;
    this.#changed();
    try {
      this.applyQueueSnapshot(await this.#hall.action("tasks"));
    } catch {
      // the hall's notice has told
    } finally {
      this.refreshing = false;
      this.#changed();
    }
  }

  filterStatus(filter: StatusFilter): void {
    this.queueStatusFilter = filter;
    this.focusedQueueKey = "";
    this.#changed();
  }

  filterSystem(system: string): void {
    this.queueSystemFilter = system;
    this.#changed();
  }

  toggle(keys: Set<string>, key: string): void {
    if (!keys.delete(key)) keys.add(key);
    this.#changed();
  }

  /** Has the workshop do something; resolves to false when it was refused. */
  async runQueueOperation(
    task: TaskRecord | undefined,
    action: string,
    payload: Payload = {},
  ): Promise<boolean> {
    const busy = task?.key ?? `batch:${action}`;
    if (this.queueBusyKeys.has(busy)) return false;
    this.queueBusyKeys.add(busy);
    this.#changed();
    const { system = "", id = "" } = task ?? {};
    try {
      const { snapshot, ...result } = await this.#hall.request("operateTask", {
        action,
        system,
        id,
        payload,
      });
      this.applyQueueSnapshot(snapshot);
      this.#tellResult(task, result);
      return true;
    } catch (error) {
      this.#tellFailure(error);
      return false;
    } finally {
      this.queueBusyKeys.delete(busy);
      this.#changed();
    }
  }

  #tellResult(task: TaskRecord | undefined, result: TaskOperationResult): void {
    if (result.weaponChoiceRequired && task) {
      this.weaponChoiceNeededKeys.add(task.key);
      const otherwise = "独立武器尚未标定握点，可选择“沿用当前武器进入验收”或前往工坊标定";
      this.showQueueFeedback(result.message || otherwise, "warn");
      return;
    }
    if (task) this.weaponChoiceNeededKeys.delete(task.key);
    if (result.message) this.showQueueFeedback(result.message);
  }

  #tellFailure(error: unknown): void {
    this.showQueueFeedback(failureText(error), "warn");
  }

  showQueueFeedback(message: string, tone: Feedback["tone"] = "ok"): void {
    clearTimeout(this.#fading);
    const text = message.trim();
    this.feedback = text ? { text, tone } : undefined;
    if (text)
      this.#fading = setTimeout(() => {
        this.feedback = undefined;
        this.#changed();
      }, FEEDBACK_MS);
    this.#changed();
  }

  openLightbox(title: string, image: string): void {
    this.lightbox = { title: title || "任务预览图", image };
    this.#changed();
    this.#hall.dialog(this.#dialogs().lightbox).catch(() => {}); // the notice has told
  }

  closeLightbox(): void {
    this.lightbox = { title: "", image: "" }; // it may be large
    this.#changed();
  }

  /** Plays a finished sound, or stops it. One plays at a time. */
  async toggleAudioPreview(task: TaskRecord): Promise<void> {
    const playing = this.activeAudioKey === task.key;
    this.stopQueueAudio();
    if (playing) return this.#changed();
    const wish = this.#audition;
    try {
      const media = await this.#hall.action("taskMedia", { system: "audio", id: task.id, subKey: "audio" });
      if (wish !== this.#audition) return;
      if (!media?.dataUrl) throw new Error("未找到可试听的成品音频文件");
      const player = new Audio(media.dataUrl);
      this.#activeAudioEl = player;
      this.activeAudioKey = task.key;
      player.addEventListener("ended", () => {
        if (wish !== this.#audition) return;
        this.stopQueueAudio();
        this.#changed();
      });
      await player.play();
    } catch (error) {
      if (wish !== this.#audition) return; // stopped before it had begun
      this.stopQueueAudio();
      this.#tellFailure(error);
    }
    this.#changed();
  }

  stopQueueAudio(): void {
    this.#audition++;
    this.#activeAudioEl?.pause();
    this.#activeAudioEl = undefined;
    this.activeAudioKey = "";
  }

  openDeleteTaskDialog(task: TaskRecord): void {
    this.pendingDeleteTask = task;
    this.deletion = { deleteFiles: true, busy: false, error: "" };
    this.#changed();
    this.#hall.dialog(this.#dialogs().deletion).catch(() => {}); // the notice has told
  }

  async onTaskDeleteConfirmClick(): Promise<void> {
    const task = this.pendingDeleteTask;
    if (!task || this.deletion.busy) return;
    const { deleteFiles } = this.deletion;
    const { system, id } = task;
    const payload = { confirmed: true, deleteFiles };
    this.deletion = { deleteFiles, busy: true, error: "" };
    this.#changed();
    try {
      const { snapshot } = await this.#hall.request("operateTask", { action: "delete", system, id, payload });
      this.applyQueueSnapshot(snapshot);
      if (this.pendingDeleteTask === task) this.#dialogs().deletion.close();
      const files = deleteFiles ? "并清理关联过程文件" : "（关联过程文件已归档保留）";
      this.showQueueFeedback(`已删除任务「${task.name}」${files}`);
    } catch (error) {
      if (this.pendingDeleteTask !== task) return this.#tellFailure(error);
      this.deletion = {
        deleteFiles,
        busy: false,
        error: failureText(error),
      };
      this.#changed();
    }
  }

  /** Leaves for the workshop: for the map that the task works on, or for the workshop's own list of tasks. */
  async navigateToWorkshopTarget(
    task: TaskRecord,
    options: { readonly projectOnly?: boolean } = {},
  ): Promise<void> {
    this.#dialogs().queue.close();
    const { system, id: jobId, kind } = task;
    const mapId = task.mapId || task.resultMapId || task.parentScope?.id;
    const target =
      system === "map" && mapId && (options.projectOnly || isInMapEditorTask(task))
        ? ({ system, page: "map-editor", mapId, jobId, kind } as const)
        : ({ system, page: "tasks", jobId } as const);
    await this.#hall.action("enter", target).catch(() => {}); // the notice has told
  }

  /** How a UI task's design is to be taken apart: the user's choice from its first drawing on. */
  getDecomposeDraft(task: TaskRecord) {
    const { textRenderMode, review = false } = task.decomposeOptions ?? {};
    const fresh = { textRenderMode: textRenderMode === "image" ? "image" : "text", review } as const;
    return ensure(this.#decomposeDrafts, task.key, () => ({ ...fresh }));
  }

  /** The sub-pages that go on: at first those that are drawn. */
  getSelectedSubpageSet(task: TaskRecord): Set<string> {
    const out = this.#subpageSelectDrafts.get(task.key);
    const chosen = task.subItems.filter(({ id, hasPreview }) => hasPreview && !out?.has(id));
    return new Set(chosen.map(({ id }) => id));
  }

  selectSubpages(task: TaskRecord, ids: readonly string[], selected: boolean): void {
    const out = ensure(this.#subpageSelectDrafts, task.key, () => new Set());
    for (const id of ids)
      if (selected) out.delete(id);
      else out.add(id);
    this.#changed();
  }

  /** Opens or closes the editor for drawing a design again. */
  toggleRedraw(task: TaskRecord, draft: (task: TaskRecord) => RedrawDraft): void {
    if (!this.promptDrafts.delete(task.key))
      this.promptDrafts.set(task.key, this.#failedDrafts.get(task.key) ?? draft(task));
    this.#changed();
  }

  changeRedraw(task: TaskRecord, change: (draft: RedrawDraft) => void): void {
    const draft = this.promptDrafts.get(task.key);
    if (draft) change(draft);
    this.#changed();
  }

  async redraw(task: TaskRecord): Promise<void> {
    const draft = this.promptDrafts.get(task.key);
    if (!draft || this.queueBusyKeys.has(task.key)) return;
    this.promptDrafts.delete(task.key);
    const action = task.system === "map" ? "regen_map" : "regen_ui";
    if (await this.runQueueOperation(task, action, redrawPayload(draft))) this.#failedDrafts.delete(task.key);
    else this.#failedDrafts.set(task.key, draft);
  }
}

/** Whether a task works on a part of a map, so that the map's editor shows more of it than the task list. */
const isInMapEditorTask = ({ system, kind, mapId, resultMapId }: TaskRecord): boolean =>
  system === "map" &&
  ["expand", "repaint", "asset", "analyze_split"].includes(kind) &&
  Boolean(mapId || resultMapId);

function ensure<T>(drafts: Map<string, T>, key: string, make: () => T): T {
  const known = drafts.get(key) ?? make();
  drafts.set(key, known);
  return known;
}
