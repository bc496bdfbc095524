import { expect, test } from "vitest";
import { Hands } from "../testing/hands.ts";

const sound = (soundId: string) => ({ soundId });
const leads = (type: string, targetPageId = "") => ({
  action: { type, targetPageId, transition: "slide-up" },
});

const game = () =>
  new Hands(
    [
      {
        id: "main",
        widgets: [
          { id: "plate", type: "panel", x: 0, y: 0, w: 600, h: 400, zIndex: 1 },
          {
            id: "shop",
            type: "icon-button",
            x: 100,
            y: 100,
            w: 80,
            h: 80,
            zIndex: 2,
            ...leads("open_page", "shop"),
          },
          { id: "icon", type: "image", parentId: "shop", x: 110, y: 110, w: 60, h: 60, zIndex: 3 },
          {
            id: "caption",
            type: "text-label",
            text: "商店",
            x: 110,
            y: 185,
            w: 60,
            h: 24,
            zIndex: 3,
            locked: true,
          },
          { id: "tabs", type: "tab-bar", text: "总览||详情|设置", x: 100, y: 300, w: 400, h: 40, zIndex: 2 },
          {
            id: "hidden",
            type: "button",
            x: 700,
            y: 0,
            w: 100,
            h: 100,
            visible: false,
            ...leads("open_page", "shop"),
          },
        ],
      },
      {
        id: "shop",
        role: "subpage",
        displayMode: "modal",
        parentPageId: "main",
        sounds: { open: sound("shop-open") },
        widgets: [
          { id: "again", type: "button", x: 300, y: 300, w: 100, h: 50, ...leads("open_page", "shop") },
          { id: "edge", type: "panel", x: 0, y: 600, w: 60, h: 60 },
          { id: "leave", type: "button", x: 500, y: 300, w: 100, h: 50, ...leads("replace_page", "main") },
        ],
      },
    ],
    {
      globalSounds: {
        hover: sound("hover"),
        click: sound("click"),
        open: sound("open"),
        close: sound("close"),
      },
    },
  );

test("pages open over each other, close at the rim, and are replaced", () => {
  const hands = game();
  const { stage } = hands;
  const next = () => [hands.news().at(-1)?.[1], hands.played.splice(0)];
  stage.setSelectedWidget("shop");
  stage.enterPlaytest();
  expect(next()).toEqual([["main"], []]);
  expect(stage.selectedWidgetId).toBe(null);
  stage.playtestBack();
  expect(next()).toEqual([undefined, []]);

  hands.click(140, 195); // the caption below the button
  expect(next()).toEqual([
    ["main", "shop"],
    ["click", "shop-open"],
  ]);
  expect(stage.playtestStack.at(-1)).toMatchObject({ pageId: "shop", transition: "slide-up" });
  hands.click(350, 320);
  expect(next()).toEqual([
    ["main", "shop", "shop"],
    ["click", "shop-open"],
  ]);
  hands.click(30, 630); // a widget at the rim
  expect(next()).toEqual([undefined, ["click"]]);
  hands.click(640, 500);
  expect(next()).toEqual([undefined, []]);
  hands.click(50, 300);
  expect(next()).toEqual([["main", "shop"], ["close"]]);
  hands.click(550, 320);
  expect(next()).toEqual([["main"], ["click", "open"]]);
  hands.click(750, 50);
  expect(next()).toEqual([undefined, []]);
  stage.exitPlaytest();
  expect(next()).toEqual([[], []]);
});

test("a sub-page that took the place of the others gives it back", () => {
  const back = { x: 0, y: 0, w: 100, h: 50, type: "button", ...leads("close_page") };
  const opened = { role: "subpage", displayMode: "replace", parentPageId: "main" };
  const hands = new Hands([
    { id: "login" },
    { id: "main", widgets: [{ ...back, ...leads("replace_page", "bag") }] },
    { id: "bag", ...opened, widgets: [back] },
    { id: "lost", ...opened, parentPageId: "gone", widgets: [back] },
  ]);
  const { stage } = hands;
  const shown = () => stage.playtestStack.map(({ pageId }) => pageId);
  stage.enterPlaytest("main");
  hands.click(50, 20);
  expect(shown()).toEqual(["bag"]);
  hands.click(50, 20);
  expect(shown()).toEqual(["main"]);
  expect(stage.playtestBack()).toBe(false);
  stage.enterPlaytest("lost");
  hands.click(50, 20);
  expect(shown()).toEqual(["login"]);
});

test("what answers sounds once as the pointer comes to it", () => {
  const hands = game();
  const { stage } = hands;
  stage.enterPlaytest();
  hands.move(103, 103);
  hands.move(140, 140);
  expect([stage.hoveredWidgetId, stage.canvas.style.cursor, hands.played]).toEqual([
    "shop",
    "pointer",
    ["hover"],
  ]);
  hands.move(300, 200);
  expect([stage.hoveredWidgetId, stage.canvas.style.cursor, hands.played]).toEqual([
    "plate",
    "default",
    ["hover"],
  ]);
  hands.move(140, 140);
  expect(hands.played).toEqual(["hover", "hover"]);
});

test("a click chooses a tab and plays the effects bound to it", () => {
  const hands = game();
  const { stage } = hands;
  const tabs = hands.widget("tabs");
  Object.assign(tabs, { effects: [{ trigger: "click" }, { trigger: "hover" }] });
  stage.enterPlaytest();
  for (const [x, y, activeIndex] of [
    [110, 320, 0],
    [380, 320, 2],
    [500, 320, 2],
  ] as const) {
    hands.click(x, y);
    expect(tabs.props).toEqual({ tabs: ["总览", "详情", "设置"], activeIndex });
  }
  expect(stage.activeClickBursts).toMatchObject(
    Array.from({ length: 3 }, () => ({ x: 300, y: 320, w: 400, h: 40 })),
  );
  tabs.rotZ = 180;
  hands.click(110, 320);
  expect(tabs.props.activeIndex).toBe(2);
});
