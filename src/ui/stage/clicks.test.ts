/*
 * Checks in a real browser that the stage answers the pointer by what it shows. One test moves the
 * browser's own mouse and wheel. The other draws random trees of layers, reads the pixels back and
 * compares the layer seen at a point with the one that a click there selects. Every test gets a
 * fresh page, and fails as well if that page has gathered errors by its end.
 */
import fc from "fast-check";
import type { Browser, Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from "vitest";
import { openBrowser } from "../../common/testing/pages.ts";
import type { UiProject } from "../contract.ts";
import { normalizeUiProject } from "../model/ui-model.served.ts";
import { plain } from "../testing/stage-art.ts";
import { openStagePage } from "../testing/stage-page.ts";
import type { UiStage } from "./stage.ts";

declare const stage: UiStage;

let browser: Browser;
let page: Page & { errors: string[] };
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());
beforeEach(async () => {
  // Without a document to fit in, a canvas unit is a screen pixel.
  page = await openStagePage(browser, { width: 640, height: 400, fields: { showSafeArea: false } });
});
afterEach(async () => {
  expect(page.errors).toEqual([]);
  await page.close();
});

const documentOf = (widgets: readonly unknown[]) =>
  normalizeUiProject({ canvasWidth: 640, canvasHeight: 400, pages: [{ id: "page", widgets }] });

test("a real pointer drags beyond the window, and the wheel zooms without scrolling", async () => {
  await page.evaluate(
    (shown) => {
      // Makes the page taller than the window. Otherwise it could not scroll, and the check of
      // scrollY would prove nothing.
      document.body.style.height = "2000px";
      stage.setProject(shown, null, { preserveView: true });
    },
    documentOf([{ id: "a", type: "panel", x: 100, y: 100, w: 100, h: 100 }]),
  );
  await page.mouse.move(150, 150);
  await page.mouse.down();
  await page.mouse.move(950, 150, { steps: 3 });
  await page.mouse.up();
  // The pointer went 800 to the right, far out of the 640 wide window, which takes the widget from
  // 100 to about 900; the stage puts it at 896. The null shows that letting go out there still
  // ended the drag.
  expect(await page.evaluate(() => [stage.getActivePage()?.widgets[0]?.x, stage.dragState])).toEqual([
    896,
    null,
  ]);
  await page.mouse.move(320, 200);
  await page.mouse.wheel(0, 100);
  await expect.poll(() => page.evaluate(() => stage.zoom)).toBeCloseTo(1 / 1.1, 5);
  expect(await page.evaluate(() => scrollY)).toBe(0);
});

/**
 * The layer at an index is painted in the colour at that index, so a pixel's colour names its
 * layer. They must differ from each other and be written as colorAt writes them, in six lowercase
 * digits.
 */
const COLORS = ["ff0000", "00ff00", "0000ff", "ffff00", "ff00ff", "00ffff", "ffffff", "ff8000"];

/**
 * At least two times in three there is no turn, so that flat layers remain common among the turned
 * ones.
 */
const turn = (most: number) =>
  fc.oneof({ weight: 2, arbitrary: fc.constant(0) }, fc.integer({ min: -most, max: most }));

/** Layers in any tree, many of them turned, also in space, and in others that are turned. */
const trees = fc
  .array(
    fc.record({
      parent: fc.nat(COLORS.length - 1),
      zIndex: fc.integer({ min: 0, max: 3 }),
      x: fc.integer({ min: 0, max: 500 }),
      y: fc.integer({ min: 0, max: 300 }),
      w: fc.integer({ min: 24, max: 400 }),
      h: fc.integer({ min: 24, max: 300 }),
      rotX: turn(60),
      rotY: turn(60),
      rotZ: turn(180),
      visible: fc.integer({ min: 0, max: 7 }).map((chance) => chance > 0),
    }),
    { minLength: 6, maxLength: COLORS.length },
  )
  .map((layers) =>
    layers.map(({ parent, ...layer }, index) => ({
      ...layer,
      id: `layer-${index}`,
      // An earlier layer, or none: in a circle nothing says who turns whom.
      parentId: parent % (index + 1) < index ? `layer-${parent % (index + 1)}` : "",
      type: "panel",
      imageUrl: plain(COLORS[index] ?? ""),
    })),
  );

/** Draws a document, clicks on points that lie well inside one colour, and answers where something else was selected. */
const wrongClicks = (project: UiProject, colors: readonly string[]) =>
  page.evaluate(
    async ([shown, known]) => {
      const { canvas, ctx } = stage;
      canvas.setPointerCapture = () => {}; // there is no pointer behind these clicks
      stage.destroy(); // which ends the frames: what is looked at is drawn here
      const widgets = shown.pages[0]?.widgets ?? [];
      const drawn = (project: UiProject) => {
        stage.setProject(project, null, { preserveView: true });
        stage.render();
        return new DataView(ctx.getImageData(0, 0, canvas.width, canvas.height).data.buffer);
      };
      // A picture that is still loading would be missing from the drawing, so this asks again each
      // frame until all are there.
      while (!widgets.every(({ imageUrl }) => stage.getImage(imageUrl)))
        await new Promise(requestAnimationFrame);
      // The order matters: the document drawn last stays on the stage, and the clicks below need
      // it there.
      const [empty, picture] = [drawn({ ...shown, pages: [] }), drawn(shown)];
      // The four bytes of a pixel are read as one number, from which the shift drops the alpha: ff
      // 80 00 ff becomes "ff8000". Blue leaves just "ff" and needs the padding to be "0000ff".
      const colorAt = (view: DataView, x: number, y: number) =>
        (view.getUint32((y * canvas.width + x) * 4) >>> 8).toString(16).padStart(6, "0");
      const wrong: unknown[] = [];
      for (let y = 5; y < canvas.height - 5; y += 19)
        for (let x = 5; x < canvas.width - 5; x += 19) {
          const color = colorAt(picture, x, y);
          // Nine pixels up to 2 away must agree, which keeps clicks off the edges, where smoothing
          // blends colours. A colour that is neither a layer's nor that of the empty stage is
          // passed over too.
          const around = [-2, 0, 2].flatMap((dx) => [-2, 0, 2].map((dy) => colorAt(picture, x + dx, y + dy)));
          const seen = known.indexOf(color);
          if (around.some((other) => other !== color) || (seen < 0 && color !== colorAt(empty, x, y)))
            continue;
          const at = { clientX: x + 0.5, clientY: y + 0.5, ctrlKey: true };
          // Without this, a click that does nothing would pass on the selection of the one before.
          stage.setSelectedWidget(null);
          canvas.dispatchEvent(new PointerEvent("pointerdown", at));
          canvas.dispatchEvent(new PointerEvent("pointerup", at));
          // On the empty stage seen is -1, which finds no widget, so nothing may be selected
          // there.
          const expected = widgets[seen]?.id ?? null;
          if (stage.selectedWidgetId !== expected) wrong.push([x, y, expected, stage.selectedWidgetId]);
        }
      return wrong;
    },
    [project, colors] as const,
  );

test("a click with Ctrl selects the topmost box that is drawn there", () =>
  fc.assert(
    fc.asyncProperty(trees, async (widgets) => {
      expect(await wrongClicks(documentOf(widgets), COLORS)).toEqual([]);
    }),
    { numRuns: 100, interruptAfterTimeLimit: 20_000 }, // a fault is told before the test's own time is up
  ));
