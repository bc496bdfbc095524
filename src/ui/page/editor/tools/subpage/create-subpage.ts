import { reasonText } from "../../../../../common/failure-text.ts";
import { dialogOf } from "../../../../../common/page/dialog-view.ts";
import { field, textIn } from "../../../../../common/page/form-fields.ts";
import { toast } from "../../../../../common/page/toast.ts";
import type { UiPage, UiProject, UiWidget } from "../../../../contract.ts";
import { buildSubpageForModule, builtinSound, normalizeWidget } from "../../../../model/ui-model.served.ts";
import { buildAdaptedSubpageLayoutSnapshot } from "../../../adapted-layouts.ts";
import { hideAlert, showAlert } from "../../../form-alerts.ts";
import { labelOf } from "../../../layer-roles.ts";
import type { Page } from "../../../page.ts";
import { renderLayoutGuideDataUrl } from "../../../ui-style-preview.served.ts";
import { waysOver } from "../../../../model/heirs.ts";
import { remember } from "../../../../model/picture-history.ts";
import { startJob, uploadPicture } from "../start-job.ts";
import {
  ALERT,
  getSelectedNewSubpageLayout,
  hostPageOf,
  joinLines,
  NAME,
  SUBPAGE_DIALOG,
  triggersOn,
} from "./draft.ts";

/** A sub-page that was just put into the document, with what it was made from. */
interface NewPage {
  readonly subpage: UiPage;
  readonly hostPage: UiPage;
  readonly trigW: UiWidget | undefined;
  readonly chosenLayout: UiProject | undefined;
  readonly adaptedLayoutSnap: UiProject | undefined;
  readonly displayMode: "modal" | "replace";
  readonly addReturnBtn: boolean;
}

/** Puts the drafted sub-page into the document, opened by its trigger, and shows it. */
function materializeNewSubpageInProject(page: Page): NewPage | undefined {
  const { store, openDocument, editor } = page;
  const { currentProject: project, newSubpageWiz: draft } = store.state;
  const hostPage = hostPageOf(page);
  if (!project || !hostPage) return undefined;
  const { displayMode, addReturnButton } = draft;
  const chosenLayout = getSelectedNewSubpageLayout(page);
  const trigW = triggersOn(hostPage).find(({ id }) => id === draft.triggerWidgetId);
  const name =
    textIn(NAME) ||
    (trigW ? `${joinLines(labelOf(trigW))}界面` : (chosenLayout?.name ?? `新子页面 ${project.pages.length}`));
  const frame = { displayMode, addReturnButton, parentPageId: hostPage.id };
  const adaptedLayoutSnap =
    chosenLayout && buildAdaptedSubpageLayoutSnapshot({ ...frame, layout: chosenLayout, project, name });

  const { canvasWidth, canvasHeight } = project;
  const subpage = buildSubpageForModule(trigW?.moduleId || "custom", {
    ...frame,
    canvasWidth,
    canvasHeight,
  });
  subpage.name = name;
  const title = subpage.widgets.find(({ type }) => type === "title-banner");
  if (title) title.text = name;
  if (chosenLayout && adaptedLayoutSnap) {
    subpage.kind = chosenLayout.screenType || subpage.kind;
    subpage.dimBackdrop = displayMode === "modal";
    const { widgets = [] } = adaptedLayoutSnap.pages[0] ?? {};
    const ids = new Map(widgets.map(({ id }, at) => [id, `${subpage.id}_w${at + 1}`]));
    subpage.widgets = widgets.map((widget, at) =>
      normalizeWidget(
        { ...structuredClone(widget), id: ids.get(widget.id), parentId: ids.get(widget.parentId) ?? "" },
        at,
      ),
    );
  }
  project.pages.push(subpage);
  if (trigW) {
    trigW.action = {
      type: displayMode === "replace" ? "replace_page" : "open_page",
      targetPageId: subpage.id,
      mode: displayMode,
      transition: "scale-fade",
    };
    trigW.sounds.click ??= builtinSound("builtin-sfx-open-scroll", 0.72);
  }
  editor.showPage(subpage.id);
  editor.fitToView();
  openDocument.commitEdit();
  return {
    subpage,
    hostPage,
    trigW,
    chosenLayout,
    adaptedLayoutSnap,
    displayMode,
    addReturnBtn: addReturnButton,
  };
}

/** By the agent, as a structure to edit, or from a finished design. */
export type Way = "ai" | "proto" | "upload";

export async function submitCreateSubpageFromDialog(page: Page, way: Way, design = ""): Promise<void> {
  const { store, create, editor } = page;
  hideAlert(store, ALERT);
  if (way === "ai" && !(await canDraw(page))) return;
  const wishes = {
    prompt: create.briefOf("new-subpage").trim(),
    referenceDataUrls: store.state.newSubpageWiz.referenceImages.map(({ dataUrl }) => dataUrl),
    inheritMainStyle: store.state.newSubpageWiz.inheritMainStyle,
  };
  const made = materializeNewSubpageInProject(page);
  if (!made) return;
  dialogOf(SUBPAGE_DIALOG).close();
  await editor.saveCurrentProject(true).catch(() => {}); // the page stands in the document anyway
  if (way === "ai") return letDraw(page, made, wishes);
  if (way === "upload") return takeDesign(page, made.subpage, design);
  const { subpage, chosenLayout, trigW } = made;
  toast(
    `✓ 已创建子页面「${subpage.name}」${chosenLayout ? `（套用布局：${chosenLayout.name}）` : ""}${trigW ? `并级联绑定至「${labelOf(trigW)}」` : ""}`,
    { tone: "good" },
  );
}

/** Whether the agent is there and has something to go by. */
async function canDraw({ store, create, library }: Page): Promise<boolean> {
  const { layoutId, triggerWidgetId, referenceImages } = store.state.newSubpageWiz;
  const hasWords = textIn(NAME) !== "" || create.briefOf("new-subpage").trim() !== "";
  if (!hasWords && referenceImages.length === 0 && layoutId === "free" && !triggerWidgetId) {
    const missing =
      "⚠ 请先填写「子页面名称」（或选择链接组件 / 子页面布局 / 填写描述或参考图），再生成子页面。";
    showAlert(store, ALERT, missing, field(NAME));
    return false;
  }
  if (!(await library.ensureAiConnected())) {
    showAlert(
      store,
      ALERT,
      "⚠ 当前尚未连接本机 AI（ChatGPT / Antigravity）：请先在客户端窗口底部状态栏连接 AI 并选择模型（也可点左侧「📤 上传现成图拆件」或「仅创建结构原型」）。",
    );
    return false;
  }
  return store.state.toolDialog === SUBPAGE_DIALOG; // closed while the agent was asked for
}

interface Wishes {
  readonly prompt: string;
  readonly referenceDataUrls: readonly string[];
  readonly inheritMainStyle: boolean;
}

async function letDraw(page: Page, made: NewPage, wishes: Wishes): Promise<void> {
  const { subpage, hostPage, trigW, chosenLayout, adaptedLayoutSnap, displayMode, addReturnBtn } = made;
  if (!pageIn(page, subpage.id)) return;
  const job = await startJob(
    page,
    "generate-screen",
    {
      ...wishes,
      pageId: subpage.id,
      pageRole: "subpage",
      pageName: subpage.name,
      pageKind: subpage.kind || "subpage",
      parentPageId: hostPage.id,
      triggerWidgetId: trigW?.id ?? "",
      layoutId: chosenLayout?.id ?? "free",
      layoutName: chosenLayout?.name ?? "",
      layoutSnapshot: adaptedLayoutSnap ?? null,
      layoutGuideDataUrl: renderLayoutGuideDataUrl(adaptedLayoutSnap),
      displayMode,
      addReturnButton: addReturnBtn,
      decomposeOptions: page.store.state.decomposeOpts,
    },
    "启动子页面 AI 生成失败",
    4200,
  );
  if (!job) return;
  const pictures = wishes.referenceDataUrls.length;
  const basis = chosenLayout ? `布局「${chosenLayout.name}」` : "自由构图";
  toast(
    `✦ 已开始按${basis}${pictures > 0 ? ` + ${pictures} 张参考图` : ""}生成并拆件子页面「${subpage.name}」！`,
    { ms: 4500 },
  );
}

/** The page of that id, as long as its document is open: a save has made it another object. */
const pageIn = ({ store }: Page, pageId: string): UiPage | undefined =>
  store.state.currentProject?.pages.find(({ id }) => id === pageId);

async function takeDesign(page: Page, { id, name }: UiPage, design: string): Promise<void> {
  const { store, openDocument, editor } = page;
  const projectId = store.state.currentProject?.id;
  if (!projectId || !pageIn(page, id)) return;
  try {
    const url = await uploadPicture(projectId, "background", design);
    const subpage = pageIn(page, id);
    if (!subpage) return;
    Object.assign(subpage, {
      backgroundUrl: url,
      conceptImageUrl: url,
      backdropOpacity: 1,
      widgets: waysOver(subpage.widgets), // the design shows its own frame and contents
      backgroundHistory: remember("bgh", [], url, "上传子页面设计图"),
    });
    openDocument.commitEdit();
    await editor.saveCurrentProject(true).catch(() => {});
    if (!pageIn(page, id)) return;
    if (!store.state.ai.connected)
      return toast(`✓ 已创建子页面「${name}」并载入底图（连接 AI 后可点「✂ 按当前底图拆件」）`, {
        ms: 4200,
        tone: "good",
      });
    const wishes = { pageId: id, decomposeOptions: store.state.decomposeOpts };
    if (await startJob(page, "split-page", wishes, "上传子页面设计图失败", 4200))
      toast(`✓ 已载入子页面「${name}」设计图并启动自动分层拆件！`, { ms: 4200, tone: "good" });
  } catch (error) {
    toast(`上传子页面设计图失败：${reasonText(error)}`, { ms: 4200, tone: "bad" });
  }
}
