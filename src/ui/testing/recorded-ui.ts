/*
 * Opens the workshop's page against prepared answers in place of a running host. A test's
 * `library` is laid over the new account, and the result feeds the bootstrap answer as well as
 * those for jobs, AI and sources, so they agree unless `answers` replaces one. Pictures of screens
 * are drawn on request from the hue in their address.
 */
import type { Browser } from "playwright-core";
import { openWithHost, type Answers, type RecordedPage } from "../../common/testing/recorded-host.ts";
import { buildBuiltinLayouts, buildBuiltinTemplates } from "../model/ui-model.served.ts";
import type { Bootstrap } from "../page/answers.ts";
import { screenOf } from "./screen-art.ts";

export const AI = {
  available: true,
  connected: true,
  provider: "codex",
  providerName: "ChatGPT",
  model: "gpt-5.2-codex",
};

/** A new account. */
export const NEW: Bootstrap = {
  ai: AI,
  projects: [],
  templates: [...buildBuiltinTemplates()],
  layouts: [...buildBuiltinLayouts()],
  prefs: { favorites: [], archived: [], trashed: [] },
  jobs: [],
  sources: {
    maps: { maps: [], connected: true },
    effects: { builtin: [], personal: [], shared: [], connected: true },
    audio: { builtin: [], personal: [], library: [], connected: true },
  },
};

export interface PageOptions {
  readonly library?: Bootstrap;
  readonly answers?: Answers;
  readonly width?: number;
  readonly height?: number;
}

/** The interface workshop's page with a host that the test plays. */
export async function openRecordedPage(
  browser: Browser,
  { library, answers, width = 1500, height = 884 }: PageOptions = {},
): Promise<RecordedPage> {
  // The merge is shallow: a library's `prefs` or `sources` replaces the whole object of the new
  // account, not single entries in it.
  const bootstrap = { ...NEW, ...library };
  const page = await openWithHost(browser, {
    document: "ui/page/ui-editor.html",
    width,
    height,
    answers: {
      "/api/bootstrap": bootstrap,
      "/api/ai/status": { ai: bootstrap.ai },
      "/api/jobs": { jobs: bootstrap.jobs },
      "/api/remembered": {},
      "/api/sources/maps": bootstrap.sources?.maps,
      "/api/sources/effects": bootstrap.sources?.effects,
      "/api/sources/audio": bootstrap.sources?.audio,
      ...answers,
    },
    fileAt(address) {
      // An empty object stands in for the tutorial, so its script loads without bringing any of
      // its behaviour.
      if (address === "/tutorial/tutorial-modal.js")
        return { type: "text/javascript", body: "globalThis.TovikTutorial = {};" };
      // The hue is taken from the file name: `/api/ui-assets/screens/160.svg` gives "160". An
      // address that doesn't match leaves it undefined.
      const [, hue] = /^\/api\/ui-assets\/screens\/(\d+)\.svg$/.exec(address) ?? [];
      return hue === undefined ? undefined : { type: "image/svg+xml", body: screenOf(hue) };
    },
  });
  await page.waitForSelector("#sources-status b");
  return page;
}
