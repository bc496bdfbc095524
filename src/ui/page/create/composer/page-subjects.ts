import { toast } from "../../../../common/page/toast.ts";
import { getLayoutTopCategory } from "../../../model/ui-model.served.ts";
import { conceptParamsOf, designUrlOf, subpagesOf } from "../../concept-job.ts";
import type { Page } from "../../page.ts";
import { briefIn } from "./composers.ts";
import { dataUrlsOf, sameOpening, type Subject } from "./subject.ts";

export function subpageSubject(page: Page): Subject | undefined {
  const { store } = page;
  const { state } = store;
  const { subpageRegenDialogCtx: context, conceptJob: job, wiz } = state;
  const subpage = subpagesOf(job).find(({ id }) => id === context?.subpageId);
  if (!context || !subpage) return undefined;
  const { id, name, isLoginPage } = subpage;
  const brief = briefIn("subpage-regen", page);
  const text = brief.read().trim();
  const images = state.subpageDraftRefImages[id] ?? [];
  const layout = state.layouts.find((one) => one.id === context.layoutId);
  const params = conceptParamsOf(job);
  const designUrl = designUrlOf(job);
  const isOnView = () => store.state.subpageRegenDialogCtx?.subpageId === id;
  const setLayout = (layoutId: string) => {
    store.set({ subpageDraftLayouts: { ...store.state.subpageDraftLayouts, [id]: layoutId } });
    if (isOnView()) store.set({ subpageRegenDialogCtx: { subpageId: id, layoutId } });
  };
  const facts = {
    referenceDataUrls: dataUrlsOf(images),
    referenceImageUrls: designUrl ? [designUrl] : [],
    referenceMapName: params.referenceMapName,
    referenceMapImageUrl: params.referenceMapImageUrl,
    artStyle: params.artStyle || wiz.artStyle,
    artStyleLabel: params.artStyleLabel || wiz.artStyle,
    renderStyle: params.renderStyle || "smooth",
    coloringStyle: params.coloringStyle || "cel",
    surfaceMaterial: params.surfaceMaterial || "auto",
    aspectRatio: params.aspectRatio || "16:9",
  };
  return {
    hasContent: text !== "" || images.length > 0 || layout !== undefined || params.prompt !== "",
    nothingToAnalyse: "请先输入重绘描述，或先添加 / Ctrl+V 粘贴参考图后再点击「AI 分析」",
    request: isLoginPage
      ? {
          ...facts,
          scope: "login",
          prompt: params.prompt,
          loginPrompt: text,
          includeLoginPage: true,
          loginLayoutId: context.layoutId,
        }
      : {
          ...facts,
          scope: "subpage",
          subpageName: name,
          displayMode: subpage.displayMode,
          layoutName: layout?.name ?? "",
          prompt: text,
        },
    isWanted: () => store.state.conceptJobId === job?.id,
    isOnView,
    remember() {
      const before = brief.read();
      const layoutId = store.state.subpageDraftLayouts[id] ?? context.layoutId;
      return () => {
        brief.write(before);
        setLayout(layoutId);
        toast("已还原 AI 分析前的本页提示词与布局设定");
      };
    },
    take({ optimizedPrompt, recommendedParams = {}, summary }) {
      brief.write(optimizedPrompt);
      const { layouts, subpageDraftLayouts } = store.state;
      const isFree = !layouts.some((one) => one.id === subpageDraftLayouts[id]);
      const recommended =
        isLoginPage &&
        isFree &&
        layouts.find(
          (one) => one.id === recommendedParams.loginLayoutId && getLayoutTopCategory(one) === "login",
        );
      if (recommended) setLayout(recommended.id);
      return {
        summary: summary || `已完成「${name}」AI 分析润色`,
        note: recommended ? `推荐登录页布局：${recommended.name}` : "",
      };
    },
    done: `「${name}」AI 分析完成！`,
  };
}

/** What both dialogs of the editor tell of the open document. */
function documentFacts({ store }: Page) {
  const project = store.state.currentProject;
  return {
    referenceMapName: project?.referenceMapName ?? "",
    referenceMapImageUrl: project?.referenceMapImageUrl ?? "",
    artStyle: project?.artStyle,
    artStyleLabel: project?.artStyleLabel || project?.artStyle,
    renderStyle: project?.renderStyle,
    coloringStyle: project?.coloringStyle,
    surfaceMaterial: project?.surfaceMaterial,
    aspectRatio: project?.aspectRatio || "16:9",
  };
}

export function pageSubject(page: Page): Subject | undefined {
  const { store, openDocument } = page;
  const { state } = store;
  const { currentProject: project, layouts, pageRegenLayoutId, pageRegenRefImages } = state;
  const shown = openDocument.getActivePage();
  if (!project || !shown) return undefined;
  const brief = briefIn("page-regen", page);
  const text = brief.read().trim();
  const layout = layouts.find(({ id }) => id === pageRegenLayoutId);
  const designUrl = project.conceptImageUrl || shown.backgroundUrl;
  const isLoginPage = shown.kind === "title-screen";
  const isWanted = sameOpening("page-regen", page);
  return {
    hasContent: text !== "" || pageRegenRefImages.length > 0 || layout !== undefined || designUrl !== "",
    nothingToAnalyse: "请先填写重绘要求，或先添加 / Ctrl+V 粘贴参考图后再点「AI 分析」",
    request: {
      ...documentFacts(page),
      scope: isLoginPage ? "login" : "subpage",
      subpageName: shown.name || "当前页面",
      displayMode: shown.role === "subpage" ? shown.displayMode || "modal" : "replace",
      layoutName: layout?.name ?? "",
      prompt: text || `重绘升级「${shown.name}」的整体视觉效果`,
      loginPrompt: isLoginPage ? text : "",
      referenceDataUrls: dataUrlsOf(pageRegenRefImages),
      referenceImageUrls: designUrl ? [designUrl] : [],
      loginLayoutId: isLoginPage ? (layout?.id ?? "free") : "free",
    },
    isWanted,
    isOnView: isWanted,
    remember() {
      const before = brief.read();
      const { pageRegenLayoutId } = store.state;
      return () => {
        brief.write(before);
        store.set({ pageRegenLayoutId });
        toast("已还原页面重绘 AI 分析前的内容");
      };
    },
    take({ optimizedPrompt, summary }) {
      brief.write(optimizedPrompt);
      return { summary: summary || `已完成「${shown.name}」重绘提示词 AI 分析`, note: "" };
    },
    done: "页面重绘 AI 分析完成！",
  };
}

const nameField = (): HTMLInputElement | null => document.querySelector("#subwiz-name");

export function newSubpageSubject(page: Page): Subject | undefined {
  const { store } = page;
  const { currentProject: project, layouts, newSubpageWiz } = store.state;
  if (!project) return undefined;
  const brief = briefIn("new-subpage", page);
  const text = brief.read().trim();
  const { layoutId, referenceImages, displayMode, inheritMainStyle } = newSubpageWiz;
  const layout = layouts.find(({ id }) => id === layoutId);
  const name = nameField()?.value.trim() ?? "";
  const isWanted = sameOpening("new-subpage", page);
  const setDisplayMode = (mode: typeof displayMode) =>
    store.set({ newSubpageWiz: { ...store.state.newSubpageWiz, displayMode: mode } });
  return {
    hasContent: (text || name) !== "" || referenceImages.length > 0 || layout !== undefined,
    nothingToAnalyse: "请先填写子页面名称/描述，或先添加 / Ctrl+V 粘贴至少一张子页面参考图后再点「AI 分析」",
    request: {
      ...documentFacts(page),
      scope: "subpage",
      subpageName: name || layout?.name || "子页面",
      displayMode,
      layoutName: layout?.name ?? "",
      prompt: text,
      referenceDataUrls: dataUrlsOf(referenceImages),
      referenceImageUrls: inheritMainStyle && project.conceptImageUrl ? [project.conceptImageUrl] : [],
    },
    isWanted,
    isOnView: isWanted,
    remember() {
      const before = brief.read();
      const { displayMode } = store.state.newSubpageWiz;
      return () => {
        brief.write(before);
        setDisplayMode(displayMode);
        toast("已还原子页面 AI 分析前的内容");
      };
    },
    take({ optimizedPrompt, recommendedParams = {}, summary }) {
      brief.write(optimizedPrompt);
      const { displayMode: mode, uiName } = recommendedParams;
      const isMode = mode === "replace" || mode === "modal";
      if (isMode) setDisplayMode(mode);
      const field = nameField();
      if (uiName && field && !field.value.trim()) {
        field.value = uiName;
        field.dispatchEvent(new InputEvent("input", { bubbles: true }));
      }
      return {
        summary: summary || "已完成子页面 AI 分析：已融合参考图与主界面风格提炼提示词",
        note: isMode ? `已推荐展示：${mode === "replace" ? "全屏切换构图" : "弹窗叠加构图"}` : "",
      };
    },
    done: "子页面 AI 分析完成！",
  };
}
