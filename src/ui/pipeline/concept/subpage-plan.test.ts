import { expect, test } from "vitest";
import type { Fields } from "../../../common/fields.ts";
import { normalizeWidget } from "../../model/widget.ts";
import type { UiConceptParams } from "./params.ts";
import { subpagePlan } from "./subpage-plan.ts";

test("a page tells by name which button opens it, also when that shows only a plus or a number", () => {
  const params = { createSubpages: true, subpageDisplayMode: "modal" } as UiConceptParams;
  const widgets = [
    { id: "add", type: "icon-button", name: "体力加号按钮", text: "+" },
    { id: "gold", type: "button", name: "铜钱栏", text: "12,850" },
    { id: "shop", type: "button", name: "右下按钮", text: "商城" },
    { id: "basket", type: "button", name: "竹篓按钮底板", text: "" },
    { id: "fish", type: "button", name: "鱼篓按钮底板", text: "" },
  ].map(normalizeWidget);
  const caption = normalizeWidget({ id: "says", type: "text-label", parentId: "fish", text: "渔获" }, 5);
  const names = (layoutSnapshot: object | null) =>
    subpagePlan(
      { params, layoutSnapshot: layoutSnapshot as Fields | null, loginLayoutSnapshot: null },
      {
        mainPageId: "page_main",
        widgets: [...widgets, caption],
        subpageSeeds: widgets.map((widget) => ({ widget, moduleId: widget.id, subpageTitle: widget.name })),
      },
    ).map((item) => item.triggerWidgetName);
  const expected = ["体力加号按钮", "铜钱栏", "商城", "竹篓", "渔获"];
  expect(names(null)).toEqual(expected);
  const pages = widgets.map(({ id }) => ({ id: `of_${id}` }));
  const sketched = widgets.map(({ id }) => ({ id, action: { targetPageId: `of_${id}` } }));
  expect(names({ pages: [{ widgets: sketched }, ...pages] })).toEqual(expected);
});

test("a layout's page is opened by what was drawn in its button's place, where nothing tells the function", () => {
  const sketched = {
    id: "w_bag",
    moduleId: "btn-inventory",
    x: 1100,
    y: 40,
    w: 80,
    h: 80,
    action: { targetPageId: "bag" },
  };
  const widgets = [
    { id: "w_1", type: "panel", x: 1000, y: 20, w: 260, h: 120 },
    { id: "w_2", type: "icon-button", name: "暂停", x: 1190, y: 44, w: 60, h: 60 },
    { id: "w_3", type: "icon-button", name: "补给", x: 1108, y: 44, w: 60, h: 60 },
  ].map(normalizeWidget);
  const params = { createSubpages: true } as UiConceptParams;
  const layoutSnapshot = { pages: [{ widgets: [sketched] }, { id: "bag", name: "背包" }] };
  const [page] = subpagePlan(
    { params, layoutSnapshot, loginLayoutSnapshot: null },
    { mainPageId: "page_main", widgets, subpageSeeds: [] },
  );
  expect(page).toMatchObject({ triggerWidgetId: "w_3", triggerWidgetName: "补给" });
});
