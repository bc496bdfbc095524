import type { UiJobKind, UiJobStatus, UiJobView } from "../contract.ts";

/** The jobs that belong to an open document; the library doesn't list them. */
export const EDITOR_JOB_KIND_LABEL: Readonly<Record<Exclude<UiJobKind, "concept">, string>> = {
  screen: "重绘页效",
  split_page: "页面拆件",
  edit_part: "部件精修",
  split_widget: "细拆部件",
  icon: "重生图标",
  wordart: "图片文字",
};

export const TASK_KIND_LABELS: Readonly<Record<UiJobKind, string>> = {
  concept: "设计 UI · 拆件",
  screen: "重绘页面效果",
  split_page: "页面拆件",
  edit_part: "精修部件原图",
  split_widget: "细拆原子部件",
  icon: "单图标重绘",
  wordart: "图片文字",
};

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
