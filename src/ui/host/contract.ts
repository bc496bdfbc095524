// What the host gives to its AI jobs: src/ui/pipeline is written against this file alone.
import type { UiJob, UiJobKind, UiJobView, UiPage, UiProject } from "../contract.ts";

/**
 * One account's files, from a start of the host to its stop. A job keeps the account that it was made in, so a body
 * that outlives the stop works in its own folder and never sees the account that is served next.
 */
export interface UiAccount {
  readonly owner: string;
  readonly root: string;
  /** Aborted the moment the host stops. */
  readonly signal: AbortSignal;
  readonly documents: UiDocuments;
  readonly assets: UiAssets;
}

export interface UiDocuments {
  /** The document as it is stored; a missing one fails. */
  readProject(id: string): Promise<UiProject>;
  saveProject(project: unknown): Promise<UiProject>;
  /**
   * Changes one page of a stored project, in turn with everything else that reads, changes and writes it. Answers
   * the stored project, or nothing when there is no such project or page or the update failed: then nothing changed.
   */
  updateSavedProjectPage(
    projectId: string,
    pageId: string,
    update: (page: UiPage, project: UiProject) => void | Promise<void>,
    options?: { readonly recreateSubpage?: SubpageWish | undefined },
  ): Promise<UiProject | undefined>;
  /** Built-in layouts first, then the account's own; nothing for "free", an unknown or a missing id. */
  readLayout(id: string): Promise<UiProject | undefined>;
}

/** How a sub-page that only the editor knows so far is made in the stored project. */
export interface SubpageWish {
  readonly role: string;
  readonly name: string;
  readonly kind: string;
  readonly parentPageId: string;
  readonly displayMode: string;
  readonly triggerWidgetId: string;
}

export interface UiAssets {
  projectAssetDir(projectId: string): string;
  /** Stores a file of a project and answers the address that documents name it by. */
  saveProjectFile(
    projectId: string,
    name: string,
    bytes: Uint8Array,
  ): Promise<{ readonly diskPath: string; readonly url: string }>;
  /** The file behind an address of the host, which need not exist; nothing for any other text. */
  resolveLocalAssetPath(url: unknown): string | undefined;
}

/** What a job is made with. */
export interface JobSpec {
  readonly kind: UiJobKind;
  readonly projectId: string;
  /** Shown first, and again when the job had to wait for its slot. */
  readonly stage: string;
  readonly name?: string;
  readonly subtitle?: string;
  readonly pageId?: string;
  readonly widgetId?: string;
  readonly meta?: Record<string, unknown>;
  /** False for steps without agent work. */
  readonly needsSlot?: boolean;
}

/**
 * One go of a job's body. A job that was stopped and continued, or redrawn, gets a new run, and the old one must write
 * nothing more: after every wait a body calls `goOn`, which ends it quietly when its time is over.
 */
export interface Run {
  readonly job: UiJob;
  readonly account: UiAccount;
  /** The job's own folder, where its agent works; made before the body begins. */
  readonly folder: string;
  /** False once the job was cancelled or has a newer run. */
  isCurrent(): boolean;
  /** Throws `RunEnded` unless the run is current; the frame takes that for a quiet end. */
  goOn(): void;
}

export interface RunFrame {
  /** What a failure without a message is called. */
  readonly failure: string;
  body(run: Run): Promise<void>;
}

export interface UiJobs {
  /** Fails with the text for the user when no further job may start. */
  assertCanStartJob(): void;
  /** Makes the record and answers its view; the body runs in the background, once the job has its slot. Everything up
   * to the answer happens at once. */
  start(account: UiAccount, spec: JobSpec, frame: RunFrame): UiJobView;
  /** Lets a job that rests go on with another body, as a new run. `changes` are written with the new state. */
  goOn(
    account: UiAccount,
    job: UiJob,
    wish: { readonly stage: string; readonly needsSlot?: boolean; readonly changes?: Partial<UiJob> },
    frame: RunFrame,
  ): Promise<UiJobView>;
  /** The live record, after a restart that of the file; nothing for an unknown id. */
  loadJobRecord(account: UiAccount, id: string): Promise<UiJob | undefined>;
  /** Changes a running job's record, writes it and tells the task views. Ends the run quietly when it is not current. */
  save(run: Run, changes: Partial<UiJob>): Promise<void>;
  /** The same for the end of a job: the last step of its kind, "done", and one generation reported when `counts`. */
  done(run: Run, outcome: JobOutcome): Promise<void>;
  /** Changes a job that rests. */
  update(account: UiAccount, job: UiJob, changes: Partial<UiJob>): Promise<UiJobView>;
  publicJob(job: UiJob): UiJobView;
}

export interface JobOutcome {
  readonly stage: string;
  readonly previewUrl?: string | null;
  readonly result: Record<string, unknown>;
  readonly counts?: boolean;
}

/** One turn of the user's agent. */
export interface TurnWish {
  /** Absent for a turn that answers inside its request. */
  readonly run?: Run | undefined;
  readonly account: UiAccount;
  readonly cwd: string;
  readonly prompt: string;
  /** Shown to the agent in this order; those that don't exist are left out. */
  readonly imagePaths?: readonly string[];
  readonly timeoutMs?: number;
}

export interface UiTurnResult {
  readonly finalText: string;
  /** Pictures that the agent answered with, as data URLs or base64. */
  readonly imageResults: readonly string[];
  readonly savedImagePaths: readonly string[];
}

export interface UiTurns {
  run(wish: TurnWish): Promise<UiTurnResult>;
  aiStatus(): UiAiStatus;
}

export interface UiAiStatus {
  readonly available: boolean;
  readonly connected: boolean;
  readonly provider?: string;
  readonly providerName: string;
  readonly model: string | null;
  readonly effort?: string | null;
  readonly error?: string;
  readonly hint?: string;
}

/** The Python tools of the workshop's core. Both answer what the tool printed, parsed. */
export interface UiTools {
  image(account: UiAccount, args: readonly string[]): Promise<unknown>;
  /** Several calls of the image tool in one process; a call that fails spoils only its own answer. */
  images(account: UiAccount, calls: readonly (readonly string[])[]): Promise<readonly ToolAnswer[]>;
  pixel(
    account: UiAccount,
    args: readonly string[],
    options?: { readonly timeout?: number },
  ): Promise<unknown>;
}

export type ToolAnswer = { readonly answer: unknown } | { readonly error: string };

/** All that a job's code is built with. */
export interface Workbench {
  readonly jobs: UiJobs;
  readonly turns: UiTurns;
  readonly tools: UiTools;
  /** A file of the signed core, such as the agent's skills; nothing when it can't be had. */
  coreFile(account: UiAccount, name: string): Promise<Buffer | undefined>;
}
