// The whole page with its real host and runtimes, over an account with a character, effects and sounds.
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import type { Browser, Page } from "playwright-core";
import { ActionHost } from "../action.ts";
import { makeSources } from "./account-folder.ts";

/**
 * Resolved from this module's own folder, so the working directory of the test run doesn't matter.
 */
const published = path.resolve(import.meta.dirname, "../../../out/services/published/effects");

export interface EditorPage {
  readonly page: Page;
  readonly errors: readonly string[];
  /** The character workshop's folder. */
  readonly characters: string;
  close(): Promise<void>;
}

/**
 * Fills a temporary folder, starts the host on it, and opens the page with the host's token in its
 * headers.
 */
export async function openEditor(browser: Browser, width = 1500, height = 1000): Promise<EditorPage> {
  const folder = await mkdtemp(path.join(tmpdir(), "action-page-"));
  const own = await makeSources(folder);
  // Character and sounds come from the temporary folder; effects and their catalog are replaced by
  // the published ones.
  const sources = { ...own, effects: published, effectsState: path.join(published, "catalog.json") };
  const options = {
    storage: path.join(folder, "storage"),
    verify: async () => undefined,
    sources: () => sources,
  };
  const host = new ActionHost(options);
  await host.start("me");
  const page = await browser.newPage({
    viewport: { width, height },
    extraHTTPHeaders: { "X-Tovik-Client-Token": host.token ?? "" },
  });
  const errors: string[] = [];
  // Listens before the page is loaded, so errors during loading are kept too. The caller holds
  // this same array and sees later ones arrive.
  page.on("pageerror", (error) => errors.push(String(error)));
  const end = async () => {
    await host.stop();
    await rm(folder, { recursive: true, force: true, maxRetries: 5 }); // sounds may still be written
  };
  // Cleaning up hangs on the page's close event, so it also runs when a test closes the page
  // directly. Passing end()'s promise to done makes `ended` wait for it, or fail with it.
  const ended = new Promise<void>((done) => page.once("close", () => done(end())));
  await page.goto(host.url ?? "");
  return {
    page,
    errors,
    characters: own.characters,
    close: async () => {
      await page.close();
      await ended;
    },
  };
}
