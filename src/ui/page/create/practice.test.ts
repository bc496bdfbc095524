import path from "node:path";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { LocalCodex } from "../../../agents/agents.ts";
import { openBrowser } from "../../../common/testing/pages.ts";
import { practiceAgent } from "../../../common/testing/practice-agent.ts";
import { python } from "../../../common/testing/python.ts";
import { temporaryFolder } from "../../../common/testing/temporary-folder.ts";
import { openUi, type OpenUi } from "../../testing/open-ui.ts";

afterEach(() => vi.unstubAllEnvs());

test("a sentence becomes a project with linked pages, past a stop, a failure and a closed wizard", async () => {
  vi.stubEnv("CODEX_BIN", practiceAgent);
  vi.stubEnv("PRACTICE_AGENT", "fast");
  let ui: OpenUi | undefined;
  const localCodex = new LocalCodex(path.join(await temporaryFolder(), "agent"), undefined, {
    onEvent: (event) => void ui?.host.event(event),
    delays: [],
  });
  onTestFinished(() => localCodex.close());
  await localCodex.refresh("one", false, "codex");
  ui = await openUi({ localCodex, pythonPath: python });
  const { host, call } = ui;
  const browser = await openBrowser();
  onTestFinished(() => browser.close());
  const page = await browser.newPage({ extraHTTPHeaders: { "X-Tovik-Client-Token": host.token ?? "" } });
  page.setDefaultTimeout(60_000);
  const errors: string[] = [];
  page.on("pageerror", (error) => errors.push(String(error)));
  await page.goto(host.url ?? "");

  await page.click("#top-create-btn");
  await page.click('#wiz-qs-examples >> text="赛博朋克射击游戏战斗 HUD"');
  await page.click("[data-qs-subpages=on]");
  await page.click("#wiz-create-ai-btn");
  await page.click("#wiz-stop-concept-btn");
  await page.click("#wiz-create-ai-btn");
  await page.fill("#wiz-regen-prompt-input", "雨再大一些 practice:failed");
  await page.click("#wiz-regen-concept-btn");
  await page.waitForSelector("#wiz-concept-error:not([hidden])");
  await page.click("#wiz-back-step1-btn");
  await page.click("#wiz-create-ai-btn");
  await page.click("#wiz-confirm-split-btn");
  await page.waitForSelector("#wiz-step-3");
  await page.keyboard.press("Escape");
  await page.click("#pending-confirm-open-btn");
  await page.click("#wiz-confirm-subpages-split-btn");
  await page.waitForSelector("#wiz-decompose-track");
  await page.keyboard.press("Escape");
  await page.waitForSelector("#ui-canvas", { timeout: 180_000 });

  const [project] = (await call("/api/bootstrap")).body.projects;
  const [main, ...pages] = project.pages;
  expect(pages).toHaveLength(3);
  const linked = main.widgets.map(({ action }: any) => action.targetPageId);
  expect(linked).toEqual(expect.arrayContaining(pages.map(({ id }: any) => id)));
  expect(errors).toEqual([]);
}, 400_000);
