/*
 * Plays pointer, key and wheel input on a stage through `Hands` and checks the widgets' boxes, the
 * selection, the view and what was reported. Each test builds its own project, so nothing carries
 * over between tests. Within a test the steps depend on each other: a later press starts from the
 * boxes, pan and selection that earlier ones left. `news()` hands out the reports since it was
 * last called, which is why some tests call it just to drop the earlier ones.
 */
import { expect, test } from "vitest";
import { normalizeUiProject } from "../model/ui-model.served.ts";
import { Hands } from "../testing/hands.ts";

/**
 * `more` comes last, so it can replace the type and the `zIndex` as well as add fields.
 */
const box = (id: string, x: number, y: number, w: number, h: number, more: object = {}) => ({
  id,
  type: "panel",
  x,
  y,
  w,
  h,
  zIndex: 1,
  ...more,
});
/**
 * Leaves only the four numbers, so that a comparison isn't disturbed by a widget's other fields.
 */
const boxOf = ({ x, y, w, h }: { x: number; y: number; w: number; h: number }) => [x, y, w, h];

/** A card with a picture in it and a locked mark on that; a lone button beside them. */
const card = () =>
  new Hands([
    {
      id: "page",
      widgets: [
        box("card", 100, 100, 400, 300),
        box("picture", 120, 120, 200, 200, { parentId: "card", zIndex: 2 }),
        box("mark", 140, 140, 40, 40, { parentId: "picture", zIndex: 3, locked: true }),
        box("hidden", 300, 300, 40, 40, { parentId: "card", zIndex: 4, visible: false }),
        box("button", 600, 100, 120, 60),
      ],
    },
  ]);

test("a click selects the group, the next ones go deeper, and Ctrl goes straight to what is drawn there", () => {
  const hands = card();
  const { stage } = hands;
  // This point lies in the card, the picture and the locked mark at once, so the answer shows
  // which level was chosen.
  hands.click(150, 150);
  expect(hands.news()).toEqual([["select", "card", "canvas"]]);
  hands.doubleClick(150, 150);
  expect(stage.selectedWidgetId).toBe("picture");
  expect(hands.news().at(-1)).toEqual(["select", "picture", "canvas-drill"]);
  // The button has no group around it and nothing in it, so the double-click is also reported as
  // such.
  hands.doubleClick(620, 120);
  expect(hands.news().slice(-2)).toEqual([
    ["select", "button", "canvas-drill"],
    ["double-click", "button"],
  ]);
  hands.click(150, 150, { ctrlKey: true });
  expect(stage.selectedWidgetId).toBe("picture"); // the mark on it is locked
  hands.click(900, 600);
  expect(hands.news().at(-1)).toEqual(["select", null, "canvas"]);

  stage.groupSelect = false;
  stage.setSelectedWidget("card");
  // The press keeps the selected card, as a drag may follow that should move it. Only the release,
  // which makes this a click, goes on to the picture.
  hands.press(150, 150);
  expect(stage.selectedWidgetId).toBe("card");
  hands.release();
  expect(stage.selectedWidgetId).toBe("picture");
});

test("of equal layers the later one is on top, and a turned group stands in one place", () => {
  const hands = new Hands([
    {
      id: "page",
      widgets: [
        box("below", 0, 0, 100, 100),
        box("above", 50, 0, 100, 100),
        box("turned", 300, 100, 200, 100, { rotZ: 90 }),
        box("between", 350, 50, 100, 200, { zIndex: 2 }),
        box("high", 300, 100, 100, 100, { parentId: "turned", zIndex: 3 }),
      ],
    },
  ]);
  const { stage } = hands;
  const at = (x: number, y: number) => {
    hands.click(x, y, { ctrlKey: true });
    return stage.selectedWidgetId;
  };
  // Both boxes cover x from 50 to 100 and have the same `zIndex`. Drawing puts the later one on
  // top, while the plain test keeps the page's order and finds the first.
  expect(at(75, 50)).toBe("above");
  expect(stage.hitTestWidgets(stage.getActivePage(), 75, 50)?.id).toBe("below");
  // The group's upper half shows "high", but all of the group lies below "between".
  expect(at(400, 100)).toBe("between");
  // The plain test compares `zIndex` across groups, and 3 beats the 2 of "between".
  expect(stage.hitTestWidgets(stage.getActivePage(), 400, 100)?.id).toBe("high");
  // The group turns about (400, 150) and so covers x from 350 to 450 and y from 50 to 250, with
  // "high" in the upper half of that.
  hands.widget("between").visible = false;
  expect(at(400, 60)).toBe("high");
  expect(at(400, 240)).toBe("turned");
  expect(at(320, 150)).toBe(null); // where it would be if it weren't turned
});

test("a widget is dragged to the grid with all that is in it, and reported once when it is let go", () => {
  const hands = card();
  const placed = (x: number, y: number, keys = {}) => {
    hands.move(x, y, keys);
    return boxOf(hands.widget("card")).slice(0, 2);
  };
  // Just outside the picture, which starts at 120, so the card is what gets dragged.
  hands.press(110, 110);
  // With a grid of 16, 83 across leads to 183 and rounds to 176. The 7 down is less than half a
  // step, so y stays at 100.
  expect(placed(193, 117)).toEqual([176, 100]); // in its row, which lies beside the grid
  // One pixel more tips both: 184 rounds up to 192, and 8 down is half a step, which takes 108 to
  // 112.
  expect(placed(194, 118)).toEqual([192, 112]);
  // Alt turns the step into 1. Each move counts from the press, so the earlier places leave no
  // trace.
  expect(placed(114, 110, { altKey: true })).toEqual([104, 100]);
  // The 0.4 across is under half a unit and is dropped. The 32 down carries along the locked and
  // the hidden widget too.
  hands.move(110.4, 142, { altKey: true });
  hands.release();
  expect(
    ["card", "picture", "mark", "hidden"].map((id) => hands.widget(id)).map(({ x, y }) => [x, y]),
  ).toEqual([
    [100, 132],
    [120, 152],
    [140, 172],
    [300, 332],
  ]);
  expect(hands.news()).toEqual([
    ["select", "card", "canvas"],
    ...Array.from({ length: 4 }, () => ["changed", "card", false]),
    ["changed", "card", true],
  ]);
});

test("a hand that trembles moves nothing", () => {
  const hands = card();
  hands.stage.groupSelect = false;
  hands.widget("card").x = 103;
  hands.stage.setSelectedWidget("card");
  // The hand goes about 1.4 pixels, under the dead zone of 2, so the press still counts as a click
  // and selects the picture. An x of 103 is off the grid and would show any pull towards it.
  hands.drag([150, 150], [151, 149]);
  expect([hands.widget("card").x, hands.stage.selectedWidgetId]).toEqual([103, "picture"]);
});

test("a layer of a turned group follows the hand, not its own axes", () => {
  const hands = new Hands([
    {
      id: "page",
      widgets: [
        box("group", 200, 200, 200, 200, { rotZ: 90 }),
        box("child", 250, 250, 40, 40, { parentId: "group", zIndex: 2 }),
      ],
    },
  ]);
  hands.stage.snapGrid = false;
  // The child's centre (270, 270) shows at (330, 270), as the group is turned by 90 about (300,
  // 300). Going 30 right on the screen is 30 up in the group's own axes: y falls from 250 to 220.
  hands.drag([330, 270], [360, 270], { ctrlKey: true });
  expect(boxOf(hands.widget("child"))).toEqual([250, 220, 40, 40]);
  expect(hands.stage.hitTestWidgets(hands.stage.getActivePage(), 360, 270, { asDrawn: true })?.id).toBe(
    "child",
  );
});

test("handles change one side or two, and no box gets too small", () => {
  // Each row has the handle, the way it is dragged, the grid and the box that results. The right
  // edge pulled in by 100 would leave 20 and stops at 32, but the left edge pushed in by 100 is
  // refused and the box stays as it was. On the grid a far edge rounds the size, 130 to 128 and 70
  // to 64, while a near edge rounds the position, 110 to 112, and the size takes up the rest, 108
  // and 48.
  for (const [handle, by, snapGrid, expected] of [
    [[220, 130], [100, 0], false, [100, 100, 220, 60]],
    [[220, 130], [-100, 0], false, [100, 100, 32, 60]],
    [[100, 130], [100, 50], false, [100, 100, 120, 60]],
    [[100, 130], [80, 0], false, [180, 100, 40, 60]],
    [[100, 100], [-10, -20], false, [90, 80, 130, 80]],
    [[160, 160], [5, -90], false, [100, 100, 120, 28]],
    [[220, 160], [10, 10], true, [100, 100, 128, 64]],
    [[100, 100], [10, 10], true, [112, 112, 108, 48]],
  ] as const) {
    const hands = new Hands([{ id: "page", widgets: [box("a", 100, 100, 120, 60)] }]);
    hands.stage.snapGrid = snapGrid;
    hands.stage.setSelectedWidget("a");
    hands.drag(handle, [handle[0] + by[0], handle[1] + by[1]]);
    expect(boxOf(hands.widget("a")), String([handle, by])).toEqual(expected);
  }
});

test("a label that is small on the screen is held in its middle, and by the nearest handle elsewhere", () => {
  const hands = new Hands([{ id: "page", widgets: [box("label", 100, 100, 220, 40)] }]);
  // Handles now reach 9 / 0.45 = 20 canvas units, half the label's height, so their areas would
  // cover its middle. The middle wins from about 107 to 133 down and 137 to 283 across; 102 down
  // is past it and goes to the top handle. At (102, 105) the corner is about 5 away and the left
  // handle 15.
  hands.stage.zoom = 0.45;
  const at = (x: number, y: number) => hands.stage.hitTestResizeHandle(hands.widget("label"), x, y);
  expect([at(210, 120), at(210, 108), at(210, 102), at(210, 85), at(102, 120), at(102, 105)]).toEqual([
    "",
    "",
    "n",
    "n",
    "w",
    "nw",
  ]);
});

test("the knob turns a widget, in steps with Shift, and a double-click turns it back", () => {
  const hands = new Hands([{ id: "page", widgets: [box("a", 100, 100, 120, 60, { rotZ: 170 })] }]);
  const { stage } = hands;
  const a = hands.widget("a");
  // Without a distance given the point is the knob's: 30 from the centre to the top edge and 28
  // beyond it.
  stage.setSelectedWidget("a");
  /** A point in this direction from the widget's centre; 0 is up. */
  const towards = (degrees: number, distance = 58) => {
    const angle = (degrees * Math.PI) / 180;
    return [160 + Math.sin(angle) * distance, 130 - Math.cos(angle) * distance] as const;
  };
  // The press fixes the offset between hand and widget, so only the angle gone since then counts.
  hands.press(...towards(170));
  hands.move(...towards(190));
  expect(a.rotZ).toBe(-170);
  // Rounds to tenths, and half a turn is kept as 180, not as -180.
  hands.move(...towards(180.02));
  expect(a.rotZ).toBe(180);
  expect(stage.dragState).toMatchObject({ mode: "rotate", snapped: false });
  // Steps of 15: 8 is past the half and goes to 15, while -7 goes to zero, which must not be a
  // negative zero.
  hands.move(...towards(8), { shiftKey: true });
  expect(a.rotZ).toBe(15);
  expect(stage.dragState).toMatchObject({ snapped: true });
  hands.move(...towards(-7), { shiftKey: true });
  expect(Object.is(a.rotZ, 0)).toBe(true);
  hands.move(...towards(12.54));
  hands.release();
  expect(a.rotZ).toBe(12.5);
  hands.news();
  hands.doubleClick(...towards(12.5));
  // The widget is upright already, so this second double-click reports nothing.
  hands.doubleClick(...towards(0));
  expect([a.rotZ, hands.news()]).toEqual([0, [["changed", "a", true]]]);
});

test("locked and hidden widgets have no handles, and only a menu opens on a locked one", () => {
  const hands = card();
  hands.stage.setSelectedWidget("mark");
  // The start is the mark's lower right corner, where a handle would resize it if it had one.
  hands.drag([180, 180], [260, 260], { ctrlKey: true });
  // The picture goes from 120 by 80 to 200, which the grid rounds to 208. The mark follows by the
  // same 88, from 140 to 228.
  expect(boxOf(hands.widget("mark"))).toEqual([228, 228, 40, 40]); // what was dragged is the picture below

  hands.news();
  hands.stage.setSelectedWidget(null);
  hands.click(230, 230, { button: 2, ctrlKey: true });
  // A menu on empty canvas comes without a widget and leaves the selection alone.
  hands.click(900, 600, { button: 2 });
  expect(hands.news()).toEqual([
    ["select", "mark", "canvas-context"],
    ["menu", "mark", { clientX: 230, clientY: 230 }],
    ["menu", null, { clientX: 900, clientY: 600 }],
  ]);
  expect(hands.stage.selectedWidgetId).toBe("mark");
});

test("the canvas pans with the middle button, Space or a right drag, and the wheel zooms about the pointer", () => {
  const hands = card();
  const { stage } = hands;
  const pan = () => [stage.panX, stage.panY];
  hands.drag([150, 150], [160, 145], { button: 1 });
  expect(pan()).toEqual([10, -5]);
  // 4 across and 3 down make exactly 5, and panning needs more than that. The two reports are the
  // selection and the menu.
  hands.drag([150, 150], [154, 153], { button: 2 }); // 5 pixels are a click
  expect([pan(), hands.news().length]).toEqual([[10, -5], 2]);
  hands.press(150, 150, { button: 2 });
  hands.move(160, 150);
  // Back within 5 pixels of the press it goes on panning, as a press that has once panned isn't a
  // click any more.
  hands.move(151, 150);
  hands.release();
  expect(pan()).toEqual([11, -5]);
  hands.key("keydown", " ");
  // With Space held a right press opens no menu either.
  hands.drag([150, 150], [149, 155], { button: 2 });
  hands.key("keyup", " ");
  expect([pan(), hands.news()]).toEqual([[10, 0], []]);

  hands.press(150, 150, { button: 1 });
  // Taken before the wheel turns: this canvas point must still be under the hand after the zoom
  // and the move.
  const held = stage.screenToCanvas(150, 150);
  hands.wheel(150, 150, -100);
  expect(stage.zoom).toBeCloseTo(1.1);
  hands.move(170, 140);
  hands.release();
  expect(stage.screenToCanvas(170, 140).x).toBeCloseTo(held.x);
});

// A plain wheel gives 1.1 to the power of the notches turned, limited to one an event, so -500
// does no more than -100. On the touchpad -4 at a scale of 1.5 counts as 6 of 100, hence the power
// of 0.06. With Ctrl the factor is exponential instead, 4 giving exp(-0.04).
test("the wheel zooms as far as it is turned, at most a notch of a mouse an event", () => {
  for (const [name, deltaY, more, expected] of [
    ["a notch", 100, {}, 1 / 1.1],
    ["a notch where the screen is scaled", -100 / 1.5, {}, 1.1],
    ["a fast wheel", -500, {}, 1.1],
    ["a notch counted in lines", -3, { deltaMode: 1 }, 1.1],
    ["two fingers on a touchpad", -4, {}, 1.1 ** 0.06],
    ["a pinch", 4, { ctrlKey: true }, Math.exp(-0.04)],
    ["scrolling sideways", 0, { deltaX: 80 }, 1],
  ] as const) {
    // The case's name decides its scale, so renaming a case can change what it tests.
    const hands = new Hands([], {}, name.includes("scaled") || name.includes("touchpad") ? 1.5 : 1);
    hands.wheel(0, 0, deltaY, more);
    expect(hands.stage.zoom, name).toBeCloseTo(expected, 10);
  }
});

test("a gesture goes on in a document that takes the place of the first, and what was undone meanwhile stays so", () => {
  const hands = card();
  // Builds the same project from scratch, so its widgets are equal to the first ones but not the
  // same objects.
  const opened = () => normalizeUiProject(card().stage.project);
  const first = hands.widget("button");
  hands.press(620, 120);
  hands.move(652, 120);
  hands.show(opened());
  // 33 from the press gives 633, which rounds to 640: the new button starts at 600 and is moved by
  // the whole way since the press.
  hands.move(653, 120);
  expect([hands.widget("button").x, hands.widget("button") === first]).toEqual([640, false]);
  hands.show(opened());
  // The release applies nothing, so the fresh document keeps 600. It still reports the end,
  // because the gesture had changed something before.
  hands.release();
  expect(hands.widget("button").x).toBe(600);
  expect(hands.news().at(-1)).toEqual(["changed", "button", true]);

  hands.press(620, 120);
  hands.move(660, 120);
  // The page is now empty, so neither the move nor the release finds a widget to change or report.
  hands.show(normalizeUiProject({ pages: [{ id: "page" }] }));
  hands.move(720, 120);
  hands.news();
  hands.release();
  expect(hands.news()).toEqual([]);
});

test("a pointer that the system takes away keeps what it changed and does nothing more", () => {
  const hands = card();
  hands.stage.groupSelect = false;
  hands.press(620, 120);
  hands.move(652, 120);
  // The first finger holds the gesture; this one neither selects the card nor moves anything.
  hands.press(150, 150, { pointerId: 2 }); // a second finger
  hands.move(400, 400, { pointerId: 2 });
  hands.release("pointercancel");
  expect(hands.news()).toEqual([
    ["select", "button", "canvas"],
    ["changed", "button", false],
    ["changed", "button", true],
  ]);
  // Taken away before its release, a right press opens no menu.
  hands.press(150, 150, { button: 2 });
  hands.release("pointercancel");
  hands.stage.setSelectedWidget("card");
  hands.press(150, 150);
  hands.release("pointercancel");
  // The report is of the card alone; a completed click would have gone on to the picture.
  expect(hands.news()).toEqual([["select", "card", "canvas"]]);
});

test("Alt shows where a widget leads, jumps there, and frees a drag from the grid elsewhere", () => {
  const leads = (type: string, targetPageId = "") => ({ action: { type, targetPageId } });
  const hands = new Hands([
    {
      id: "main",
      widgets: [
        box("shop", 100, 100, 200, 80, leads("open_page", "shop")),
        box("label", 120, 120, 100, 30, { parentId: "shop", zIndex: 2 }),
        box("cover", 110, 110, 150, 60, { zIndex: 3 }),
        box("caption", 150, 190, 100, 30, { type: "text-label" }),
        box("loop", 500, 100, 100, 100, leads("open_page", "main")),
      ],
    },
    {
      id: "shop",
      name: "商店",
      role: "subpage",
      parentPageId: "main",
      widgets: [box("x", 0, 0, 50, 50, leads("back"))],
    },
  ]);
  const { stage } = hands;
  // The label and the unrelated cover lie above the shop button here, yet neither leads anywhere,
  // so the button is found through both.
  hands.move(130, 130, { altKey: true });
  expect([stage.hoveredCascadeWidgetId, stage.hoveredCascadeTargetName]).toEqual(["shop", "商店"]);
  hands.key("keyup", "Alt");
  expect(stage.hoveredCascadeWidgetId).toBe(null);
  hands.click(130, 130, { altKey: true });
  // This is on the caption, below the button's lower edge at 180; the text label leads where the
  // button above it does.
  hands.click(200, 200, { altKey: true });
  const jump = { widget: hands.widget("shop"), targetPageId: "shop", actionType: "open_page" };
  expect(hands.news()).toEqual([
    ["jump", "shop", "shop", jump],
    ["jump", "shop", "shop", jump],
  ]);
  // This widget leads to the page it is on, so Alt doesn't jump but frees the drag: 3 pixels give
  // 503, where the grid would have kept 500.
  hands.drag([550, 150], [553, 150], { altKey: true });
  expect(hands.widget("loop").x).toBe(503);
  stage.setActivePage("shop");
  // A "back" action names no target; the answer is the page's parent.
  expect(stage.resolveCascadeJumpAtPoint(stage.getActivePage(), 10, 10)?.targetPageId).toBe("main");
});
