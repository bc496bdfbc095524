import type { Look } from "../common/testing/look.ts";
import { ART_STYLES } from "./model/art-styles.ts";
import { everyWidget, finishedPage, turnedGroups } from "./testing/stage-documents.ts";
import { openStagePage, settled, type StagePage } from "./testing/stage-page.ts";

const look = (name: string, document: () => StagePage): Look => ({
  name: `stage-${name}`,
  async open(browser) {
    const page = await openStagePage(browser, { width: 1380, height: 820, ...document() });
    await settled(page);
    return page;
  },
});

export const looks: readonly Look[] = [
  ...ART_STYLES.map(({ id }) => look(`widgets-${id}`, () => ({ project: everyWidget(id) }))),
  look("turned-groups", () => ({ project: turnedGroups() })),
  look("landscape", () => ({ project: finishedPage("layout-char-equip-ring-stats") })),
  look("portrait", () => ({
    project: finishedPage("layout-main-portrait-chest-opener"),
    width: 620,
    height: 1000,
  })),
];
