import type { Browser } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openBrowser } from "../../common/testing/pages.ts";
import { normalizeUiProject } from "../model/project.ts";
import { openStagePage } from "../testing/stage-page.ts";
import type { UiStage } from "./stage.ts";

declare const stage: UiStage;

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());

test("a selection has handles of one size at every zoom, and none where they would do nothing", async () => {
  const page = await openStagePage(browser, { width: 640, height: 400 });
  const box = { type: "panel", x: 200, y: 160, w: 160, h: 120 };
  const project = normalizeUiProject({
    pages: [
      {
        widgets: [
          { ...box, id: "free" },
          { ...box, id: "small", w: 38, h: 30 },
          { ...box, id: "locked", locked: true },
          { ...box, id: "in-locked", parentId: "locked" },
          { ...box, id: "hidden", visible: false },
          { ...box, id: "in-hidden", parentId: "hidden" },
        ],
      },
    ],
  });
  /** How many pixels have the colour of handles, and whether anything shows the selection. */
  const seen = (id: string, zoom = 1) =>
    page.evaluate(
      ([shown, selected, scale]) => {
        const { canvas, ctx } = stage;
        stage.setProject(shown, null, { preserveView: true });
        const pictureWith = (selectedWidgetId: string | null) => {
          Object.assign(stage, { selectedWidgetId, zoom: scale });
          stage.render(0);
          return ctx.getImageData(0, 0, canvas.width, canvas.height).data;
        };
        const [bare, picture] = [pictureWith(null), pictureWith(selected)];
        const isHandle = (at: number) =>
          picture[at] === 0x0c && picture[at + 1] === 0x17 && picture[at + 2] === 0x1b;
        let handles = 0;
        for (let at = 0; at < picture.length; at += 4) if (isHandle(at)) handles++;
        return { handles, isMarked: picture.some((value, at) => value !== bare[at]) };
      },
      [project, id, zoom] as const,
    );
  const free = await seen("free");
  expect(free.handles).toBeGreaterThan(8 * 5 * 5);
  expect(free.handles).toBeLessThan(8 * 8 * 8);
  expect(await seen("free", 0.5)).toEqual(free);
  expect((await seen("small")).handles).toBeLessThan(free.handles * 0.6); // its corners alone
  for (const id of ["locked", "in-locked"]) expect(await seen(id)).toEqual({ handles: 0, isMarked: true });
  for (const id of ["hidden", "in-hidden"]) expect(await seen(id)).toEqual({ handles: 0, isMarked: false });
  expect(page.errors).toEqual([]);
});
