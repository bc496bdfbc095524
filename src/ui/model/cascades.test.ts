import { expect, test } from "vitest";
import type { UiWidget } from "../contract.ts";
import {
  computeCascadeGraph,
  isLoginStartTriggerWidget,
  normalizeProjectCascadesAndButtons,
  type LinkedProject,
} from "./cascades.ts";

const opens = (targetPageId: string) => ({ type: "open_page", targetPageId }) as UiWidget["action"];

test("knows the button that enters the game", () => {
  const card: Partial<UiWidget> = { id: "c", type: "card", text: "开始游戏" };
  for (const [widget, starts] of [
    [card, true],
    [{ type: "button", variant: "primary", text: "返回" }, false],
    [{ type: "button", variant: "primary" }, true],
    [{ type: "card", variant: "primary" }, false],
    [{ type: "button", id: "login_w_start" }, true],
    [{ type: "button", id: "W_M1_bg" }, true],
    [{ type: "button", id: "mybtn_start" }, false],
    [{ type: "text-label", text: "开始" }, false],
    [null, false],
  ] as const)
    expect(isLoginStartTriggerWidget(widget), JSON.stringify(widget)).toBe(starts);
  expect(isLoginStartTriggerWidget(card, [card, { parentId: "c", text: "设置" }])).toBe(false);
});

test("leads a login page into the game, once", () => {
  const project = (widgets: Partial<UiWidget>[]): LinkedProject => ({
    pages: [{ id: "page_login", kind: "title-screen", widgets }, { id: "page_main" }],
  });
  const start: Partial<UiWidget> = { type: "button", text: "开始" };
  const given = project([start]);
  const action = { type: "replace_page", targetPageId: "page_main", mode: "replace", transition: "fade" };
  expect(normalizeProjectCascadesAndButtons(given).pages?.[0]?.widgets).toMatchObject([{ action }]);
  expect(start.action).toBeUndefined();
  const led = project([start, { type: "card", action: opens("page_main") }]);
  expect(normalizeProjectCascadesAndButtons(led)).toEqual(led);
  expect(normalizeProjectCascadesAndButtons(given, { clone: false })).toBe(given);
  expect(start.action).toEqual(action);

  const alone = { pages: [{ kind: "title-screen", id: "t", widgets: [{ type: "button" as const }] }] };
  expect(normalizeProjectCascadesAndButtons(alone)).toEqual(alone);
  for (const value of [null, "text", {}]) expect(normalizeProjectCascadesAndButtons(value)).toEqual(value);
});

test("hangs loose captions on their button", () => {
  const button: Partial<UiWidget> = {
    id: "b",
    type: "icon-button",
    x: 1000,
    y: 600,
    w: 72,
    h: 78,
    action: opens("p"),
  };
  const label: Partial<UiWidget> = { id: "l", type: "text-label", x: 1000, y: 660, w: 72, h: 24 };
  const attached = (widget: Partial<UiWidget>, options = {}) =>
    normalizeProjectCascadesAndButtons({ pages: [{ id: "p", widgets: [widget, button] }] }, options).pages[0]
      ?.widgets[0];
  expect(attached(label)).toMatchObject({ parentId: "b" });
  expect(attached(label)).not.toHaveProperty("action");
  expect(attached(label, { propagateActionToCompanions: true })).toMatchObject({ action: opens("p") });
  for (const loose of [
    { ...label, y: 703 },
    { ...label, visible: false },
    { ...label, action: opens("q") },
    { ...label, type: "panel", x: 936, w: 200 },
  ] as const)
    expect(attached(loose)).toEqual(loose);
});

test("draws the links between pages", () => {
  const back = {
    id: "w",
    type: "button",
    name: "返回",
    action: { type: "back" } as UiWidget["action"],
  } as const;
  const graph = computeCascadeGraph({
    pages: [
      {
        id: "a",
        name: "主",
        widgets: [{ id: "x", text: "商店", action: opens("b") }, { action: opens("gone") }, back],
      },
      { id: "b", parentPageId: "a", displayMode: "replace", widgets: [back] },
    ],
  });
  expect(graph.nodes.map(({ id, widgetCount }) => `${id}${widgetCount}`)).toEqual(["a3", "b1"]);
  expect(graph.edges).toEqual([
    {
      fromPageId: "a",
      toPageId: "b",
      widgetId: "x",
      widgetName: "商店",
      actionType: "open_page",
      mode: "modal",
      transition: "scale-fade",
      reverse: false,
    },
    {
      fromPageId: "b",
      toPageId: "a",
      widgetId: "w",
      widgetName: "返回",
      actionType: "back",
      mode: "replace",
      transition: "scale-fade",
      reverse: true,
    },
  ]);
  expect(computeCascadeGraph(null)).toEqual({ nodes: [], edges: [] });
});
