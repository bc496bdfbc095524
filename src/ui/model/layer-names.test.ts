import { expect, test } from "vitest";
import {
  dedupePageWidgetNames,
  ensureUniqueWidgetLayerName,
  inferDefaultWidgetLayerName,
} from "./layer-names.ts";

test("names a layer after what it shows, does or is", () => {
  for (const [widget, name] of [
    [{ name: "图层 3", text: "背包" }, "背包"],
    [{ name: "layer_a" }, "layer_a"],
    [{ type: "text-label", text: "攻击力" }, "攻击力文字"],
    [{ type: "text-label", text: "角色标题" }, "角色标题"],
    [{ type: "button", text: "+" }, "加号按钮"],
    [{ type: "button", text: "X" }, "关闭按钮"],
    [{ type: "button", text: "开始游戏" }, "开始游戏按钮"],
    [{ type: "button", text: "进入", layerRole: "text" }, "进入文字"],
    [{ type: "tab-bar", text: "装备| 道具 |材料" }, "页签栏_装备"],
    [{ type: "tab-bar", text: "||" }, "页签栏_分类"],
    [{ type: "text-label", text: "双击编辑文字" }, "文字图层"],
    [{ moduleId: "mail-notice" }, "邮件与公告"],
    [{ moduleId: "constructor", layerRole: "plate" }, "空白底板"],
    [{ type: "joystick" }, "虚拟摇杆"],
    [{ type: "unheard-of" }, "图层_1"],
    [{ text: `一\t二\n${"三".repeat(30)}` }, `一 二 ${"三".repeat(18)}`],
  ] as const)
    expect(inferDefaultWidgetLayerName(widget)).toBe(name);
});

test("numbers names that are taken", () => {
  const named = (...names: string[]) =>
    dedupePageWidgetNames(names.map((name) => ({ name }))).map(({ name }) => name);
  expect(named("", "", "")).toEqual(["界面底板", "界面底板_2", "界面底板_3"]);
  expect(named("按钮_2", "按钮", "按钮")).toEqual(["按钮_2", "按钮", "按钮_3"]);
  const long = "长".repeat(64);
  expect(named(long, long, long)).toEqual([long, `${long.slice(2)}_2`, `${long.slice(2)}_3`]);

  const page = {
    widgets: [
      { id: "a", name: "背包" },
      { id: "b", name: "背包_2" },
    ],
  };
  expect(ensureUniqueWidgetLayerName(page, " 背包 ")).toBe("背包_3");
  expect(ensureUniqueWidgetLayerName(page, "背包", "a")).toBe("背包");
  expect(ensureUniqueWidgetLayerName(page, "", "a", "新图层")).toBe("新图层");
  expect(ensureUniqueWidgetLayerName(page, long)).toHaveLength(60);
});
