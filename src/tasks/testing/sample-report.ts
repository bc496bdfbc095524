import type { AutoShutdownState, TaskRecord, TaskReport } from "../contract.ts";
import { decorateWithQueueState, enqueueTaskEntry } from "../queue.ts";
import { normalizeAudioTask } from "../workshops/audio.ts";
import { normalizeSkeletonTask } from "../workshops/characters.ts";
import { normalizeEffectsTask } from "../workshops/effects.ts";
import { normalizeMapTask } from "../workshops/map.ts";
import { normalizeUiTask } from "../workshops/ui.ts";

const CHARACTER = "0123456789abcdef0123456";
const steps = (titles: string, current: number) =>
  titles.split(" ").map((title, index) => ({
    id: `${index}`,
    title,
    description: "",
    state: index < current ? "done" : index === current ? "current" : "pending",
  }));

const MAPS = new Map([["map-bamboo", "竹林炼丹小院"]]);
const PROJECTS = new Map([
  [
    "ui-sect",
    {
      id: "ui-sect",
      name: "修仙宗门大厅",
      pages: [{ id: "login", name: "登录页", widgets: new Map([["enter", "进入游戏按钮"]]) }],
    },
  ],
]);
const ui = (job: object) => normalizeUiTask({ projectId: "ui-sect", ...job }, { uiProjectMap: PROJECTS });
const map = (job: object) => normalizeMapTask({ mapId: "map-bamboo", ...job }, { mapTitleMap: MAPS });

/** Tasks in every state that the views tell apart, as their workshops report them. */
export function sampleTasks(): TaskRecord[] {
  const later = normalizeEffectsTask({ id: "effect-rain", name: "剑雨", status: "interrupted" });
  const entry = enqueueTaskEntry("sample", {
    system: "effects",
    id: "effect-rain",
    nextAction: "effects_retry",
  });
  return [
    ui({
      id: "ui-design-1",
      kind: "concept",
      name: "修仙宗门大厅",
      status: "running",
      step: "subpages_concept",
      stepNumber: 4,
      totalSteps: 6,
      stepTitle: "绘制子界面设计图",
      stage: "正在绘制：背包",
      steps: steps("准备参数 绘制主界面 拆件 绘制子界面 子界面拆件 保存工程", 3),
      previewUrl: "/a",
      result: {
        subpages: [
          { id: "bag", name: "背包", status: "running" },
          { id: "shop", name: "商店", status: "queued", queuePosition: 1 },
          { id: "mail", name: "邮件", status: "ready", conceptImageUrl: "/b" },
          { id: "rank", name: "排行榜", status: "failed", error: "没有画出完整的界面" },
        ],
      },
    }),
    normalizeEffectsTask({
      id: "effect-fire",
      name: "烈焰斩",
      status: "running",
      workflow: { title: "绘制序列帧", description: "第 12 / 24 帧", stepNumber: 3, totalSteps: 5 },
    }),
    normalizeAudioTask({
      id: "00000000-0000-4000-8000-000000000001",
      kind: "bgm",
      name: "竹林晨雾",
      status: "queued",
      queuePosition: 1,
    }),
    decorateWithQueueState(later, entry, 2),
    ui({
      id: "ui-pages-1",
      kind: "concept",
      name: "修仙宗门大厅 · 第二版",
      status: "awaiting_subpages_confirm",
      stage: "四个子界面已出图",
      result: {
        subpages: [
          { id: "bag", name: "背包", status: "ready", conceptImageUrl: "/b" },
          { id: "shop", name: "商店", status: "ready", conceptImageUrl: "/b" },
          { id: "mail", name: "邮件", status: "pending" },
        ],
      },
    }),
    ui({
      id: "ui-icon-1",
      kind: "icon",
      name: "单图标重绘 · 进入游戏按钮",
      status: "failed",
      pageId: "login",
      widgetId: "enter",
      error: "图标边缘没有透明",
    }),
    map({
      id: "map-concept-1",
      kind: "concept",
      name: "竹林炼丹小院",
      status: "awaiting_confirm",
      previewUrl: "/a",
      meta: {
        params: { prompt: "竹林深处的炼丹小院，溪水环绕" },
        stylePresetId: "shanshui",
        coloringStyle: "soft",
      },
    }),
    map({
      id: "map-expand-1",
      kind: "expand",
      name: "无缝扩图 · 北侧山门",
      status: "failed",
      meta: { directions: ["north", "east"], anchorCol: 0, anchorRow: 0 },
      result: { chunks: [{ col: 0, row: -1 }] },
    }),
    normalizeSkeletonTask({
      id: `${CHARACTER}1`,
      name: "持剑少侠",
      state: "editing",
      recoveryNext: "weapon_binding",
      stage: "武器握点还没有标定",
    }),
    normalizeEffectsTask({
      id: "effect-ice",
      name: "寒冰护盾",
      status: "failed",
      error: "序列帧 7 到 9 的透明通道损坏\n可从已保留的文件修复",
      diagnosis: { canRepair: true },
      recovery: { files: ["a"] },
    }),
  ];
}

const finishedTasks = (): TaskRecord[] => [
  normalizeSkeletonTask({ id: `${CHARACTER}2`, name: "红衣剑仙", state: "preview_pending", files: {} }),
  normalizeAudioTask({
    id: "00000000-0000-4000-8000-000000000002",
    name: "青铜门开启",
    status: "completed",
    resultSoundId: "door",
  }),
  normalizeEffectsTask({ id: "effect-wind", name: "风刃", status: "completed", resultId: "wind" }),
];

/** A design that couldn't be taken apart. */
export const wholeDesign = (): TaskRecord =>
  ui({
    id: "ui-whole-1",
    kind: "concept",
    name: "灵宠牧场",
    status: "failed",
    step: "decompose",
    steps: [{ id: "decompose", title: "拆解部件", state: "stopped" }],
  });

const POWER_OFF: AutoShutdownState = {
  enabled: false,
  phase: "off",
  sawWork: false,
  remainingSeconds: 0,
  totalSeconds: 60,
  message: "进行中与排队任务全部完成后自动关机",
};

export function sampleReport(
  tasks: readonly TaskRecord[] = sampleTasks(),
  autoShutdown: Partial<AutoShutdownState> = {},
): TaskReport {
  const count = (bucket: string) => tasks.filter((task) => task.bucket === bucket).length;
  const recentCompleted = finishedTasks();
  return {
    limit: 5,
    running: count("running"),
    queuedCount: count("queued"),
    unfinishedCount: count("unfinished"),
    completedCount: recentCompleted.length,
    tasks,
    recentCompleted,
    autoShutdown: { ...POWER_OFF, ...autoShutdown },
  };
}
