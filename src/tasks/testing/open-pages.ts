import type { Browser } from "playwright-core";
import { openRecorded, type Answers, type RecordedPage } from "../../common/testing/recorded.ts";
import { sampleReport } from "./sample-report.ts";

/** The task tray at the size that the window gives it. */
export const openTray = (browser: Browser, expanded = true, answers: Answers = {}): Promise<RecordedPage> =>
  openRecorded(
    browser,
    "tasks/page/task-tray.html",
    answers,
    expanded ? { width: 360, height: 620 } : { width: 44, height: 84 },
  );

const SIGNED_IN = {
  online: true,
  serverLatencyMs: 42,
  user: { id: "u1", username: "linxi", roles: ["user"] },
  ready: false,
  selectedSystem: null,
  error: "",
  message: "",
  closeToTray: false,
  systems: [],
  openSystems: [],
  codex: {},
  version: "1.0.0",
  profile: "local",
  development: false,
};

/** What the main process still looks for. */
const NOT_YET = { never: true };

export const LARGE = { width: 1500, height: 1000 };
export const SMALL = { width: 1100, height: 700 };

/** A picture in the colours of a workshop's own, as a data address. */
const picture = (colour: string) =>
  `data:image/svg+xml;base64,${Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 180"><rect width="320" height="180" fill="#22313f"/><path d="M0 150 90 60l60 60 50-40 120 70v30H0Z" fill="${colour}"/><circle cx="250" cy="45" r="18" fill="#f1eee6"/></svg>`,
  ).toString("base64")}`;

/** The hall with its task queue open. */
export async function openQueue(
  browser: Browser,
  size = LARGE,
  report: unknown = sampleReport(),
  spec: object = {},
  answers: Answers = {},
): Promise<RecordedPage> {
  const page = await openRecorded(
    browser,
    "shell/hall/template-shell.html",
    {
      state: SIGNED_IN,
      update: NOT_YET,
      pythonEnv: NOT_YET,
      antigravity: NOT_YET,
      tasks: report,
      taskMedia: { ok: true, kind: "image", mime: "image/svg+xml", dataUrl: picture("#6fa58c") },
      ...answers,
    },
    size,
  );
  await page.emulateMedia({ reducedMotion: "reduce" }); // dialogs are there at once
  await page.push("openQueue", spec);
  await page.waitForSelector("#client-queue-dialog[open] .dialog-heading");
  return page;
}
