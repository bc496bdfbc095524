import type { Page } from "playwright-core";

/** Pictures come as fast as the screen wants them, but for one that may be missed. */
export const SCROLLING_GOALS = { "from picture to picture while scrolling": 17, "the longest of these": 34 };

/** Scrolls through a list by a third of its height at each picture. Answers the usual and the longest time from one
 * picture to the next, in milliseconds. */
export const scrollThrough = (page: Page, selector: string) =>
  page.evaluate(async (list) => {
    const main = document.querySelector(list) as HTMLElement;
    const gaps: number[] = [];
    let last = await new Promise<number>(requestAnimationFrame);
    for (let at = 0; at < 120; at++) {
      main.scrollTop += main.clientHeight / 3;
      const now = await new Promise<number>(requestAnimationFrame);
      gaps.push(now - last);
      last = now;
    }
    gaps.sort((one, other) => one - other);
    return {
      "from picture to picture while scrolling": Math.round(gaps[gaps.length >> 1] ?? 0),
      "the longest of these": Math.round(gaps.at(-1) ?? 0),
    };
  }, selector);
