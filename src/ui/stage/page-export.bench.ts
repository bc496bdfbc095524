/*
 * Times the export of one crowded page and measures the peak memory of exporting twenty into a
 * ZIP, both in a real browser. Each run builds its project, opens it on a stage in a browser of
 * its own, waits until that has settled, and only then measures. The exports run inside the page,
 * and just sizes come back.
 */
import { readFile } from "node:fs/promises";
import type { Browser } from "playwright-core";
import { medians, type Bench } from "../../common/testing/bench.ts";
import { openBrowser } from "../../common/testing/pages.ts";
import type { UiPage, UiProject } from "../contract.ts";
import type * as psdExport from "../export/ui-psd-export.served.ts";
import { everyWidget } from "../testing/stage-documents.ts";
import { openStagePage, settled } from "../testing/stage-page.ts";
import type { UiStage } from "./stage.ts";

declare const stage: UiStage;

/** Pages of 80 widgets of all types, none of them turned. */
function fullPages(count: number): UiProject {
  const project = everyWidget("guofeng");
  const [first] = project.pages;
  if (!first) return project;
  // Only widgets without a parent are kept, since the copies get new ids that a parentId would no
  // longer match. The copies go round the list: with 30 such widgets, w30 repeats w0.
  const flat = first.widgets.filter(({ parentId, rotX, rotY, rotZ }) => !parentId && !rotX && !rotY && !rotZ);
  const widgets = Array.from({ length: 80 }, (_, index) => ({
    ...(flat[index % flat.length] as UiPage["widgets"][number]), // there are some
    id: `w${index}`,
  }));
  return {
    ...project,
    pages: Array.from({ length: count }, (_, index) => ({ ...first, id: `p${index}`, widgets })),
  };
}

async function onStage<T>(
  project: UiProject,
  run: (page: Awaited<ReturnType<typeof openStagePage>>, browser: Browser) => Promise<T>,
) {
  // A browser for each run keeps the memory peaks apart, as a process's peak never falls again.
  const browser = await openBrowser();
  try {
    const page = await openStagePage(browser, { project, width: 1380, height: 820 });
    await settled(page);
    return await run(page, browser);
  } finally {
    await browser.close();
  }
}

/** The most memory that the browser's largest process ever had, in MB. */
async function highestMemory(browser: Browser): Promise<number> {
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send("SystemInfo.getProcessInfo");
  const renderers = processInfo.filter(({ type }) => type === "renderer");
  const peaks = await Promise.all(
    renderers.map(async ({ id }) => {
      // Linux gives VmHWM, the peak of resident memory, in kB, so 614400 becomes 600 MB. Without
      // that line the result is NaN, which Math.max passes on.
      const status = await readFile(`/proc/${id}/status`, "utf8");
      return Number(/VmHWM:\s+(\d+)/.exec(status)?.[1]) / 1024;
    }),
  );
  return Math.round(Math.max(...peaks));
}

export const benches: readonly Bench[] = [
  {
    name: "exporting a page of 80 widgets, which holds up the editor",
    unit: "ms",
    goals: { "layered PSD": 1500, "flat PNG": 1500 },
    run: () =>
      onStage(fullPages(1), (page) =>
        medians(7, {
          "layered PSD": () => page.evaluate(() => stage.exportPagePsdBytes().then(({ length }) => length)),
          "flat PNG": () => page.evaluate(() => stage.exportPngDataUrl().length),
        }),
      ),
  },
  {
    name: "memory of the editor's page for a ZIP of 20 such pages",
    unit: "MB",
    goals: { highest: 600 },
    run: () =>
      onStage(fullPages(20), async (page, browser) => {
        const before = await highestMemory(browser);
        const size = await page.evaluate(async () => {
          // With the path in a variable, TypeScript doesn't look for the module; the browser loads
          // it at run time and the cast supplies its type.
          const module = "./ui-psd-export.mjs";
          const { StoreZip } = (await import(module)) as typeof psdExport;
          const zip = new StoreZip();
          const files: Blob[] = [];
          for (const one of stage.project?.pages ?? []) {
            // Pages are exported one after another. What zip.add returns must come right before
            // the bytes of its PSD, and what zip.finish returns after all files.
            const psd = await stage.exportPagePsdBytes(one);
            files.push(new Blob([zip.add(`${one.id}.psd`, psd), psd]));
          }
          return new Blob([...files, zip.finish()]).size;
        });
        return {
          before: before,
          highest: await highestMemory(browser),
          "the ZIP": Math.round(size / 1024 ** 2),
        };
      }),
  },
];
