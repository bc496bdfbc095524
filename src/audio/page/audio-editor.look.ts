import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import type { Browser, Page } from "playwright-core";
import type { AgentConnection } from "../../agents/contract.ts";
import type { Look } from "../../common/testing/look.ts";
import { python } from "../../common/testing/python.ts";
import { AudioHost } from "../audio.ts";
import { builtPage, openAudioPage } from "../testing/open-page.ts";

const SIZES = [
  { width: 1500, height: 884 },
  { width: 1100, height: 584 },
];

const failedJob = {
  id: "00000000-0000-4000-8000-000000000001",
  status: "failed",
  name: "雷击：落雷劈开山石，余响滚过山谷",
  prompt: "落雷劈开山石",
  step: "design",
  stage: "未完成",
  error: "AI 没有返回可用的音效方案，请重试或换一种描述",
  createdAt: 1,
};

/** An agent that takes every turn and never ends one: its jobs stay as they are. */
const quietAgent = {
  state: { connected: true, model: "m1", effort: "low", provider: "codex", providerName: "ChatGPT" },
  bridge: {
    rpc: async (method: string) =>
      method === "thread/start" ? { thread: { id: "thread" } } : { turn: { id: "turn" } },
  },
} as unknown as AgentConnection;

/** A workshop in use: the account's own sounds and music, samples, and jobs in every state. */
async function openWorkshop(browser: Browser): Promise<AudioHost> {
  const folder = await mkdtemp(path.join(tmpdir(), "audio-look-"));
  const storage = path.join(folder, "storage");
  let isDone = true;
  const host = new AudioHost({
    storage,
    libraryRoot: path.resolve("out/audio_library"),
    pythonPath: python,
    pageDirectory: builtPage,
    localCodex: quietAgent,
    sources: () => ({ mapRoot: path.join(folder, "map"), uiRoot: path.join(folder, "ui") }),
    async cloud(method, payload) {
      if (method === "bundle") throw new Error("unsupported");
      if (method === "hqStatus") return { available: true };
      if (method === "hqGenerate")
        return { tasks: (payload as any).items.map((_: unknown, at: number) => ({ id: `task-${at}` })) };
      if (method === "hqDownload") {
        const sounds = path.join(host.userRoot("one"), "sounds");
        const file = (await readdir(sounds)).find((name) => name.endsWith(".wav")) ?? "";
        return { buffer: await readFile(path.join(sounds, file)), contentType: "audio/wav" };
      }
      const tracks = [1, 2].map((index) => ({ index, download_url: `/d/${index}` }));
      return { task: isDone ? { status: "completed", tracks } : { status: "processing", progress: 40 } };
    },
  });
  browser.once("disconnected", async () => {
    await host.stop();
    await rm(folder, { recursive: true, force: true });
  });
  const job = path.join(host.userRoot("one"), "ai-jobs", failedJob.id);
  await mkdir(job, { recursive: true });
  await writeFile(path.join(job, "job.json"), JSON.stringify(failedJob));
  for (const [kind, name] of [
    ["map", "青岚竹海"],
    ["map", "落霞古渡"],
    ["ui", "坊市商城"],
  ] as const) {
    await mkdir(path.join(folder, kind, "projects"), { recursive: true });
    await writeFile(
      path.join(folder, kind, "projects", `${name}.json`),
      JSON.stringify({ id: name, name, screenType: "shop", props: ["石灯", "竹桥", "溪水"] }),
    );
  }
  await host.start("one");
  const call = async (address: string, document?: object): Promise<any> =>
    (
      await fetch(new URL(address, host.url ?? ""), {
        method: document ? "POST" : "GET",
        headers: { "X-Tovik-Client-Token": host.token ?? "" },
        ...(document && { body: JSON.stringify(document) }),
      })
    ).json();
  const { sounds } = await call("/api/bootstrap");
  await call("/api/taxonomy", { action: "create", kind: "category", name: "法阵" });
  const patches = [{ favorite: true }, { favorite: true }, { archived: true }];
  for (const [at, patch] of patches.entries())
    await call("/api/sounds/meta", { id: sounds[at].id, ...patch });
  await call("/api/bgm");
  const cloudJob = await call("/api/hq/generate", { plannedItems: [{ name: "山风穿林", prompt: "wind" }] });
  while ((await call(`/api/ai/jobs/${cloudJob.jobs[0].id}`)).status !== "completed")
    await new Promise((resolve) => setTimeout(resolve, 200));
  const { imported } = await call(`/api/hq/jobs/${cloudJob.jobs[0].id}/import-track`, { trackIndex: 2 });
  await call("/api/sounds/meta", { id: imported.id, deleted: true });
  isDone = false;
  await call("/api/hq/generate", { plannedItems: [{ name: "古寺晚钟", prompt: "bell" }] });
  await call("/api/ai/generate", { prompt: "剑鸣：利剑出鞘后长鸣", name: "剑鸣" });
  return host;
}

const workshops = new WeakMap<Browser, Promise<AudioHost>>();

const look = (name: string, then: (page: Page) => Promise<unknown> = async () => {}): readonly Look[] =>
  SIZES.map((size) => ({
    name: `audio-${name}-${size.width}`,
    async open(browser) {
      const opened = workshops.get(browser) ?? openWorkshop(browser);
      workshops.set(browser, opened);
      const page = await openAudioPage(browser, await opened, size);
      await then(page);
      await page.waitForTimeout(400); // dialogs and toasts have come to rest
      return page;
    },
  }));

const view = (id: string) => (page: Page) => page.click(`[data-view=${id}]`);
const openStudio = async (page: Page) => {
  await page.click('.audio-card:has-text("剑") [data-open-detail]');
  await page.waitForSelector(".layer-row");
  await page.waitForTimeout(250); // it has come to rest
};

const master = async (page: Page) => {
  await view("bgm")(page);
  await page.click('.bgm-card button:has-text("模板精修")');
  await page.waitForSelector("#mst-report h3");
  await page.click("#mst-render-btn");
  await page.waitForSelector("#mst-mode-b:enabled", { timeout: 60_000 });
};

export const looks: readonly Look[] = [
  ...look("sounds"),
  ...look("music", view("bgm")),
  ...look("samples", view("samples")),
  ...look("favorites", view("favorites")),
  ...look("archived", view("archived")),
  ...look("trash", view("trash")),
  ...look("tasks", view("tasks")),
  ...look("tasks-all", async (page) => {
    await view("tasks")(page);
    await page.click('.task-filter-btn:has-text("全部")');
  }),
  ...look("tasks-delete", async (page) => {
    await view("tasks")(page);
    await page.click('.task-filter-btn:has-text("全部")');
    await page.click('button:has-text("删除记录")');
  }),
  ...look("create", (page) => page.click("#new-sound-btn")),
  ...look("create-preset", async (page) => {
    await page.click("#new-sound-btn");
    await page.click('button:has-text("从模板创建")');
  }),
  ...look("create-quality", async (page) => {
    await page.click("#new-sound-btn");
    await page.click("#create-quality-tabs button >> nth=1");
    await page.waitForSelector("#hq-ref-grid > *");
  }),
  ...look("studio", openStudio),
  ...look("studio-mixer", async (page) => {
    await openStudio(page);
    await page.locator(".mixer .slider").last().scrollIntoViewIfNeeded();
  }),
  ...look("studio-samples", async (page) => {
    await openStudio(page);
    await page.click("#add-sample-layer-btn");
  }),
  ...look("studio-synths", async (page) => {
    await openStudio(page);
    await page.click("#add-synth-layer-btn");
  }),
  ...look("studio-variations", async (page) => {
    await openStudio(page);
    await page.click("#variations-btn");
    await page.waitForSelector("#variations-list .row");
  }),
  ...look("info", (page) => page.click('.audio-card button:has-text("信息")')),
  ...look("categories", (page) => page.click("#open-taxonomy-btn")),
  ...look("tags", (page) => page.click("#manage-tag-inline")),
  ...look("new-music", async (page) => {
    await view("bgm")(page);
    await page.click("#new-bgm-btn");
  }),
  ...look("mastering", view("mastering")),
  ...look("mastering-library", async (page) => {
    await view("mastering")(page);
    await page.click("#mst-load-lib-btn");
  }),
  ...look("mastering-result", master),
  ...look("mastering-report", async (page) => {
    await master(page);
    await page.locator("#mst-apply-rec-btn").scrollIntoViewIfNeeded();
  }),
];
