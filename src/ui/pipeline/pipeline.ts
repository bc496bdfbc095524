import { HttpError } from "../../common/reply.ts";
import type { UiPipeline, Workbench } from "../host/contract.ts";

const missing = async (): Promise<never> => {
  throw new HttpError(501, "这一 AI 制作功能尚未接入，请先手动编辑或上传素材");
};

/** The workshop's AI jobs. */
export const openPipeline = (_bench: Workbench): UiPipeline => ({
  optimizeWizardPrompt: missing,
  startConceptJob: missing,
  regenConceptJob: missing,
  confirmConceptJob: missing,
  regenSubpageConceptJob: missing,
  unqueueSubpageConceptJob: missing,
  uploadSubpageConceptJob: missing,
  confirmSubpagesJob: missing,
  resumeJob: missing,
  startRegenIconJob: missing,
  startRegenWordartJob: missing,
  startGenerateScreenJob: missing,
  startSplitPageJob: missing,
  startEditWidgetArtJob: missing,
  startSplitWidgetJob: missing,
});
