import type { Look } from "../common/testing/look.ts";
import { ART_STYLES } from "./model/art-styles.ts";
import { everyWidget } from "./testing/stage-documents.ts";
import { openStagePage, type StagePage } from "./testing/stage-page.ts";

const look = (name: string, document: () => StagePage): Look => ({
  name: `stage-${name}`,
  async open(browser) {
    const page = await openStagePage(browser, { width: 1380, height: 820, ...document() });
    await page.waitForTimeout(300);
    return page;
  },
});

export const looks: readonly Look[] = ART_STYLES.map(({ id }) =>
  look(`widgets-${id}`, () => ({ project: everyWidget(id) })),
);
