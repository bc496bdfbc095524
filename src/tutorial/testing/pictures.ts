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

/** How wide a marker is in a picture's own pixels, since a lesson shows the picture at less than half its size. */
const MARKER = 68;

/** In percent of the window: beside the place's first text, or around it where fewer signs are hidden. */
const placeOfMarker = (place: Locator): Promise<[x: number, y: number]> =>
  place.first().evaluate((element, marker) => {
    const textsIn = (part: Element): DOMRect[] => {
      const texts = document.createTreeWalker(part, NodeFilter.SHOW_TEXT);
      const range = document.createRange();
      const found: DOMRect[] = [];
      while (texts.nextNode()) {
        range.selectNodeContents(texts.currentNode);
        found.push(range.getBoundingClientRect());
      }
      return found.filter(({ width }) => width > 5); // others are blanks, or signs that a symbol stands for
    };
    const box = element.getBoundingClientRect();
    const { left, right, top, bottom } = textsIn(element)[0] ?? box;
    const [middle, centre] = [(left + right) / 2, (top + bottom) / 2];
    const away = marker / 2 + 6;
    const spots: [x: number, y: number][] = [
      [right + away, centre],
      [left - away, centre],
      [box.right + away, centre],
      [middle, bottom + away],
      [middle, top - away],
    ];

    const symbols = [...document.querySelectorAll("svg.icon")].map((icon) => icon.getBoundingClientRect());
    const signs = [...textsIn(document.body), ...symbols];
    const common = (at: number, from: number, to: number) =>
      Math.max(0, Math.min(at + marker / 2, to) - Math.max(at - marker / 2, from));
    const hidden = ([x, y]: [number, number]) =>
      signs.reduce(
        (sum, sign) => sum + common(x, sign.left, sign.right) * common(y, sign.top, sign.bottom),
        0,
      );
    const isInside = ([x, y]: [number, number]) =>
      Math.min(x, y, innerWidth - x, innerHeight - y) > marker / 4;
    const [[x, y] = [middle, centre]] = spots
      .filter(isInside)
      .sort((one, other) => hidden(one) - hidden(other));
    const percent = (part: number, whole: number) => Math.round((1000 * part) / whole) / 10;
    return [percent(x, innerWidth), percent(y, innerHeight)];
  }, MARKER);
