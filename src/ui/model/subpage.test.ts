/*
 * Checks finished sub-pages as they come out of the normaliser: the boxes of their widgets, their
 * ids and fallback texts, and the action that leads away from them. The expectations are partial,
 * so a widget or field that a case leaves out is not compared. Some cases pick a widget by its
 * place in the list, which makes the order of the widgets part of what is tested.
 */
import { expect, test } from "vitest";
import type { UiPage } from "../contract.ts";
import { buildSubpageForModule } from "./subpage.ts";

/**
 * Keys each box by the widget's id without the page's, since a new page id ends in random
 * characters. The extra 1 cuts the underscore between the two.
 */
const boxes = (page: UiPage) =>
  Object.fromEntries(
    page.widgets.map(({ id, x, y, w, h }) => [id.slice(page.id.length + 1), [x, y, w, h].join(" ")]),
  );

test("lays a page out by its kind and its canvas", () => {
  // An empty canvas means 1280 × 720. The square one counts as landscape, so its cards stand side
  // by side: card_1 starts at 116 + 253 + 16 = 385.
  for (const [moduleId, canvas, expected] of [
    [
      "btn-inventory",
      {},
      {
        frame: "115 58 1050 604",
        title: "262 72 756 58",
        close: "1101 74 48 48",
        grid: "139 198 621 440",
        detail: "778 198 363 382",
        use_btn: "778 590 363 46",
      },
    ],
    [
      "currency-bar",
      {},
      {
        card_0: "139 152 323 370",
        card_1: "478 152 323 370",
        card_2: "817 152 323 370",
        buy_0: "149 530 303 42",
      },
    ],
    ["btn-settings", {}, { row_0: "147 144 986 62", row_3: "147 366 986 62", save_btn: "530 594 220 46" }],
    ["btn-quest", {}, { hero_card: "139 198 441 436", info_card: "598 198 543 378", cta: "598 586 543 46" }],
    [
      "btn-shop",
      { canvasWidth: 720, canvasHeight: 1280 },
      { frame: "36 115 648 1050", card_1: "60 520 600 257", buy_2: "70 1104 580 42" },
    ],
    ["btn-shop", { canvasWidth: 1024, canvasHeight: 1024 }, { card_1: "385 176 253 626" }],
  ] as const)
    expect(boxes(buildSubpageForModule(moduleId, canvas))).toMatchObject(expected);
});

test("names a page after its module, and knows what to do without one", () => {
  // This module has no kind of its own, so its id goes into the page's id, with the hyphen as an
  // underscore.
  expect(buildSubpageForModule("quest-tracker")).toMatchObject({
    id: expect.stringMatching(/^page_quest_tracker_\w{4}$/),
    name: "左侧任务追踪",
    kind: "custom",
  });
  const page = buildSubpageForModule("no such module");
  expect(page).toMatchObject({
    id: expect.stringMatching(/^page_custom_\w{4}$/),
    name: "功能子页面",
    kind: "custom",
  });
  expect(page.widgets[1]).toMatchObject({ subtitle: "功能面板 · 双击标题可直接修改文字" });
  expect(page.widgets.at(-1)).toMatchObject({ text: "确认操作", iconKey: "spark" });
});

test("leads back the way it was opened", () => {
  const modal = buildSubpageForModule("btn-settings", { existingPageId: "page_mine" });
  expect(modal).toMatchObject({ id: "page_mine", displayMode: "modal", dimBackdrop: true });
  expect(modal.widgets[2]).toMatchObject({
    id: "page_mine_close",
    text: "关闭",
    action: { type: "close_page" },
  });

  const replacing = buildSubpageForModule("btn-settings", { displayMode: "replace" });
  expect(replacing.dimBackdrop).toBe(false);
  expect(replacing.widgets[2]).toMatchObject({
    text: "返回",
    iconKey: "back",
    action: { type: "back", mode: "replace" },
  });

  // The option takes away the corner button alone; the settings body still brings its save button,
  // which leaves the page too.
  const closed = buildSubpageForModule("btn-settings", { addReturnButton: false });
  expect(closed.widgets.filter(({ action }) => action.type === "close_page")).toMatchObject([
    { text: "保存并返回" },
  ]);
});
