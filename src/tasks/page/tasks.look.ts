import type { Browser } from "playwright-core";
import type { Look } from "../../common/testing/look.ts";
import type { RecordedPage } from "../../common/testing/recorded.ts";
import { LARGE, openQueue, SMALL } from "../testing/open-pages.ts";
import { sampleReport, sampleTasks } from "../testing/sample-report.ts";

const look = (
  name: string,
  size: typeof LARGE,
  then: (page: RecordedPage) => unknown = () => {},
  report: unknown = sampleReport(),
): Look => ({
  name,
  async open(browser: Browser) {
    const page = await openQueue(browser, size, report);
    await then(page);
    return page;
  },
});

const full = sampleTasks().map((task, index) =>
  index < 5 ? { ...task, bucket: "running", active: true } : task,
);

export const looks: readonly Look[] = [
  look("queue-large", LARGE),
  look("queue-small", SMALL),
  look("queue-unfinished", LARGE, (page) => page.click('[role=tab]:has-text("未完成")')),
  look("queue-completed", LARGE, (page) => page.click('[role=tab]:has-text("近期完成")')),
  look("queue-redraw", LARGE, async (page) => {
    await page.click('.chip:has-text("地图工坊")');
    await page.click('button:has-text("改词重绘")');
    await page.fill(".task-redraw textarea", "竹林深处的炼丹小院，溪水环绕，夜里点着灯笼");
  }),
  look("queue-empty", SMALL, undefined, sampleReport([])),
  look("queue-full", SMALL, undefined, sampleReport(full as ReturnType<typeof sampleTasks>)),
  look("queue-delete", LARGE, (page) => page.click('button:has-text("删除任务")')),
  look("queue-picture", LARGE, (page) => page.click("button.task-thumb")),
  look("queue-countdown", LARGE, async (page) => {
    await page.push("tasks", sampleReport([], { enabled: true, phase: "countdown", remainingSeconds: 42 }));
    await page.waitForSelector("#client-auto-shutdown-dialog[open]");
  }),
];
