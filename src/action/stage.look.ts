/*
 * Lists pictures of the sample projects at chosen frames, each taken from the battle preview page
 * with that project's script served in place of `/battle-preview.js`.
 */
import { openClientPage } from "../common/testing/pages.ts";
import type { Look } from "../common/testing/look.ts";
import { demoProjects } from "./model/action-model.served.ts";
import { previewOf } from "./testing/stage-page.ts";

/**
 * By project id; a sample without an entry here gets no pictures.
 */
const frames: Readonly<Record<string, readonly number[]>> = {
  "sample-blade": [4, 12, 16],
  "sample-thunder": [3, 16, 19],
  "sample-frost": [12, 15, 24],
  sample: [0, 10, 28],
};

/** Each sample at three moments, in the web preview of an exported skill. */
export const looks: readonly Look[] = demoProjects().flatMap((project) =>
  (frames[project.id] ?? []).map((frame) => ({
    name: `action-${project.id}-${frame}`,
    async open(browser) {
      // Built on opening, so that listing the looks costs little.
      const script = await previewOf(project);
      const page = await openClientPage(browser, {
        document: "action/page/battle-preview.html",
        width: 1120,
        height: 760,
        answer: ({ path }) =>
          path === "/battle-preview.js" ? { type: "text/javascript", body: script } : undefined,
      });
      await page.locator("#scrub").fill(String(frame));
      // Without an image yet, this is undefined and the wait goes on.
      await page.waitForFunction(() => document.querySelector("img")?.complete);
      return page;
    },
  })),
);
