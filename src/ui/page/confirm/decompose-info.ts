// How far the sub-pages' designs have been taken apart.
import { entryOf, fieldsOf, listOf, numberOf, textOf, type Fields } from "../../../common/fields.ts";
import type { UiJobView } from "../../contract.ts";
import { subpagesOf, type Subpage } from "../concept-job.ts";
import { isEditorJobActive } from "../job-words.ts";

export type SplitState = "done" | "current" | "pending" | "stopped";

export interface ReviewResult {
  readonly passed: boolean;
  readonly score: number;
}

export interface DecomposeInfo {
  /** The pages that are taken apart, in their order. */
  readonly pages: readonly { readonly id: string; readonly name: string; readonly state: SplitState }[];
  readonly doneCount: number;
  readonly current: Pick<Subpage, "id" | "name"> | undefined;
  /** Of the current page, from 0 to 1. */
  readonly fraction: number;
  readonly percent: number;
  readonly finished: boolean;
  readonly isRunning: boolean;
  readonly phase: string;
  readonly partsDone: number;
  readonly partsTotal: number;
  readonly reviewEnabled: boolean;
  readonly reviewRound: number;
  readonly fixRounds: number;
  readonly reviewResults: Readonly<Record<string, ReviewResult>>;
  readonly skipSplit: boolean;
}

export const DECOMPOSE_PHASES_BASE = [
  { id: "analyze", label: "AI 识别部件" },
  { id: "extract", label: "分层抠图" },
  { id: "bind", label: "级联绑定" },
] as const;

export const DECOMPOSE_PHASES_REVIEW = [
  { id: "analyze", label: "AI 识别部件" },
  { id: "extract", label: "分层抠图" },
  { id: "review", label: "质检审核" },
  { id: "bind", label: "级联绑定" },
] as const;

export const decomposePhasesFor = ({ reviewEnabled }: DecomposeInfo) =>
  reviewEnabled ? DECOMPOSE_PHASES_REVIEW : DECOMPOSE_PHASES_BASE;

const DECOMPOSE_PHASE_LABEL: Readonly<Record<string, string>> = {
  prepare: "准备中",
  analyze: "AI 识别部件",
  extract: "分层抠图",
  review: "质检员审核",
  fix: "按审核意见返工",
  bind: "级联绑定",
  save: "保存工程",
};

const MOST_FIX_ROUNDS = 2;
/** Seconds after which an agent's look at a page has come most of its way. */
const ANALYSIS_SECONDS = 90;

/** How far a page has come within its own decomposition. */
export function decomposePhaseFraction(progress: Fields, now = Date.now()): number {
  const number = (name: string) => numberOf(progress[name]);
  const fixRounds = number("fixRounds");
  switch (progress.phase) {
    case undefined:
    case null:
    case "":
      return 0;
    case "analyze": {
      const began = Date.parse(textOf(progress.phaseStartedAt));
      const seconds = Number.isNaN(began) ? 0 : Math.max(0, (now - began) / 1000);
      return 0.04 + 0.28 * (1 - Math.exp(-seconds / ANALYSIS_SECONDS));
    }
    case "extract": {
      const hasReview = progress.reviewEnabled === true;
      const total = number("partsTotal");
      const share = total > 0 ? Math.min(1, number("partsDone") / total) : 0;
      const base = 0.35 + share * (hasReview ? 0.35 : 0.55);
      return hasReview && fixRounds >= 1 ? Math.max(base, 0.72 + 0.04 * fixRounds) : base;
    }
    case "review":
      return Math.min(0.9, 0.74 + 0.06 * (Math.max(1, number("reviewRound")) - 1));
    case "fix":
      return Math.min(0.9, 0.76 + 0.05 * (fixRounds || 1));
    case "bind":
      return 0.95;
    default:
      return 0.02;
  }
}

/** Nothing while designs are drawn or wait for a yes. */
export function computeDecomposeInfo(job: UiJobView): DecomposeInfo | undefined {
  const { status, step, decomposeProgress: progress } = job;
  const subpages = subpagesOf(job);
  const isRunning = isEditorJobActive(job);
  if (!progress || !Array.isArray(progress.order) || status === "awaiting_subpages_confirm") return undefined;
  if (isRunning && subpages.some((subpage) => subpage.status === "running")) return undefined;
  if (!(step === "subpages_decompose" || step === "save" || (step === "done" && !isRunning)))
    return undefined;

  const finished = status === "done" || progress.phase === "save";
  const doneIds = new Set(listOf(progress.doneIds));
  const stateOf = (id: string): SplitState => {
    if (finished || doneIds.has(id)) return "done";
    if (!isRunning) return "stopped";
    return id === progress.currentId ? "current" : "pending";
  };
  const pages = progress.order.flatMap((id: unknown) => {
    const subpage = subpages.find((one) => one.id === id);
    return subpage ? [{ id: subpage.id, name: subpage.name, state: stateOf(subpage.id) }] : [];
  });
  const doneCount = pages.filter(({ state }) => state === "done").length;
  const current = pages.find(({ state }) => state === "current");
  const fraction = current ? decomposePhaseFraction(progress) : 0;
  const share = pages.length > 0 ? (doneCount + fraction) / pages.length : 0;
  return {
    pages,
    doneCount,
    current,
    fraction,
    percent:
      finished && (status === "done" || pages.length === 0)
        ? 100
        : finished
          ? 99
          : Math.min(99, Math.round(share * 100)),
    finished,
    isRunning,
    phase: textOf(progress.phase),
    partsDone: numberOf(progress.partsDone),
    partsTotal: numberOf(progress.partsTotal),
    reviewEnabled: progress.reviewEnabled === true,
    reviewRound: numberOf(progress.reviewRound),
    fixRounds: numberOf(progress.fixRounds),
    reviewResults: fieldsOf(progress.reviewResults) as DecomposeInfo["reviewResults"], // as the pipeline wrote them
    skipSplit: progress.skipSplit === true,
  };
}

const nextPart = ({ partsDone, partsTotal }: DecomposeInfo): number => Math.min(partsDone + 1, partsTotal);

/** The line above the progress bar. */
export function trackLabel(info: DecomposeInfo): string {
  const { pages, doneCount, current, finished, isRunning, phase, partsTotal, skipSplit } = info;
  const start = `${skipSplit ? "装配进度" : "拆件进度"} ${doneCount} / ${pages.length}`;
  if (current) {
    const label = entryOf(DECOMPOSE_PHASE_LABEL, phase) ?? "处理中";
    const parts = phase === "extract" && partsTotal > 0 ? ` ${nextPart(info)}/${partsTotal}` : "";
    return `${start} · 正在拆件「${current.name}」· ${label}${parts}`;
  }
  if (finished) return start + (isRunning ? " · 全部拆件完成，正在保存工程…" : " · 全部完成");
  return isRunning ? start : `${start} · 已停止`;
}

/** The chip of the page's own steps that is lit; a page that is mended lights its review. */
export function phaseOnCard({ phase, fixRounds, reviewEnabled }: DecomposeInfo): string {
  return phase === "fix" || (phase === "extract" && fixRounds >= 1 && reviewEnabled) ? "review" : phase;
}

/** What happens to the current page, in a sentence. */
export function phaseDetail(info: DecomposeInfo): string {
  const { phase, fixRounds, partsTotal, reviewRound } = info;
  switch (phase) {
    case "analyze":
      return "AI 正在按层级识别背景、底板、图标与文字…";
    case "extract":
      if (fixRounds > 0) return `按审核意见重新整理部件（第 ${fixRounds}/${MOST_FIX_ROUNDS} 轮返工）…`;
      return partsTotal > 0 ? `正在分层抠图 ${nextPart(info)} / ${partsTotal}` : "正在分层抠图…";
    case "review":
      return `质检员正在对照原图审核（第 ${Math.max(1, reviewRound)} 次审核）…`;
    case "fix":
      return `质检未通过，正在返工（第 ${fixRounds}/${MOST_FIX_ROUNDS} 轮）…`;
    case "bind":
      return "正在绑定关闭按钮与主界面跳转级联…";
    default:
      return "准备中…";
  }
}
