import path from "node:path";
import { fileExists } from "../../../common/file-exists.ts";
import { isWholePictureFile } from "../../../common/whole-picture.ts";
import type { UiJob, UiJobView } from "../../contract.ts";
import type { UiAccount, Workbench } from "../../host/contract.ts";
import { _syncSubpagesResult, restSubpages } from "../../host/subpages.ts";
import { designFile, mainPageOf, metaOf, type UiSubpagePlanItem } from "./concept-job.ts";
import { splitMainPage } from "./confirm.ts";
import { _runConceptStage } from "./design.ts";
import { _finalizeConceptProject } from "./project.ts";
import { drawPages } from "./subpage-queue.ts";
import { chosenItems, splitPages } from "./subpages.ts";
import { FAILURES, STAGES } from "./texts.ts";

/** Lets a design job go on from the last that it has reached. */
export async function resumeConceptJob(bench: Workbench, account: UiAccount, job: UiJob): Promise<UiJobView> {
  const { jobs } = bench;
  jobs.assertCanStartJob();
  account.documents.allowAnew(job.projectId);
  const { subpagePlan: plan = [], conceptImageUrl, drawing } = metaOf(job);
  const mainPage = mainPageOf(job);
  if (mainPage && plan.length === 0)
    return jobs.goOn(
      account,
      job,
      { stage: STAGES.resumed.saving, needsSlot: false },
      { failure: FAILURES.mainPage, body: (run) => _finalizeConceptProject(bench, run, [mainPage]) },
    );
  if (mainPage) {
    if (job.step === "subpages_decompose" || job.step === "save") {
      const stage = STAGES.resumed.pages(chosenItems(job).length);
      return splitPages(bench, account, job, { stage, needsSlot: true });
    }
    const [next, ...others] = undrawn(job);
    if (!next) return awaitPages(bench, account, job);
    return drawPages(bench, account, job, {
      queue: [next, ...others],
      stage: STAGES.resumed.drawing(next.name || next.id, others.length),
      failure: FAILURES.resumedPages,
    });
  }
  const conceptDiskPath = designFile(account, metaOf(job));
  const isRedrawn = // but not saved yet
    drawing !== undefined &&
    job.step === "concept" &&
    (await isWholePictureFile(path.join(account.root, "jobs", job.id, drawing)));
  if (conceptImageUrl && !isRedrawn && (await fileExists(conceptDiskPath))) {
    if (job.step === "decompose")
      return splitMainPage(bench, account, job, { conceptDiskPath, conceptImageUrl }, STAGES.resumed.split);
    return jobs.update(job, {
      step: "concept",
      status: "awaiting_confirm",
      error: null,
      cancelled: false,
      stage: STAGES.resumed.designReady,
    });
  }
  return jobs.goOn(
    account,
    job,
    { stage: STAGES.resumed.design, changes: { step: "prepare" } },
    _runConceptStage(bench),
  );
}

/** What is still to be drawn: first what was being drawn, then what waited, then what failed or never began. */
function undrawn(job: UiJob): readonly UiSubpagePlanItem[] {
  const { subpagePlan: plan = [], regenQueue: queue = [] } = metaOf(job);
  const wanted = [
    ...plan.filter(({ status }) => status === "running"),
    ...queue.flatMap((id) => plan.find((item) => item.id === id) ?? []),
    ...plan.filter((item) => item.status === "queued" || item.status === "failed" || !item.conceptImageUrl),
  ];
  return [...new Set(wanted)];
}

function awaitPages({ jobs }: Workbench, account: UiAccount, job: UiJob): Promise<UiJobView> {
  restSubpages(job);
  const { subpagePlan: plan = [] } = metaOf(job);
  job.result = null;
  _syncSubpagesResult(job, { awaiting: true });
  return jobs.update(job, {
    step: "subpages_concept",
    status: "awaiting_subpages_confirm",
    error: null,
    cancelled: false,
    stage: STAGES.resumed.allDrawn(plan.filter((item) => item.conceptImageUrl).length, plan.length),
  });
}
