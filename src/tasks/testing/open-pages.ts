import type { Browser } from "playwright-core";
import { openRecorded, type Answers, type RecordedPage } from "../../common/testing/recorded.ts";

/** The task tray at the size that the window gives it. */
export const openTray = (browser: Browser, expanded = true, answers: Answers = {}): Promise<RecordedPage> =>
  openRecorded(
    browser,
    "tasks/page/task-tray.html",
    answers,
    expanded ? { width: 360, height: 620 } : { width: 44, height: 84 },
  );
