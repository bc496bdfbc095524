import type { UiJobStatus, UiJobView } from "../contract.ts";
import { EDITOR_JOB_KIND_LABEL } from "../model/job-kinds.ts";

export const TASK_STATUS_LABELS: Readonly<Record<UiJobStatus, string>> = {
  queued: "排队中",
  starting: "启动中",
  running: "制作中",
  awaiting_confirm: "待确认主设计图",
  awaiting_subpages_confirm: "待确认子界面设计图",
  done: "已完成",
  failed: "失败",
  cancelled: "已停止",
  interrupted: "已中断",
};

export const editorJobLabel = ({ kind }: Pick<UiJobView, "kind">): string =>
  kind === "concept" ? "任务" : EDITOR_JOB_KIND_LABEL[kind];

/** Whether it belongs to an open document; the library doesn't list those. */
export const isEditorJob = ({ kind }: Pick<UiJobView, "kind">): boolean =>
  Object.hasOwn(EDITOR_JOB_KIND_LABEL, kind);

/** It works, or waits for its turn. */
export const isEditorJobActive = ({ status }: Pick<UiJobView, "status">): boolean =>
  status === "queued" || status === "starting" || status === "running";

/** A design waits for the user's yes. */
export const isAwaitingConfirm = ({ status }: Pick<UiJobView, "status">): boolean =>
  status === "awaiting_confirm" || status === "awaiting_subpages_confirm";

/** A design that couldn't be taken apart, or its further pages: that can be tried again, or they are opened as they are. */
export const isSplitOver = ({ canContinue, step }: Pick<UiJobView, "canContinue" | "step">): boolean =>
  canContinue && (step === "decompose" || step === "subpages_decompose");

export const isEditorJobInProgress = (job: Pick<UiJobView, "status" | "canContinue">): boolean =>
  isEditorJobActive(job) || isAwaitingConfirm(job) || job.status === "interrupted" || job.canContinue;

/** The local time of day; "—" for what is no time. */
export function formatClockTime(iso: string | undefined): string {
  const time = new Date(iso ?? "");
  return Number.isNaN(time.getTime())
    ? "—"
    : [time.getHours(), time.getMinutes(), time.getSeconds()]
        .map((part) => String(part).padStart(2, "0"))
        .join(":");
}
