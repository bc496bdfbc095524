/*
 * Lists the scenes in which the stage can be looked at, each a name and a way to open it. Opening
 * one builds its document afresh, puts it on a stage page in the given browser, and hands the page
 * over once it has settled. The scenes cover the art styles, the marks of editing, turned groups,
 * a dialog in the editor and in play-test, and two finished pages.
 */
import type { Look } from "../common/testing/look.ts";
import { ART_STYLES } from "./model/art-styles.ts";
import { normalizeEffectBinding } from "./model/widget.ts";
import { dialogOnPage, everyWidget, finishedPage, turnedGroups } from "./testing/stage-documents.ts";
import { openStagePage, settled, type StagePage } from "./testing/stage-page.ts";

const look = (name: string, document: () => StagePage): Look => ({
  name: `stage-${name}`,
  async open(browser) {
    // What the document brings comes last and wins: the portrait scene's 620 by 1000 replaces 1380
    // by 820.
    const page = await openStagePage(browser, { width: 1380, height: 820, ...document() });
    await settled(page);
    return page;
  },
});

export const looks: readonly Look[] = [
  ...ART_STYLES.map(({ id }) => look(`widgets-${id}`, () => ({ project: everyWidget(id) }))),
  look("overlay", () => ({
    project: everyWidget("guofeng"),
    fields: {
      selectedWidgetId: "tilted",
      dragState: { mode: "rotate", widget: { id: "tilted" }, snapped: true },
      altDown: true,
      hoveredCascadeWidgetId: "panel",
      hoveredCascadeTargetName: "百宝行囊",
    },
  })),
  look("turned-groups", () => ({ project: turnedGroups() })),
  look("dialog-edited", () => ({ project: dialogOnPage(), pageId: "dialog", fields: { showGrid: true } })),
  look("dialog-played", () => {
    const project = dialogOnPage();
    const opened = [project.pages[0]?.id, "dialog"];
    const playtestStack = opened.map((pageId) => ({ pageId, enterTime: 0, transition: "none" }));
    const fx = normalizeEffectBinding({ effectId: "builtin-fx-click-burst", kind: "builtin", speed: 0.2 });
    // The spread comes first, so the duration of 60 holds whatever normalizing gave.
    const burst = { x: 640, y: 476, w: 200, h: 56, fx: { ...fx, duration: 60 }, startedAt: 0 };
    return {
      project,
      fields: { playtestMode: true, playtestStack, hoveredWidgetId: "take", activeClickBursts: [burst] },
    };
  }),
  look("landscape", () => ({ project: finishedPage("layout-char-equip-ring-stats") })),
  look("portrait", () => ({
    project: finishedPage("layout-main-portrait-chest-opener"),
    width: 620,
    height: 1000,
  })),
];
