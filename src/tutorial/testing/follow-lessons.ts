import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { createInterface } from "node:readline";
import type { Browser, Page } from "playwright-core";
import { endProcess, startProcess } from "../../common/child-process.ts";
import { practiceAgent } from "../../common/testing/practice-agent.ts";
import { python } from "../../common/testing/python.ts";
import { action } from "../page/lessons/action.ts";
import { audio } from "../page/lessons/audio.ts";
import { effects } from "../page/lessons/effects.ts";
import { skeleton } from "../page/lessons/skeleton.ts";
import { ui } from "../page/lessons/ui.ts";
import { FOLLOWED, type Take } from "./followed.ts";
import { Reader } from "./reader.ts";

/** Opens the tutorial in each running workshop as it was last built, or in one alone, and works through its lessons. */
export async function followLessons(browser: Browser, take: Take, only?: string): Promise<void> {
  const data = await mkdtemp(path.join(tmpdir(), "tovik-lessons-"));
  try {
    for (const workshop of [effects, skeleton, action, audio, ui])
      if (only === undefined || only === workshop.id)
        await workIn(workshop.id, data, browser, async (page) => {
          await page.getByRole("button", { name: "使用教程" }).first().click();
          await page.getByRole("heading", { name: `${workshop.name} · 使用教程` }).waitFor();
          await page.getByRole("button", { name: "关闭使用教程" }).click(); // a key would leave a ring in the pictures
          await FOLLOWED[workshop.id]?.(new Reader(page, workshop), take);
        });
  } finally {
    await rm(data, { recursive: true, force: true, maxRetries: 5 });
  }
}

/** Starts a workshop, which finds what others have made in that folder, and works in its page. */
async function workIn(id: string, data: string, browser: Browser, work: (page: Page) => Promise<unknown>) {
  const script = path.resolve(import.meta.dirname, "../../../scripts/workshop.mjs");
  const practice = { CODEX_BIN: practiceAgent, PRACTICE_AGENT: "fast", TOVIK_PYTHON_EXE: python };
  const host = startProcess(process.execPath, [script, id, "--built", "--installed", "--data", data], {
    env: { ...process.env, ...practice },
  });
  let said = "";
  host.stderr.on("data", (text) => (said += text));
  const ended = once(host, "exit").then(() => Promise.reject(new Error(`${id} did not start: ${said}`)));
  try {
    const [line] = (await Promise.race([once(createInterface(host.stdout), "line"), ended])) as [string];
    const { url, token } = JSON.parse(line) as { url: string; token: string };
    const page = await browser.newPage({
      viewport: { width: 1500, height: 884 }, // as the client shows it
      extraHTTPHeaders: { "X-Tovik-Client-Token": token },
    });
    page.setDefaultTimeout(120_000);
    await page.goto(url);
    await work(page);
    await page.close();
  } finally {
    await endProcess(host, 5000);
  }
}
