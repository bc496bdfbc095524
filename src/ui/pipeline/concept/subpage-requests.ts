// What the user can do with the designs of the further pages: draw them anew, take them out of the queue, bring their own.
import path from "node:path";
import { isDeepStrictEqual } from "node:util";
import { type Fields, fieldsOf, firstText, isFields, textOf } from "../../../common/fields.ts";
import { saveFile } from "../../../common/save.ts";
import { isRunning } from "../../../hosting/job-store.ts";
import type { UiJob, UiJobView } from "../../contract.ts";
import type { UiAccount, Workbench } from "../../host/contract.ts";
import { decodeImageDataUrl } from "../../host/data-urls.ts";
import { probeImageDimensions } from "../../host/image-headers.ts";
import { _syncSubpagesResult } from "../../host/subpages.ts";
import { numberOr } from "../../model/values.ts";
import { findLayout, widgetsOfLayout } from "../chosen-layouts.ts";
import { isPicture, postedPictures, randomHex, storeReferences } from "../posted-pictures.ts";
import { loadConceptJob, mainPageOf, metaOf, type UiSubpagePlanItem } from "./concept-job.ts";
import { drawingFolder } from "./subpage-drawing.ts";
import { drawPages } from "./subpage-queue.ts";
import { FAILURES, REFUSALS, STAGES } from "./texts.ts";

/** Draws one page anew, or all of them. */
export async function regenSubpageConceptJob(
  bench: Workbench,
  account: UiAccount,
  id: string,
  body: Fields,
): Promise<UiJobView> {
  const pageId = textOf(body.subpageId) || "all";
  const load = async () => {
    const job = await loadConceptJob(bench, account, id);
    if (!metaOf(job).subpagePlan?.length) throw new Error(REFUSALS.noPlan);
    if (isRunning(job) && job.step !== "subpages_concept") throw new Error(REFUSALS.atOtherWork);
    if (!mainPageOf(job)) throw new Error(REFUSALS.noPlan); // the plan was for a design that is drawn anew
    const targets = targetsOf(job, pageId);
    if (targets.length === 0) throw new Error(REFUSALS.noPage);
    return { job, targets };
  };
  const asked = await load();
  const wishes = new Map<string, Partial<UiSubpagePlanItem>>();
  for (const item of asked.targets) {
    const layout = fieldsOf(body.subpageLayouts)[item.id];
    // Of all pages at once only layouts can be chosen.
    const wish = pageId !== "all" ? body : isFields(layout) ? { layoutId: "", ...layout } : {};
    wishes.set(item.id, await wishFor(account, asked.job, item, wish));
  }

  // The queue may have come to its end meanwhile.
  const { job, targets } = await load();
  const isLive = isRunning(job);
  if (!isLive) bench.jobs.assertCanStartJob();
  for (const item of targets) {
    const wish = wishes.get(item.id) ?? {};
    const isSame = isDeepStrictEqual({ ...item, ...wish }, item);
    // What was drawn but couldn't be saved nobody has seen yet.
    Object.assign(item, wish, !isSame && { drawing: undefined });
  }
  if (isLive) return queueUp(bench, account, job, targets);
  const [first, ...others] = targets;
  if (!first) throw new Error(REFUSALS.noPage);
  return drawPages(bench, account, job, {
    queue: [first, ...others],
    stage: STAGES.redrawingPage(first.name, others.length),
    failure: FAILURES.redrawnPages,
  });
}

/** The pages that a redraw means. Of all pages the one that is being drawn is left out. */
function targetsOf(job: UiJob, pageId: string): readonly UiSubpagePlanItem[] {
  const { subpagePlan: plan = [] } = metaOf(job);
  if (pageId !== "all") return plan.filter((item) => item.id === pageId);
  return plan.filter((item) => !isRunning(job) || item.status !== "running");
}

/** Adds pages to the queue of a job that is drawing. */
function queueUp(
  bench: Workbench,
  account: UiAccount,
  job: UiJob,
  targets: readonly UiSubpagePlanItem[],
): Promise<UiJobView> {
  const meta = metaOf(job);
  const waiting = targets.filter(({ status }) => status !== "running");
  meta.regenQueue = [...new Set([...(meta.regenQueue ?? []), ...waiting.map((item) => item.id)])];
  for (const item of waiting) Object.assign(item, { status: "queued", error: "" });
  _syncSubpagesResult(job);
  return bench.jobs.update(job, { stage: stageOf(job) });
}

/** Whether the job has its slot. */
const isActive = (job: UiJob): boolean => isRunning(job) && job.status !== "queued";

/** The line of a job whose queue has changed under it. */
function stageOf(job: UiJob): string {
  const { subpagePlan: plan = [], regenQueue: queue = [] } = metaOf(job);
  const drawn = plan.find(({ status }) => status === "running");
  if (!drawn || !isActive(job)) return job.stage;
  return STAGES.redrawingPage(drawn.name, queue.filter((id) => id !== drawn.id).length);
}

/** What a request wants of a page: words, pictures, a layout. What it doesn't speak of stays. */
async function wishFor(
  account: UiAccount,
  job: UiJob,
  item: UiSubpagePlanItem,
  wish: Fields,
): Promise<Partial<UiSubpagePlanItem>> {
  const { prompt, referenceDataUrls: pictures, layoutSnapshot } = wish;
  const name = `subregen_${item.id}`;
  return {
    ...(prompt !== undefined && { prompt: textOf(prompt).trim() }),
    ...(Array.isArray(pictures) && {
      referenceImageUrls: await storeReferences(account, job.projectId, name, postedPictures(pictures)),
    }),
    ...(("layoutId" in wish || Boolean(layoutSnapshot)) && (await layoutWish(account, job, item, wish))),
  };
}

/** The layout that a page is to follow from its next drawing on. One that can't be found changes nothing. */
async function layoutWish(
  account: UiAccount,
  job: UiJob,
  { id, isLoginPage }: UiSubpagePlanItem,
  wish: Fields,
): Promise<Partial<UiSubpagePlanItem>> {
  const layoutId = textOf(wish.layoutId).trim();
  const snapshot = wish.layoutSnapshot;
  if (layoutId === "free" || (!layoutId && !snapshot))
    return {
      layoutId: "free",
      layoutName: "",
      layoutWidgets: null,
      layoutCanvasWidth: 0,
      layoutCanvasHeight: 0,
      layoutGuidePath: "",
      ...(isLoginPage && { loginLayoutId: "free", loginLayoutName: "AI 自由发挥" }),
    };
  const layout = await findLayout(account, layoutId, snapshot);
  if (!layout) return {};
  const chosenId = firstText(layout.id, layoutId);
  const chosenName = firstText(wish.layoutName, layout.name).trim();
  return {
    layoutId: chosenId,
    layoutName: chosenName,
    layoutWidgets: widgetsOfLayout(layout) ?? null,
    layoutCanvasWidth: numberOr(layout.canvasWidth, 0),
    layoutCanvasHeight: numberOr(layout.canvasHeight, 0),
    layoutGuidePath: await keepGuide(
      drawingFolder(path.join(account.root, "jobs", job.id), id),
      wish.layoutGuideDataUrl,
    ),
    ...(isLoginPage && { loginLayoutId: chosenId, loginLayoutName: chosenName || "自定义登录布局" }),
  };
}

/** Puts a layout's picture where the page is drawn. Without one the agent goes by the places of the layout's parts. */
async function keepGuide(folder: string, guide: unknown): Promise<string> {
  if (!isPicture(guide)) return "";
  try {
    const { ext, buf } = decodeImageDataUrl(guide);
    const file = path.join(folder, `chosen_layout_guide${ext}`);
    await saveFile(file, buf); // the job's record names it
    return file;
  } catch (error) {
    console.error("layout guide:", error);
    return "";
  }
}

async function loadItem(bench: Workbench, account: UiAccount, id: string, pageId: unknown) {
  const job = await loadConceptJob(bench, account, id);
  const item = metaOf(job).subpagePlan?.find((each) => each.id === pageId);
  if (!item || !mainPageOf(job)) throw new Error(REFUSALS.noPage);
  return { job, item };
}

function takeFromQueue(job: UiJob, pageId: string): void {
  const meta = metaOf(job);
  meta.regenQueue = (meta.regenQueue ?? []).filter((each) => each !== pageId);
}

/** Takes a page out of the queue. What is being drawn goes on. */
export async function unqueueSubpageConceptJob(
  bench: Workbench,
  account: UiAccount,
  id: string,
  { subpageId }: Fields,
): Promise<UiJobView> {
  const { job, item } = await loadItem(bench, account, id, subpageId);
  takeFromQueue(job, item.id);
  if (item.status === "queued") item.status = item.conceptImageUrl ? "ready" : "pending";
  _syncSubpagesResult(job, { awaiting: !isActive(job) });
  return bench.jobs.update(job, { stage: stageOf(job) });
}

/** Takes a picture of the user's own as a page's design. */
export async function uploadSubpageConceptJob(
  bench: Workbench,
  account: UiAccount,
  id: string,
  { subpageId, dataUrl }: Fields,
): Promise<UiJobView> {
  const load = async () => {
    const found = await loadItem(bench, account, id, subpageId);
    if (isActive(found.job) && found.item.status === "running") throw new Error(REFUSALS.pageAtWork);
    return found;
  };
  const asked = await load();
  const { ext, buf } = decodeImageDataUrl(dataUrl);
  const name = `screens/subpage_${asked.item.id}_${randomHex()}${ext}`;
  const { diskPath, url } = await account.assets.saveProjectFile(asked.job.projectId, name, buf);

  const { job, item } = await load(); // its drawing may have begun meanwhile
  takeFromQueue(job, item.id);
  Object.assign(item, {
    conceptDiskPath: diskPath,
    conceptImageUrl: url,
    ...probeImageDimensions(buf),
    status: "ready",
    error: "",
  });
  _syncSubpagesResult(job, { awaiting: !isActive(job) });
  return bench.jobs.update(job, {});
}
