import path from "node:path";
import type { Browser, Page } from "playwright-core";
import { appFolder } from "../../common/build.ts";
import type { AudioHost } from "../audio-host.ts";

export type AudioPage = Page & { readonly errors: string[] };

/** Where the built page lies, for `pageDirectory`. */
export const builtPage = async (): Promise<string> => path.join(appFolder, "audio/page");

/** Opens the workshop's page at its host, as the client does, and waits until the library is there. */
export async function openAudioPage(
  browser: Browser,
  host: AudioHost,
  {
    prepare,
    ...viewport
  }: { width?: number; height?: number; prepare?: (page: Page) => Promise<unknown> } = {},
): Promise<AudioPage> {
  const page = await browser.newPage({
    viewport: { width: 1500, height: 1000, ...viewport },
    extraHTTPHeaders: { "X-Tovik-Client-Token": host.token ?? "" },
  });
  const errors: string[] = [];
  page.on("pageerror", (error) => errors.push(String(error)));
  await prepare?.(page);
  await page.goto(host.url ?? "");
  await page.waitForSelector(".audio-card");
  return Object.assign(page, { errors });
}
