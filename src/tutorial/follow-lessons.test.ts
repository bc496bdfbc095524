import type { Browser } from "playwright-core";
import { afterAll, beforeAll, test } from "vitest";
import { openBrowser } from "../common/testing/pages.ts";
import { followLessons } from "./testing/follow-lessons.ts";

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());

test(
  "whoever follows the lessons finds each button by its name, and ends with a skill, music and an interface",
  () => followLessons(browser, async () => {}),
  10 * 60_000,
);
