import type { Page } from "playwright-core";
import type { Bench } from "../../../common/testing/bench.ts";
import { openBrowser } from "../../../common/testing/pages.ts";
import type { UiProject } from "../../contract.ts";
import { normalizeUiProject } from "../../model/project.ts";
import { dungeon, openEditorPage } from "../../testing/editor-page.ts";

async function withDocument<T>(project: UiProject, work: (page: Page) => Promise<T>): Promise<T> {
  const browser = await openBrowser();
  try {
    return await work(await openEditorPage(browser, { project }));
  } finally {
    await browser.close();
  }
}

/** A page with this many layers, in groups of ten. */
const crowded = (count: number, more: object = {}): UiProject => {
  const [page] = dungeon().pages;
  const widgets = Array.from({ length: count }, (_, at) => ({
    ...page?.widgets[at % 10],
    ...more,
    id: `w${at}`,
    name: `图层 ${at}号`,
    parentId: at % 10 === 0 ? "" : `w${at - (at % 10)}`,
  }));
  return normalizeUiProject({ ...dungeon(), pages: [{ id: "page_main", name: "主界面", widgets }] });
};

/** What a change costs the page in its frame, apart from the stage, which draws always: median and worst of 40. */
const frameOf = (page: Page, edit: string) =>
  page.evaluate(async (kind) => {
    const field = document.getElementById("insp-opacity") as HTMLInputElement;
    const times: number[] = [];
    for (let at = 0; at < 40; at++) {
      let start = 0;
      requestAnimationFrame(() => (start = performance.now()));
      if (kind === "slider") {
        field.value = String(0.2 + (at % 10) / 20);
        field.dispatchEvent(new Event("input"));
      } else dispatchEvent(new KeyboardEvent("keydown", { key: at % 2 ? "ArrowLeft" : "ArrowRight" }));
      await new Promise((resolve) => requestAnimationFrame(resolve));
      times.push(performance.now() - start);
    }
    times.sort((one, other) => one - other);
    return [times[20] ?? 0, times[39] ?? 0] as const;
  }, edit);

/** What the page holds in memory, in megabytes. */
async function heapOf(page: Page): Promise<number> {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("HeapProfiler.collectGarbage");
  return (await devtools.send("Runtime.getHeapUsage")).usedSize / 2 ** 20;
}

/** Answers how long the page takes to record each of these edits. */
const edit = (page: Page, count: number) =>
  page.evaluate((edits) => {
    const times: number[] = [];
    for (let at = 0; at < edits; at++) {
      const started = performance.now();
      document.querySelector<HTMLElement>("[data-layer=w299] [data-act=lock]")?.click();
      times.push(performance.now() - started);
    }
    return times.sort((one, other) => one - other)[edits >> 1] ?? 0;
  }, count);

/** The floor: the document as text, and nothing else. */
const write = (page: Page, project: UiProject) =>
  page.evaluate((document) => {
    const times = Array.from({ length: 20 }, () => {
      const started = performance.now();
      JSON.stringify(document);
      return performance.now() - started;
    });
    return times.sort((one, other) => one - other)[10] ?? 0;
  }, project);

const rounded = (value: number) => Number(value.toFixed(1));

export const benches: readonly Bench[] = [
  {
    name: "a frame of the page while one of 300 layers changes",
    unit: "ms",
    goals: { "a slider": 16, "at worst": 16, "an arrow key": 16, "then at worst": 16 },
    run: () =>
      withDocument(crowded(300), async (page) => {
        await page.locator("[data-layer]").first().click();
        const [slider, worstSlider] = await frameOf(page, "slider");
        const [key, worstKey] = await frameOf(page, "key");
        return {
          "a slider": rounded(slider),
          "at worst": rounded(worstSlider),
          "an arrow key": rounded(key),
          "then at worst": rounded(worstKey),
        };
      }),
  },
  {
    name: "the history of a document of 1.4 million characters",
    unit: "ms, MB",
    goals: { "a step (ms)": 8, "forty steps (MB)": 120 },
    run() {
      const project = crowded(300, { iconPrompt: "墨色山水".repeat(900) });
      return withDocument(project, async (page) => {
        const before = await heapOf(page);
        const one = await edit(page, 40);
        const megabytes = Math.round((await heapOf(page)) - before);
        return {
          "its text alone (ms)": rounded(await write(page, project)),
          "a step (ms)": rounded(one),
          "forty steps (MB)": megabytes,
        };
      });
    },
  },
];
