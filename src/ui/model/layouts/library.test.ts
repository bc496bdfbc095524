import { expect, test } from "vitest";
import { PROMISED_LAYOUTS } from "../../testing/layout-table.ts";
import { buildBuiltinLayouts } from "./library.ts";

const layouts = buildBuiltinLayouts();
const find = (id: string) => layouts.find((layout) => layout.id === id);

test("stands in the library's order", () =>
  expect(layouts.map(({ id }) => id)).toEqual(PROMISED_LAYOUTS.map(({ id }) => id)));

test("gives copies", () => {
  const [first] = buildBuiltinLayouts();
  expect(first).toEqual(layouts[0]);
  if (first) first.name = "changed";
  expect(buildBuiltinLayouts()[0]?.name).toBe(layouts[0]?.name);
});

test("links a layout's functions to sub-pages of their own", () => {
  const hall = find("layout-builtin-guofeng-hud");
  expect(hall).toMatchObject({
    layoutCategory: "main",
    artStyle: "custom",
    artStyleLabel: "纯结构布局 · 跟随所选画风",
    isLayout: true,
    isBuiltinLayout: true,
  });
  expect(hall?.pages.map(({ kind }) => kind)).toEqual([
    "main-hud",
    "profile",
    "shop",
    "mail",
    "settings",
    "worldmap",
    "character",
    "inventory",
    "skills",
    "quest",
    "dungeon",
    "shop",
  ]);
  expect(hall?.pages[0]?.name).toBe("主城大厅");
  expect(hall?.pages[0]?.widgets.map(({ zIndex }) => zIndex)).toEqual(
    Array.from({ length: 14 }, (_, i) => 10 + i),
  );
  expect(hall?.pages[0]?.widgets.slice(8).map(({ x, y }) => `${x} ${y}`)).toEqual(
    [770, 854, 938, 1022, 1106, 1190].map((x) => `${x} 618`),
  );

  const journal = find("layout-quest-journal-split");
  expect(journal?.selectedModules).toEqual(["title-banner", "btn-inventory", "btn-worldmap"]);
  expect(journal?.pages.map(({ name }) => name)).toEqual(["任务 / 悬赏", "行囊背包"]);
  expect(journal?.pages[0]?.widgets.slice(-2).map(({ action }) => action)).toEqual([
    { type: "open_page", targetPageId: journal?.pages[1]?.id, mode: "modal", transition: "scale-fade" },
    { type: "none", targetPageId: "", mode: "modal", transition: "scale-fade" },
  ]);
});
