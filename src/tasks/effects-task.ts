import { entryOf, fieldsOf, listOf, numberOf, textOf } from "../common/fields.ts";
import type { TaskRecord, TaskStep } from "./contract.ts";
import {
  bucketOf,
  EFFECTS_ACTIVE_STATUSES,
  EFFECTS_RUNNING_STATUSES,
  EFFECTS_STATUS_LABELS,
  EFFECTS_UNFINISHED_STATUSES,
  firstText,
  identity,
  milliseconds,
} from "./task-record.ts";

export interface EffectsTaskOptions {
  readonly offline?: boolean;
  /** Jobs that wait for a slot. */
  readonly queuedIds?: ReadonlySet<string> | null | undefined;
}

/** Whether a failed effect can go on from the files that its run left. */
export const isRepairable = (job: Readonly<Record<string, unknown>>): boolean =>
  fieldsOf(job["diagnosis"])["canRepair"] === true && Boolean(fieldsOf(job["recovery"])["files"]);

/** A job of the effects workshop, whose runtime reports steps and progress itself. */
export function normalizeEffectsTask(input: unknown, options: EffectsTaskOptions = {}): TaskRecord {
  const job = fieldsOf(input);
  const { offline = false, queuedIds } = options;
  const own = identity("effects", job);
  const stored = !offline && queuedIds?.has(own.id) ? "queued" : textOf(job["status"]) || "running";
  const status = offline && EFFECTS_ACTIVE_STATUSES.has(stored) ? "interrupted" : stored;
  const waits = !offline && status === "queued";
  const active = !offline && EFFECTS_RUNNING_STATUSES.has(status);
  const done = status === "completed";
  const failed = EFFECTS_UNFINISHED_STATUSES.has(status) || status === "cancelled";
  const canContinue = failed && !job["resultId"];
  const ending = status === "cleaning" || status === "cancelling";
  const hasRecovery = Boolean(fieldsOf(job["recovery"])["files"]);

  const workflow = fieldsOf(job["workflow"]);
  const steps = listOf(workflow["steps"]).map((entry) => {
    const step = fieldsOf(entry);
    return {
      id: textOf(step["id"]),
      title: textOf(step["title"]),
      description: textOf(step["description"]),
      state: (textOf(step["state"]) || "pending") as TaskStep["state"], // the runtime's own word passes
    };
  });
  const totalSteps = numberOf(workflow["totalSteps"]) || steps.length || 5;
  const progress = textOf(workflow["title"]);
  const label = entryOf(EFFECTS_STATUS_LABELS, status);
  const batch = textOf(job["batchId"]);

  return {
    name: textOf(job["name"]) || "新特效",
    kind: textOf(job["category"]) || "effect",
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
    stepNumber: Math.min(Math.max(numberOf(workflow["stepNumber"], 1), 1), totalSteps),
    totalSteps,
    stepTitle: waits ? "排队等待制作槽位" : (active && progress) || label || "制作中",
    stage: textOf(workflow["description"]),
    error: textOf(job["error"]),
    hasPreview: Boolean(job["resultId"]) || Boolean(job["previewUrl"]) || hasRecovery,
    previewToken: firstText(job["updatedAt"], job["createdAt"], status),
    createdAt: milliseconds(job["createdAt"]),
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
