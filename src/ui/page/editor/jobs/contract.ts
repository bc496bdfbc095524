import type { UiJobView } from "../../../contract.ts";

/** The AI jobs of the open document, and the details of any task. */
export interface EditorJobs {
  openTaskDetail(jobId: string): void;
  /** Lets a stopped job go on. */
  resumeTaskById(jobId: string, options?: { readonly openWizard?: boolean }): Promise<void>;
  /** For whoever has begun an editor job: its result is merged into the open document when it ends. */
  startPollingJob(job: UiJobView): void;
  /** The editor has opened a document. */
  initEditorJobsForProject(): void;
  /** The page has learnt more of its jobs: what ended since the last time goes into the open document, once. */
  takeResults(): void;
  /** Before a save on the way out: takes in what has ended since the last look. Never fails. */
  pollEditorJobsOnce(): Promise<void>;
  /** The editor jobs of the open document: those at work first, then those that wait, the newest of each before. */
  currentProjectEditorJobs(): readonly UiJobView[];

  // Parts of the editor's own view.
  jobsPanelView(): unknown;
  activeJobView(): unknown;
}
