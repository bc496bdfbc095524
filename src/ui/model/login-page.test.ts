/*
 * Checks the login page builder through its finished pages: where the built-in widgets stand,
 * where their links lead, and what becomes of a layout that is handed in. The expected numbers
 * therefore include normalization as well as the builder's own arithmetic. The last test sends the
 * library's layouts through the same builder in two canvas shapes, which ties them to the start
 * controls named in the layout rules.
 */
import { expect, test } from "vitest";
import { START_CONTROLS } from "../testing/layout-rules.ts";
import { assemblePureLayout } from "./layouts/assemble.ts";
import { loginLayouts } from "./layouts/login.ts";
import { buildLoginPageScaffold } from "./login-page.ts";

/**
 * Joins a box into one string, so that a failed comparison shows x, y, width and height together.
 */
const boxOf = ({ x, y, w, h }: { x: number; y: number; w: number; h: number }) => [x, y, w, h].join(" ");

test("places its own six widgets by orientation", () => {
  for (const [canvas, boxes] of [
    [
      {},
      [
        "360 115 560 96",
        "1108 24 62 68",
        "1186 24 62 68",
        "470 461 340 48",
        "480 533 320 62",
        "28 678 360 26",
      ],
    ],
    [
      { canvasWidth: 720, canvasHeight: 1280 },
      [
        "80 179 560 104",
        "564 24 62 68",
        "638 24 62 68",
        "150 845 420 48",
        "150 947 420 72",
        "180 1238 360 26",
      ],
    ],
  ] as const)
    expect(buildLoginPageScaffold(canvas).widgets.map(boxOf)).toEqual(boxes);
  // A square canvas counts as landscape: the title is round(1024 * 0.44) = 451 wide, not 560.
  expect(buildLoginPageScaffold({ canvasWidth: 1024, canvasHeight: 1024 }).widgets.map(boxOf)[0]).toBe(
    "287 164 451 96",
  );
});

test("leads to the main page, notices and settings", () => {
  const links = (options: object) =>
    buildLoginPageScaffold(options)
      .widgets.map(({ action }) => action.targetPageId)
      .join(" ");
  expect(links({}).trim()).toBe("page_main");
  // Empty targets keep their place in the joined text, so the spaces show which widgets lead
  // nowhere.
  expect(links({ mainPageId: "m", noticeSubpageId: "n", settingsSubpageId: "s" })).toBe(" n s  m ");
});

test("adapts a layout to the canvas", () => {
  const adapt = (widgets: readonly object[], layout: object = {}) =>
    buildLoginPageScaffold({
      canvasWidth: 720,
      canvasHeight: 1280,
      gameTitle: "问剑",
      loginLayout: { ...layout, pages: [{ widgets }] },
    }).widgets;
  const [title, start, settings, nameless] = adapt([
    { id: "login_title", type: "title-banner", text: "标题", w: 64, h: 40, fontSize: 18 },
    { id: "btn_start", type: "button", parentId: "login_title", w: 30 },
    {
      id: "set",
      type: "icon-button",
      moduleId: "btn-settings",
      parentId: "gone",
      action: { type: "open_page", targetPageId: "x" },
    },
    { type: "card" },
  ]);
  // From 1280 x 720 to 720 x 1280 the factors are 0.5625 and about 1.78: width 64 becomes 36,
  // height 40 becomes 71, and a font of 10.1 is raised to 12.
  expect(title).toMatchObject({ id: "login_title", text: "问剑", w: 36, h: 71, fontSize: 12 });
  expect(start).toMatchObject({
    id: "login_btn_start",
    parentId: "login_title",
    w: 28,
    action: { targetPageId: "page_main" },
  });
  expect(settings).toMatchObject({
    id: "login_set",
    parentId: "",
    action: { type: "none", targetPageId: "" },
  });
  expect(nameless).toMatchObject({ id: "login_w_4" });

  // The plain button becomes the way in, although the icon button comes before it.
  expect(adapt([{ type: "icon-button" }, { type: "button" }]).map(({ action }) => action.type)).toEqual([
    "none",
    "replace_page",
  ]);
  expect(adapt([{ id: 7, type: "button" }])[0]).toMatchObject({
    id: "login_7",
    action: { type: "replace_page" },
  });
  // A source width of 100 counts as 200, so the factor is 720 / 200 = 3.6.
  expect(adapt([{ w: 100 }], { canvasWidth: 100 })[0]).toMatchObject({ w: 360 });
  expect(adapt([])).toHaveLength(6);
});

test("every login layout of the library leads into the game, upright or not", () => {
  for (const loginLayout of loginLayouts.map(assemblePureLayout))
    for (const [canvasWidth, canvasHeight] of [
      [1280, 720],
      [720, 1280],
    ] as const) {
      const { widgets } = buildLoginPageScaffold({ canvasWidth, canvasHeight, loginLayout });
      const start = widgets.find(({ id }) => id === `login_${START_CONTROLS[loginLayout.id]}`);
      expect(start?.action, loginLayout.id).toMatchObject({
        type: "replace_page",
        targetPageId: "page_main",
      });
    }
});
