import path from "node:path";
import { fileExists } from "../../../common/file-exists.ts";
import { firstText } from "../../../common/fields.ts";
import { Flights } from "../../../common/single-flight.ts";
import { isRunning } from "../../../hosting/job-store.ts";
import type { UiJob, UiJobView, UiPage, UiProject } from "../../contract.ts";
import type { DecomposeWish, UiAccount, Workbench } from "../../host/contract.ts";
import { now } from "../../model/values.ts";
import { buildUiProjectFromWizard } from "../../model/wizard.ts";
import { _applyDecomposeOptionsToJob } from "../decompose-options.ts";
import { clickAreas } from "./click-areas.ts";
import { designFile, loadConceptJob, metaOf } from "./concept-job.ts";
import { _runDecomposeAndBuildPipeline, type ConfirmedDesign } from "./main-page.ts";
import { REFUSALS, STAGES } from "./texts.ts";

interface Confirmed {
  readonly job: UiJobView;
  readonly project?: UiProject;
}

/** Projects that are being built at once, by their jobs' folders. Whoever asks twice gets one. */
const builds = new Flights<string, Confirmed>();

/** The user likes the design: it is taken apart, or becomes a project as it is. */
export async function confirmConceptJob(
  bench: Workbench,
  account: UiAccount,
  id: string,
  { skipSplit, decomposeOptions }: DecomposeWish,
): Promise<Confirmed> {
  const job = await loadConceptJob(bench, account, id);
  if (isRunning(job)) throw new Error(REFUSALS.atWork);
  _applyDecomposeOptionsToJob(job, decomposeOptions);
  const design = await confirmedDesign(account, job);
  if (skipSplit)
    return builds.share(path.join(account.root, id), () => buildAtOnce(bench, account, job, design));
  bench.jobs.assertCanStartJob();
  return { job: splitMainPage(bench, account, job, design, STAGES.confirmed) };
}

async function confirmedDesign(account: UiAccount, job: UiJob): Promise<ConfirmedDesign> {
  const { conceptDiskPath, conceptImageUrl: url } = metaOf(job);
  const conceptImageUrl = firstText(url, job.previewUrl, job.result?.conceptImageUrl);
  const file = designFile(account, { conceptDiskPath, conceptImageUrl });
  if (!conceptImageUrl || !(await fileExists(file))) throw new Error(REFUSALS.noDesign);
  return { conceptDiskPath: file, conceptImageUrl };
}

/** Lets a job that rests take its main page apart. What an earlier split has found counts no more. */
export function splitMainPage(
  bench: Workbench,
  account: UiAccount,
  job: UiJob,
  design: ConfirmedDesign,
  stage: string,
): UiJobView {
  const { mainPage: _before, drawing: _drawing, ...meta } = job.meta;
  const changes = { step: "decompose", meta: { ...meta, ...design } };
  return bench.jobs.goOn(account, job, { stage, changes }, _runDecomposeAndBuildPipeline(bench, design));
}

async function buildAtOnce(
  { jobs }: Workbench,
  account: UiAccount,
  job: UiJob,
  { conceptImageUrl }: ConfirmedDesign,
): Promise<Confirmed> {
  const { params, loginLayoutSnapshot } = metaOf(job);
  const { referenceMapId: id, referenceMapName: name, referenceMapImageUrl: previewUrl } = params;
  const built = buildUiProjectFromWizard({
    ...params,
    selectedModules: params.moduleIds,
    referenceMap: id || name || previewUrl ? { id, name, previewUrl } : undefined,
    loginLayout: loginLayoutSnapshot,
  });
  const main = mainPageIn(built.pages);
  if (main)
    Object.assign(main, {
      widgets: clickAreas(main.widgets),
      backgroundUrl: conceptImageUrl,
      backdropOpacity: 1, // it was made for a page without a picture
      backgroundHistory: [
        { url: conceptImageUrl, prompt: params.prompt || "已确认 UI 设计图", createdAt: now() },
      ],
    });
  const project = await account.documents.saveProject({
    ...built,
    id: job.projectId,
    conceptImageUrl,
    conceptApproved: true,
  });
  const view = await jobs.finish(account, job, {
    stage: STAGES.builtAtOnce,
    previewUrl: conceptImageUrl,
    result: { projectId: project.id, project, conceptImageUrl, skippedSplit: true },
    counts: true,
  });
  return { job: view, project };
}

const mainPageIn = (pages: readonly UiPage[]): UiPage | undefined =>
  pages.find(({ id }) => id === "page_main") ??
  pages.find(({ role, kind }) => role !== "subpage" && kind !== "title-screen") ??
  pages[0];
