import type { UiJob } from "../../contract.ts";
import { now } from "../../model/values.ts";
import type { DecomposeProgress } from "../splitting/contract.ts";

/** How far the splitting of the further pages is, as pages and the task list show it. */
export interface SubpagesProgress {
  readonly order: readonly string[];
  readonly total: number;
  /** Empty before the first page and once all are done. */
  currentId: string;
  currentIndex: number;
  readonly doneIds: string[];
  phase: "prepare" | "analyze" | "extract" | "review" | "fix" | "bind" | "save";
  partsDone: number;
  partsTotal: number;
  readonly skipSplit: boolean;
  readonly reviewEnabled: boolean;
  reviewRound: number;
  fixRounds: number;
  readonly reviewResults: Record<string, object>;
  readonly startedAt: string;
  phaseStartedAt: string;
}

export function startProgress(
  order: readonly string[],
  choice: Pick<SubpagesProgress, "skipSplit" | "reviewEnabled">,
): SubpagesProgress {
  const startedAt = now();
  return {
    order,
    total: order.length,
    currentId: "",
    currentIndex: -1,
    doneIds: [],
    phase: "prepare",
    partsDone: 0,
    partsTotal: 0,
    ...choice,
    reviewRound: 0,
    fixRounds: 0,
    reviewResults: {},
    startedAt,
    phaseStartedAt: startedAt,
  };
}

/** Changes what the job's view says at once; its file follows with the next write. */
export function note(job: UiJob, progress: SubpagesProgress, changes: Partial<SubpagesProgress>): void {
  const time = now();
  if (changes.phase && changes.phase !== progress.phase) progress.phaseStartedAt = time;
  Object.assign(progress, changes);
  job.updatedAt = time;
}

/** What the splitting of the current page reports. */
export function noteSplit(job: UiJob, progress: SubpagesProgress, report: DecomposeProgress): void {
  switch (report.phase) {
    case "reviewed": {
      const { passed, score, fixRounds } = report;
      progress.reviewResults[progress.currentId] = { passed, score, fixRounds };
      return note(job, progress, {});
    }
    case "extract":
      return note(job, progress, { phase: "extract", partsDone: report.done, partsTotal: report.total });
    case "analyze":
      return note(job, progress, { phase: "analyze" });
    default: {
      const { phase, round: reviewRound, fixRounds } = report;
      return note(job, progress, { phase, reviewRound, fixRounds });
    }
  }
}
