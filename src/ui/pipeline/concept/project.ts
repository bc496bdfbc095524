import type { Run, Workbench } from "../../host/contract.ts";
import { resolveUiImageSpec } from "../../model/image-spec.ts";
import { writeInTurn } from "../write-in-turn.ts";
import { metaOf, type PageDraft } from "./concept-job.ts";
import { STAGES } from "./texts.ts";

/** Saves the finished pages as a project, which ends the job. */
export async function _finalizeConceptProject(
  { jobs }: Workbench,
  run: Run,
  pages: readonly PageDraft[],
): Promise<void> {
  const { job, account } = run;
  const { params, mainPage, canvasWidth, canvasHeight, conceptImageUrl: designUrl } = metaOf(job);
  const spec = resolveUiImageSpec(params);
  const main =
    pages.find(({ id }) => id === (mainPage?.id ?? "page_main")) ??
    pages.find(({ role, kind }) => role !== "subpage" && kind !== "title-screen") ??
    pages[0];
  const conceptImageUrl = designUrl || main?.conceptImageUrl || pages[0]?.conceptImageUrl || "";
  const { screenType, referenceMapImageUrl } = params;
  const document = {
    ...params,
    id: job.projectId,
    aspectRatio: spec.aspectRatio,
    imageQuality: spec.imageQuality,
    targetWidth: spec.width,
    targetHeight: spec.height,
    customWidth: spec.width,
    customHeight: spec.height,
    canvasWidth: canvasWidth || spec.canvasWidth,
    canvasHeight: canvasHeight || spec.canvasHeight,
    referenceImageUrl: params.referenceImageUrl || referenceMapImageUrl,
    conceptImageUrl,
    conceptApproved: true,
    showReferenceMapBackdrop:
      referenceMapImageUrl !== "" && (screenType === "main-hud" || screenType === "battle-hud"),
    backdropDim: 0.25,
    autoCreateSubpages: params.createSubpages,
    selectedModules: params.moduleIds ?? [],
    activePageId: main?.id ?? "page_main",
    pages,
  };
  const saved = await writeInTurn(run, () => account.documents.saveProject(document));
  const subpageCount = Math.max(0, saved.pages.length - 1);
  const widgetCount = main?.widgets.length ?? 0;
  await jobs.done(run, {
    stage: STAGES.finished(widgetCount, subpageCount),
    previewUrl: conceptImageUrl,
    result: {
      projectId: saved.id,
      project: saved,
      conceptImageUrl,
      widgetCount,
      subpageCount,
      manifestFound: true, // without the agent's list no page is taken apart
    },
    counts: true,
  });
}
