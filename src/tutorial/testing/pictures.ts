import { readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import type { Locator, Page } from "playwright-core";
import { openBrowser } from "../../common/testing/pages.ts";
import { followLessons } from "./follow-lessons.ts";

const screenshots = path.resolve(import.meta.dirname, "../page/screenshots");
const placesFile = path.join(screenshots, "places.json");

/** Takes the tutorial's pictures anew, or those of one workshop, and keeps where their markers stand. */
export async function takePictures(only?: string): Promise<void> {
  const browser = await openBrowser();
  try {
    await followLessons(browser, take, only);
  } finally {
    await browser.close();
  }
}

async function take(file: string, page: Page, marked: readonly Locator[]): Promise<void> {
  await page.mouse.move(0, 0);
  await page.waitForFunction(() => !document.querySelector(".toast:popover-open"));
  await page.waitForTimeout(1000); // covers are drawn
  const places = JSON.parse(await readFile(placesFile, "utf8")) as Record<string, unknown>;
  places[file] = await Promise.all(marked.map(placeOfMarker));
  const text = JSON.stringify(places, undefined, 2).replace(/\[\s+([\d.]+),\s+([\d.]+)\s+\]/g, "[$1, $2]");
  await writeFile(placesFile, `${text}\n`);
  await page.screenshot({ path: path.join(screenshots, file), type: "jpeg", quality: 82 });
  console.log(file);
}

/** In percent of the window: beside the place's first text, so that it hides none, or beside the place itself. */
const placeOfMarker = (place: Locator): Promise<[x: number, y: number]> =>
  place.first().evaluate((element) => {
    const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
    const range = document.createRange();
    let found = element.getBoundingClientRect();
    for (let text = texts.nextNode(); text; text = texts.nextNode()) {
      range.selectNodeContents(text);
      const shown = range.getBoundingClientRect();
      if (shown.width <= 5) continue; // a blank, or a sign that a symbol stands for
      found = shown;
      break;
    }
    const { left, right, top, height } = found;
    const x = right + 60 < innerWidth ? right + 40 : left - 40;
    const percent = (part: number, whole: number) => Math.round((1000 * part) / whole) / 10;
    return [percent(x, innerWidth), percent(top + height / 2, innerHeight)];
  });
