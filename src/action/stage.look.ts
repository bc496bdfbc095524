import { readFileSync } from "node:fs";
import path from "node:path";
import { openClientPage } from "../common/testing/pages.ts";
import type { Look } from "../common/testing/look.ts";
import type { ActionProject } from "./contract.ts";
import { demoProjects } from "./model/action-model.served.ts";
import { previewScript } from "./preview-script.ts";

const read = (file: string) => readFileSync(path.resolve(import.meta.dirname, file), "utf8");
const built = path.resolve(import.meta.dirname, "../../out/app/action/page");

/** The web preview of a sample, as an exported skill holds it. */
const scriptFor = (project: ActionProject) =>
  previewScript({
    data: { project, manifests: {}, atlases: {}, previewAudio: {}, effects: [] },
    player: read(path.join(built, "battle-preview.js")),
    parameters: read("testing/effect-parameters.mjs"),
  });

const frames: Readonly<Record<string, readonly number[]>> = {
  "sample-blade": [4, 12, 16],
  "sample-thunder": [3, 16, 19],
  "sample-frost": [12, 15, 24],
  sample: [0, 10, 28],
};

/** Each sample at three moments. */
export const looks: readonly Look[] = demoProjects().flatMap((project) =>
  (frames[project.id] ?? []).map((frame) => ({
    name: `action-${project.id}-${frame}`,
    async open(browser) {
      const page = await openClientPage(browser, {
        document: "action/page/battle-preview.html",
        width: 1120,
        height: 760,
        answer: ({ path: asked }) =>
          asked === "/battle-preview.js" ? { type: "text/javascript", body: scriptFor(project) } : undefined,
      });
      await page.locator("#scrub").fill(String(frame));
      await page.waitForFunction(() => document.querySelector("img")?.complete);
      return page;
    },
  })),
);
