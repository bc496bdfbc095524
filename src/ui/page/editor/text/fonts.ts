import { html, nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { reasonText } from "../../../../common/failure-text.ts";
import { fileInput } from "../../../../common/page/form-fields.ts";
import { post } from "../../../../common/page/host.ts";
import { toast } from "../../../../common/page/toast.ts";
import type { UiCustomFont, UiProject, UiWidget } from "../../../contract.ts";
import { UI_FONT_PRESETS } from "../../../model/ui-model.served.ts";
import type { Page } from "../../page.ts";
import { readFileAsDataUrl } from "../../read-file.ts";
import { fontOf } from "./text-edits.ts";

export type FontScope = "project" | "page";

const isPageScope = () =>
  (document.getElementById("proj-font-scope-select") as HTMLSelectElement | null)?.value === "page";

/** What the card's own choice says. */
export const chosenScope = (): FontScope => (isPageScope() ? "page" : "project");

export const fontChoices = ({ customFonts }: UiProject, chosen: string): TemplateResult =>
  html`${UI_FONT_PRESETS.map(
    ({ id, name }) => html`<option value=${id} .selected=${live(id === chosen)}>${name}</option>`,
  )}
  ${
    customFonts.length > 0
      ? html`<optgroup label="已导入自定义字体">
          ${customFonts.map(
            ({ id, name }) => html`<option value=${id} .selected=${live(id === chosen)}>★ ${name}</option>`,
          )}
        </optgroup>`
      : nothing
  }`;

/** The layers that a card for many of them works on. */
export function widgetsIn({ store, openDocument }: Page, scope: FontScope): readonly UiWidget[] {
  const page = openDocument.getActivePage();
  const pages = scope === "page" ? (page ? [page] : []) : (store.state.currentProject?.pages ?? []);
  return pages.flatMap(({ widgets }) => widgets);
}

export function applyUnifiedFontToScope(page: Page, fontId: string, scope: FontScope = "project"): void {
  const { store, openDocument } = page;
  const { currentProject } = store.state;
  if (!currentProject) return;
  const { id, name, family } = fontOf(currentProject, fontId || "theme");
  if (scope === "project") Object.assign(currentProject, { globalFontId: id, globalFontFamily: family });
  const widgets = widgetsIn(page, scope);
  for (const widget of widgets) Object.assign(widget, { fontId: id, fontFamily: family });
  openDocument.commitEdit();
  const where = scope === "page" ? "当前页面" : `全工程 ${currentProject.pages.length} 个页面`;
  toast(`✓ 已统一将${where}（共 ${widgets.length} 个部件）字体设为「${name}」`);
}

export function chooseFontFile({ store }: Page, fontUploadMode: "widget" | "global"): void {
  store.set({ fontUploadMode });
  document.getElementById("upload-font-file-input")?.click();
}

export const fontFileInput = (page: Page): TemplateResult =>
  fileInput({
    id: "upload-font-file-input",
    accept: ".ttf,.otf,.woff,.woff2,font/*",
    take: ([file]) => importFont(page, file),
  });

/** With a file that isn't one, every text would stay as it is. */
async function checkFont(file: File): Promise<void> {
  const font = new FontFace("import", await file.arrayBuffer());
  await font.load().catch(() => {
    throw new Error("请提供有效的 TTF / OTF / WOFF / WOFF2 字体文件");
  });
}

async function importFont(page: Page, file: File | undefined): Promise<void> {
  const { store, openDocument, editor } = page;
  const { fontUploadMode, currentProject } = store.state;
  const selected = openDocument.getSelectedWidget();
  const place = selected && openDocument.placeOf(selected);
  store.set({ fontUploadMode: "widget" });
  if (!file || !currentProject) return;
  try {
    await checkFont(file);
    const { font } = await post<{ font: UiCustomFont }>(`/api/projects/${currentProject.id}/upload-font`, {
      name: file.name.replace(/\.[^.]+$/, ""),
      filename: file.name,
      dataUrl: await readFileAsDataUrl(file),
    });
    const open = store.state.currentProject; // another object after a save, or another document
    if (open?.id !== currentProject.id) return;
    open.customFonts = [font, ...open.customFonts.filter(({ id }) => id !== font.id)];
    editor.stage?.loadProjectFonts(open.customFonts);
    if (fontUploadMode === "global") return applyUnifiedFontToScope(page, font.id, chosenScope());
    const target = place && openDocument.widgetAt(place);
    if (target) Object.assign(target, { fontId: font.id, fontFamily: font.family });
    openDocument.commitEdit();
    toast(`✓ 已导入自定义字体「${font.name}」并应用！`);
  } catch (error) {
    toast(`导入字体失败：${reasonText(error)}`, { ms: 4000, tone: "bad" });
  }
}
