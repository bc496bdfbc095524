import type { Browser } from "playwright-core";
import type { Look } from "../../common/testing/look.ts";
import { openTray } from "../testing/open-pages.ts";
import { sampleReport, sampleTasks } from "../testing/sample-report.ts";

const look = (name: string, report: unknown, tab?: string): Look => ({
  name,
  async open(browser: Browser) {
    const page = await openTray(browser, tab !== undefined);
    await page.push("tasks", report);
    if (tab !== undefined) {
      await page.evaluate("document.documentElement.style.background = '#101720'");
      await page.hover(".tray-tab");
      if (tab) await page.click(`[role=tab]:has-text("${tab}")`);
    }
    return page;
  },
});

export const looks: readonly Look[] = [
  look("tray-closed", sampleReport()),
  look("tray-idle", sampleReport([], { enabled: true, phase: "waiting_task" })),
  look("tray-running", sampleReport(), ""),
  look("tray-queued", sampleReport(), "排队中"),
  look("tray-unfinished", sampleReport(), "未完成"),
  look("tray-countdown", sampleReport([], { enabled: true, phase: "countdown", remainingSeconds: 42 }), ""),
  look("tray-narrow", sampleReport(sampleTasks().slice(4)), "未完成"),
];
