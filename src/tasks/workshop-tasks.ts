import { entryOf, fieldsOf, listOf, textOf, type Fields } from "../common/fields.ts";
import { normalizeAudioTask } from "./audio-task.ts";
import type { TaskContext, TaskRecord, TaskSystem } from "./contract.ts";
import { normalizeEffectsTask } from "./effects-task.ts";
import {
  findMapJobPreviewOnDisk,
  readDiskAudioJobs,
  readDiskEffectsJobs,
  readDiskMapJobs,
  readDiskSkeletonJobs,
  readDiskUiJobs,
  readMapTitleIndex,
  readUiProjectIndex,
  resolveUserStorageRoot,
  withUiWishes,
  type JobsOnDisk,
} from "./job-files.ts";
import { mapPreviewAddresses, normalizeMapTask } from "./map-task.ts";
import { normalizeSkeletonTask } from "./skeleton-task.ts";
import { AUDIO_ACTIVE_STATUSES, EFFECTS_ACTIVE_STATUSES, SKELETON_STATE_LABELS } from "./task-record.ts";
import { normalizeUiTask } from "./ui-task.ts";
import { EFFECTS_BOOTSTRAP, fetchJson, liveAddress, type Address } from "./workshop-session.ts";

/** A workshop's tasks: asked of its host while that runs for the account, else read from its files. */
export interface TasksRead {
  readonly tasks: readonly TaskRecord[];
  /** Whether these are all: only then is a task that is not here gone. */
  readonly whole: boolean;
}

/** The hosts of the audio and UI workshops list their newest jobs up to this number. */
const LISTED_JOBS = 60;

export const readWorkshopTasks: Readonly<Record<TaskSystem, (context: TaskContext) => Promise<TasksRead>>> = {
  async skeleton(context) {
    const { host, owner } = context;
    const live = liveAddress(host, owner);
    const queuedIds = live ? host?.queuedJobIds : undefined;
    const [running, stored] = await Promise.all([
      live ? skeletonJobsInWork(live, queuedIds) : NOTHING_RUNS,
      readDiskSkeletonJobs(host, owner),
    ]);
    const normalize = (job: unknown) => normalizeSkeletonTask(job, { offline: !live, queuedIds });
    const inWork = ({ active, queued }: TaskRecord) => active || queued;
    const replaced = new Set(stored.jobs.map((job) => textOf(job["recoverySource"])));
    return {
      whole: running.whole && stored.whole,
      tasks: [
        ...running.jobs.map(normalize).filter(inWork),
        ...stored.jobs
          .filter((job) => !replaced.has(textOf(job["id"])))
          .map(normalize)
          .filter((task) => !inWork(task)), // the host knows better what runs
      ],
    };
  },

  async effects({ effectsHost, owner }) {
    const live = liveAddress(effectsHost, owner);
    const queuedIds = live ? effectsHost?.queuedJobIds : undefined;
    const { jobs, whole } = live
      ? await listed(live, EFFECTS_BOOTSTRAP)
      : await readDiskEffectsJobs(effectsHost, owner);
    const goesOn = (job: Fields) =>
      EFFECTS_ACTIVE_STATUSES.has(textOf(job["status"])) || queuedIds?.has(textOf(job["id"])) === true;
    let place = 0;
    const tasks = withoutRetried(jobs, live ? goesOn : never).map((job) => {
      const task = normalizeEffectsTask(job, { offline: !live, queuedIds });
      if (!task.queued) return task;
      const queuePosition = ++place;
      const numbered = { ...task, queuePosition, statusLabel: `排队中 #${queuePosition}` };
      if (!queuedIds?.has(task.id)) return numbered;
      const actionCapabilities = { ...task.actionCapabilities, canPrioritize: true, canStartNow: true };
      return {
        ...numbered,
        queueSource: "slot" as const,
        queuedActionLabel: "等待空闲并行槽位",
        actionCapabilities,
      };
    });
    return { tasks, whole };
  },

  async audio({ audioHost, owner }) {
    const live = liveAddress(audioHost, owner);
    const { jobs, whole } = live
      ? await listed(live, "api/ai/jobs", LISTED_JOBS)
      : await readDiskAudioJobs(audioHost, owner);
    const offline = !live;
    return {
      tasks: withoutRetried(jobs, live ? isInWork : never).map((job) => normalizeAudioTask(job, { offline })),
      whole,
    };
  },

  async map({ mapHost, owner }) {
    const live = liveAddress(mapHost, owner);
    const [{ jobs, whole }, mapTitleMap] = await Promise.all([
      live ? listed(live, "api/jobs") : readDiskMapJobs(mapHost, owner),
      readMapTitleIndex(mapHost, owner),
    ]);
    if (live)
      return {
        tasks: withoutRetried(jobs, isInWork).map((job) => normalizeMapTask(job, { mapTitleMap })),
        whole,
      };
    const tasks = withoutRetried(jobs, never).map((job) =>
      storedMapTask(job, { mapHost, owner }, mapTitleMap),
    );
    return { tasks: await Promise.all(tasks), whole };
  },

  async ui({ uiHost, owner }) {
    const live = liveAddress(uiHost, owner);
    const [{ jobs, whole }, uiProjectMap] = await Promise.all([
      live ? listed(live, "api/jobs", LISTED_JOBS) : readDiskUiJobs(uiHost, owner),
      readUiProjectIndex(uiHost, owner),
    ]);
    const known = live ? await withUiWishes(uiHost, owner, jobs) : jobs;
    return { tasks: known.map((job) => normalizeUiTask(job, { offline: !live, uiProjectMap })), whole };
  },
};

/** A map task from its file, with a look for its picture where the job names none. */
export async function storedMapTask(
  job: Fields,
  { mapHost, owner }: TaskContext,
  mapTitleMap: ReadonlyMap<string, string>,
): Promise<TaskRecord> {
  const root = resolveUserStorageRoot(mapHost, owner);
  const hasDiskPreview =
    mapPreviewAddresses(job).length === 0 && (await findMapJobPreviewOnDisk(root, job)) !== undefined;
  return normalizeMapTask(job, { offline: true, mapTitleMap, hasDiskPreview });
}

const NOTHING_RUNS: JobsOnDisk = { jobs: [], whole: true };

/** The jobs that a running host lists. A failed request tells nothing, and a full list may leave some out. */
async function listed({ url, token }: Address, route: string, most = Infinity): Promise<JobsOnDisk> {
  try {
    const jobs = listOf(fieldsOf(await fetchJson(url + route, token))["jobs"]).map(fieldsOf);
    return { jobs, whole: jobs.length < most };
  } catch {
    return { jobs: [], whole: false };
  }
}

/** The character runtime's jobs that may be running or waiting, each with its latest progress. */
async function skeletonJobsInWork(
  { url, token }: Address,
  queuedIds: ReadonlySet<string> | undefined,
): Promise<JobsOnDisk> {
  try {
    const entries = listOf(fieldsOf(await fetchJson(`${url}api/tasks`, token))["tasks"]).map(fieldsOf);
    const jobs = entries
      .filter(({ id, state }) => {
        const inWork = state === "generating" || state === "queued" || queuedIds?.has(textOf(id));
        const atRest = !inWork && entryOf(SKELETON_STATE_LABELS, textOf(state)) !== undefined;
        return !atRest && /^[0-9a-f]{24}$/.test(textOf(id));
      })
      .map(async (entry) => {
        const status = fetchJson(`${url}api/jobs/${textOf(entry["id"])}/status`, token, 2000);
        return { ...entry, ...fieldsOf(await status.catch(() => undefined)) };
      });
    return { jobs: await Promise.all(jobs), whole: true };
  } catch {
    return { jobs: [], whole: false };
  }
}

const never = (): boolean => false;

const isInWork = (job: Fields): boolean =>
  AUDIO_ACTIVE_STATUSES.has(textOf(job["status"])) || job["status"] === "queued";

/** A job that was started anew stands for the one it retries, unless that one goes on itself. */
function withoutRetried(jobs: readonly Fields[], goesOn: (job: Fields) => boolean): Fields[] {
  const retried = new Set(jobs.map((job) => textOf(job["retryOf"])).filter(Boolean));
  return jobs.filter((job) => !retried.has(textOf(job["id"])) || goesOn(job));
}
