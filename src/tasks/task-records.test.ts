import { describe, expect, test } from "vitest";
import type { TaskRecord } from "./contract.ts";
import { normalizeAudioTask } from "./workshops/audio.ts";
import { normalizeSkeletonTask } from "./workshops/characters.ts";
import { normalizeEffectsTask } from "./workshops/effects.ts";
import { normalizeMapTask } from "./workshops/map.ts";
import { normalizeUiTask } from "./workshops/ui.ts";

/** The capabilities that a record has. */
const may = (task: TaskRecord) =>
  Object.entries(task.actionCapabilities)
    .filter(([, allowed]) => allowed)
    .map(([name]) => name)
    .sort()
    .join(" ");
const states = (task: TaskRecord) => task.steps.map((step) => step.state).join(" ");
const items = (task: TaskRecord) => task.subItems.map((item) => `${item.name} ${item.statusLabel}`);

const NORMALIZERS = {
  skeleton: (status: string, offline: boolean) =>
    normalizeSkeletonTask({ id: "1", state: status }, { offline }),
  effects: (status: string, offline: boolean) => normalizeEffectsTask({ id: "1", status }, { offline }),
  audio: (status: string, offline: boolean) => normalizeAudioTask({ id: "1", status }, { offline }),
  map: (status: string, offline: boolean) => normalizeMapTask({ id: "1", status }, { offline }),
  ui: (status: string, offline: boolean) => normalizeUiTask({ id: "1", status }, { offline }),
};

describe("where each status lands, from a running host and from files", () => {
  for (const [system, statuses, online, offline] of [
    ["skeleton", "generating", "running", "unfinished"],
    ["skeleton", "queued", "queued", "unfinished"],
    ["skeleton", "editing", "unfinished", "unfinished"],
    ["skeleton", "preview_pending confirmed exported", "completed", "completed"],
    ["skeleton", "failed interrupted cancelled stopped", "unfinished", "unfinished"],
    ["effects", "queued", "queued", "unfinished"],
    ["effects", "starting running waiting cancelling cleaning", "running", "unfinished"],
    ["effects", "completed", "completed", "completed"],
    ["effects", "failed interrupted cancelled", "unfinished", "unfinished"],
    ["audio", "starting running", "running", "unfinished"],
    ["audio", "queued", "queued", "unfinished"],
    ["audio", "completed", "completed", "completed"],
    ["audio", "failed interrupted cancelled", "unfinished", "unfinished"],
    ["map", "starting running", "running", "unfinished"],
    ["map", "queued", "queued", "unfinished"],
    ["map", "awaiting_confirm failed interrupted cancelled", "unfinished", "unfinished"],
    ["map", "done completed", "completed", "completed"],
    ["ui", "starting running", "running", "unfinished"],
    ["ui", "queued", "queued", "unfinished"],
    ["ui", "awaiting_confirm awaiting_subpages_confirm failed", "unfinished", "unfinished"],
    ["ui", "done completed", "completed", "completed"],
    ["ui", "constructor", "unfinished", "unfinished"],
  ] as const)
    test(`${system}: ${statuses}`, () => {
      for (const status of statuses.split(" ")) {
        const live = NORMALIZERS[system](status, false);
        const stored = NORMALIZERS[system](status, true);
        expect([live.bucket, stored.bucket]).toEqual([online, offline]);
        expect(stored).toMatchObject({ active: false, queued: false });
        if (online === "running" || online === "queued") expect(stored.status).toBe("interrupted");
        // Whatever is shown as unfinished can be gone on with, acted on, or is no status we know.
        if (offline === "unfinished" && status !== "constructor")
          expect(stored.canContinue || stored.needsAction).toBe(true);
      }
    });

  test("a job without any field has a record", () => {
    for (const normalize of [
      normalizeSkeletonTask,
      normalizeEffectsTask,
      normalizeAudioTask,
      normalizeMapTask,
      normalizeUiTask,
    ])
      for (const job of [undefined, null, {}, { steps: [null], result: 1, meta: [], workflow: "" }])
        expect(normalize(job)).toMatchObject({ id: "", createdAt: 0, stepNumber: 1, bucket: "running" });
  });
});

test("characters", () => {
  const editing = normalizeSkeletonTask({
    id: "1",
    state: "editing",
    recoveryNext: "weapon_binding",
    createdAt: 1_700_000_000,
  });
  expect(editing).toMatchObject({
    stepNumber: 6,
    totalSteps: 9,
    needsAction: true,
    createdAt: 1_700_000_000_000,
    previewToken: "1700000000",
    skeletonMeta: { weaponPending: true },
  });
  expect(states(editing)).toBe("done done done done done current pending pending pending");
  expect(may(editing)).toBe("canDelete canSkeletonPreview canSkeletonRecover canSkeletonWeaponCurrent");

  const waits = normalizeSkeletonTask({ id: "1" }, { queuedIds: new Set(["1"]) });
  expect(waits).toMatchObject({
    queueSource: "slot",
    stepTitle: "排队等待并行槽位",
    stage: "并行任务已满（5/5），排队等待空位自动开始…",
  });
  expect(may(normalizeSkeletonTask({ id: "1", state: "preview_pending", files: {} }))).toBe(
    "canSkeletonConfirm",
  );
  expect(may(normalizeSkeletonTask({ id: "1", state: "preview_pending" }))).toBe("");
  expect(normalizeSkeletonTask({ id: "1", stage: "正在按参考图绘制" }).stepNumber).toBe(2);
  expect(normalizeSkeletonTask({ id: "1", generationProgress: { step: "parts" } }).stepTitle).toBe(
    "拆件对齐",
  );
});

test("effects", () => {
  const failed = { id: "1", status: "cancelled", diagnosis: { canRepair: true }, batchId: "abcdefgh" };
  expect(may(normalizeEffectsTask(failed))).toBe("canContinue canDelete canEffectsRetry canEnqueue");
  expect(may(normalizeEffectsTask({ ...failed, recovery: { files: ["a"] } }))).toContain("canEffectsRepair");
  expect(may(normalizeEffectsTask({ ...failed, resultId: "r" }))).toBe("canDelete");
  expect(normalizeEffectsTask(failed).parentScope).toMatchObject({
    id: "batch-abcdefgh",
    name: "特效连抽批次 · abcdef",
  });
  expect(normalizeEffectsTask({ id: "1", status: "cleaning" })).toMatchObject({
    active: true,
    canStop: false,
  });
  expect(
    normalizeEffectsTask({ id: "1", status: "running", workflow: { title: "绘制中", stepNumber: 9 } }),
  ).toMatchObject({ statusLabel: "绘制中", steps: [], totalSteps: 5, stepNumber: 5 });
});

test("sounds", () => {
  const own = ["需求", "编曲", "校验", "合成", "入库"].map((title, index) => ({ id: `s${index}`, title }));
  const music = normalizeAudioTask({ id: "1", kind: "bgm", status: "failed", step: "render", steps: own });
  expect(music).toMatchObject({ name: "AI 配乐任务", stepNumber: 4, stepTitle: "48kHz 立体声混音渲染" });
  expect(music.steps.map((step) => step.title)).toEqual(["需求", "编曲", "校验", "合成", "入库"]);
  expect(states(music)).toBe("done done done stopped pending");
  expect(normalizeAudioTask({ id: "1", steps: own.slice(1) }).steps[0]?.title).toBe("需求分析与素材检索");
  expect(may(normalizeAudioTask({ id: "1", status: "failed", resultBgmId: "b" }))).toBe("canDelete");
  expect(normalizeAudioTask({ id: "1", status: "completed", resultSoundId: "s" })).toMatchObject({
    hasAudioPreview: true,
    stepNumber: 5,
    needsAction: false,
  });
});

describe("maps", () => {
  test("a design to confirm", () => {
    const task = normalizeMapTask({ id: "1", kind: "concept", status: "awaiting_confirm", step: "concept" });
    expect(task).toMatchObject({
      stepNumber: 2,
      totalSteps: 5,
      stepTitle: "等待确认效果图",
      needsAction: true,
    });
    expect(states(task)).toBe("done done pending pending pending");
    expect(may(task)).toBe("canConfirmConcept canDelete canEnqueue canRegenConcept canSkipSplitConfirm");
  });
  test("a failed design can be drawn anew only before it was taken apart", () => {
    const failed = (step: string) => may(normalizeMapTask({ id: "1", status: "failed", step, kind: "odd" }));
    expect(failed("extract")).toBe("canContinue canDelete canEnqueue");
    expect(failed("concept")).toBe("canContinue canDelete canEnqueue canRegenConcept");
  });
  test("the map it belongs to", () => {
    const scope = (job: object, titles?: [string, string][]) =>
      normalizeMapTask({ id: "1", ...job }, { mapTitleMap: new Map(titles) }).parentScope;
    expect(scope({ resultMapId: "m", result: { map: { name: "竹林" } } })).toMatchObject({
      id: "m",
      name: "竹林",
    });
    expect(scope({ mapId: "m" }, [["m", "地宫"]])).toMatchObject({ name: "地宫", typeLabel: "地图工程" });
    expect(scope({ mapId: "constructor", kind: "repaint", name: "改门" })).toMatchObject({
      name: "地图工程",
    });
    expect(scope({})).toBeNull();
  });
  test("prompt and style", () => {
    const meta = {
      params: { prompt: "竹林小院  〔画风预设:pixel-32〕细节" },
      renderStyle: "pixel",
      pixelScale: 2,
    };
    expect(normalizeMapTask({ id: "1", meta })).toMatchObject({
      prompt: "竹林小院",
      styleConfig: { stylePresetId: "pixel-32", renderStyle: "pixel", pixelScale: 2, artStyle: "guofeng" },
    });
    expect(
      normalizeMapTask({ id: "1", meta: { ...meta, stylePresetId: "clay" } }).styleConfig?.stylePresetId,
    ).toBe("clay");
  });
  test("the chunks of an expansion", () => {
    const meta = { directions: ["north", "up", "east"], anchorCol: 2, anchorRow: 3 };
    const expand = (more: object) =>
      normalizeMapTask({ id: "1", kind: "expand", status: "running", meta, ...more });
    expect(items(expand({ meta: { ...meta, activeTarget: { col: 3, row: 3 } } }))).toEqual([
      "区块 (2, 2) 排队 #1",
      "区块 (3, 3) 生成中",
    ]);
    expect(items(expand({ result: { chunks: [{ col: 2, row: 2 }] } }))).toEqual([
      "区块 (2, 2) 已完成",
      "区块 (3, 3) 生成中",
    ]);
    expect(items(expand({ status: "failed" }))).toEqual(["区块 (2, 2) 待续跑", "区块 (3, 3) 待续跑"]);
    expect(items(expand({ meta: { targets: [{ col: 1, row: 1 }] } }))).toEqual([]);
  });
});

describe("interfaces", () => {
  const pages = [
    { id: "a", name: "登录", status: "running", conceptImageUrl: "/a" },
    { id: "b", name: "背包", status: "queued", queuePosition: 2 },
    { id: "c", status: "failed", error: "没画成" },
  ];
  test("sub-pages while they are drawn, after an interruption and while taken apart", () => {
    const job = { id: "1", status: "running", result: { subpages: pages } };
    expect(items(normalizeUiTask(job))).toEqual(["登录 绘制中", "背包 排队 #2", "子界面 失败"]);
    expect(items(normalizeUiTask(job, { offline: true }))).toEqual([
      "登录 已出图",
      "背包 待生成",
      "子界面 失败",
    ]);
    const split = { step: "subpages_decompose", decomposeProgress: { doneIds: ["a"], currentId: "b" } };
    expect(items(normalizeUiTask({ ...job, ...split }))).toEqual([
      "登录 已拆件",
      "背包 拆件中",
      "子界面 失败",
    ]);
    expect(normalizeUiTask(job).subItems[0]).toMatchObject({ previewKey: "subpage:a", hasPreview: true });
  });
  test("designs to confirm", () => {
    const main = normalizeUiTask({ id: "1", status: "awaiting_confirm" });
    expect(main).toMatchObject({ stepNumber: 2, totalSteps: 6, statusLabel: "待确认主设计图" });
    expect(may(main)).toBe("canConfirmConcept canDelete canEnqueue canRegenConcept canSkipSplitConfirm");
    const pagesToo = normalizeUiTask({ id: "1", status: "awaiting_subpages_confirm" });
    expect(pagesToo.stepNumber).toBe(4);
    expect(may(pagesToo)).toBe(
      "canConfirmSubpages canDelete canEnqueue canManageSubpages canSkipSplitConfirm",
    );
  });
  test("a design that couldn't be taken apart is there all the same", () => {
    const failed = (step: string) => may(normalizeUiTask({ id: "1", status: "failed", step }));
    const always = "canContinue canDelete canEnqueue canRegenConcept";
    expect(failed("concept")).toBe(always);
    expect(failed("decompose")).toBe(`${always} canSkipSplitConfirm`);
  });
  test("names of project, page and widget", () => {
    const job = { id: "1", kind: "icon", projectId: "p", pageId: "a", widgetId: "w" };
    const page = { id: "a", name: "登录", widgets: new Map([["w", "按钮"]]) };
    const uiProjectMap = new Map([["p", { id: "p", name: "仙门", pages: [page] }]]);
    const task = normalizeUiTask(job, { uiProjectMap });
    expect(task).toMatchObject({ isSubtask: true, subtaskKindLabel: "单图标重绘" });
    expect(task.parentScope).toMatchObject({ name: "仙门", pageName: "登录", widgetName: "按钮" });
    expect(normalizeUiTask(job).parentScope).toMatchObject({ name: "UI 界面工程", pageName: "" });
  });
  test("what the user had asked for", () => {
    const params = { prompt: "宗门大厅〔画风预设:xianxia〕", decomposeReview: true, coloringStyle: "soft" };
    expect(normalizeUiTask({ id: "1", meta: { params, styleHint: "清雅" } })).toMatchObject({
      prompt: "宗门大厅",
      stylePrompt: "清雅",
      styleConfig: { stylePresetId: "", coloringStyle: "soft" },
      decomposeOptions: { review: true, textRenderMode: "text" },
    });
  });
});
