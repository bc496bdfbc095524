import type { RunFrame, Workbench } from "../../host/contract.ts";
import { resolveUiImageSpec } from "../../model/image-spec.ts";
import { now, numberOr } from "../../model/values.ts";
import { _extractDecomposedPage } from "../splitting/page-decomposition.ts";
import { mainPageIdOf } from "../chosen-layouts.ts";
import { metaOf, withMeta } from "./concept-job.ts";
import { draftPage } from "./page-draft.ts";
import { _finalizeConceptProject } from "./project.ts";
import { subpagePlan } from "./subpage-plan.ts";
import { _runSubpagesConceptStage } from "./subpage-queue.ts";
import { ADVICE, FAILURES, STAGES } from "./texts.ts";

export interface ConfirmedDesign {
  readonly conceptDiskPath: string;
  readonly conceptImageUrl: string;
}

/** Takes the confirmed design apart, plans the pages that its buttons lead to and has them drawn. */
export const _runDecomposeAndBuildPipeline = (bench: Workbench, design: ConfirmedDesign): RunFrame => ({
  failure: FAILURES.mainPage,
  async body(run) {
    const { job } = run;
    const { jobs } = bench;
    const { params, layoutSnapshot } = metaOf(job);
    const { conceptImageUrl: url } = design;
    const spec = resolveUiImageSpec(params);
    await jobs.save(run, { step: "decompose", stage: STAGES.splitting });
    const name = params.name || "主界面";
    const split = await _extractDecomposedPage(bench, {
      run,
      ...design,
      params,
      spec,
      targetPageName: name,
      advice: ADVICE.designLeft,
    });
    const widgets = [...split.widgets];
    const mainPage = draftPage(
      {
        id: mainPageIdOf(layoutSnapshot),
        name,
        kind: params.screenType || "main-hud",
        role: "root",
        parentPageId: "",
        displayMode: "root",
        backdropOpacity: 0.96,
        widgets,
      },
      { url, split, said: [params.prompt || "初始确认设计图", "AI 拆件去字洁净底图"], at: now() },
      { open: 0.6, close: 0.6 },
    );
    const plan = subpagePlan(metaOf(job), {
      mainPageId: mainPage.id,
      widgets,
      subpageSeeds: split.subpageSeeds,
    });
    for (const item of plan) item.status = "queued";
    await jobs.save(
      run,
      withMeta(job, {
        mainPage,
        canvasWidth: numberOr(layoutSnapshot?.canvasWidth, spec.canvasWidth),
        canvasHeight: numberOr(layoutSnapshot?.canvasHeight, spec.canvasHeight),
        extractedTheme: split.theme,
        panelFrameUrl: split.panelFrameUrl,
        subpagePlan: plan,
        regenQueue: plan.map(({ id }) => id),
      }),
    );
    if (plan.length === 0) await _finalizeConceptProject(bench, run, [mainPage]);
    else await _runSubpagesConceptStage(bench, run);
  },
});
