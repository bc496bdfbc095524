import type { TemplateResult } from "lit-html";
import { reasonText } from "../../../../common/failure-text.ts";
import { fileInput, PICTURES } from "../../../../common/page/form-fields.ts";
import { post } from "../../../../common/page/host.ts";
import { toast } from "../../../../common/page/toast.ts";
import type { Page } from "../../page.ts";
import { readFileAsDataUrl } from "../../read-file.ts";
import { setTextMode } from "./text-edits.ts";

const INPUT = "upload-wordart-file-input";

/** Lets the user choose the picture that replaces the selected layer's text. */
export function chooseWordart({ store }: Page): void {
  store.set({ wordartWidgetId: store.state.selectedWidgetId });
  document.getElementById(INPUT)?.click();
}

export const wordartFileInput = (page: Page): TemplateResult =>
  fileInput({ id: INPUT, accept: PICTURES, take: ([file]) => upload(page, file) });

async function upload({ store, openDocument }: Page, file: File | undefined): Promise<void> {
  const { currentProject, wordartWidgetId } = store.state;
  const target =
    openDocument.getActivePage()?.widgets.find(({ id }) => id === wordartWidgetId) ??
    openDocument.getSelectedWidget();
  if (!file || !target || !currentProject) return;
  const place = openDocument.placeOf(target);
  try {
    const { url } = await post<{ url: string }>(`/api/projects/${currentProject.id}/upload-asset`, {
      role: "wordart",
      dataUrl: await readFileAsDataUrl(file),
      cutout: true,
    });
    const widget = openDocument.widgetAt(place);
    if (!widget) return;
    setTextMode(widget, "image");
    widget.textImageUrl = url;
    openDocument.commitEdit();
    toast("✓ 已上传透明图片文字并替换到组件");
  } catch (error) {
    toast(`上传图片文字失败：${reasonText(error)}`, { ms: 4000, tone: "bad" });
  }
}
