import { expect, test } from "vitest";
import { normalizeWidget } from "../../model/widget.ts";
import type { UiConceptParams } from "./params.ts";
import { subpagePlan } from "./subpage-plan.ts";

test("a page tells by name which button opens it, also when that shows only a plus or a number", () => {
  const params = { createSubpages: true, subpageDisplayMode: "modal" } as UiConceptParams;
  const widgets = [
    { id: "add", type: "icon-button", name: "体力加号按钮", text: "+" },
    { id: "gold", type: "button", name: "铜钱栏", text: "12,850" },
    { id: "shop", type: "button", name: "右下按钮", text: "商城" },
  ].map(normalizeWidget);
  const names = (layoutSnapshot: object | null) =>
    subpagePlan(
      { params, layoutSnapshot: layoutSnapshot as Record<string, unknown> | null, loginLayoutSnapshot: null },
      {
        mainPageId: "page_main",
        widgets,
        subpageSeeds: widgets.map((widget) => ({ widget, moduleId: widget.id, subpageTitle: widget.name })),
      },
    ).map((item) => item.triggerWidgetName);
  const expected = ["体力加号按钮", "铜钱栏", "商城"];
  expect(names(null)).toEqual(expected);
  const pages = widgets.map(({ id }) => ({ id: `of_${id}` }));
  const sketched = widgets.map(({ id }) => ({ id, action: { targetPageId: `of_${id}` } }));
  expect(names({ pages: [{ widgets: sketched }, ...pages] })).toEqual(expected);
});
