export type JobStatus =
  | "queued"
  | "starting"
  | "running"
  | "cancelling"
  | "completed"
  | "failed"
  | "interrupted"
  | "cancelled";

export interface Step {
  readonly id: string;
  readonly title: string;
  readonly description: string;
  readonly state: "pending" | "current" | "done" | "stopped";
}

/** One effect in the making, as the page and the client's task list read it. */
export interface EffectJob {
  readonly id: string;
  name: string;
  /** The user left its name to the agent. */
  readonly unnamed?: true;
  /** Empty until the agent has chosen one. */
  category: string;
  readonly prompt: string;
  readonly hasImage: boolean;
  status: JobStatus;
  workflow: {
    title: string;
    description: string;
    steps: readonly Step[];
    stepNumber: number;
    totalSteps: number;
  };
  threadId?: string;
  resultId?: string;
  previewUrl?: string;
  error?: string;
  /** What the agent did otherwise than asked, in its words. */
  note?: string;
  /** The agent's recipe is there: the effect can be finished without asking it again. */
  diagnosis?: { readonly canRepair: boolean };
  recovery?: { readonly files: readonly string[] };
  readonly retryOf?: string;
  readonly createdAt: string;
  updatedAt: string;
}

/** A finished effect of the user's own. Its files lie in the output folder. */
export interface OwnEffect {
  readonly id: string;
  name: string;
  category: string;
  description: string;
  readonly collection: "personal";
  readonly runtimeType: "atlas";
  readonly duration: number;
  readonly loop: boolean;
  readonly poster: string;
  parameters: unknown;
  favourite: boolean;
  deleted: boolean;
  readonly createdAt: string;
  updatedAt: string;
  parametersUpdatedAt?: string;
}

/** An effect that has just come into the user's library. */
export const newEffect = (
  facts: Pick<OwnEffect, "id" | "name" | "category" | "description" | "duration" | "loop">,
  parameters: unknown = {},
  at = new Date(),
): OwnEffect => ({
  ...facts,
  collection: "personal",
  runtimeType: "atlas",
  poster: "poster.png",
  parameters,
  favourite: false,
  deleted: false,
  createdAt: at.toISOString(),
  updatedAt: at.toISOString(),
});

export interface StudioRecord {
  readonly settings: { readonly categories: readonly { readonly id: string; readonly name: string }[] };
  effects: OwnEffect[];
  jobs: EffectJob[];
}

const RUNNING = new Set<JobStatus>(["queued", "starting", "running", "cancelling"]);
export const isActive = (job: EffectJob): boolean => RUNNING.has(job.status);
/** Whether it ended without an effect. */
export const isUnfinished = (job: EffectJob): boolean => !isActive(job) && job.status !== "completed";
