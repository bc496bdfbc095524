// What can be done with a job of the open document, wherever it is shown.
import { reasonText } from "../../../../common/failure-text.ts";
import { toast } from "../../../../common/page/toast.ts";
import type { UiJobView } from "../../../contract.ts";
import type { Page } from "../../page.ts";

const KEPT = "只删除任务记录，不影响界面中已应用的结果。是否连同本地任务临时目录一并删除？";

/** Its buttons are busy under this name. */
export const busyKey = ({ id }: UiJobView): string => `job:${id}`;

/** Without a word when the job had ended by itself: what it made, or why it failed, is told anyway. */
export function stopJob({ store, jobs }: Page, job: UiJobView, said = "已停止任务"): Promise<void> {
  return store.during(busyKey(job), async () => {
    try {
      if (await jobs.stop(job.id)) toast(said);
    } catch (error) {
      toast(`停止任务失败：${reasonText(error)}`, { ms: 4000, tone: "bad" });
    }
  });
}

export function continueJob({ store, jobs, editorJobs }: Page, job: UiJobView): Promise<void> {
  return store.during(busyKey(job), async () => {
    try {
      editorJobs.startPollingJob(await jobs.resume(job.id));
      toast("已继续该生成任务");
    } catch (error) {
      toast(`继续任务失败：${reasonText(error)}`, { ms: 4500, tone: "bad" });
    }
  });
}

export const deleteRecord = ({ deletion, jobs }: Page, { id, name }: UiJobView): void =>
  deletion.requestDeleteConfirm({
    title: "确认删除生成任务",
    targetName: name || `任务 ${id}`,
    meta: KEPT,
    async onConfirm(deleteFiles) {
      await jobs.remove(id, deleteFiles);
      toast("已删除任务记录", { tone: "good" });
    },
  });

export const clearCompleted = ({ deletion, jobs }: Page, completed: readonly UiJobView[]): void =>
  deletion.requestDeleteConfirm({
    title: "确认清除已完成的生成任务",
    targetName: `${completed.length} 个已完成的任务`,
    meta: KEPT,
    async onConfirm(deleteFiles) {
      let cleared = 0;
      for (const { id } of completed)
        await jobs.remove(id, deleteFiles).then(
          () => cleared++,
          () => {}, // it stays in the list
        );
      toast(`已清除 ${cleared} 个已完成任务记录`, { tone: cleared > 0 ? "good" : "warn" });
    },
  });
