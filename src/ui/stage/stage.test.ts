/*
 * Runs a UiStage without a browser: openStage hands it plain objects for the canvas and the host,
 * and project builds a document of two pages with a chosen canvas size. The tests call the stage's
 * methods and read back its zoom, pan, page and selection. A requested frame only lands in a list,
 * so nothing is rendered until a test calls an entry itself.
 */
import { afterEach, expect, test, vi } from "vitest";
import { normalizeUiProject } from "../model/project.ts";
import { UiStage, type UiStageOptions } from "./stage.ts";

afterEach(() => vi.restoreAllMocks());

/** A stage in a box of this size, whose frames the test lets run one by one. */
function openStage(width: number, height: number, options?: UiStageOptions) {
  const frames: FrameRequestCallback[] = [];
  const box = { left: 0, top: 0, width, height };
  const element = { getBoundingClientRect: () => box, addEventListener: () => {} };
  const canvas = { ...element, parentElement: element, style: {}, getContext: () => ({}) };
  const stage = new UiStage(canvas as unknown as HTMLCanvasElement, options, {
    devicePixelRatio: 1,
    addEventListener: () => {},
    cancelAnimationFrame: () => {},
    requestAnimationFrame: (frame) => frames.push(frame),
  });
  return { stage, frames };
}

const project = (canvasWidth = 1280, canvasHeight = 720) =>
  Object.assign(normalizeUiProject({ pages: [{ id: "first" }, { id: "second" }] }), {
    canvasWidth,
    canvasHeight,
  });

test("a document is fitted into the middle with a margin, and never magnified much", () => {
  // An empty room counts as 960 by 600, so the first zoom is the smaller of 864 / 1280 = 0.675 and
  // 504 / 720 = 0.7. The third row meets the upper limit of 1.4, the last one the lower limit of
  // 0.2, where the pan turns negative.
  const rows: readonly [room: [number, number], canvas: [number, number], expected: object][] = [
    [[0, 0], [1280, 720], { zoom: 0.675, panX: 48, panY: 57 }],
    [[1000, 800], [1280, 720], { zoom: 0.706, panX: 48, panY: 146 }],
    [[1600, 1000], [400, 300], { zoom: 1.4, panX: 520, panY: 290 }],
    [[100, 100], [4000, 4000], { zoom: 0.2, panX: -240, panY: -280 }],
  ];
  for (const [room, canvas, expected] of rows) {
    const { stage } = openStage(...room);
    stage.setProject(project(...canvas));
    expect(stage).toMatchObject(expected);
  }
});

test("zooming keeps what is under the pivot in its place, within bounds", () => {
  const { stage } = openStage(1000, 800);
  stage.setProject(project());
  const under = stage.screenToCanvas(700, 200);
  stage.setZoom(2, 700, 200);
  expect(stage.screenToCanvas(700, 200)).toMatchObject({
    x: expect.closeTo(under.x),
    y: expect.closeTo(under.y),
  });
  // 10 and 0.05 are cut to the bounds, while 0 and NaN count as no zoom given and become 1.
  const zooms = [10, 0.05, 0, Number.NaN].map((zoom) => {
    stage.setZoom(zoom);
    return stage.zoom;
  });
  expect(zooms).toEqual([3, 0.2, 1, 1]);
});

test("a page that is not there shows the first one, and turning to a page drops the selection", () => {
  const onSelectWidget = vi.fn();
  const { stage } = openStage(1000, 800, { onSelectWidget });
  stage.setProject(project(), "second");
  expect(stage.getActivePage()?.id).toBe("second");
  stage.setSelectedWidget("some");
  stage.setActivePage("gone");
  expect([stage.getActivePage()?.id, stage.selectedWidgetId]).toEqual(["first", null]);
  // One call only: setSelectedWidget reports nothing, setActivePage does.
  expect(onSelectWidget.mock.calls).toEqual([[null]]);
});

test("a frame that fails is followed by the next", () => {
  const { stage, frames } = openStage(1000, 800);
  // The constructor has already queued the first frame, but its callback looks up render when it
  // runs, so the spy still takes effect.
  const render = vi.spyOn(stage, "render").mockImplementationOnce(() => {
    throw new Error("broken picture");
  });
  expect(() => frames[0]?.(0)).toThrow("broken picture");
  frames[1]?.(16);
  expect(render).toHaveBeenCalledTimes(2);
});
