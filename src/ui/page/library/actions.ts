import { api, post } from "../../../common/page/host.ts";
import { telling } from "../../../common/page/telling.ts";
import { toast } from "../../../common/page/toast.ts";
import type { UiJobView, UiProject } from "../../contract.ts";
import type { LibraryPrefs } from "../answers.ts";
import type { Page } from "../page.ts";

interface PrefsChange {
  readonly action: "favorite" | "restore" | "trash" | "purge" | "empty_trash";
  readonly id?: string;
  readonly deleteFiles?: boolean;
}

/** The host's answer is the truth: another window may have changed the lists too. */
async function changePrefs({ store }: Page, change: PrefsChange): Promise<void> {
  const { prefs } = await post<{ prefs: LibraryPrefs }>("/api/prefs", change);
  store.set({ prefs });
}

function forgetProject({ store, kept }: Page, gone: string): void {
  const others = ({ id }: UiProject) => id !== gone;
  const { projects, templates } = store.state;
  kept.drop(gone);
  store.set({ projects: projects.filter(others), templates: templates.filter(others) });
}

export const toggleFavorite = ({ id }: UiProject, page: Page): void =>
  telling(changePrefs(page, { action: "favorite", id }));

export const restoreProject = ({ id }: UiProject, page: Page): void =>
  telling(
    changePrefs(page, { action: "restore", id }).then(() => toast("已恢复该 UI 界面", { tone: "good" })),
  );

export const confirmDeleteProject = ({ id, name, isTemplate }: UiProject, page: Page): void =>
  page.deletion.requestDeleteConfirm({
    title: "确认删除 UI 工程",
    targetName: name || id,
    filesScope: { ticked: "彻底删除，不进回收站，无法恢复", clear: "移入回收站，可以随时恢复" },
    async onConfirm(deleteFiles) {
      if (!deleteFiles) {
        await changePrefs(page, { action: "trash", id });
        toast("已移入回收站并保留文件", { tone: "good" });
        return;
      }
      const { prefs } = await api<{ prefs?: LibraryPrefs }>(
        `/api/${isTemplate ? "templates" : "projects"}/${encodeURIComponent(id)}`,
        { method: "DELETE", body: JSON.stringify({ deleteFiles }) },
      );
      forgetProject(page, id);
      if (prefs) page.store.set({ prefs });
      toast("已彻底删除工程及相关文件", { tone: "good" });
    },
  });

export const confirmPurgeProject = ({ id, name }: UiProject, page: Page): void =>
  page.deletion.requestDeleteConfirm({
    title: "彻底清理回收站工程",
    targetName: name || id,
    meta: "此操作不可撤销。",
    async onConfirm(deleteFiles) {
      await changePrefs(page, { action: "purge", id, deleteFiles });
      forgetProject(page, id);
      toast("已清理该工程", { tone: "good" });
    },
  });

export const onEmptyTrashClick = (page: Page): void =>
  page.deletion.requestDeleteConfirm({
    title: "确认清空回收站",
    targetName: `共 ${page.store.state.prefs.trashed.length} 项回收站界面`,
    meta: "清空回收站中的所有 UI 工程与模板。",
    async onConfirm(deleteFiles) {
      const { trashed } = page.store.state.prefs;
      await changePrefs(page, { action: "empty_trash", deleteFiles });
      for (const id of trashed) page.kept.drop(id);
      await page.library.bootstrap();
      toast("回收站已清空", { tone: "good" });
    },
  });

// ---- tasks

/** Without a word when the job had ended before the stop reached it: its card shows how. */
export const stopJob = ({ id }: UiJobView, { store, jobs }: Page): void =>
  telling(
    store.during(`job:${id}`, async () => {
      if (await jobs.stop(id)) toast("已停止任务");
    }),
  );
