import type { Look } from "../../../common/testing/look.ts";
import type { UiHistoryEntry, UiJobView, UiProject } from "../../contract.ts";
import { PAGES_REDRAWN } from "../../testing/concept-jobs.ts";
import { dungeon, openEditorPage } from "../../testing/editor-page.ts";
import { openRecordedPage } from "../../testing/recorded-ui.ts";
import { job, USED } from "../../testing/used-library.ts";
import type { EffectSource, Sources } from "../answers.ts";

const SIZES = [
  ["large", 1500, 884],
  ["small", 1100, 584],
] as const;

const picture = (hue: number) => `/api/ui-assets/screens/${hue}.svg`;
const past = (hue: number): UiHistoryEntry => ({
  id: String(hue),
  url: picture(hue),
  prompt: "重绘前版本",
  createdAt: "",
});

/** A document that the agent has worked on. */
function drawnProject(): UiProject {
  const project = dungeon();
  const [main] = project.pages;
  if (main)
    Object.assign(main, { backgroundUrl: picture(160), backgroundHistory: [past(160), past(280), past(40)] });
  for (const widget of main?.widgets ?? [])
    if (widget.id === "bag")
      Object.assign(widget, {
        iconUrl: picture(40),
        iconHistory: [past(10), past(90)],
        partHistory: [past(220)],
      });
  return project;
}

const effects: readonly EffectSource[] = [
  "暗影吞噬",
  "爆裂火球",
  "冰棱突刺",
  "赤焰回旋",
  "传送门",
  "星涡",
].map((name, at) => ({
  id: `cloud-${at}`,
  name,
  kind: at === 5 ? "shader" : "atlas",
  category: "magic",
  duration: 0.6 + at / 10,
  previewUrl: picture(at * 50),
}));
const SOURCES: Sources = {
  effects: { builtin: [], personal: [], shared: effects, connected: true },
  audio: {
    builtin: [],
    personal: [],
    library: ["玉磬轻点", "卷轴展开", "面板收起", "领取奖励", "等级提升", "操作无效"].map((name, at) => ({
      id: `s${at}`,
      name,
      category: "ui",
      source: "音频模板库",
      duration: 0.24 + at / 5,
    })),
    connected: true,
  },
  maps: {
    maps: ["云隐宗山门", "竹海渡口", "九曜地宫"].map((name, at) => ({
      id: name,
      key: name,
      name,
      source: "我的地图工程",
      artStyleLabel: "国风仙侠",
      previewUrl: picture(100 + at * 40),
    })),
    connected: true,
  },
};

const editorJob = (number: number, status: UiJobView["status"], more: Partial<UiJobView>): UiJobView =>
  job(number, status, { projectId: "ui-dungeon", ...more });
const JOBS = [
  editorJob(4, "running", { kind: "screen", name: "生成页面效果 · 主界面", stepNumber: 2, totalSteps: 5 }),
  editorJob(3, "queued", {
    kind: "icon",
    name: "重绘图标 · 背包入口",
    stage: "并行任务已满（5/5），排队等待中（#1）…",
  }),
  editorJob(2, "interrupted", { kind: "split_page", name: "页面拆件 · 组队邀请", stage: "上次制作已中断" }),
];

/** What is pressed, one after the other, until the picture is taken. */
const LOOKS: readonly (readonly [name: string, ...presses: string[]])[] = [
  ["icon", "[data-layer=bag]", 'summary:has-text("图标与大小比例")', "#insp-regen-icon-btn"],
  ["wordart", "[data-layer=start]", "#insp-textmode-image", "#insp-ai-wordart-btn"],
  ["part", "[data-layer=bag]", 'summary:has-text("部件原图精修与细拆")', "#insp-split-widget-btn"],
  ["page", "#insp-regen-page-btn"],
  ["subpage", "[data-layer=mail]", "#add-subpage-btn"],
  ["trigger", "[data-layer=mail]", "#add-subpage-btn", "#subwiz-trigger-btn"],
  ["cascade", "#open-cascade-btn"],
  ["effects", "[data-layer=bag]", "#insp-add-effect-btn"],
  ["sounds", "[data-layer=bag]", "#insp-pick-sound-btn"],
  ["map", "#insp-change-refmap-btn"],
  ["jobs"],
  ["task", "#active-job-detail-btn"],
];

/** A design with its further pages, as the library's task cards open it. */
const designTask: Look = {
  name: "ui-ai-design-task",
  async open(browser) {
    const logs = ["主界面设计图已确认", "正在绘制子界面设计图"].map((text, at) => ({
      time: `2026-05-09T08:0${at}:00.000Z`,
      step: "",
      status: "" as const,
      text,
    }));
    const task = { ...PAGES_REDRAWN, logs, liveOutput: "正在绘制「珍宝商城」：四列货架，首件放大……" };
    const page = await openRecordedPage(browser, {
      library: { ...USED, jobs: [task] },
      answers: { [`GET /api/jobs/${task.id}`]: { job: task } },
    });
    await page.click("[data-nav=tasks]");
    await page.locator("[data-task-detail]").first().click();
    await page.waitForTimeout(500);
    return page;
  },
};

const dialogs: readonly Look[] = SIZES.flatMap(([size, width, height]) =>
  LOOKS.map(([name, ...presses]): Look => ({
    name: `ui-ai-${name}-${size}`,
    async open(browser) {
      const page = await openEditorPage(browser, {
        width,
        height,
        project: drawnProject(),
        sources: SOURCES,
        answers: { "/api/jobs": { jobs: JOBS }, "GET /api/jobs/job-4": { job: JOBS[0] } },
      });
      if (name === "jobs" || name === "task") {
        await page.evaluate(() => dispatchEvent(new Event("focus")));
        await page.waitForSelector("#editor-job-banner");
      }
      const hasLayer = presses[0]?.startsWith("[data-layer");
      if (hasLayer && size === "small") await page.click("#layer-float-collapse"); // rolled up in small windows
      for (const press of presses) {
        if (press === "#insp-pick-sound-btn") await page.locator('summary:has-text("互动音效")').click();
        await page.locator(press).first().click();
      }
      await page.waitForTimeout(500);
      return page;
    },
  })),
);

export const looks: readonly Look[] = [...dialogs, designTask];
