import { toast } from "../../../common/page/toast.ts";
import type { UiJobView, UiProject } from "../../contract.ts";
import { resolveUiImageSpec, type UiImageSpec } from "../../model/ui-model.served.ts";
import { buildAdaptedLoginLayoutSnapshot, buildAdaptedSubpageLayoutSnapshot } from "../adapted-layouts.ts";
import { conceptParamsOf, subpagesOf, type Subpage } from "../concept-job.ts";
import { isEditorJobActive } from "../job-words.ts";
import { layoutWish } from "../layout-wish.ts";
import type { Page } from "../page.ts";
import type { PageState } from "../state.ts";
import type { ConceptFlow } from "./concept-flow.ts";

/** The size of the job's designs. */
export const specOf = (job: UiJobView | undefined): UiImageSpec => {
  const { aspectRatio, imageQuality, ...custom } = conceptParamsOf(job);
  return resolveUiImageSpec({
    ...custom,
    aspectRatio: aspectRatio || "16:9",
    imageQuality: imageQuality || "2k",
  });
};

// ---- what the user has chosen and written for the pages

export const promptOf = ({ subpageDraftPrompts }: PageState, { id, prompt }: Subpage): string =>
  subpageDraftPrompts[id] ?? prompt;

export const layoutIdOf = ({ subpageDraftLayouts }: PageState, { id, layoutId }: Subpage): string =>
  subpageDraftLayouts[id] ?? layoutId;

const isSelected = ({ subpageSelectedIds }: PageState, { id }: Subpage): boolean =>
  subpageSelectedIds?.has(id) ?? true;

/** Without a design there is nothing to confirm. The choice stays: drawn again, the page is in. */
export const isConfirmed = (state: PageState, subpage: Subpage): boolean =>
  subpage.conceptImageUrl !== "" && isSelected(state, subpage);

export function toggleSelected(subpage: Subpage, { store }: Page): void {
  const { state } = store;
  const isOn = isSelected(state, subpage);
  const ids = subpagesOf(state.conceptJob)
    .filter((one) => (one.id === subpage.id ? !isOn : isSelected(state, one)))
    .map(({ id }) => id);
  store.set({ subpageSelectedIds: new Set(ids) });
}

export function setLayout(subpageId: string, layoutId: string, { store }: Page): void {
  const { subpageDraftLayouts, subpageRegenDialogCtx } = store.state;
  store.set({
    subpageDraftLayouts: { ...subpageDraftLayouts, [subpageId]: layoutId },
    ...(subpageRegenDialogCtx?.subpageId === subpageId && {
      subpageRegenDialogCtx: { subpageId, layoutId },
    }),
  });
}

/** A layout as the page's drawing follows it; one that is no longer there counts as none. */
function buildStep3SubpageLayoutPayload(
  subpage: Subpage,
  layoutId: string,
  { conceptJob, layouts }: PageState,
) {
  const layout = layouts.find(({ id }) => id === layoutId);
  return layoutWish(layout, layout && adapt(layout, subpage, conceptJob));
}

function adapt(layout: UiProject, subpage: Subpage, job: UiJobView | undefined): UiProject {
  const { isLoginPage, name, displayMode } = subpage;
  const spec = specOf(job);
  if (isLoginPage) return buildAdaptedLoginLayoutSnapshot(layout, spec, conceptParamsOf(job).name || name);
  const { aspectRatio, canvasWidth, canvasHeight, width: targetWidth, height: targetHeight } = spec;
  return buildAdaptedSubpageLayoutSnapshot({
    layout,
    project: { aspectRatio, canvasWidth, canvasHeight, targetWidth, targetHeight },
    name,
    displayMode,
    addReturnButton: true,
  });
}

// ---- what the host is asked for

async function canDraw({ library }: Page): Promise<boolean> {
  const isConnected = await library.ensureAiConnected();
  if (!isConnected)
    toast(
      "重绘子界面设计图需要连接本机 AI（ChatGPT / Antigravity），也可点击「📤 上传替换」直接使用本地图片",
      { ms: 4200, tone: "warn" },
    );
  return isConnected;
}

const REDRAW_FAILURE = { prefix: "重绘子界面失败：", otherwise: "请稍后重试" };

/** Draws a page anew with what its dialog says. Pictures that nobody touched there stay as they are. Answers whether it
 * will be drawn. */
export async function regenSubpageConcept(subpage: Subpage, page: Page, flow: ConceptFlow): Promise<boolean> {
  if (!(await canDraw(page))) return false;
  const { state } = page.store;
  const { id, name } = subpage;
  const wasActive = state.conceptJob !== undefined && isEditorJobActive(state.conceptJob);
  const layout = buildStep3SubpageLayoutPayload(subpage, layoutIdOf(state, subpage), state);
  const images = state.subpageDraftRefImages[id];
  const answer = await flow.act(
    "regen-subpage",
    {
      subpageId: id,
      prompt: promptOf(state, subpage).trim(),
      ...layout,
      ...(images && { referenceDataUrls: images.map(({ dataUrl }) => dataUrl) }),
    },
    REDRAW_FAILURE,
  );
  if (!answer) return false;
  const place = subpagesOf(answer.job).find((one) => one.id === id)?.queuePosition || 1;
  const note = layout.layoutName ? `（按布局：${layout.layoutName}）` : "";
  toast(
    wasActive
      ? `⏳ 已将「${name}」加入重绘队列（第 ${place} 位）`
      : `正在重绘「${name}」${note}，可继续点击其他卡片排队重绘！`,
  );
  return true;
}

/** Goes on after the agent's account had stopped the drawing. */
export async function drawMissingSubpages(page: Page, flow: ConceptFlow): Promise<void> {
  for (const subpage of missingSubpages(page.store.state.conceptJob))
    if (!(await regenSubpageConcept(subpage, page, flow))) return;
}

export const missingSubpages = (job: UiJobView | undefined): readonly Subpage[] =>
  subpagesOf(job).filter(({ conceptImageUrl }) => !conceptImageUrl);

export async function regenAllSubpageConcepts(page: Page, flow: ConceptFlow): Promise<void> {
  if (!(await canDraw(page))) return;
  const { state } = page.store;
  const layouts = subpagesOf(state.conceptJob).map(
    (subpage) =>
      [subpage.id, buildStep3SubpageLayoutPayload(subpage, layoutIdOf(state, subpage), state)] as const,
  );
  const subpageLayouts = Object.fromEntries(layouts);
  const answer = await flow.act(
    "regen-subpage",
    { subpageId: "all", prompt: "", subpageLayouts },
    REDRAW_FAILURE,
  );
  if (answer) toast("已将全部子界面加入重绘队列，将依次绘制…");
}

export async function unqueueSubpageConcept(subpageId: string, flow: ConceptFlow): Promise<void> {
  const answer = await flow.act("unqueue-subpage", { subpageId }, { prefix: "取消排队失败：", ms: 3500 });
  if (answer) toast("已取消该子界面的重绘排队");
}

export async function uploadSubpageConceptDataUrl(
  subpageId: string,
  dataUrl: string,
  flow: ConceptFlow,
): Promise<void> {
  const answer = await flow.act(
    "upload-subpage",
    { subpageId, dataUrl },
    { prefix: "上传替换失败：", otherwise: "上传替换子界面失败" },
  );
  if (answer) toast("✓ 已上传并替换该子界面设计图");
}

export async function confirmCurrentSubpages(
  skipSplit: boolean,
  page: Page,
  flow: ConceptFlow,
): Promise<void> {
  const { state } = page.store;
  const selectedSubpageIds = subpagesOf(state.conceptJob)
    .filter((subpage) => isSelected(state, subpage))
    .map(({ id }) => id);
  const answer = await flow.act(
    "confirm-subpages",
    { skipSplit, selectedSubpageIds, decomposeOptions: state.decomposeOpts },
    { prefix: "确认子界面失败：", otherwise: "确认子界面拆件失败" },
  );
  if (!answer) return;
  const project = answer.job.status === "done" && (answer.job.result?.project as UiProject | undefined); // as stored
  if (project)
    await flow.openFinishedProject(project, `✓ 已打开「${project.name}」（共 ${project.pages.length} 页）`);
  else
    toast(
      skipSplit ? "正在应用子界面设计图并建立级联…" : "已确认子界面列表，正在逐页拆件提取透明贴图并级联…",
    );
}
