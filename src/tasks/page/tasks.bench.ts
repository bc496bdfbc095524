import type { Bench } from "../../common/testing/bench.ts";
import { openBrowser } from "../../common/testing/pages.ts";
import { openQueue } from "../testing/open-pages.ts";
import { sampleReport, sampleTasks } from "../testing/sample-report.ts";

const PICTURE = `data:image/png;base64,${"A".repeat(1_400_000)}`;

export const benches: readonly Bench[] = [
  {
    name: "Open task queue while a job reports its progress",
    unit: "MB of heap",
    goals: { "after 2000 snapshots": [1.1, "after 100 snapshots"] },
    async run() {
      const browser = await openBrowser();
      try {
        const media = { ok: true, kind: "image", mime: "image/png", dataUrl: PICTURE };
        const page = await openQueue(browser, undefined, undefined, undefined, { taskMedia: media });
        const devtools = await page.context().newCDPSession(page);
        const heap = async () => {
          await devtools.send("HeapProfiler.collectGarbage");
          const { usedSize } = await devtools.send("Runtime.getHeapUsage");
          return Number((usedSize / 1e6).toFixed(1));
        };
        const rows: Record<string, number> = {};
        for (let count = 1; count <= 2000; count++) {
          // Each progress of a running job asks for its picture again.
          const tasks = sampleTasks().map((task) =>
            task.active ? { ...task, previewToken: `${count}`, stage: `第 ${count} 步` } : task,
          );
          await page.push("tasks", sampleReport(tasks));
          if (count % 50 === 0) await page.forget(); // what the test itself keeps
          if ([100, 1000, 2000].includes(count)) rows[`after ${count} snapshots`] = await heap();
        }
        return rows;
      } finally {
        await browser.close();
      }
    },
  },
];
