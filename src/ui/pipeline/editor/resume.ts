import type { UiJob, UiJobView } from "../../contract.ts";
import type { UiAccount, Workbench } from "../../host/contract.ts";
import { _startEditorJob } from "./start.ts";

/** Starts a job of the editor again under its own id, on the project as it is now. */
export async function resumeEditorJob(bench: Workbench, account: UiAccount, job: UiJob): Promise<UiJobView> {
  const plan = bench.jobs.resumeArgs(job);
  if (!plan) throw new Error("该任务类型暂不支持断点续跑，请重新发起");
  const project = await account.documents.readProject(job.projectId).catch(() => undefined);
  if (!project) throw new Error("找不到该任务所属的 UI 工程（可能已删除），请在编辑器中重新发起");
  const { method, args } = plan;
  // A sub-page that was deleted meanwhile comes back as it was.
  const { pageName, pageKind, parentPageId, displayMode, triggerWidgetId } = job.meta;
  const isThere = project.pages.some(({ id }) => id === job.pageId);
  const gone = isThere ? {} : { pageName, pageKind, parentPageId, displayMode, triggerWidgetId };
  return _startEditorJob(bench, account, { method, body: { ...gone, ...args, project }, resumed: job });
}
