import { entryOf, fieldsOf, listOf, textOf } from "../common/fields.ts";
import type { TaskContext, TaskHost, TaskOperationResult, TaskSystem } from "./contract.ts";
import { isRepairable } from "./effects-task.ts";
import { readDiskSkeletonJobs } from "./job-files.ts";
import { SKELETON_FINISHED_STATES } from "./task-record.ts";
import {
  askWorkshop,
  ensureEffectsSession,
  ensureNodeService,
  fetchJson,
  postSkeletonApi,
  WorkshopRefusal,
} from "./workshop-session.ts";

/** A task of the signed-in account. */
export interface TaskCall extends TaskContext {
  readonly owner: string;
  readonly id: string;
}

/** What each workshop needs to be told to end, go on with or forget one of its tasks. */
export interface Workshop {
  readonly id: RegExp;
  readonly wrongId: string;
  readonly notRunning: string;
  host(context: TaskContext): TaskHost | undefined;
  /** Asked of a running host alone. `unqueue` ends the task's wait for a slot and tells whether it had one. */
  stop(task: TaskCall, unqueue: () => boolean): Promise<TaskOperationResult | undefined>;
  resume(task: TaskCall): Promise<unknown>;
  /** Answers what the views may want to know of it. */
  remove(task: TaskCall, deleteFiles: boolean): Promise<Pick<TaskOperationResult, "detail">>;
}

/** Where the map workshop puts the text of a refusal. */
export const MAP_REASONS = ["detail", "error"];

export function jobRoute(id: string, step = ""): string {
  if (/^\.+$/.test(id)) throw new Error("任务编号无效"); // would lead to another route
  return `api/jobs/${encodeURIComponent(id)}${step && `/${step}`}`;
}

const WORKSHOPS: Readonly<Record<TaskSystem, Workshop>> = {
  skeleton: {
    id: /^[0-9a-f]{24}$/,
    wrongId: "角色任务编号无效",
    notRunning: "角色工坊未运行",
    host: ({ host }) => host,
    async stop({ host, id }, unqueue) {
      if (!(await host?.cancelJob(id)) && !unqueue()) throw new Error("该角色任务已不在运行中");
      return undefined;
    },
    resume: ({ host, owner, id }) => postSkeletonApi(host, owner, jobRoute(id, "resume")),
    async remove(task, deleteFiles) {
      if (SKELETON_FINISHED_STATES.has(await skeletonState(task)))
        throw new Error("该角色已生成完成，为防止误删成品，请前往「角色工坊 → 我的角色」中管理删除");
      const { host, owner, id } = task;
      return { detail: await postSkeletonApi(host, owner, jobRoute(id, "delete"), { deleteFiles }) };
    },
  },
  effects: {
    id: /^[0-9a-f-]{8,64}$/i,
    wrongId: "特效任务编号无效",
    notRunning: "特效工坊未运行",
    host: ({ effectsHost }) => effectsHost,
    async stop({ effectsHost, owner, id }, unqueue) {
      const { address, headers } = await ensureEffectsSession(effectsHost, owner);
      const refused = "停止特效任务失败";
      try {
        await askWorkshop(address, jobRoute(id, "cancel"), { headers, timeout: 10_000, refused });
      } catch (error) {
        // The runtime knows nothing of a job whose turn still waits for a slot.
        if (error instanceof WorkshopRefusal && unqueue()) return { ok: true, stopped: true, dequeued: true };
        throw error;
      }
      return undefined;
    },
    async resume({ effectsHost, owner, id }) {
      const { address, headers, boot } = await ensureEffectsSession(effectsHost, owner);
      const job = listOf(boot["jobs"])
        .map(fieldsOf)
        .find((one) => textOf(one["id"]) === id);
      const route = jobRoute(id, job && isRepairable(job) ? "repair" : "retry");
      return askWorkshop(address, route, { headers, timeout: 10_000, refused: "继续特效任务失败" });
    },
    async remove({ effectsHost, owner, id }, deleteFiles) {
      const { address, headers } = await ensureEffectsSession(effectsHost, owner);
      await askWorkshop(address, `${jobRoute(id)}?deleteFiles=${deleteFiles}`, {
        method: "DELETE",
        headers,
        body: { deleteFiles },
        timeout: 12_000,
        refused: "删除特效任务失败",
      });
      return {};
    },
  },
  audio: {
    id: /^[0-9a-f-]{36}$/i,
    wrongId: "音频任务编号无效",
    notRunning: "音频工坊未运行",
    host: ({ audioHost }) => audioHost,
    async stop({ audioHost, owner, id }) {
      await audioHost?.cancelAiJob(id, owner);
      return undefined;
    },
    async resume({ audioHost, owner, id }) {
      const address = await ensureNodeService(audioHost, owner, "音频工坊");
      const refused = "重试音频任务失败";
      return askWorkshop(address, `api/ai/jobs/${id}/retry`, { timeout: 10_000, refused });
    },
    async remove({ audioHost, owner, id }, deleteFiles) {
      const address = await ensureNodeService(audioHost, owner, "音频工坊");
      const refused = "删除音频任务失败";
      await askWorkshop(address, `api/ai/jobs/${id}/delete`, {
        body: { deleteFiles },
        timeout: 12_000,
        refused,
      });
      return {};
    },
  },
  map: {
    id: /^[a-z0-9_-]{8,64}$/i,
    wrongId: "地图任务编号无效",
    notRunning: "地图工坊未运行",
    host: ({ mapHost }) => mapHost,
    async stop({ mapHost, owner, id }) {
      await mapHost?.cancelJob(id, owner);
      return undefined;
    },
    async resume({ mapHost, owner, id }) {
      const address = await ensureNodeService(mapHost, owner, "地图工坊");
      const refused = "重试地图任务失败";
      return askWorkshop(address, jobRoute(id, "retry"), { timeout: 10_000, refused, reasons: MAP_REASONS });
    },
    async remove({ mapHost, owner, id }, deleteFiles) {
      const address = await ensureNodeService(mapHost, owner, "地图工坊");
      await askWorkshop(address, `${jobRoute(id)}?deleteFiles=${deleteFiles ? 1 : 0}`, {
        method: "DELETE",
        body: { deleteFiles },
        timeout: 12_000,
        refused: "删除地图任务失败",
        reasons: MAP_REASONS,
      });
      return {};
    },
  },
  ui: {
    id: /^[a-z0-9_-]{8,64}$/i,
    wrongId: "UI 任务编号无效",
    notRunning: "UI工坊未运行",
    host: ({ uiHost }) => uiHost,
    async stop({ uiHost, owner, id }) {
      await uiHost?.cancelJob(id, owner);
      return undefined;
    },
    async resume({ uiHost, owner, id }) {
      const address = await ensureNodeService(uiHost, owner, "UI工坊");
      return askWorkshop(address, jobRoute(id, "resume"), { timeout: 10_000, refused: "继续 UI 任务失败" });
    },
    async remove({ uiHost, owner, id }, deleteFiles) {
      const address = await ensureNodeService(uiHost, owner, "UI工坊");
      await askWorkshop(address, `${jobRoute(id)}?deleteFiles=${deleteFiles ? 1 : 0}`, {
        method: "DELETE",
        body: { deleteFiles },
        timeout: 12_000,
        refused: "删除 UI 任务失败",
      });
      return {};
    },
  },
};

/** A workshop by the name that outside callers give; undefined for a system without tasks. */
export const workshopOf = (system: string): Workshop | undefined => entryOf(WORKSHOPS, system);

/** Whether the workshop lets its own jobs wait for a slot, so that nothing needs to wait for it here. */
export const hostSupportsNativeSlotQueue = (context: TaskContext, system: string): boolean =>
  Boolean(workshopOf(system)?.host(context)?.slotGate);

/** How far a character is, from its file or else from the runtime: a finished one must not be taken for unfinished. */
async function skeletonState({ host, owner, id }: TaskCall): Promise<string> {
  const { jobs, whole } = await readDiskSkeletonJobs(host, owner);
  const job = jobs.find((one) => one["id"] === id);
  if (job || whole) return textOf(job?.["state"]);
  const { url, token } = await ensureNodeService(host, owner, "角色工坊");
  const known = await fetchJson(`${url}${jobRoute(id, "status")}`, token).catch(() => undefined);
  const state = textOf(fieldsOf(known)["state"]);
  if (!state) throw new Error("暂时无法确认该角色是否已生成完成，请稍后再删除");
  return state;
}
