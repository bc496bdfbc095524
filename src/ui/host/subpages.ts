import { fieldsOf, listOf, numberOf, textOf } from "../../common/fields.ts";
import { isRunning } from "../../hosting/job-store.ts";
import type { UiJob } from "../contract.ts";

/** An entry of a design job's plan: one page besides the main page. */
type PlanItem = Record<string, unknown>;

const itemsOf = (list: unknown): readonly PlanItem[] => listOf(list) as readonly PlanItem[];

/** The plan as pages and the task tray see it. */
export function _publicSubpagesList(plan: unknown, queue: unknown): readonly object[] {
  const items = itemsOf(plan);
  // The first is as good as being drawn while it is still in the queue.
  const isDrawn = (id: unknown) => items.some((item) => item.id === id && item.status === "running");
  const waiting = listOf(queue).filter((id) => !isDrawn(id));
  return items.map((item) => ({
    id: textOf(item.id),
    isLoginPage: Boolean(item.isLoginPage),
    loginLayoutId: textOf(item.loginLayoutId),
    loginLayoutName: textOf(item.loginLayoutName),
    layoutId: textOf(item.layoutId),
    layoutName: textOf(item.layoutName),
    subpageKind: textOf(item.subpageKind),
    moduleId: textOf(item.moduleId),
    name: textOf(item.name) || "子页面",
    triggerWidgetId: textOf(item.triggerWidgetId),
    triggerWidgetName: textOf(item.triggerWidgetName),
    displayMode: textOf(item.displayMode) || "modal",
    conceptImageUrl: textOf(item.conceptImageUrl),
    prompt: textOf(item.prompt),
    referenceImageUrls: listOf(item.referenceImageUrls),
    width: numberOf(item.width),
    height: numberOf(item.height),
    status: textOf(item.status) || "pending",
    queuePosition: waiting.indexOf(item.id) + 1,
    error: textOf(item.error),
  }));
}

/** Has the job's result show the plan as it stands. */
export function _syncSubpagesResult(job: UiJob, { awaiting = false } = {}): void {
  const { subpagePlan, regenQueue, params, conceptImageUrl } = job.meta;
  job.result = {
    ...job.result,
    projectId: job.projectId,
    awaitingSubpagesConfirm: awaiting,
    mainConceptImageUrl: textOf(conceptImageUrl),
    subpages: _publicSubpagesList(subpagePlan, regenQueue),
    params: fieldsOf(params),
  };
}

/** Nothing of the plan is drawn or waits any more. Answers whether anything was. */
export function restSubpages(job: UiJob): boolean {
  const { meta, result } = job;
  const isQueued = listOf(meta.regenQueue).length > 0;
  if (isQueued) meta.regenQueue = [];
  const planned = restAll(meta.subpagePlan, {});
  const shown = restAll(result?.subpages, { queuePosition: 0 });
  return isQueued || planned || shown;
}

function restAll(items: unknown, more: object): boolean {
  const busy = itemsOf(items).filter(({ status }) => status === "running" || status === "queued");
  for (const item of busy)
    Object.assign(item, { status: item.conceptImageUrl ? "ready" : "pending", ...more });
  return busy.length > 0;
}

/** Corrects the plan of a job that rests. An interrupted one keeps its marks: they show where it goes on. */
export const _sanitizeIdleSubpagePlan = (job: UiJob | undefined): boolean =>
  job !== undefined && !isRunning(job) && job.status !== "interrupted" && restSubpages(job);
