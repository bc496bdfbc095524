import { HttpError } from "../../common/reply.ts";
import type { EditorStart, UiAccount, UiPipeline, Workbench } from "../host/contract.ts";
import { _startEditorJob } from "./editor/start.ts";
import { resumeJob } from "./resume.ts";

const missing = async (): Promise<never> => {
  throw new HttpError(501, "这一 AI 制作功能尚未接入，请先手动编辑或上传素材");
};

/** The workshop's AI jobs. */
export function openPipeline(bench: Workbench): UiPipeline {
  const startEditorJob = (account: UiAccount, start: EditorStart) => _startEditorJob(bench, account, start);
  return {
    optimizeWizardPrompt: missing,
    startConceptJob: missing,
    regenConceptJob: missing,
    confirmConceptJob: missing,
    regenSubpageConceptJob: missing,
    unqueueSubpageConceptJob: missing,
    uploadSubpageConceptJob: missing,
    confirmSubpagesJob: missing,
    resumeJob: (account, id) => resumeJob(bench, account, id),
    startRegenIconJob: startEditorJob,
    startRegenWordartJob: startEditorJob,
    startGenerateScreenJob: startEditorJob,
    startSplitPageJob: startEditorJob,
    startEditWidgetArtJob: startEditorJob,
    startSplitWidgetJob: startEditorJob,
  };
}
