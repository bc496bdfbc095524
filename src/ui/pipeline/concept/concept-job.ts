import type { Fields } from "../../../common/fields.ts";
import type { UiHistoryEntry, UiJob, UiPage, UiWidget } from "../../contract.ts";
import type { Run, UiAccount, Workbench } from "../../host/contract.ts";
import { _syncSubpagesResult } from "../../host/subpages.ts";
import type { UiConceptParams } from "./params.ts";
import type { SubpagesProgress } from "./subpages-progress.ts";
import { REFUSALS } from "./texts.ts";

/** What a design job knows and what it has reached: from here it goes on after a stop. */
export interface ConceptMeta {
  params: UiConceptParams;
  /** The layouts that the user chose, as they were then. */
  layoutSnapshot: Fields | null;
  loginLayoutSnapshot: Fields | null;
  /** The main page's design; empty until there is one. */
  conceptDiskPath: string;
  conceptImageUrl: string;
  width: number;
  height: number;
  /** The agent's newest drawing, until it is the design: the disk may have refused that. */
  drawing?: string | undefined;
  /** Without any link to other pages. */
  mainPage?: PageDraft;
  canvasWidth?: number;
  canvasHeight?: number;
  extractedTheme?: unknown;
  panelFrameUrl?: string;
  subpagePlan?: UiSubpagePlanItem[];
  /** The pages that are still to be drawn, by their ids. */
  regenQueue?: readonly string[];
  /** What the user last wanted of the designs of the sub-pages. */
  lastConfirmSkipSplit?: boolean;
  lastSelectedSubpageIds?: readonly string[] | null;
  decomposeProgress?: SubpagesProgress;
}

/** A page besides the main page, from its plan to its layers. */
export interface UiSubpagePlanItem {
  /** That of the finished page. */
  readonly id: string;
  readonly isLoginPage?: boolean;
  readonly origLayoutPageId?: string;
  readonly moduleId: string;
  readonly name: string;
  readonly subpageKind: string;
  /** What on the main page opens it. */
  readonly triggerWidgetId: string;
  readonly triggerWidgetName: string;
  readonly displayMode: "modal" | "replace";
  /** What the user wants of it: a layout, a brief, references. */
  loginLayoutId?: string;
  loginLayoutName?: string;
  layoutId?: string;
  layoutName?: string;
  layoutWidgets: readonly unknown[] | null;
  layoutCanvasWidth?: number;
  layoutCanvasHeight?: number;
  layoutGuidePath?: string;
  prompt: string;
  referenceImageUrls?: readonly string[];
  /** Its design. */
  status: "pending" | "queued" | "running" | "ready" | "failed";
  error: string;
  conceptImageUrl: string;
  conceptDiskPath: string;
  width: number;
  height: number;
  /** The agent's newest drawing, until it is the design. */
  drawing?: string | undefined;
  /** Its layers, as they were last split. */
  decomposedPage?: PageDraft;
}

/** A page as it is put together. Saving its project makes it complete. */
export interface PageDraft extends Omit<
  UiPage,
  "backgroundHistory" | "pixelated" | "pixelBackup" | "updatedAt"
> {
  readonly backgroundHistory: Omit<UiHistoryEntry, "id">[];
  readonly widgets: UiWidget[];
}

/** Design jobs write this record themselves, and nobody else does. */
export const metaOf = (job: UiJob): ConceptMeta => job.meta as unknown as ConceptMeta;

/** A job's record for a change of what it has reached. */
export const withMeta = (job: UiJob, changes: Partial<ConceptMeta>): Pick<UiJob, "meta"> => ({
  meta: { ...job.meta, ...changes },
});

export async function loadConceptJob(
  { jobs }: Workbench,
  account: UiAccount,
  id: string,
  unknown: string = REFUSALS.unknown,
): Promise<UiJob> {
  const job = await jobs.loadJobRecord(account, id);
  if (job?.kind !== "concept") throw new Error(unknown);
  account.documents.allowAnew(job.projectId);
  return job;
}

/** The layers of the design that the job stands for now. Those of an earlier design, or of one that is being split anew,
 * count no more. */
export function mainPageOf(job: UiJob): PageDraft | undefined {
  const { mainPage, conceptImageUrl } = metaOf(job);
  const isBeforeSplit = job.step === "prepare" || job.step === "concept";
  return !isBeforeSplit && mainPage?.conceptImageUrl === conceptImageUrl ? mainPage : undefined;
}

/** The file of a design, which may have gone meanwhile. Its address holds when the user has moved the workshop's folder. */
export const designFile = (
  { assets }: UiAccount,
  { conceptDiskPath, conceptImageUrl }: Pick<ConceptMeta, "conceptDiskPath" | "conceptImageUrl">,
): string => assets.resolveLocalAssetPath(conceptImageUrl) ?? conceptDiskPath;

/** Writes a running job with its plan as it stands. */
export async function savePlan(
  { jobs }: Workbench,
  run: Run,
  changes: Partial<UiJob>,
  shown: { readonly awaiting?: boolean } = {},
): Promise<void> {
  run.goOn();
  _syncSubpagesResult(run.job, shown);
  await jobs.save(run, changes);
}
