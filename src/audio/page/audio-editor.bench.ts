import type { Page } from "playwright-core";
import { type Bench, medians } from "../../common/testing/bench.ts";
import { openBrowser } from "../../common/testing/pages.ts";
import type { AudioHost } from "../audio-host.ts";
import { builtPage, openAudioPage } from "../testing/open-page.ts";
import { withHost } from "../testing/real-host.ts";

async function withPage<T>(
  prepare: (page: Page) => Promise<unknown>,
  work: (page: Page, host: AudioHost) => Promise<T>,
): Promise<T> {
  const browser = await openBrowser();
  try {
    return await withHost(
      async () => ({ pageDirectory: builtPage }),
      async (host) => work(await openAudioPage(browser, host, { prepare }), host),
    );
  } finally {
    await browser.close();
  }
}

/** Notes in `window.draws` how long each frame's work took, layout included. */
function noteDraws(): void {
  const draws: number[] = [];
  Object.assign(window, { draws });
  const nextFrame = window.requestAnimationFrame.bind(window);
  window.requestAnimationFrame = (work) =>
    nextFrame((time) => {
      const start = performance.now();
      work(time);
      document.body.getBoundingClientRect();
      draws.push(performance.now() - start);
    });
}
const takeDraws = (page: Page) =>
  page.evaluate(() => (window as unknown as { draws: number[] }).draws.splice(0));

export const benches: readonly Bench[] = [
  {
    name: "500 sounds and a job that runs",
    unit: "ms or times",
    goals: {
      "a redraw when the job has moved": 50,
      "redraws in 3 rounds without news": 0,
      "a redraw when the library was loaded again": 50,
    },
    async run() {
      let step = 0;
      let isMoving = true;
      let status = "running";
      const job = () => ({
        id: "job",
        kind: "sfx",
        status,
        name: "剑鸣",
        stage: `第 ${isMoving ? ++step : step} 步`,
        tags: [],
        steps: [],
        candidateTracks: [],
      });
      const prepare = async (page: Page) => {
        await page.addInitScript(noteDraws);
        await page.route("**/api/ai/jobs", (route) => route.fulfill({ json: { jobs: [job()] } }));
        await page.route("**/api/bootstrap", async (route) => {
          const answer = await (await route.fetch()).json();
          const sounds = Array.from({ length: 500 }, (_, at) => ({
            ...answer.sounds[at % answer.sounds.length],
            id: `sound-${at}`,
          }));
          await route.fulfill({ json: { ...answer, sounds, jobs: [job()] } });
        });
      };
      return withPage(prepare, async (page) => {
        const polls = async (count: number) => {
          for (let at = 0; at < count; at++) await page.waitForResponse("**/api/ai/jobs");
          await page.waitForTimeout(100);
        };
        await polls(1);
        const first = Math.max(...(await takeDraws(page)));
        await polls(5);
        const moving = (await takeDraws(page)).sort((one, other) => one - other);
        isMoving = false;
        await polls(1);
        await takeDraws(page);
        await polls(3);
        const idle = (await takeDraws(page)).length;
        status = "completed";
        await page.waitForFunction(() =>
          document.querySelector("#toast")?.textContent?.includes("已制作完成"),
        );
        await page.waitForTimeout(300);
        return {
          "first drawing": Math.round(first),
          "a redraw when the job has moved": Math.round(moving[Math.floor(moving.length / 2)] ?? 0),
          "redraws in 3 rounds without news": idle,
          "a redraw when the library was loaded again": Math.round(Math.max(...(await takeDraws(page)))),
        };
      });
    },
  },
  {
    name: "from the end of a slider's move to the new waveform",
    unit: "ms",
    goals: { "slider to waveform": [1.1, "the render alone, after a rest of 280 ms"] },
    run: () =>
      withPage(
        async () => {},
        async (page) => {
          let recipe: unknown;
          page.on("request", (request) => {
            if (request.url().endsWith("/api/render")) recipe = request.postDataJSON().recipe;
          });
          await page.locator("[data-open-detail]").first().click();
          let gain = -10;
          const move = () =>
            page.evaluate(async (value) => {
              const status = document.querySelector("#studio-status") as Element;
              const slider = document.querySelectorAll("#layer-inspector input[type=range]")[1];
              const ready = new Promise<void>((resolve) => {
                let hasBegun = false;
                new MutationObserver((_changes, observer) => {
                  hasBegun ||= status.textContent?.startsWith("正在") ?? false;
                  if (!hasBegun || !status.textContent?.startsWith("渲染就绪")) return;
                  observer.disconnect();
                  resolve();
                }).observe(status, { childList: true, characterData: true, subtree: true });
              });
              Object.assign(slider as object, { value });
              slider?.dispatchEvent(new Event("input", { bubbles: true }));
              await ready;
            }, gain++);
          await move();
          return medians(7, {
            "slider to waveform": move,
            "the render alone, after a rest of 280 ms": () =>
              page.evaluate(async (body) => {
                await new Promise((resolve) => setTimeout(resolve, 280));
                await (await fetch("/api/render", { method: "POST", body })).text();
              }, JSON.stringify({ recipe })),
          });
        },
      ),
  },
];
