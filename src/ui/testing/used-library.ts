/*
 * Holds the data of an account in use, as the page gets it at its start. USED takes the empty
 * account NEW and replaces its projects, jobs, preferences and sources, while own templates and
 * layouts go in front of those that NEW has. Two builders, project and job, derive ids and times
 * from a small number, and the preferences refer to projects by these ids.
 */
import type { UiJobStatus, UiJobView, UiProject } from "../contract.ts";
import { buildUiProjectFromWizard, type UiWizardChoices } from "../model/wizard.ts";
import type { Bootstrap } from "../page/answers.ts";
import { NEW } from "./recorded-ui.ts";

/**
 * The number must be a single digit, because it is set behind a 0 in the day of updatedAt. `more`
 * comes last and can replace even the id, as the own template and layout do.
 */
const project = (
  number: number,
  name: string,
  choices: UiWizardChoices,
  more: Partial<UiProject> = {},
): UiProject => ({
  ...buildUiProjectFromWizard({ ...choices, name }),
  id: `ui-${number}`,
  updatedAt: `2026-05-0${number}T08:00:00.000Z`,
  ...more,
});

/**
 * The path is built like the previewUrl of the jobs: picture(160) and job 3 show the same file.
 */
const picture = (hue: number) => ({ conceptImageUrl: `/api/ui-assets/screens/${hue}.svg` });

/**
 * Ordered from the latest updatedAt to the earliest. The first three have a picture and the others
 * none, and number 6 has a very long name.
 */
export const PROJECTS: readonly UiProject[] = [
  project(
    8,
    "山海问道 · 主城",
    { screenType: "main-hud", createSubpages: true },
    {
      ...picture(160),
      artStyleLabel: "国风仙侠",
      description: "四角环绕主城，行囊、坊市与悬赏以弹窗打开",
      referenceMapName: "云隐宗山门",
    },
  ),
  project(
    7,
    "霓虹边界 · 战斗 HUD",
    { screenType: "battle-hud", artStyle: "cyber-pixel" },
    { ...picture(280), artStyleLabel: "赛博朋克", description: "四角情报与中央准星，撤离点倒计时常驻左上" },
  ),
  project(
    6,
    "深空信使：限定招募与专武锻造联合活动主界面（第二版）",
    { screenType: "shop", artStyle: "scifi", aspectRatio: "21:9" },
    {
      ...picture(220),
      artStyleLabel: "硬核科幻",
      description: "立绘居中，概率与保底说明紧挨招募按钮，切换卡池不离开本页",
    },
  ),
  project(5, "未命名 UI 界面", { aspectRatio: "9:16", artStyle: "pixel-cozy", renderStyle: "pixel" }),
  project(4, "灰烬守夜人 · 背包", { screenType: "inventory", artStyle: "dark-fantasy" }),
  project(3, "<img src=x onerror=alert(1)>", { screenType: "title-screen", artStyle: "cartoon" }),
];

const STEPS = [
  "准备参数与参考图",
  "AI 绘制主界面设计图",
  "主界面拆件与布局",
  "AI 绘制子界面设计图列表",
  "子界面拆件与级联装配",
  "保存并进入编辑",
];

/**
 * `stepNumber` counts from 1 and is taken out of `more` because the step's title and all states
 * follow from it. Whatever else is given overrides the defaults at the end.
 */
export function job(
  number: number,
  status: UiJobStatus,
  { stepNumber = 2, ...more }: Partial<UiJobView> = {},
): UiJobView {
  const canContinue = ["failed", "cancelled", "interrupted"].includes(status);
  // A job that can be continued shows its step as stopped.
  const current = canContinue ? "stopped" : "current";
  // For job 2, interrupted at step 3, steps 1 and 2 are done, 3 is stopped and the rest are
  // pending. The status "done" marks all six, whatever the step number.
  return {
    id: `job-${number}`,
    kind: "concept",
    projectId: `ui-${number}`,
    pageId: "",
    widgetId: "",
    name: "雪境邮差 · 主界面",
    subtitle: "冷冽清透 · 16:9 · 2K",
    status,
    queuePosition: 0,
    step: "concept",
    stepNumber,
    totalSteps: STEPS.length,
    stepTitle: STEPS[stepNumber - 1] ?? "",
    steps: STEPS.map((title, at) => ({
      id: String(at),
      title,
      description: "",
      state: status === "done" || at < stepNumber - 1 ? "done" : at === stepNumber - 1 ? current : "pending",
    })),
    stage: "本机 AI 正在绘制，已用 01:24",
    liveOutput: "",
    logs: [],
    error: "",
    previewUrl: null,
    result: null,
    canContinue,
    decomposeProgress: null,
    createdAt: `2026-05-0${number}T08:00:00.000Z`,
    updatedAt: `2026-05-0${number}T08:10:00.000Z`,
    ...more,
  };
}

/**
 * One job for each of five statuses, the newest first. The finished one leads to project 8 of
 * PROJECTS.
 */
const JOBS: readonly UiJobView[] = [
  job(5, "running"),
  job(4, "queued", { name: "竹影茶馆 · 经营主界面", stepNumber: 1, stage: "空出槽位后自动开始" }),
  job(3, "awaiting_confirm", {
    name: "山海问道 · 主城",
    stage: "主界面设计图已生成",
    previewUrl: "/api/ui-assets/screens/160.svg",
  }),
  job(2, "interrupted", {
    name: "灰烬守夜人 · 背包",
    stepNumber: 3,
    stage: "上次制作已中断",
    previewUrl: "/api/ui-assets/screens/10.svg",
  }),
  job(1, "done", {
    name: "橘子农场",
    stepNumber: 6,
    stage: "共 24 个主部件与 3 个子页面",
    previewUrl: "/api/ui-assets/screens/90.svg",
    result: { projectId: "ui-8" },
  }),
];

/**
 * Ids count from 0 and names from 1. Separate lists repeat the same ids, so an id is unique only
 * within its list.
 */
const source = (count: number) =>
  Array.from({ length: count }, (_, at) => ({
    id: `source-${at}`,
    key: `map-${at}`,
    name: `素材 ${at + 1}`,
  }));

/** An account that has worked here for a while. */
export const USED: Bootstrap = {
  ...NEW,
  projects: PROJECTS,
  templates: [
    project(2, "坊市珍宝阁", { screenType: "shop" }, { ...picture(40), isTemplate: true, id: "uitpl-own" }),
    ...(NEW.templates ?? []),
  ],
  layouts: [
    project(
      1,
      "行囊双栏（自定义副本）",
      { screenType: "inventory" },
      {
        id: "uilayout-own",
        isLayout: true,
        layoutCategory: "subpage",
        subpageKind: "inventory",
        controlMode: "drag-drop",
        genreTag: "自定义背包",
        description: "左栏是角色纸娃娃，右栏是分类页签和道具网格。",
      },
    ),
    ...(NEW.layouts ?? []),
  ],
  prefs: { favorites: ["ui-8", "ui-6"], archived: ["ui-4"], trashed: ["ui-3"] },
  jobs: JOBS,
  sources: {
    maps: { maps: source(12), connected: true },
    effects: { builtin: [], personal: source(6), shared: source(32), connected: true },
    audio: { builtin: [], personal: source(36), library: source(1000), connected: true },
  },
};
