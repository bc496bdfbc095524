import { post } from "../../../common/page/host.ts";
import { telling } from "../../../common/page/telling.ts";
import { toast } from "../../../common/page/toast.ts";
import type { UiProject } from "../../contract.ts";
import { normalizeUiProject } from "../../model/ui-model.served.ts";
import type { Page, View } from "../page.ts";
import { createLayoutView, openCreateLayoutDialog } from "./create-dialog.ts";
import { pickerView } from "./picker-view.ts";
import { openSubpageLayoutPickerDialog, type PickerOptions } from "./picker.ts";

/** The account's own layouts and the built-in ones: choosing, making and editing them. */
export const makeLayouts = (page: Page) => ({
  /** The one dialog for every place that bases a page on a layout. */
  openSubpageLayoutPickerDialog: (options: PickerOptions) => openSubpageLayoutPickerDialog(options, page),
  openCreateLayoutDialog: () => openCreateLayoutDialog(page),
  /** Opens a layout in the editor; of a built-in one, a copy of the account's own. */
  openLayoutForEdit(layoutId: string): void {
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
