/*
 * Walks the way a user takes, in a real browser against a running host: a sound is made from a
 * sentence, opened, refined, saved and exported. Each step waits for what the last one shows on
 * the page, since the work behind it takes its time.
 */
import path from "node:path";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { LocalCodex } from "../../agents/agents.ts";
import { openBrowser } from "../../common/testing/pages.ts";
import { practiceAgent } from "../../common/testing/practice-agent.ts";
import { python } from "../../common/testing/python.ts";
import { temporaryFolder } from "../../common/testing/temporary-folder.ts";
import { AudioHost } from "../audio-host.ts";
import { builtPage, openAudioPage } from "../testing/open-page.ts";

afterEach(() => vi.unstubAllEnvs());

test("a sentence becomes a sound, is refined and exported, with the real engine and the practice agent", async () => {
  vi.stubEnv("CODEX_BIN", practiceAgent);
  vi.stubEnv("PRACTICE_AGENT", "fast");
  const folder = await temporaryFolder();
  // The agent needs somewhere to send events before the host exists, and the host needs the agent.
  // So the variable is filled later, and events that come before that are dropped.
  let host: AudioHost | undefined;
  const localCodex = new LocalCodex(path.join(folder, "agent"), undefined, {
    onEvent: (event) => void host?.event(event),
    delays: [],
  });
  // Vitest runs these hooks in reverse order: the browser closes first, then the host stops, then
  // the agent closes.
  onTestFinished(() => localCodex.close());
  await localCodex.refresh("one", false, "codex");
  host = new AudioHost({
    storage: path.join(folder, "storage"),
    libraryRoot: path.join(folder, "library"),
    pythonPath: python,
    pageDirectory: builtPage,
    localCodex,
  });
  onTestFinished(() => host?.stop());
  await host.start("one");
  const browser = await openBrowser();
  onTestFinished(() => browser.close());
  const page = await openAudioPage(browser, host);

  await page.keyboard.press("n");
  await page.fill("#create-ai-prompt", "利剑出鞘后一声清亮长鸣");
  await page.fill("#create-name", "剑鸣");
  await page.click("#create-submit-btn");
  const made = page.locator(".audio-card", { hasText: "剑鸣" });
  await made.getByText("详情").click({ timeout: 60_000 });
  const layers = await page.locator(".layer-row").count();
  expect(layers).toBeGreaterThan(0);

  const bands = page.locator(".studio-status > .num");
  // Read before refining, so that a changed reading proves that a new analysis arrived and not
  // just a new status text.
  const before = await bands.innerText();
  await page.fill("#detail-ai-prompt", "尾音更沉");
  await page.click("#detail-ai-refine-btn");
  const status = page.locator("#studio-status");
  await expect.poll(() => status.innerText(), { timeout: 60_000 }).toContain("AI 精修完成");
  await expect.poll(() => bands.innerText()).not.toBe(before);
  await page.fill("#sound-name", "剑鸣");
  await page.click("#save-sound-btn");
  await expect.poll(() => status.innerText(), { timeout: 60_000 }).toBe("已保存「剑鸣」");
  // Waits from before the click, or a quick download could be missed.
  const download = page.waitForEvent("download");
  await page.click("#export-wav-btn");
  await expect.poll(async () => (await download).suggestedFilename()).toBe("剑鸣.wav");
  expect(page.errors).toEqual([]);
}, 240_000);
