import { post } from "../../../common/page/host.ts";
import { telling } from "../../../common/page/telling.ts";
import { toast } from "../../../common/page/toast.ts";
import type { UiProject } from "../../contract.ts";
import { normalizeUiProject } from "../../model/ui-model.served.ts";
import type { Page, View } from "../page.ts";
import type { Layouts } from "./contract.ts";
import { createLayoutView, openCreateLayoutDialog } from "./create-dialog.ts";
import { pickerView } from "./picker-view.ts";
import { openSubpageLayoutPickerDialog } from "./picker.ts";

export const makeLayouts = (page: Page): Layouts => ({
  openSubpageLayoutPickerDialog: (options) => openSubpageLayoutPickerDialog(options, page),
  openCreateLayoutDialog: () => openCreateLayoutDialog(page),
  openLayoutForEdit(layoutId) {
    const { store, editor } = page;
    const layout = store.state.layouts.find(({ id }) => id === layoutId);
    if (!layout) toast("找不到该布局", { tone: "warn" });
    else if (layout.isBuiltinLayout)
      telling(
        store.during(`copy:${layoutId}`, () => openCopy(layout, page)),
        "复制布局失败：",
      );
    else editor.openEditor(layout);
  },
});

export const layoutViews: readonly View[] = [createLayoutView, pickerView];

async function openCopy(layout: UiProject, { library, editor }: Page): Promise<void> {
  const copy = normalizeUiProject({
    ...structuredClone(layout),
    id: "",
    name: `${layout.name}（自定义副本）`,
    isLayout: true,
    isBuiltinLayout: false,
  });
  const { layout: stored } = await post<{ layout: UiProject }>("/api/layouts", copy);
  library.keep("layouts", stored);
  editor.openEditor(stored);
  toast(`已复制内置布局「${layout.name}」，进入自定义布局设计模式`, { tone: "good" });
}
