/*
 * Has the user confirm, deletes the layout on the server, then brings the page's state in line
 * with that.
 */
import { api } from "../../../common/page/host.ts";
import { toast } from "../../../common/page/toast.ts";
import type { UiProject } from "../../contract.ts";
import type { Page } from "../page.ts";

export const confirmDeleteLayout = ({ id, name }: UiProject, { deletion, store, kept }: Page): void =>
  deletion.requestDeleteConfirm({
    title: "确认删除自定义布局",
    targetName: name || id,
    meta: "删除后该布局将不再出现在新建 UI 的布局下拉列表中；勾选「同时删除相关文件」将一并清理本地布局 JSON。",
    async onConfirm(deleteFiles) {
      await api(`/api/layouts/${encodeURIComponent(id)}`, {
        method: "DELETE",
        body: JSON.stringify({ deleteFiles }),
      });
      // Reached only once the request has resolved: when it rejects, the layout stays listed and
      // no success is announced.
      kept.drop(id);
      store.set({ layouts: store.state.layouts.filter((layout) => layout.id !== id) });
      toast(deleteFiles ? "已彻底删除该布局及相关文件" : "已移出布局列表并保留归档文件", { tone: "good" });
    },
  });
