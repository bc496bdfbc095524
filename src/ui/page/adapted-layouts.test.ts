import { expect, test } from "vitest";
import type { UiWidget } from "../contract.ts";
import { normalizeUiProject, resolveUiImageSpec } from "../model/ui-model.served.ts";
import { buildAdaptedLoginLayoutSnapshot, buildAdaptedSubpageLayoutSnapshot } from "./adapted-layouts.ts";

const layoutOf = (...widgets: readonly Partial<UiWidget>[]) =>
  normalizeUiProject({
    id: "uilayout-own",
    name: "背包",
    isLayout: true,
    screenType: "inventory",
    description: "双栏",
    pages: [{ id: "page_main", widgets }],
  });

const adapt = (
  widgets: readonly Partial<UiWidget>[],
  displayMode: "modal" | "replace",
  project: object = {},
) => {
  const layout = buildAdaptedSubpageLayoutSnapshot({
    layout: layoutOf(...widgets),
    project,
    name: "行囊",
    displayMode,
    addReturnButton: true,
  });
  return layout.pages[0]?.widgets ?? [];
};

test("a sub-page's layout is scaled to its project and has one way back", () => {
  const icon = { id: "a", type: "icon-button", name: "图标", x: 100, y: 90, w: 30, h: 30 } as const;
  const [scaled] = adapt([icon], "modal", { canvasWidth: 720, canvasHeight: 1280 });
  expect(scaled).toMatchObject({ id: "subw_1", x: 56, y: 160, w: 24, h: 53 });

  expect(adapt([icon], "modal").at(-1)).toMatchObject({
    name: "关闭窗口",
    x: 1204,
    action: { type: "close_page", mode: "modal" },
  });
  expect(adapt([icon], "replace").at(-1)).toMatchObject({
    name: "返回主界面",
    x: 28,
    action: { type: "replace_page", targetPageId: "page_main" },
  });
  const kept = adapt([icon, { ...icon, id: "b", name: "返回大厅" }], "replace");
  expect(kept).toHaveLength(2);
  expect(kept[1]).toMatchObject({ name: "返回大厅", action: { type: "replace_page" } });
});

test("a login layout becomes the one login page of the design", () => {
  const spec = resolveUiImageSpec({ aspectRatio: "9:16" });
  const { name, description, canvasWidth, pages } = buildAdaptedLoginLayoutSnapshot(
    layoutOf({ id: "t", type: "title-banner", text: "旧标题" }),
    spec,
    "山海问道",
  );
  expect([name, description, canvasWidth]).toEqual(["背包", "双栏", 720]);
  expect(pages.map(({ id, widgets }) => [id, widgets[0]?.text])).toEqual([["page_login", "山海问道"]]);
});
