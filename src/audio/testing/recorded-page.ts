import type { Browser } from "playwright-core";
import { openWithHost, type Answers, type RecordedPage } from "../../common/testing/recorded-host.ts";
import type { Bootstrap } from "../page/answers.ts";
import { LIBRARY } from "./recorded-library.ts";

export interface PageOptions {
  readonly library?: Partial<Bootstrap>;
  readonly answers?: Answers;
  readonly width?: number;
  readonly height?: number;
}

/** A second of silence: enough for a player. */
export function wav(seconds = 1): Buffer {
  const bytes = Math.round(seconds * 8000);
  const file = Buffer.alloc(44 + bytes, 128);
  file.write("RIFF", 0);
  file.writeUInt32LE(36 + bytes, 4);
  file.write("WAVEfmt ", 8);
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20);
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(8000, 24);
  file.writeUInt32LE(8000, 28);
  file.writeUInt16LE(1, 32);
  file.writeUInt16LE(8, 34);
  file.write("data", 36);
  file.writeUInt32LE(bytes, 40);
  return file;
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
