// The last step of a game's interface: the confirmed designs of the further pages become pages, all are linked, and the
// project is saved.
import { textOf } from "../../../common/fields.ts";
import { isRunning } from "../../../hosting/job-store.ts";
import type { UiJob, UiJobView } from "../../contract.ts";
import type { DecomposeWish, RunFrame, UiAccount, Workbench } from "../../host/contract.ts";
import { normalizeProjectCascadesAndButtons } from "../../model/cascades.ts";
import { resolveUiImageSpec } from "../../model/image-spec.ts";
import { now } from "../../model/values.ts";
import { _applyDecomposeOptionsToJob, resolveDecomposeOptions } from "../decompose-options.ts";
import {
  loadConceptJob,
  mainPageOf,
  metaOf,
  type PageDraft,
  type UiSubpagePlanItem,
  withMeta,
} from "./concept-job.ts";
import { linkFromMainPage, linkLoginEntries } from "./page-links.ts";
import { _finalizeConceptProject } from "./project.ts";
import { makePage, type Setting } from "./subpage-split.ts";
import { note, startProgress } from "./subpages-progress.ts";
import { FAILURES, REFUSALS, STAGES } from "./texts.ts";

export async function confirmSubpagesJob(
  bench: Workbench,
  account: UiAccount,
  id: string,
  wish: DecomposeWish & { readonly selectedSubpageIds: readonly unknown[] | null },
): Promise<{ readonly job: UiJobView }> {
  const { skipSplit, selectedSubpageIds } = wish;
  const job = await loadConceptJob(bench, account, id);
  if (isRunning(job)) throw new Error(REFUSALS.atWorkForPages);
  _applyDecomposeOptionsToJob(job, wish.decomposeOptions);
  if (!mainPageOf(job)) throw new Error(REFUSALS.noMainPage);
  bench.jobs.assertCanStartJob();
  Object.assign(metaOf(job), {
    lastConfirmSkipSplit: skipSplit,
    lastSelectedSubpageIds: selectedSubpageIds?.map(textOf) ?? null,
  });
  const { length } = chosenItems(job);
  const stage = skipSplit ? STAGES.assemblingPages(length) : STAGES.splittingPages(length);
  return { job: splitPages(bench, account, job, { stage, needsSlot: !skipSplit }) };
}

/** The pages that the user last chose, as far as they have a design. */
export function chosenItems(job: UiJob): readonly UiSubpagePlanItem[] {
  const { subpagePlan: plan = [], lastSelectedSubpageIds: ids } = metaOf(job);
  return plan.filter((item) => item.conceptImageUrl && (!ids || ids.includes(item.id)));
}

/** Lets a job that rests make its last step, as the user last confirmed it. */
export function splitPages(
  bench: Workbench,
  account: UiAccount,
  job: UiJob,
  { stage, needsSlot }: { readonly stage: string; readonly needsSlot: boolean },
): UiJobView {
  const { params, lastConfirmSkipSplit: skipSplit = false } = metaOf(job);
  const decomposeProgress = startProgress(
    chosenItems(job).map((item) => item.id),
    { skipSplit, reviewEnabled: !skipSplit && resolveDecomposeOptions(params).review },
  );
  return bench.jobs.goOn(
    account,
    job,
    { stage, needsSlot, changes: { step: "subpages_decompose", ...withMeta(job, { decomposeProgress }) } },
    _runSubpagesDecomposeStage(bench),
  );
}

const _runSubpagesDecomposeStage = (bench: Workbench): RunFrame => ({
  failure: FAILURES.pages,
  async body(run) {
    const { job } = run;
    const { params, canvasWidth, canvasHeight, decomposeProgress: progress } = metaOf(job);
    const main = structuredClone(mainPageOf(job));
    if (!main || !progress) throw new Error(REFUSALS.noMainPage);
    const spec = resolveUiImageSpec(params);
    const setting: Setting = {
      mainPageId: main.id,
      canvas: { width: canvasWidth || spec.canvasWidth, height: canvasHeight || spec.canvasHeight },
      skipSplit: progress.skipSplit,
      spec,
      progress,
      at: now(),
    };
    const items = chosenItems(job);
    const pages: PageDraft[] = [];
    let login: PageDraft | undefined;
    for (const [index, item] of items.entries()) {
      run.goOn();
      note(job, progress, {
        phase: "analyze",
        currentId: item.id,
        currentIndex: index,
        partsDone: 0,
        partsTotal: 0,
        reviewRound: 0,
        fixRounds: 0,
      });
      const page = await makePage(bench, run, item, setting);
      progress.doneIds.push(item.id);
      await bench.jobs.save(run, {});
      if (item.isLoginPage) login = page;
      else {
        pages.push(page);
        linkFromMainPage(main, item);
      }
    }
    if (login) linkLoginEntries(login, pages);
    note(job, progress, { phase: "save", currentId: "", currentIndex: items.length });
    const all = [...(login ? [login] : []), main, ...pages];
    normalizeProjectCascadesAndButtons({ pages: all }, { clone: false });
    await _finalizeConceptProject(bench, run, all);
  },
});
