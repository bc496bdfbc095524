import type { Page } from "playwright-core";
import type { Look } from "../common/testing/look.ts";
import { openEditor } from "./testing/editor-page.ts";

interface State {
  readonly name: string;
  readonly sample?: string;
  readonly width?: number;
  readonly height?: number;
  readonly go?: (page: Page) => Promise<unknown>;
}

const click = (selector: string) => (page: Page) => page.locator(selector).first().click();

const states: readonly State[] = [
  { name: "home" },
  { name: "editor", sample: "sample-blade" },
  { name: "editor-laptop", sample: "sample-blade", width: 1366, height: 652, go: click("#add-hit") },
  { name: "editor-narrow", sample: "sample-frost", width: 1100, height: 584, go: click(".clip.marker") },
  { name: "hit", sample: "sample-thunder", go: click(".clip.marker") },
  {
    name: "effect",
    sample: "sample-frost",
    go: async (page) => {
      await click('[data-group-toggle="effect"]')(page);
      await click('[data-track="effect"] .clip')(page);
    },
  },
  { name: "character", sample: "sample", go: click('[data-track="character"] .clip') },
  {
    name: "picker",
    sample: "sample",
    async go(page) {
      await click("#add-audio")(page);
      await click('[data-audio-collection="personal"]')(page);
    },
  },
];

/** The editor in the states that a user meets first, as large as the client's own frame leaves it. */
export const looks: readonly Look[] = states.map(({ name, sample, width = 1500, height = 884, go }) => ({
  name: `action-page-${name}`,
  async open(browser) {
    const { page } = await openEditor(browser, width, height);
    await page.locator("#skill-cards [data-card]").first().waitFor();
    if (sample) {
      await click(`[data-card="${sample}"] button`)(page);
      await page.locator("#editor-dialog[open] #track-grid .clip").first().waitFor();
    }
    await go?.(page);
    await page.waitForTimeout(300); // dialogs slide in
    return page;
  },
}));
