// A page besides the main page, from its design to its layers with their links.
import { fieldsOf, listOf } from "../../../common/fields.ts";
import { fileExists } from "../../../common/file-exists.ts";
import type { UiJob, UiWidget } from "../../contract.ts";
import type { Run, Workbench } from "../../host/contract.ts";
import type { UiImageSpec } from "../../model/image-spec.ts";
import { buildLoginPageScaffold } from "../../model/login-page.ts";
import { normalizeWidget } from "../../model/widget.ts";
import type { UiDecomposeResult } from "../splitting/contract.ts";
import { _extractDecomposedPage } from "../splitting/page-decomposition.ts";
import { clickAreas } from "./click-areas.ts";
import { designFile, metaOf, type PageDraft, type UiSubpagePlanItem } from "./concept-job.ts";
import { draftPage } from "./page-draft.ts";
import { linkBack, linkStart, type PageSetting } from "./page-links.ts";
import { note, noteSplit, type SubpagesProgress } from "./subpages-progress.ts";
import { ADVICE, STAGES } from "./texts.ts";

export interface Setting extends PageSetting {
  readonly spec: UiImageSpec;
  readonly progress: SubpagesProgress;
  /** When the pages are made, for their histories. */
  readonly at: string;
}

/** The page as an earlier run has split it, from the design that it still has. */
function splitBefore({ decomposedPage, conceptImageUrl }: UiSubpagePlanItem, { skipSplit }: Setting) {
  const isUsable =
    !skipSplit && decomposedPage?.conceptImageUrl === conceptImageUrl && decomposedPage.widgets.length > 0;
  return isUsable ? structuredClone(decomposedPage) : undefined;
}

/** Makes a finished page of a planned one, whose design lies there. */
export async function makePage(
  bench: Workbench,
  run: Run,
  item: UiSubpagePlanItem,
  setting: Setting,
): Promise<PageDraft> {
  const { job, account } = run;
  const before = splitBefore(item, setting);
  if (before) return before;
  const canSplit = !setting.skipSplit && (await fileExists(designFile(account, item)));
  const split = canSplit ? await splitItem(bench, run, item, setting) : undefined;
  run.goOn();
  note(job, setting.progress, { phase: "bind" });
  const widgets = [...(split?.widgets ?? [])];
  const page = item.isLoginPage
    ? loginPage(job, item, widgets, split, setting)
    : subpage(item, widgets, split, setting);
  if (split) item.decomposedPage = structuredClone(page);
  return page;
}

async function splitItem(
  bench: Workbench,
  run: Run,
  item: UiSubpagePlanItem,
  { spec, progress }: Setting,
): Promise<UiDecomposeResult> {
  const { job, account } = run;
  const { params } = metaOf(job);
  const { id, name, isLoginPage = false, loginLayoutId, loginLayoutName, subpageKind } = item;
  const kind = isLoginPage ? "登录启动页" : "子界面";
  const stage = STAGES.splittingPage(kind, name, progress.currentIndex + 1, progress.total);
  await bench.jobs.save(run, { stage });
  const hasLayout = loginLayoutId && loginLayoutId !== "free";
  const loginHint = hasLayout ? `登录启动页（版式：${loginLayoutName}）` : "游戏标题登录启动页";
  return _extractDecomposedPage(bench, {
    run,
    conceptDiskPath: designFile(account, item),
    conceptImageUrl: item.conceptImageUrl,
    params,
    spec,
    targetPageName: name,
    advice: ADVICE.designLeft,
    subDirName: `decompose_sub_${id}`,
    isSubpage: !isLoginPage,
    isLoginPage,
    mainConceptDiskPath: designFile(account, metaOf(job)),
    subpageHint: isLoginPage ? loginHint : `${name}（${subpageKind}）`,
    onProgress(report) {
      if (progress.currentId === id && run.isCurrent()) noteSplit(job, progress, report);
    },
  });
}

function loginPage(
  job: UiJob,
  item: UiSubpagePlanItem,
  widgets: UiWidget[],
  split: UiDecomposeResult | undefined,
  setting: Setting,
): PageDraft {
  const { mainPageId, canvas, skipSplit, at } = setting;
  const id = item.id || "page_login";
  const name = item.name || "登录启动页";
  if (skipSplit) {
    const sketched = listOf(item.layoutWidgets).map(
      (widget, index) => normalizeWidget({ ...fieldsOf(widget), action: undefined }, index), // the layout's pages are not the game's
    );
    const scaffold = () =>
      buildLoginPageScaffold({
        pageId: id,
        pageName: name,
        canvasWidth: canvas.width,
        canvasHeight: canvas.height,
        mainPageId,
        gameTitle: metaOf(job).params.name,
      }).widgets;
    widgets.push(...clickAreas(sketched.length > 0 ? sketched : scaffold()));
  }
  linkStart(widgets, item, setting);
  return draftPage(
    {
      id,
      name,
      kind: "title-screen",
      role: "root",
      parentPageId: "",
      displayMode: "root",
      backdropOpacity: 1,
      widgets,
    },
    {
      url: item.conceptImageUrl,
      split,
      said: [item.prompt || "登录启动页确认设计图", "登录启动页拆件洁净底图"],
      at,
    },
    { open: 0.55 },
  );
}

function subpage(
  item: UiSubpagePlanItem,
  widgets: UiWidget[],
  split: UiDecomposeResult | undefined,
  setting: Setting,
): PageDraft {
  linkBack(widgets, item, setting);
  const { id, name, subpageKind, displayMode, conceptImageUrl: url, prompt } = item;
  return draftPage(
    {
      id,
      name,
      kind: subpageKind || "subpage",
      role: "subpage",
      parentPageId: setting.mainPageId,
      displayMode,
      backdropOpacity: 1,
      widgets,
    },
    { url, split, said: [prompt || `${name} 确认设计图`, "子界面拆件洁净底图"], at: setting.at },
    { open: 0.65, close: 0.6 },
  );
}
