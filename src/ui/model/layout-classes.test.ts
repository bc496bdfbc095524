import { expect, test } from "vitest";
import {
  getLayoutOrientation,
  getLayoutTopCategory,
  inferSubpageKindFromName,
  resolveLayoutSubpageKind,
} from "./layout-classes.ts";

test("tells orientation and category", () => {
  for (const [layout, classes] of [
    [null, "landscape main"],
    [{ aspectRatio: "custom", canvasWidth: 720, canvasHeight: 1560 }, "portrait main"],
    [{ aspectRatio: "1:1", screenType: "shop" }, "landscape subpage"],
    [{ aspectRatio: "3:4", screenType: "title-screen" }, "portrait login"],
    [{ screenType: "battle-hud", layoutCategory: "main" }, "landscape subpage"],
    [{ screenType: "battle-hud", layoutCategory: "login" }, "landscape login"],
    [{ screenType: "title-screen", layoutCategory: "main" }, "landscape main"],
    [{ screenType: "title-screen", subpageKind: "mail" }, "landscape subpage"],
  ] as const)
    expect(`${getLayoutOrientation(layout)} ${getLayoutTopCategory(layout)}`).toBe(classes);
});

test("reads a kind out of a name, the first that fits", () => {
  for (const [label, kind] of [
    ["背包与技能", "inventory"],
    ["角色技能", "skills"],
    ["Return", "battle-turn"],
    ["Card-Battle", "battle-turn"],
    ["讨伐 boss", "dungeon"],
    ["个人名片", "profile"],
    [" ", ""],
  ] as const)
    expect(inferSubpageKindFromName(label)).toBe(kind);
  expect(inferSubpageKindFromName("背包", "mail")).toBe("mail");
  expect(inferSubpageKindFromName("背包", "constructor")).toBe("inventory");

  for (const [screenType, kind] of [
    ["turn-card-hud", "battle-turn"],
    ["shop", ""],
    ["main-hud", ""],
  ] as const)
    expect(resolveLayoutSubpageKind({ name: "自定义子页面", screenType })).toBe(kind);
});
