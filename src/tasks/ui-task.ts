import { entryOf, fieldsOf, listOf, numberOf, textOf, type Fields } from "../common/fields.ts";
import type { TaskRecord, TaskStep, TaskSubItem } from "./contract.ts";
import {
  bucketOf,
  decomposeOptionsOf,
  firstText,
  identity,
  MAP_ACTIVE_STATUSES,
  MAP_STATUS_LABELS,
  MAP_UNFINISHED_STATUSES,
  milliseconds,
  SLOT_WAIT_TITLE,
  slotCapabilities,
  slotWait,
  splitStyleMark,
  styleConfigOf,
} from "./task-record.ts";

const UI_KIND_LABELS: Readonly<Record<string, string>> = {
  concept: "全套界面设计",
  screen: "重绘页面",
  split_page: "页面拆件",
  icon: "单图标重绘",
  wordart: "艺术图片字",
  edit_part: "精修部件",
  split_widget: "细拆部件",
};

/** Kinds that work on a part of a project that exists. */
const UI_SUBTASK_KINDS = new Set(["screen", "split_page", "icon", "wordart", "edit_part", "split_widget"]);

/** The names in one UI project. */
export interface UiProjectNames {
  readonly id: string;
  readonly name: string;
  readonly pages: readonly {
    readonly id: string;
    readonly name: string;
    /** Names by widget id. */
    readonly widgets: ReadonlyMap<string, string>;
  }[];
}

export interface UiTaskOptions {
  readonly offline?: boolean;
  readonly uiProjectMap?: ReadonlyMap<string, UiProjectNames> | undefined;
}

/** The addresses under which a UI job names its pictures, best first. */
export function uiPreviewAddresses(job: Fields): string[] {
  const result = fieldsOf(job["result"]);
  return [
    job["previewUrl"],
    fieldsOf(job["meta"])["conceptImageUrl"],
    result["conceptImageUrl"],
    result["cleanBackgroundUrl"],
    result["backgroundUrl"],
    result["iconUrl"],
    result["textImageUrl"],
    result["spriteUrl"],
  ]
    .map(textOf)
    .filter((address) => address !== "");
}

/** A job of the UI workshop, which reports steps and progress itself. */
export function normalizeUiTask(input: unknown, options: UiTaskOptions = {}): TaskRecord {
  const job = fieldsOf(input);
  const { offline = false, uiProjectMap } = options;
  const stored = textOf(job["status"]);
  const halted = offline && (MAP_ACTIVE_STATUSES.has(stored) || stored === "queued");
  const status = halted ? "interrupted" : stored || "running";
  const waits = !offline && status === "queued";
  const active = !offline && MAP_ACTIVE_STATUSES.has(status);
  const awaitingMain = status === "awaiting_confirm";
  const awaitingPages = status === "awaiting_subpages_confirm";
  const awaiting = awaitingMain || awaitingPages;
  const done = status === "done" || status === "completed";
  const failed = MAP_UNFINISHED_STATUSES.has(status);

  const kind = textOf(job["kind"]) || "concept";
  const kindLabel = entryOf(UI_KIND_LABELS, kind);
  const isSubtask = UI_SUBTASK_KINDS.has(kind);
  const meta = fieldsOf(job["meta"]);
  const params = fieldsOf(meta["params"]);
  const subItems = subPages(job, meta, active);
  const canContinue =
    Boolean(job["canContinue"]) ||
    (failed && (kind === "concept" || isSubtask || Boolean(fieldsOf(meta["resumeArgs"])["method"])));

  const steps = listOf(job["steps"]).map(fieldsOf) as unknown as readonly TaskStep[]; // the UI host's own
  const totalSteps = numberOf(job["totalSteps"]) || steps.length || 6;
  const step = numberOf(job["stepNumber"]) || (awaitingPages ? 4 : awaitingMain ? 2 : 1);

  return {
    name: textOf(job["name"]) || "UI 制作任务",
    subtitle: textOf(job["subtitle"]),
    kind,
    kindLabel: kindLabel ?? "UI 任务",
    isSubtask,
    subtaskKindLabel: isSubtask ? (kindLabel ?? "界面子任务") : "",
    parentScope: parentScope(job, kind, uiProjectMap),
    subItems,
    status,
    statusLabel: awaitingMain
      ? "待确认主设计图"
      : awaitingPages
        ? "待确认子界面设计图"
        : (entryOf(MAP_STATUS_LABELS, status) ?? status),
    active,
    canStop: active || waits,
    canContinue,
    needsAction: awaiting,
    done,
    failed,
    stepNumber: Math.min(Math.max(step, 1), totalSteps),
    totalSteps,
    stepTitle: waits
      ? SLOT_WAIT_TITLE
      : awaitingMain
        ? "等待确认主界面设计图"
        : awaitingPages
          ? "等待确认子界面设计图列表"
          : textOf(job["stepTitle"]) || "制作中",
    stage: textOf(job["stage"]),
    error: textOf(job["error"]),
    hasPreview: uiPreviewAddresses(job).length > 0,
    previewToken: firstText(job["updatedAt"], job["createdAt"], status),
    createdAt: milliseconds(job["createdAt"]),
    bucket: bucketOf({ active, queued: waits, done }),
    actionCapabilities: {
      ...slotCapabilities(active, waits),
      canContinue,
      canEnqueue: canContinue || awaiting,
      canConfirmConcept: awaitingMain,
      canSkipSplitConfirm: awaiting,
      canRegenConcept: awaitingMain || (canContinue && kind === "concept"),
      canConfirmSubpages: awaitingPages,
      canManageSubpages: awaitingPages || (active && kind === "concept" && subItems.length > 0),
    },
    steps,
    projectId: textOf(job["projectId"]),
    pageId: textOf(job["pageId"]),
    widgetId: textOf(job["widgetId"]),
    prompt: splitStyleMark(firstText(params["prompt"], meta["prompt"], meta["iconPrompt"])).prompt,
    stylePrompt: firstText(params["stylePrompt"], meta["styleHint"]),
    styleConfig: styleConfigOf(params),
    decomposeOptions: decomposeOptionsOf(params),
    ...identity("ui", job),
    ...slotWait(waits, numberOf(job["queuePosition"])),
  };
}

function parentScope(
  job: Fields,
  kind: string,
  projects: ReadonlyMap<string, UiProjectNames> | undefined,
): TaskRecord["parentScope"] {
  const id = textOf(job["projectId"]) || textOf(fieldsOf(job["result"])["projectId"]);
  if (!id) return null;
  const meta = fieldsOf(job["meta"]);
  const pageId = textOf(job["pageId"]);
  const widgetId = textOf(job["widgetId"]);
  const project = projects?.get(id);
  const page = project?.pages.find((one) => one.id === pageId);
  return {
    id,
    name:
      project?.name ||
      firstText(fieldsOf(meta["params"])["name"], kind === "concept" && job["name"]) ||
      "UI 界面工程",
    type: "ui-project",
    typeLabel: "UI 工程",
    pageId,
    pageName: page?.name || textOf(meta["pageName"]),
    widgetId,
    widgetName: page?.widgets.get(widgetId) || textOf(meta["widgetName"]),
  };
}

/** The sub-pages of a design, with how far each is drawn and taken apart. */
function subPages(job: Fields, meta: Fields, active: boolean): TaskSubItem[] {
  const pages = fieldsOf(job["result"])["subpages"] ?? meta["subpagePlan"];
  const progress = fieldsOf(job["decomposeProgress"] ?? meta["decomposeProgress"]);
  const split = new Set(listOf(progress["doneIds"]).map(textOf));
  const splitting =
    active && job["step"] === "subpages_decompose" ? textOf(progress["currentId"]) : undefined;
  return listOf(pages).map((entry) => {
    const page = fieldsOf(entry);
    const id = textOf(page["id"]);
    const drawn = Boolean(page["conceptImageUrl"]);
    const queuePosition = numberOf(page["queuePosition"]);
    const own = textOf(page["status"]) || "pending";
    const stale = !active && (own === "running" || own === "queued"); // its drawing ended with the job
    const status = stale ? (drawn ? "ready" : "pending") : own;
    const [shown, statusLabel] =
      splitting && id === splitting
        ? ["running", "拆件中"]
        : split.has(id)
          ? ["done", "已拆件"]
          : status === "running"
            ? [status, "绘制中"]
            : status === "queued"
              ? [status, `排队 #${queuePosition || 1}`]
              : drawn
                ? [status, "已出图"]
                : [status, status === "failed" ? "失败" : "待生成"];
    return {
      id,
      name: textOf(page["name"]) || "子界面",
      status: shown,
      statusLabel,
      queuePosition,
      hasPreview: drawn || Boolean(page["conceptDiskPath"]),
      previewKey: `subpage:${id}`,
      error: textOf(page["error"]),
    };
  });
}
