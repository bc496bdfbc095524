import type { UiJobView } from "../contract.ts";
import { job } from "./used-library.ts";

const picture = (hue: number) => `/api/ui-assets/screens/${hue}.svg`;

const PARAMS = {
  name: "山海问道 · 主城",
  prompt: "仙侠手游主城大厅，远山云雾，入口收在右下角，中央留给角色",
  artStyle: "guofeng",
  artStyleLabel: "国风仙侠",
  aspectRatio: "16:9",
  imageQuality: "2k",
  createSubpages: true,
  includeLoginPage: false,
};

const design = {
  name: PARAMS.name,
  subtitle: "国风仙侠 · 工笔淡彩 · 玉石鎏金",
  previewUrl: picture(160),
};

export const DRAWING: UiJobView = job(9, "running", { ...design, previewUrl: null });

export const DESIGNED: UiJobView = job(9, "awaiting_confirm", {
  ...design,
  stage: "主界面设计图已生成",
  result: { conceptImageUrl: picture(160), width: 1920, height: 1080, params: PARAMS },
});

type Page = Readonly<Record<string, unknown>>;

const page = (name: string, trigger: string, hue: number, more: Page = {}): Page => ({
  id: `page_${hue}`,
  name,
  triggerWidgetName: trigger,
  displayMode: "modal",
  layoutId: "free",
  conceptImageUrl: picture(hue),
  prompt: "",
  referenceImageUrls: [],
  width: 1920,
  height: 1080,
  status: "ready",
  queuePosition: 0,
  error: "",
  ...more,
});

export const PAGES: readonly Page[] = [
  page("登录启动页", "", 200, { isLoginPage: true, loginLayoutId: "free" }),
  page("行囊背包", "行囊", 40, {
    layoutId: "uilayout-own",
    layoutName: "行囊双栏（自定义副本）",
    subpageKind: "inventory",
  }),
  page("珍宝商城", "坊市", 20, {
    prompt: "货架改成四列，首件商品放大",
    referenceImageUrls: [picture(1), picture(2)],
  }),
  page("任务日志", "悬赏", 100),
  page("功法技能", "功法", 280, {
    conceptImageUrl: "",
    status: "failed",
    error: "本机 AI 没有返回图片，请重试",
  }),
  page("角色养成", "青衫剑客", 330),
  page("世界大地图", "小地图", 130, { prompt: "像一张旧舆图" }),
];

export const withPages = (
  status: UiJobView["status"],
  subpages: readonly Page[],
  more: Partial<UiJobView> = {},
): UiJobView =>
  job(9, status, {
    ...design,
    step: "subpages_concept",
    stepNumber: 4,
    stage: "",
    result: { mainConceptImageUrl: picture(160), width: 1920, height: 1080, params: PARAMS, subpages },
    ...more,
  });

export const PAGES_DRAWN: UiJobView = withPages("awaiting_subpages_confirm", PAGES);

export const PAGES_REDRAWN: UiJobView = withPages(
  "running",
  PAGES.map((one, at) => {
    if (at === 1) return { ...one, status: "running" };
    return at === 2 || at === 3 ? { ...one, status: "queued", queuePosition: at - 1 } : one;
  }),
);

const ids = PAGES.map(({ id }) => String(id));

export const SPLITTING: UiJobView = withPages("running", PAGES, {
  step: "subpages_decompose",
  stepNumber: 5,
  decomposeProgress: {
    order: ids.filter((_, at) => at !== 3 && at !== 4),
    doneIds: [ids[0]],
    currentId: ids[1],
    phase: "extract",
    partsDone: 6,
    partsTotal: 14,
    reviewEnabled: true,
    reviewRound: 0,
    fixRounds: 0,
    reviewResults: { [ids[0] ?? ""]: { passed: true, score: 92, fixRounds: 0 } },
  },
});
