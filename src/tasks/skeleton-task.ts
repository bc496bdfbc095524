import { entryOf, fieldsOf, numberOf, textOf } from "../common/fields.ts";
import type { TaskRecord } from "./contract.ts";
import {
  bucketOf,
  firstText,
  identity,
  milliseconds,
  SKELETON_FINISHED_STATES,
  SKELETON_STATE_LABELS,
  SKELETON_UNFINISHED_STATES,
  SLOT_WAIT_TITLE,
  slotCapabilities,
  slotWait,
  stepsUpTo,
} from "./task-record.ts";

export const SKELETON_STEPS = [
  { id: "prepare", title: "任务准备" },
  { id: "reference", title: "参考分析" },
  { id: "art", title: "美术生成" },
  { id: "parts", title: "拆件对齐" },
  { id: "self_check", title: "生成自检" },
  { id: "files", title: "文件校验" },
  { id: "motion", title: "动作校验" },
  { id: "seal", title: "文件封存" },
  { id: "preview", title: "预览就绪" },
] as const;

export interface SkeletonTaskOptions {
  readonly offline?: boolean;
  /** The job's folder holds its reference picture. */
  readonly hasThumb?: boolean;
  /** Jobs that wait for a slot. */
  readonly queuedIds?: ReadonlySet<string> | null | undefined;
}

/** A job of the character workshop. */
export function normalizeSkeletonTask(input: unknown, options: SkeletonTaskOptions = {}): TaskRecord {
  const job = fieldsOf(input);
  const { offline = false, hasThumb = false, queuedIds } = options;
  const own = identity("skeleton", job);
  const stored = textOf(job["state"]) || "generating";
  const waits = !offline && (queuedIds?.has(own.id) || stored === "queued");
  const state = waits
    ? "queued"
    : offline && (stored === "generating" || stored === "queued")
      ? "interrupted"
      : stored;
  const done = SKELETON_FINISHED_STATES.has(state);
  const failed = SKELETON_UNFINISHED_STATES.has(state);
  const editing = state === "editing";
  const active = !offline && state === "generating";

  const stage = textOf(job["stage"]);
  const reached = textOf(fieldsOf(job["generationProgress"])["step"]) || textOf(job["progressStep"]);
  const found = SKELETON_STEPS.findIndex(({ id }) => id === reached);
  const current = done
    ? SKELETON_STEPS.length - 1
    : editing
      ? 5
      : found >= 0
        ? found
        : stage.includes("正在按参考图")
          ? 1
          : 0;
  const title = SKELETON_STEPS[current]?.title ?? "";
  const created = milliseconds(job["createdAt"]);
  const hasFiles = typeof job["files"] === "object" && job["files"] !== null;
  const weaponPending = editing && (job["recoveryNext"] === "weapon_binding" || stage.includes("武器握点"));

  return {
    name: textOf(job["name"]) || "新角色",
    kind: "character",
    kindLabel: "角色制作",
    isSubtask: false,
    subtaskKindLabel: "",
    parentScope: null,
    subItems: [],
    status: state,
    statusLabel: entryOf(SKELETON_STATE_LABELS, state) ?? state,
    active,
    canStop: active || waits,
    canContinue: failed,
    needsAction: editing || state === "preview_pending",
    done,
    failed,
    stepNumber: current + 1,
    totalSteps: SKELETON_STEPS.length,
    stepTitle: waits ? SLOT_WAIT_TITLE : state === "preview_pending" ? "已生成完成 · 待外观确认" : title,
    stage: stage || (waits ? "并行任务已满（5/5），排队等待空位自动开始…" : title),
    error: textOf(job["error"]),
    hasPreview: hasThumb || own.id !== "",
    previewToken: firstText(job["updatedAt"], job["confirmedAt"], job["createdAt"], state),
    createdAt: typeof job["createdAt"] === "number" && created < 1e11 ? created * 1000 : created, // seconds
    bucket: bucketOf({ active, queued: waits, done }),
    actionCapabilities: {
      ...slotCapabilities(active, waits),
      canContinue: failed,
      canEnqueue: failed,
      canSkeletonPreview: editing,
      canSkeletonWeaponCurrent: weaponPending,
      canSkeletonRecover: editing || failed,
      canSkeletonConfirm: state === "preview_pending" && hasFiles,
      canDelete: !active && !waits && !done,
    },
    steps: stepsUpTo(SKELETON_STEPS, current, { done, failed }),
    skeletonMeta: { weaponPending, hasFiles },
    ...own,
    ...slotWait(waits, numberOf(job["queuePosition"])),
  };
}
