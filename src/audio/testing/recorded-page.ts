import type { Browser } from "playwright-core";
import { openWithHost, type Answers, type RecordedPage } from "../../common/testing/recorded-host.ts";
import { wav } from "../../common/testing/wav.ts";
import type { Bootstrap } from "../page/answers.ts";
import { LIBRARY } from "./recorded-library.ts";

export interface PageOptions {
  readonly library?: Partial<Bootstrap>;
  readonly answers?: Answers;
  readonly width?: number;
  readonly height?: number;
}

/** The audio workshop's page with a host that the test plays. */
export async function openRecordedPage(
  browser: Browser,
  { library, answers, ...size }: PageOptions = {},
): Promise<RecordedPage> {
  const bootstrap = { ...LIBRARY, ...library };
  const page = await openWithHost(browser, {
    document: "audio/page/audio-editor.html",
    ...size,
    answers: {
      "/api/bootstrap": bootstrap,
      "/api/bgm": { bgm: bootstrap.bgm },
      "/api/ai/jobs": { jobs: bootstrap.jobs },
      "/api/ai/status": bootstrap.aiStatus,
      "/api/hq/status": bootstrap.hqStatus,
      "/api/cross-ref/catalog": {},
      ...answers,
    },
    fileAt: (address) =>
      /^\/(renders|samples)\//.test(address) ? { type: "audio/wav", body: wav() } : undefined,
  });
  await page.waitForSelector(".audio-card, .gallery-empty");
  return page;
}
