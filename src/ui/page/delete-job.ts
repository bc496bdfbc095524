import { toast } from "../../common/page/toast.ts";
import type { UiJobView } from "../contract.ts";
import type { Page } from "./page.ts";

/** Asks whether a task's record goes, and its files with it. */
export const confirmDeleteJob = ({ id }: UiJobView, { deletion, jobs }: Page, gone?: () => void): void =>
  deletion.requestDeleteConfirm({
    title: "确认删除制作任务",
    targetName: `任务 ${id}`,
    meta: "是否连同本地任务临时目录一并删除？",
    async onConfirm(deleteFiles) {
      await jobs.remove(id, deleteFiles);
      gone?.();
      toast("已删除任务记录", { tone: "good" });
    },
  });
