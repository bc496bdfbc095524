import type { Bench } from "../../../../common/testing/bench.ts";
import { openBrowser } from "../../../../common/testing/pages.ts";
import { openEditorPage } from "../../../testing/editor-page.ts";
import { SCROLLING_GOALS, scrollThrough } from "../../../testing/scrolling.ts";

const many = (count: number, more: (at: number) => object) =>
  Array.from({ length: count }, (_, at) => ({
    id: `item-${at}`,
    name: `素材 ${at}`,
    duration: 0.6,
    ...more(at),
  }));

const SOURCES = {
  maps: { maps: [], connected: true },
  effects: {
    builtin: [],
    personal: [],
    shared: many(100, (at) => ({ previewUrl: `/api/ui-assets/screens/${at * 3}.svg` })),
    connected: true,
  },
  audio: { builtin: [], personal: [], library: many(200, () => ({ category: "ui" })), connected: true },
};

/** The pickers over a canvas that goes on drawing. */
export const benches: readonly Bench[] = (
  [
    ["a hundred effects with their pictures", "fx", "#effects-dialog"],
    ["two hundred sounds", "sfx", "#audio-dialog"],
  ] as const
).map(([name, kind, dialog]) => ({
  name,
  unit: "ms",
  goals: SCROLLING_GOALS,
  async run() {
    const browser = await openBrowser();
    try {
      const page = await openEditorPage(browser, { sources: SOURCES });
      await page.click("[data-left-tab=media]");
      await page.click(`#media-import-${kind}-btn`);
      return await scrollThrough(page, `${dialog} .dialog-body`);
    } finally {
      await browser.close();
    }
  },
}));
