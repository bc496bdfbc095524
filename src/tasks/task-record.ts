import { fieldsOf, textOf, type Fields } from "../common/fields.ts";
import { STYLE_MARK } from "../common/model/style-presets.ts";
import type {
  DecomposeOptions,
  TaskBucket,
  TaskRecord,
  TaskStep,
  TaskStyleConfig,
  TaskSystem,
} from "./contract.ts";

/*
 * What the five workshops' records have in common. A record is made from one job as it stands in a host's answer or
 * in a file, so every field has a default. `offline` says that the job was read from files because its host does not
 * serve the account: then nothing runs or waits, whatever the file says.
 */

export interface StepInfo {
  readonly id: string;
  readonly title: string;
  readonly description?: string;
}

const WORKSHOPS = {
  skeleton: { systemName: "角色工坊", shortTag: "角色" },
  effects: { systemName: "特效工坊", shortTag: "特效" },
  audio: { systemName: "音频工坊", shortTag: "音频" },
  map: { systemName: "地图工坊", shortTag: "地图" },
  ui: { systemName: "UI工坊", shortTag: "UI" },
} satisfies Record<TaskSystem, Pick<TaskRecord, "systemName" | "shortTag">>;

/** Like every spread, it stands at the end of a record's literal: behind one at its head, the forty fields of a record
 * would be added one by one, which takes a hundred times as long. */
export function identity(system: TaskSystem, job: Fields) {
  const id = textOf(job["id"]);
  return { key: `${system}:${id}`, system, ...WORKSHOPS[system], id };
}

/** The queue fields of a job that waits for a slot in its own workshop, or that doesn't wait. */
export const slotWait = (waiting: boolean, position: number) =>
  waiting
    ? ({
        queued: true,
        queuePosition: position,
        queueSource: "slot",
        queuedActionLabel: "等待空闲并行槽位",
      } as const)
    : ({ queued: false, queuePosition: 0, queueSource: "", queuedActionLabel: "" } as const);

/** What can be done to a job that runs or waits for a slot. */
export const slotCapabilities = (active: boolean, waiting: boolean) => ({
  canStop: active,
  canDequeue: waiting,
  canPrioritize: waiting,
  canStartNow: waiting,
  canDelete: !active && !waiting,
});

export const SLOT_WAIT_TITLE = "排队等待并行槽位";

export const bucketOf = (task: Pick<TaskRecord, "active" | "queued" | "done">): TaskBucket =>
  task.active ? "running" : task.queued ? "queued" : task.done ? "completed" : "unfinished";

/** Steps with the states that follow from the current one. */
export const stepsUpTo = (
  steps: readonly StepInfo[],
  current: number,
  job: { readonly done: boolean; readonly failed: boolean },
): TaskStep[] =>
  steps.map((step, index) => ({
    ...step,
    state:
      job.done || index < current ? "done" : index > current ? "pending" : job.failed ? "stopped" : "current",
  }));

/** The table's steps in the job's own words, when it has as many. */
export function ownSteps(table: readonly StepInfo[], steps: readonly unknown[]): readonly StepInfo[] {
  if (steps.length !== table.length) return table;
  return table.map((known, index) => {
    const own = fieldsOf(steps[index]);
    return {
      id: textOf(own["id"]) || known.id,
      title: textOf(own["title"]) || known.title,
      description: textOf(own["description"]) || (known.description ?? ""),
    };
  });
}

/** A time as milliseconds since the epoch; 0 when there is none. */
export const milliseconds = (time: unknown): number =>
  typeof time === "string" ? Date.parse(time) || 0 : typeof time === "number" && time > 0 ? time : 0;

export const firstText = (...values: readonly unknown[]): string => {
  for (const value of values) {
    const text = textOf(value);
    if (text) return text;
  }
  return "";
};

export const SKELETON_UNFINISHED_STATES: ReadonlySet<string> = new Set([
  "failed",
  "interrupted",
  "cancelled",
  "stopped",
]);
export const SKELETON_FINISHED_STATES: ReadonlySet<string> = new Set([
  "preview_pending",
  "confirmed",
  "exported",
]);
export const EFFECTS_RUNNING_STATUSES: ReadonlySet<string> = new Set([
  "starting",
  "running",
  "waiting",
  "cancelling",
  "cleaning",
]);
export const EFFECTS_ACTIVE_STATUSES: ReadonlySet<string> = new Set(["queued", ...EFFECTS_RUNNING_STATUSES]);
export const EFFECTS_UNFINISHED_STATUSES: ReadonlySet<string> = new Set(["interrupted", "failed"]);
export const AUDIO_ACTIVE_STATUSES: ReadonlySet<string> = new Set(["starting", "running"]);
export const AUDIO_UNFINISHED_STATUSES: ReadonlySet<string> = new Set(["failed", "interrupted", "cancelled"]);
/** Those of the UI workshop too. */
export const MAP_ACTIVE_STATUSES = AUDIO_ACTIVE_STATUSES;
export const MAP_UNFINISHED_STATUSES = AUDIO_UNFINISHED_STATUSES;

export const SKELETON_STATE_LABELS: Readonly<Record<string, string>> = {
  generating: "制作中",
  queued: "排队中",
  editing: "待试作装配",
  preview_pending: "待外观确认",
  confirmed: "已确认",
  exported: "已导出",
  failed: "未完成",
  interrupted: "已中断",
  cancelled: "已取消",
  stopped: "已停止",
};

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

export const AUDIO_STATUS_LABELS: Readonly<Record<string, string>> = {
  starting: "正在准备",
  running: "制作中",
  queued: "排队中",
  completed: "已完成",
  failed: "生成未完成",
  interrupted: "制作已中断",
  cancelled: "已取消",
};

/** Those of the UI workshop too. */
export const MAP_STATUS_LABELS: Readonly<Record<string, string>> = {
  starting: "正在准备",
  running: "制作中",
  queued: "排队中",
  awaiting_confirm: "待确认效果图",
  done: "已完成",
  completed: "已完成",
  failed: "生成未完成",
  interrupted: "制作已中断",
  cancelled: "已停止",
};

/** A prompt without the mark that a style preset left behind it, and that preset's id. */
export function splitStyleMark(prompt: string): { prompt: string; presetId: string } {
  const mark = STYLE_MARK.exec(prompt);
  return { prompt: (mark ? prompt.slice(0, mark.index) : prompt).trim(), presetId: mark?.[1] ?? "" };
}

export const styleConfigOf = (style: Fields, presetId = ""): TaskStyleConfig => ({
  artStyle: textOf(style["artStyle"]) || "guofeng",
  artStyleLabel: textOf(style["artStyleLabel"]),
  stylePresetId: textOf(style["stylePresetId"]) || presetId,
  renderStyle: style["renderStyle"] === "pixel" ? "pixel" : "smooth",
  coloringStyle: textOf(style["coloringStyle"]) || "cel",
  surfaceMaterial: textOf(style["surfaceMaterial"]) || "auto",
  pixelScale: Number(style["pixelScale"]) === 2 ? 2 : 3,
});

export const decomposeOptionsOf = (params: Fields): DecomposeOptions => ({
  review: Boolean(params["decomposeReview"]),
  textRenderMode: params["textRenderMode"] === "image" ? "image" : "text",
});
