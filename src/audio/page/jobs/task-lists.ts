/*
 * Decides which jobs the task view lists and in what order. listedJobs searches the current jobs,
 * sorts the matches and then narrows them to the chosen filter. It answers both lists, because the
 * view counts every filter over all matches.
 */
import type { AudioJob } from "../answers.ts";
import { currentJobs, isActiveJob, isUnfinishedJob } from "../library/library-lists.ts";
import type { PageState, TaskFilter } from "../state.ts";

const isEnded = ({ status }: AudioJob) => status === "completed";

/**
 * The order here is the order of the buttons.
 */
export const TASK_FILTERS: readonly {
  readonly id: TaskFilter;
  readonly label: string;
  readonly holds: (job: AudioJob) => boolean;
}[] = [
  { id: "running", label: "进行中", holds: isActiveJob },
  { id: "attention", label: "需处理", holds: isUnfinishedJob },
  { id: "done", label: "已完成", holds: isEnded },
  { id: "all", label: "全部任务", holds: () => true },
];

/** Active jobs, then what needs the user, then what is done; the one that changed last comes first. */
function sortAudioJobsUnfinishedFirst(jobs: readonly AudioJob[]): readonly AudioJob[] {
  // Active jobs rank 0, completed ones 2, and whatever lies between, such as a failed job, 1.
  const rank = (job: AudioJob) => (isActiveJob(job) ? 0 : isEnded(job) ? 2 : 1);
  const time = (job: AudioJob) => job.updatedAt || job.createdAt;
  // Sorts a copy, as sort works in place and the list given is read-only.
  return [...jobs].sort((one, other) => rank(one) - rank(other) || time(other) - time(one));
}

export interface ListedJobs {
  /** All that the search finds. */
  readonly matching: readonly AudioJob[];
  /** Those of the chosen filter. */
  readonly shown: readonly AudioJob[];
}

export function listedJobs(state: PageState): ListedJobs {
  const { search, taskFilter } = state;
  // A blank search becomes an empty string, which every job contains, so nothing is filtered out.
  const text = search.trim().toLowerCase();
  const matching = sortAudioJobsUnfinishedFirst(
    currentJobs(state).filter(({ name, prompt, stage, tags }) =>
      [name, prompt, stage, ...tags].join(" ").toLowerCase().includes(text),
    ),
  );
  const filter = TASK_FILTERS.find(({ id }) => id === taskFilter);
  return { matching, shown: matching.filter((job) => filter?.holds(job)) };
}
