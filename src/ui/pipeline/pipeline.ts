import type { UiAccount, Workbench } from "../host/contract.ts";
import { confirmConceptJob } from "./concept/confirm.ts";
import { regenConceptJob, startConceptJob } from "./concept/design.ts";
import {
  regenSubpageConceptJob,
  unqueueSubpageConceptJob,
  uploadSubpageConceptJob,
} from "./concept/subpage-requests.ts";
import { confirmSubpagesJob } from "./concept/subpages.ts";
import { _startEditorJob } from "./editor/start.ts";
import { optimizeWizardPrompt } from "./prompt-optimiser.ts";
import { resumeJob } from "./resume.ts";

/** The workshop's AI jobs. Bodies of requests come as they were posted. */
export function openPipeline(bench: Workbench) {
  const withBench =
    <Rest extends readonly unknown[], Answer>(
      operation: (bench: Workbench, account: UiAccount, ...rest: Rest) => Answer,
    ) =>
    (account: UiAccount, ...rest: Rest): Answer =>
      operation(bench, account, ...rest);
  return {
    optimizeWizardPrompt: withBench(optimizeWizardPrompt),
    startConceptJob: withBench(startConceptJob),
    regenConceptJob: withBench(regenConceptJob),
    confirmConceptJob: withBench(confirmConceptJob),
    regenSubpageConceptJob: withBench(regenSubpageConceptJob),
    unqueueSubpageConceptJob: withBench(unqueueSubpageConceptJob),
    uploadSubpageConceptJob: withBench(uploadSubpageConceptJob),
    confirmSubpagesJob: withBench(confirmSubpagesJob),
    resumeJob: withBench(resumeJob),
    _startEditorJob: withBench(_startEditorJob),
  };
}

export type UiPipeline = ReturnType<typeof openPipeline>;
