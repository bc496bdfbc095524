import { textOf } from "../fields.ts";

/** A job as far as it tells which one it was started anew from. */
interface Try {
  readonly id?: unknown;
  readonly retryOf?: unknown;
  readonly recoverySource?: unknown;
}

/** The job that this one was started anew from. */
export const replacedTry = (job: Try = {}): string => textOf(job.retryOf) || textOf(job.recoverySource);

/** A job that was started anew stands for the one it retries, unless that one goes on itself. */
export function withoutRetried<Job extends Try>(
  jobs: readonly Job[],
  goesOn = (_job: Job) => false,
): readonly Job[] {
  const retried = new Set(jobs.map(replacedTry).filter(Boolean));
  return jobs.filter((job) => !retried.has(textOf(job.id)) || goesOn(job));
}

/** A job and the tries that are hidden behind it, the latest first: they are deleted together. */
export function withItsTries<Job extends Try>(
  job: Job,
  jobs: readonly Job[],
  isHidden: (job: Job) => boolean,
): readonly Job[] {
  const all = [job];
  for (;;) {
    const source = replacedTry(all.at(-1));
    const before = jobs.find(({ id }) => id === source);
    if (!before || all.includes(before) || !isHidden(before)) return all;
    all.push(before);
  }
}
