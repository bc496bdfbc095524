import { entryOf, exactText, fieldsOf, isFields, listOf, textOf, type Fields } from "../../common/fields.ts";
import type { HeldJob } from "../../hosting/job-store.ts";
import type { UiJob, UiJobKind, UiJobView } from "../contract.ts";
import { EDITOR_JOBS } from "../model/job-kinds.ts";
import { now } from "../model/values.ts";
import type { ResumeArgs } from "./contract.ts";
import { computeUiJobProgress } from "./job-steps.ts";
import { _sanitizeIdleSubpagePlan } from "./subpages.ts";

const LOG_ENTRIES = 40;
const LIVE_OUTPUT = 1500;

/** A job in this process. */
export interface LiveJob extends UiJob, HeldJob {
  readonly id: string;
  readonly createdAt: string;
  status: UiJob["status"];
  stage: string;
  queuePosition: number;
  _resumeStage: string;
}

/** What `job.json` holds, in the order that people read it. */
export const recordOf = (job: UiJob): UiJob => ({
  id: job.id,
  kind: job.kind,
  projectId: job.projectId,
  pageId: job.pageId,
  widgetId: job.widgetId,
  name: job.name,
  subtitle: job.subtitle,
  status: job.status,
  queuePosition: job.queuePosition,
  step: job.step,
  stage: job.stage,
  liveOutput: job.liveOutput,
  logs: job.logs,
  error: job.error,
  previewUrl: job.previewUrl,
  result: job.result,
  meta: job.meta,
  cancelled: job.cancelled,
  createdAt: job.createdAt,
  updatedAt: job.updatedAt,
});

/** The record in a file, which older clients and agents may have written. */
export function parseRecord(document: unknown): UiJob | undefined {
  if (!isFields(document) || !document.id) return undefined;
  const text = (name: string) => textOf(document[name]);
  const record = (name: string) => (isFields(document[name]) ? document[name] : undefined);
  const job: UiJob = {
    id: text("id"),
    kind: (text("kind") || "concept") as UiJobKind,
    projectId: text("projectId"),
    pageId: text("pageId"),
    widgetId: text("widgetId"),
    name: text("name"),
    subtitle: text("subtitle"),
    status: (text("status") || "interrupted") as UiJob["status"],
    queuePosition: Number(document.queuePosition) || 0,
    step: text("step"),
    stage: text("stage"),
    liveOutput: text("liveOutput"),
    logs: listOf(document.logs).filter(isFields) as unknown as UiJob["logs"],
    error: exactText(document.error) ?? null,
    previewUrl: exactText(document.previewUrl) ?? null,
    result: record("result") ?? null,
    meta: record("meta") ?? {},
    cancelled: document.cancelled === true,
    createdAt: text("createdAt"),
    updatedAt: text("updatedAt"),
  };
  _sanitizeIdleSubpagePlan(job);
  return job;
}

/** Notes what the job says now, unless it has just said so. */
export function appendJobLog(job: UiJob, said: string = job.error || job.stage): void {
  const text = said.replaceAll(/\s+/g, " ").trim().slice(0, 260);
  const last = job.logs.at(-1);
  if (!text || (last?.text === text && last.step === job.step)) return;
  job.logs = [...job.logs, { time: now(), step: job.step, status: job.status, text }].slice(-LOG_ENTRIES);
}

const canRestart: ReadonlySet<string> = new Set(["interrupted", "failed", "cancelled"]);

export const publicJob = (job: UiJob): UiJobView => ({
  id: job.id,
  kind: job.kind,
  projectId: job.projectId,
  pageId: job.pageId,
  widgetId: job.widgetId,
  name: job.name || "UI 制作任务",
  subtitle: job.subtitle,
  status: job.status,
  queuePosition: job.queuePosition,
  canContinue: canRestart.has(job.status) && (job.kind === "concept" || resumeArgs(job) !== undefined),
  ...computeUiJobProgress(job),
  stage: job.stage,
  liveOutput: job.liveOutput.slice(-LIVE_OUTPUT),
  logs: job.logs.slice(-LOG_ENTRIES),
  error: job.error ?? "",
  previewUrl: job.previewUrl,
  result: job.result,
  decomposeProgress: isFields(job.meta.decomposeProgress) ? job.meta.decomposeProgress : null,
  createdAt: job.createdAt,
  updatedAt: job.updatedAt,
});

/** How an editor's job is started again: as it was, or as far as an older record tells. */
export function resumeArgs(job: UiJob): ResumeArgs | undefined {
  const { method, args } = fieldsOf(job.meta.resumeArgs);
  const plan = _fallbackResumeArgs(job);
  if (!plan || !method) return plan;
  return method === plan.method ? { ...plan, args: fieldsOf(args) } : undefined;
}

function _fallbackResumeArgs(job: UiJob): ResumeArgs | undefined {
  const row = entryOf(EDITOR_JOBS, job.kind);
  if (!row) return undefined;
  const known: Fields = Object.fromEntries(row.wishes.map((name) => [name, textOf(job.meta[name])]));
  return {
    method: row.method,
    args: {
      pageId: job.pageId,
      ...(job.kind !== "split_page" && job.kind !== "screen" && { widgetId: job.widgetId }),
      ...known,
      ...(job.kind === "edit_part" && {
        mode: known.mode || "custom",
        clearTextOverlay: Boolean(job.meta.clearTextOverlay),
      }),
    },
  };
}
