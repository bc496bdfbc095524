import type { Browser, Page } from "playwright-core";
import type { Look } from "../common/testing/look.ts";
import { openTutorial } from "./testing/open-tutorial.ts";

const WORKSHOPS = ["ui", "effects", "skeleton", "action", "audio", "map"];
const SIZES = [
  { width: 1500, height: 1000 },
  { width: 1100, height: 700 },
];

const look = (
  name: string,
  open: readonly [workshop: string, chapter?: string],
  then: (page: Page) => Promise<unknown> = async () => {},
  size: { width: number; height: number } = { width: 1500, height: 1000 },
): Look => ({
  name: `tutorial-${name}`,
  async open(browser: Browser) {
    const page = await openTutorial(browser, size);
    await page.evaluate((asked) => (globalThis as any).TovikTutorial.open(...asked), open);
    await then(page);
    await page.waitForTimeout(300);
    return page;
  },
});

/** Each screen of the demonstrations, alone in the middle of the window. */
const screens = WORKSHOPS.flatMap((workshop) =>
  [0, 1, 2, 3, 4].map((step) =>
    look(`screen-${workshop}-${step + 1}`, [workshop], async (page) => {
      await page.click(`.tovik-tut-anim .chip >> nth=${step}`);
      await page.locator(".tovik-tut-anim").scrollIntoViewIfNeeded();
    }),
  ),
);

export const looks: readonly Look[] = [
  ...SIZES.flatMap((size) =>
    WORKSHOPS.map((workshop) => look(`${workshop}-${size.width}`, [workshop], undefined, size)),
  ),
  look("steps", ["action", "timeline"]),
  look("export", ["audio", "export"]),
  look("search", ["audio"], (page) => page.fill(".tovik-tut-top input", "导出")),
  look("search-none", ["audio"], (page) => page.fill(".tovik-tut-top input", "下雨")),
  look("picture", ["action", "stage"], (page) => page.click(".tovik-tut-shot img")),
  look("narrow", ["effects"], undefined, { width: 880, height: 700 }),
  ...screens,
];
