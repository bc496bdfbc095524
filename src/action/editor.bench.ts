import type { Page } from "playwright-core";
import type { Bench } from "../common/testing/bench.ts";
import { openBrowser } from "../common/testing/pages.ts";
import { demoFrostProject } from "./model/action-model.served.ts";
import { openEditor } from "./testing/editor-page.ts";

/** The largest timeline that there can be: 256 events over 1800 frames. */
function largeDraft(): string {
  const project = demoFrostProject();
  const sources = project.events;
  const events = Array.from({ length: 256 }, (_, index) => {
    const source = sources[index % sources.length];
    return { ...source, id: `event-${index}`, frame: index * 6 };
  });
  return JSON.stringify({ ...project, events });
}

/** The processor's milliseconds for the longest task of the page's own thread while something happens. */
async function longestTask(page: Page, happens: () => Promise<unknown>): Promise<number> {
  const browser = page.context().browser();
  if (!browser) throw new Error("The page has no browser");
  await browser.startTracing(page, { categories: ["disabled-by-default-devtools.timeline", "toplevel"] });
  await happens();
  const trace = JSON.parse(String(await browser.stopTracing())) as {
    traceEvents: {
      name: string;
      ph: string;
      tid: number;
      pid: number;
      tdur?: number;
      args?: { name?: string };
    }[];
  };
  const main = new Set(
    trace.traceEvents
      .filter(({ name, args }) => name === "thread_name" && args?.name === "CrRendererMain")
      .map(({ pid, tid }) => `${pid}/${tid}`),
  );
  const tasks = trace.traceEvents.filter(
    ({ name, pid, tid }) => name.endsWith("RunTask") && main.has(`${pid}/${tid}`),
  );
  return Math.max(...tasks.map(({ tdur = 0 }) => tdur / 1000));
}

export const benches: readonly Bench[] = [
  {
    name: "a full timeline of 256 events and 1800 frames",
    unit: "ms",
    goals: {
      "timeline drawn": 50,
      "longest task while playing": 16,
      "longest task while dragging a clip, with the drop": 16,
    },
    async run() {
      const browser = await openBrowser();
      try {
        const opened = await openEditor(browser);
        const { page } = opened;
        await page.locator("#skill-cards [data-card]").first().waitFor();
        const buffer = Buffer.from(largeDraft());
        const draft = { name: "draft.json", mimeType: "application/json", buffer };
        await page.locator("#restore-draft-file").setInputFiles(draft);
        await page.locator("#notice", { hasText: "草稿已恢复" }).waitFor();
        await page.locator('[data-group-toggle="hit"]').waitFor();
        const redraw = await page.evaluate(async () => {
          /** The click, and all that the page does in the frame after it. */
          const timed = (id: string) =>
            new Promise<number>((done) => {
              let frame = 0;
              requestAnimationFrame(() => (frame = performance.now()));
              const started = performance.now();
              document.getElementById(id)?.click();
              const clicked = performance.now() - started;
              requestAnimationFrame(() => {
                document.getElementById("track-grid")?.getBoundingClientRect(); // it is laid out, too
                done(clicked + performance.now() - frame);
              });
            });
          const times: number[] = [];
          for (const id of ["zoom-in", "zoom-out", "zoom-in", "zoom-out", "zoom-in"])
            times.push(await timed(id));
          return times.sort((a, b) => a - b)[2] ?? 0;
        });
        const play = async () => {
          await page.locator("#play").click();
          await page.waitForTimeout(5000);
          await page.locator("#play").click();
        };
        const drag = async () => {
          const box = await page.locator('[data-track="effect-group"] .clip').first().boundingBox();
          if (!box) throw new Error("The clip is not shown");
          await page.mouse.move(box.x + 8, box.y + 8);
          await page.mouse.down();
          for (let step = 0; step < 120; step++) await page.mouse.move(box.x + 8 + step * 3, box.y + 8);
          await page.mouse.up();
        };
        const playing = await longestTask(page, play);
        const dragging = await longestTask(page, drag);
        await opened.close();
        return {
          "timeline drawn": Number(redraw.toFixed(1)),
          "longest task while playing": playing,
          "longest task while dragging a clip, with the drop": dragging,
        };
      } finally {
        await browser.close();
      }
    },
  },
];
