import { fieldsOf, textOf, type Fields } from "../common/fields.ts";
import { normalizeAudioTask } from "./audio-task.ts";
import type { TaskContext, TaskRecord, TaskSystem } from "./contract.ts";
import { normalizeEffectsTask } from "./effects-task.ts";
import {
  readDiskAudioJobs,
  readDiskEffectsJobs,
  readDiskMapJobs,
  readDiskSkeletonJobs,
  readDiskUiJobs,
  readMapTitleIndex,
  readUiProjectIndex,
  withUiWishes,
  type JobsOnDisk,
} from "./job-files.ts";
import { normalizeMapTask } from "./map-task.ts";
import { decorateWithQueueState, listOwnerQueue } from "./queue.ts";
import { normalizeSkeletonTask } from "./skeleton-task.ts";
import { normalizeUiTask } from "./ui-task.ts";
import { storedMapTask } from "./workshop-tasks.ts";
import { workshopOf, jobRoute } from "./workshops.ts";
import { fetchJson, liveAddress } from "./workshop-session.ts";

/** One task with its steps, from its running host or else from its file. Null when there is none. */
export async function getTaskDetail(
  context: TaskContext,
  system: string,
  id: string,
): Promise<TaskRecord | null> {
  const { owner } = context;
  const workshop = workshopOf(system);
  if (!owner || !workshop?.id.test(id)) return null;
  const place = listOwnerQueue(owner).findIndex((entry) => entry.system === system && entry.id === id);
  const entry = listOwnerQueue(owner)[place];
  const look = DETAILS[system as TaskSystem]; // a system with a workshop is one of the five
  const address = liveAddress(workshop.host(context), owner);
  const answer =
    address && (await fetchJson(address.url + look.route(id), address.token).catch(() => undefined));
  const task = answer
    ? await look.live({ id, ...fieldsOf(answer) }, context) // a character's record may leave it out
    : await stored(look, id, context);
  return task && (entry ? decorateWithQueueState(task, entry, place + 1) : task);
}

interface Detail {
  route(id: string): string;
  live(answer: Fields, context: TaskContext): TaskRecord | Promise<TaskRecord>;
  jobs(context: TaskContext): Promise<JobsOnDisk>;
  stored(job: Fields, context: TaskContext): TaskRecord | Promise<TaskRecord>;
}

async function stored(look: Detail, id: string, context: TaskContext): Promise<TaskRecord | null> {
  const job = (await look.jobs(context)).jobs.find((one) => textOf(one["id"]) === id);
  return job ? look.stored(job, context) : null;
}

const OFFLINE = { offline: true };

const DETAILS: Readonly<Record<TaskSystem, Detail>> = {
  skeleton: {
    route: (id) => jobRoute(id, "status"),
    live: (job, { host }) => normalizeSkeletonTask(job, { queuedIds: host?.queuedJobIds }),
    jobs: ({ host, owner }) => readDiskSkeletonJobs(host, owner),
    stored: (job) => normalizeSkeletonTask(job, OFFLINE),
  },
  effects: {
    route: jobRoute,
    live: (job, { effectsHost }) => normalizeEffectsTask(job, { queuedIds: effectsHost?.queuedJobIds }),
    jobs: ({ effectsHost, owner }) => readDiskEffectsJobs(effectsHost, owner),
    stored: (job) => normalizeEffectsTask(job, OFFLINE),
  },
  audio: {
    route: (id) => `api/ai/jobs/${id}`,
    live: (job) => normalizeAudioTask(job),
    jobs: ({ audioHost, owner }) => readDiskAudioJobs(audioHost, owner),
    stored: (job) => normalizeAudioTask(job, OFFLINE),
  },
  map: {
    route: jobRoute,
    live: async (answer, { mapHost, owner }) =>
      normalizeMapTask(answer["job"] ?? answer, { mapTitleMap: await readMapTitleIndex(mapHost, owner) }),
    jobs: ({ mapHost, owner }) => readDiskMapJobs(mapHost, owner),
    stored: async (job, context) =>
      storedMapTask(job, context, await readMapTitleIndex(context.mapHost, context.owner)),
  },
  ui: {
    route: jobRoute,
    async live(answer, { uiHost, owner }) {
      const [job] = await withUiWishes(uiHost, owner, [fieldsOf(answer["job"] ?? answer)]);
      return normalizeUiTask(job, { uiProjectMap: await readUiProjectIndex(uiHost, owner) });
    },
    jobs: ({ uiHost, owner }) => readDiskUiJobs(uiHost, owner),
    stored: async (job, { uiHost, owner }) =>
      normalizeUiTask(job, { offline: true, uiProjectMap: await readUiProjectIndex(uiHost, owner) }),
  },
};
