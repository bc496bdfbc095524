import type { Browser, Page } from "playwright-core";

/** One picture that `npm run look` takes: `open` brings the page into the state to be seen. */
export interface Look {
  readonly name: string;
  open(browser: Browser): Promise<Page>;
}
