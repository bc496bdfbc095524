import { reasonText } from "../../../../common/failure-text.ts";
import { toast } from "../../../../common/page/toast.ts";
import type { UiJobStatus, UiJobView } from "../../../contract.ts";
import { editorJobLabel, isEditorJobActive, isEditorJob, isEditorJobInProgress } from "../../job-words.ts";
import type { Page } from "../../page.ts";
import { activeJobView } from "./active-job.ts";
import { syncEditorJobDialogs } from "./dialogs.ts";
import { jobsPanelView } from "./jobs-panel.ts";
import { applyCompletedJobResult } from "./merge.ts";
import { resumeTaskById, TaskDetail } from "./task-detail.ts";

/** How soon a result is offered again that came while the document was in other hands. */
const BUSY_MS = 300;

const rankOf = (job: UiJobView): number => {
  if (isEditorJobActive(job)) return job.status === "queued" ? 1 : 0;
  return isEditorJobInProgress(job) ? 2 : 3;
};

const timeOf = ({ updatedAt, createdAt }: UiJobView) => Date.parse(updatedAt || createdAt) || 0;

/** Follows the AI jobs of the open document. What they make, the host writes into the stored document; here it goes
 * into the open one, whose next save would else undo it. */
export class EditorJobs {
  readonly #page: Page;
  /** How each job stood when its document was last open: one that is done by then is part of it. */
  readonly #editorJobPrevStatus = new Map<string, UiJobStatus>();
  readonly #detail: TaskDetail;
  #retry: ReturnType<typeof setTimeout> | undefined;

  constructor(page: Page) {
    this.#page = page;
    this.#detail = new TaskDetail(page);
  }

  /** The editor jobs of the open document: those at work first, then those that wait, the newest of each before. */
  currentProjectEditorJobs(): readonly UiJobView[] {
    const { currentProject, jobs } = this.#page.store.state;
    return jobs
      .filter((job) => isEditorJob(job) && job.projectId === currentProject?.id)
      .toSorted((one, other) => rankOf(one) - rankOf(other) || timeOf(other) - timeOf(one));
  }

  /** The editor has opened a document. */
  initEditorJobsForProject(): void {
    const { store } = this.#page;
    store.set({ editorJobsTab: "in_progress" });
    const { currentProject, dirty } = store.state;
    // Left unsaved, it lacks what has ended since it was stored, also of jobs that were begun on the way out. And its last
    // save may have come after the host had put a result into the stored document.
    const isMissing = ({ updatedAt }: UiJobView) => dirty && updatedAt > (currentProject?.updatedAt ?? "");
    for (const job of this.currentProjectEditorJobs())
      if (!this.#editorJobPrevStatus.has(job.id))
        this.#editorJobPrevStatus.set(job.id, isMissing(job) ? "running" : job.status);
    this.takeResults();
  }

  /** For whoever has begun an editor job: its result is merged into the open document when it ends. */
  startPollingJob(job: UiJobView): void {
    const { store, jobs } = this.#page;
    if (!this.#editorJobPrevStatus.has(job.id)) this.#editorJobPrevStatus.set(job.id, "running");
    store.set({ editorJobsTab: "in_progress" });
    jobs.take(job);
  }

  /** Before a save on the way out: takes in what has ended since the last look. Never fails. */
  async pollEditorJobsOnce(): Promise<void> {
    await this.#page.jobs.refresh();
  }

  /** The page has learnt more of its jobs: what ended since the last time goes into the open document, once. */
  takeResults(): void {
    const { store, editor } = this.#page;
    const { editing, waitingFor } = store.state;
    if (!editing) return;
    clearTimeout(this.#retry);
    if (waitingFor || editor.stage?.dragState) {
      this.#retry = setTimeout(() => this.takeResults(), BUSY_MS);
      return;
    }
    // The oldest first: a later one may have worked on what it made.
    for (const job of this.currentProjectEditorJobs().toReversed()) {
      const before = this.#editorJobPrevStatus.get(job.id);
      this.#editorJobPrevStatus.set(job.id, job.status);
      const hasChanged = before !== undefined && before !== job.status;
      if (hasChanged || isEditorJobActive(job)) syncEditorJobDialogs(this.#page, job);
      if (hasChanged) this.#hasChanged(job, before);
    }
  }

  /** A job may have gone on and ended between two looks, so it needn't have been seen at work. */
  #hasChanged(job: UiJobView, before: UiJobStatus): void {
    // One that failed in the end has made something all the same, which its project on the disk has not.
    if (job.status === "done" || (job.status === "failed" && job.result)) {
      try {
        applyCompletedJobResult(this.#page, job);
      } catch (error) {
        toast(`回填任务结果失败：${reasonText(error)}`, { ms: 4000, tone: "bad" });
      }
    }
    if (isEditorJobActive({ status: before }) && !isEditorJobActive(job) && job.error)
      toast(`「${editorJobLabel(job)}」未完成：${job.error}`, { ms: 4500, tone: "bad" });
  }

  openTaskDetail(jobId: string): void {
    this.#detail.open(jobId);
  }

  /** Lets a stopped job go on. */
  resumeTaskById(jobId: string, options?: { readonly openWizard?: boolean }): Promise<void> {
    return resumeTaskById(this.#page, jobId, options);
  }

  jobsPanelView(): unknown {
    return jobsPanelView(this.#page);
  }

  activeJobView(): unknown {
    return activeJobView(this.#page);
  }
}
