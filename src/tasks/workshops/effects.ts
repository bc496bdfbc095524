/*
 * Turns the jobs of the effects workshop into the client's task records and carries the client's
 * steps on them to the workshop's service. Listing asks the service when it has a live address and
 * otherwise reads studio.json from the disk; both ways lead through normalizeEffectsTask, which
 * derives state, labels and permitted actions. Stop, resume, remove and the two queued steps first
 * open a session, which yields the address and headers for the request. The host's queuedJobIds is
 * shared state: while the service is live, a job in it counts as queued whatever its own status
 * says.
 */
import path from "node:path";
import { entryOf, fieldsOf, firstText, listOf, numberOf, textOf, type Fields } from "../../common/fields.ts";
import { withoutRetried } from "../../common/model/retried.ts";
import { isInside } from "../../common/ordinary-path.ts";
import type { EffectsTaskHost, TaskOperationResult, TaskRecord, TaskStep } from "../contract.ts";
import { bucketOf, identity, milliseconds } from "../task-record.ts";
import { documents, NO_JOBS, type JobsRead } from "./job-files.ts";
import { picture } from "./media-files.ts";
import {
  askWorkshop,
  ensureNodeService,
  fetchJson,
  jobRoute,
  listed,
  liveAddress,
  WorkshopRefusal,
  type Address,
} from "./session.ts";
import type { StepCall, TaskCall, Workshop } from "./workshop.ts";

/** What the client knows of the effects workshop's tasks. */
export const effects: Workshop = {
  id: /^[0-9a-f-]{8,64}$/i,
  wrongId: "特效任务编号无效",
  notRunning: "特效工坊未运行",
  host: ({ effectsHost }) => effectsHost,
  running: ({ effectsHost }) => (effectsHost?.turns.size ?? 0) + (effectsHost?.startingTurns.size ?? 0),

  async tasks({ effectsHost, owner }) {
    const live = liveAddress(effectsHost, owner);
    const queuedIds = live ? effectsHost?.queuedJobIds : undefined;
    const { jobs, ...read } = live
      ? await listed(live, EFFECTS_BOOTSTRAP)
      : await readDiskEffectsJobs(effectsHost, owner);
    // Tells withoutRetried which jobs are still at work. Without a live service none is, whatever
    // status the file kept.
    const goesOn = (job: Fields) =>
      Boolean(live) &&
      (EFFECTS_ACTIVE_STATUSES.has(textOf(job.status)) || queuedIds?.has(textOf(job.id)) === true);
    // Counts slot waits and the workshop's own queue together, in list order: a slot wait, a
    // finished job and a native wait give #1, no number and #2.
    let place = 0;
    const tasks = withoutRetried(jobs, goesOn).map((job) => {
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
    return { tasks, ...read };
  },

  route: jobRoute,
  stored: ({ effectsHost, owner }) => readDiskEffectsJobs(effectsHost, owner),
  record: (job, { effectsHost }, offline) =>
    normalizeEffectsTask(job, { offline, queuedIds: effectsHost?.queuedJobIds }),

  async media({ effectsHost, owner, id }) {
    if (!effectsHost) return undefined;
    const root = effectsHost.userDirectory(owner);
    const { jobs } = await readDiskEffectsJobs(effectsHost, owner);
    const result = textOf(jobs.find((job) => textOf(job.id) === id)?.resultId);
    const finished = result && effectsHost.outputPath(owner).directory;
    const folders = [path.join(root, "data", "jobs", id), path.join(root, "jobs", id)];
    // The result's folder goes first, as the loop ends at the first folder with a picture. A
    // resultId such as "../x", which leads out of the output directory, adds no folder.
    if (finished && isInside(finished, path.join(finished, result)))
      folders.unshift(path.join(finished, result));
    for (const folder of folders) {
      const names = ["preview.webp", "preview.gif", "preview.png", "atlas.png", "sheet.png"];
      const found = await picture(
        folder,
        names.map((name) => path.join(folder, name)),
      );
      if (found) return found;
    }
    return undefined;
  },

  async stop(task, unqueue) {
    const { address, headers } = await ensureEffectsSession(task);
    const refused = "停止特效任务失败";
    try {
      await askWorkshop(address, jobRoute(task.id, "cancel"), { headers, timeout: 10_000, refused });
    } catch (error) {
      // The runtime knows nothing of a job whose turn still waits for a slot.
      if (error instanceof WorkshopRefusal && unqueue()) return { ok: true, stopped: true, dequeued: true };
      // Any failure other than a refusal ends here without unqueue being called, so the task's
      // place in the queue is left alone.
      throw error;
    }
    return undefined;
  },
  async resume(task) {
    const { address, headers, boot } = await ensureEffectsSession(task);
    // The choice rests on the job as the service has just reported it, not on a stored record. A
    // job that is missing there goes to retry.
    const job = listOf(boot.jobs)
      .map(fieldsOf)
      .find((one) => textOf(one.id) === task.id);
    const route = jobRoute(task.id, job && isRepairable(job) ? "repair" : "retry");
    return askWorkshop(address, route, { headers, timeout: 10_000, refused: "继续特效任务失败" });
  },
  async remove(task, deleteFiles) {
    const { address, headers } = await ensureEffectsSession(task);
    await askWorkshop(address, `${jobRoute(task.id)}?deleteFiles=${deleteFiles}`, {
      method: "DELETE",
      headers,
      body: { deleteFiles },
      timeout: 12_000,
      refused: "删除特效任务失败",
    });
    return {};
  },

  steps: {
    effects_repair: {
      queueLabel: "智能修复续跑",
      run: (task) => restart(task, "repair", "已启动特效智能修复续跑"),
    },
    effects_retry: {
      queueLabel: "重新生成特效",
      run: (task) => restart(task, "retry", "已重新启动特效制作"),
    },
  },
};

export const EFFECTS_RUNNING_STATUSES: ReadonlySet<string> = new Set([
  "starting",
  "running",
  "waiting",
  "cancelling",
  "cleaning",
]);

/**
 * Adds the wait in the queue to the running states. Offline, each of these is shown as
 * interrupted, since no service is there to go on with it.
 */
export const EFFECTS_ACTIVE_STATUSES: ReadonlySet<string> = new Set(["queued", ...EFFECTS_RUNNING_STATUSES]);

export const EFFECTS_UNFINISHED_STATUSES: ReadonlySet<string> = new Set(["interrupted", "failed"]);

export const EFFECTS_STATUS_LABELS: Readonly<Record<string, string>> = {
  queued: "排队中",
  starting: "正在准备",
  running: "制作中",
  waiting: "等待处理",
  cancelling: "正在取消",
  cleaning: "正在清理",
  completed: "已完成",
  failed: "制作未完成",
  interrupted: "制作已中断",
  cancelled: "已取消",
};

export interface EffectsTaskOptions {
  readonly offline?: boolean;
  /** Jobs that wait for a slot. */
  readonly queuedIds?: ReadonlySet<string> | null | undefined;
}

/** Whether a failed effect can go on from the files that its run left. */
const isRepairable = (job: Readonly<Record<string, unknown>>): boolean =>
  fieldsOf(job.diagnosis).canRepair === true && Boolean(fieldsOf(job.recovery).files);

/** A job of the effects workshop, whose runtime reports steps and progress itself. */
export function normalizeEffectsTask(input: unknown, options: EffectsTaskOptions = {}): TaskRecord {
  const job = fieldsOf(input);
  const { offline = false, queuedIds } = options;
  const own = identity("effects", job);
  // A wait for a slot outweighs the job's own status: a failed job that is queued for another run
  // reads as queued. A job without a status counts as running.
  const stored = !offline && queuedIds?.has(own.id) ? "queued" : textOf(job.status) || "running";
  // Offline, a stored "running" becomes "interrupted", which makes failed true and, without a
  // resultId, lets the user continue the job.
  const status = offline && EFFECTS_ACTIVE_STATUSES.has(stored) ? "interrupted" : stored;
  const waits = !offline && status === "queued";
  const active = !offline && EFFECTS_RUNNING_STATUSES.has(status);
  const done = status === "completed";
  const failed = EFFECTS_UNFINISHED_STATUSES.has(status) || status === "cancelled";
  const canContinue = failed && !job.resultId;
  // A job that is being cancelled or cleaned up is still active, but it can't be stopped again,
  // nor deleted until that is over.
  const ending = status === "cleaning" || status === "cancelling";
  const hasRecovery = Boolean(fieldsOf(job.recovery).files);

  const workflow = fieldsOf(job.workflow);
  const steps = listOf(workflow.steps).map((entry) => {
    const step = fieldsOf(entry);
    return {
      id: textOf(step.id),
      title: textOf(step.title),
      description: textOf(step.description),
      state: (textOf(step.state) || "pending") as TaskStep["state"], // the runtime's own word passes
    };
  });
  // Falls back on the number of listed steps and then on 5, so the total is not 0. The step number
  // below is held between 1 and this total: 9 of 5 becomes 5, and 0 becomes 1.
  const totalSteps = numberOf(workflow.totalSteps) || steps.length || 5;
  const progress = textOf(workflow.title);
  const label = entryOf(EFFECTS_STATUS_LABELS, status);
  const batch = textOf(job.batchId);

  // While the job is active, the workflow's own title goes before the fixed label. The identity is
  // spread last, so its fields win over any of the same name.
  return {
    name: textOf(job.name) || "新特效",
    kind: textOf(job.category) || "effect",
    kindLabel: "游戏特效",
    isSubtask: false,
    subtaskKindLabel: "",
    parentScope: batch
      ? {
          id: `batch-${batch}`,
          name: `特效连抽批次 · ${batch.slice(0, 6)}`,
          type: "effects-batch",
          typeLabel: "特效批次",
        }
      : null,
    subItems: [],
    status,
    statusLabel: (active && progress) || label || progress || "制作中",
    active,
    queued: waits,
    queuePosition: 0,
    queueSource: waits ? "native" : "",
    queuedActionLabel: waits ? "工坊队列等待执行" : "",
    canStop: (active || waits) && !ending,
    canContinue,
    needsAction: status === "waiting",
    done,
    failed,
    stepNumber: Math.min(Math.max(numberOf(workflow.stepNumber, 1), 1), totalSteps),
    totalSteps,
    stepTitle: waits ? "排队等待制作槽位" : (active && progress) || label || "制作中",
    stage: textOf(workflow.description),
    error: textOf(job.error),
    hasPreview: Boolean(job.resultId) || Boolean(job.previewUrl) || hasRecovery,
    previewToken: firstText(job.updatedAt, job.createdAt, status),
    createdAt: milliseconds(job.createdAt),
    bucket: bucketOf({ active, queued: waits, done }),
    actionCapabilities: {
      canStop: active && !ending,
      canDequeue: waits,
      canContinue,
      canEnqueue: canContinue,
      canEffectsRetry: canContinue,
      canEffectsRepair: canContinue && isRepairable(job),
      canDelete: !active && !waits,
    },
    steps,
    hasRecovery,
    ...own,
  };
}

async function readDiskEffectsJobs(
  host: EffectsTaskHost | undefined,
  owner: string | undefined,
): Promise<JobsRead> {
  // Without a host or an account the answer is an empty list that counts as whole, not a failed
  // read.
  if (!host || !owner) return NO_JOBS;
  const file = path.join(host.userDirectory(owner), "data", "studio.json");
  const { facts, whole } = await documents.read(file, [file]);
  return { jobs: listOf(facts.get(file)?.jobs).map(fieldsOf), whole };
}

async function restart(task: StepCall, route: string, message: string): Promise<TaskOperationResult> {
  // Room is checked before the session is opened, so a failed check sends no request.
  task.assertRoom();
  const { address, headers } = await ensureEffectsSession(task);
  await askWorkshop(address, jobRoute(task.id, route), {
    headers,
    timeout: 12_000,
    refused: "特效任务操作失败",
  });
  // Comes after the request on purpose: when askWorkshop throws, the task keeps its place in the
  // queue.
  task.dequeue();
  return { ok: true, continued: true, message };
}

/**
 * Has no slash in front, as it is appended directly to an address that has to end in one.
 */
const EFFECTS_BOOTSTRAP = "api/bootstrap?view=shell&scope=none";

interface EffectsSession {
  readonly address: Address;
  readonly headers: Readonly<Record<string, string>>;
  /** The runtime's own overview, with its jobs. */
  readonly boot: Fields;
}

/**
 * Each call fetches the overview anew, since nothing here keeps a session. The address's token
 * opens the overview; the token inside the overview then goes into X-Studio-Token for the step
 * that follows, and the header is left out when there is none.
 */
async function ensureEffectsSession(task: TaskCall): Promise<EffectsSession> {
  const address = await ensureNodeService(task.effectsHost, task, "特效工坊");
  const boot = fieldsOf(await fetchJson(`${address.url}${EFFECTS_BOOTSTRAP}`, address.token, 8000));
  const studio = textOf(boot.token);
  return { address, headers: studio ? { "X-Studio-Token": studio } : {}, boot };
}
