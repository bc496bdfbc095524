import type { Page } from "playwright-core";
import { type Bench, medians } from "../../common/testing/bench.ts";
import { openBrowser } from "../../common/testing/pages.ts";
import type { Bootstrap } from "./answers.ts";
import { NEW, openRecordedPage } from "../testing/recorded-ui.ts";
import { SCROLLING_GOALS, scrollThrough } from "../testing/scrolling.ts";
import { PROJECTS } from "../testing/used-library.ts";

async function withPage<T>(library: Bootstrap, work: (page: Page) => Promise<T>): Promise<T> {
  const browser = await openBrowser();
  try {
    return await work(await openRecordedPage(browser, { library }));
  } finally {
    await browser.close();
  }
}

/** Types into the search field and waits until the picture that shows it is painted. */
const search = (page: Page, text: string) =>
  page.evaluate(async (typed) => {
    const field = document.querySelector("#search-input") as HTMLInputElement;
    field.value = typed;
    field.dispatchEvent(new Event("input"));
    await new Promise(requestAnimationFrame);
    await new Promise((resolve) => setTimeout(resolve));
  }, text);

export const benches: readonly Bench[] = [
  {
    name: "a search over 190 layouts, from the key to the picture",
    unit: "ms",
    goals: { "nothing changes": 100, "11 cards stay": 100, "all cards come back": 100 },
    run: () =>
      withPage(NEW, async (page) => {
        await page.click("[data-nav=layouts]");
        return medians(9, {
          "nothing changes": () => search(page, ""),
          "11 cards stay": () => search(page, "背包"),
          "all cards come back": () => search(page, ""),
        });
      }),
  },
  {
    name: "a thousand projects",
    unit: "ms",
    goals: { ...SCROLLING_GOALS, "a search that leaves a sixth": 100, "all cards come back": 100 },
    run: () =>
      withPage(
        {
          ...NEW,
          projects: Array.from({ length: 1000 }, (_, at) => ({
            ...(PROJECTS[at % PROJECTS.length] as (typeof PROJECTS)[number]),
            id: `ui-${at}`,
          })),
        },
        async (page) => ({
          ...(await scrollThrough(page, ".library-main")),
          ...(await medians(5, {
            "a search that leaves a sixth": () => search(page, "山海问道"),
            "all cards come back": () => search(page, ""),
          })),
        }),
      ),
  },
];
