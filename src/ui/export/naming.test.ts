/*
 * Checks the naming rules from end to end. One helper plays the export of a small page, and the
 * first test compares its names with a table that has a row for each preset. The others look at
 * single matters: absent values, English, equal names, a text shown in brackets, and completing
 * stored rules. Namers keep count between calls, so the order of calls is part of what is tested.
 */
import { expect, test } from "vitest";
import { toEnglishSlug } from "../../common/model/english-name.ts";
import { formatPsdLayerName } from "./layer-name.ts";
import { createPsdLayerNamer } from "./layer-namer.ts";
import {
  DEFAULT_PSD_NAMING_RULE,
  isDefaultPsdNamingRule,
  normalizePsdNamingRule,
  PSD_NAMING_PRESETS,
  type PsdNamingRule,
} from "./naming-rule.ts";

/**
 * An unknown id gives undefined, which the namer takes as the default rule, so a mistyped id
 * doesn't fail by itself.
 */
const presetRule = (id: string) => PSD_NAMING_PRESETS.find((preset) => preset.id === id);

const panel = { name: "任务追踪栏", type: "quest-tracker", w: 300, h: 200 } as const;
const closeButton = { name: "关闭按钮", type: "icon-button", w: 40, h: 40 } as const;

/** Names one page's layers as its export asks for them. */
function namesUnder(rule: Partial<PsdNamingRule> | undefined): string[] {
  const namer = createPsdLayerNamer(rule, { pageName: "主界面", projectName: "仙侠手游" });
  const start = { name: "开始游戏", text: "开始游戏", type: "button" } as const;
  const base = namer.nameSystemLayer("画布底色", { width: 1280, height: 720, z: -40 });
  const button = namer.nameWidget(start);
  // A folder of its own keeps the parts from being counted against names at the root.
  const inButton = { widget: start, scopeKey: "grp:start" };
  const plate = namer.nameSubLayer(button, "plate", inButton);
  const text = namer.nameSubLayer(button, "text", { ...inButton, extraLabel: "开始游戏" });
  const folder = namer.nameWidget(panel, { isGroup: true });
  const inPanel = { parentName: folder, scopeKey: "grp:panel" };
  // Under the default rule, and where folders follow the pattern, the panel's own layer is named
  // as a part of its folder. Elsewhere it is named as a widget in its own right and takes a
  // number.
  const own =
    namer.useLegacyDefault || namer.rule.applyToGroups
      ? namer.nameSubLayer(folder, "plate", { widget: panel, scopeKey: "grp:panel" })
      : namer.nameWidget(panel, inPanel);
  // The close button is named last, hence 04 where the pattern shows numbers.
  return [base, button, plate, text, folder, own, namer.nameWidget(closeButton, inPanel)];
}

test("names a page's layers by each preset", () => {
  // The id, then the seven names in the order in which namesUnder returns them.
  const table = `
    default | 画布底色 | 开始游戏 | 开始游戏 · 底板 | 开始游戏 · 文字 | 任务追踪栏 | 任务追踪栏 · 底板 | 关闭按钮
    english_only | bg_canvas_bg | btn_start_game | btn_start_game_bg | btn_start_game_txt | grp_quest_tracker | grp_quest_tracker_bg | ico_close_btn
    english_page_index | main_ui_bg_01_canvas_bg | main_ui_btn_02_start_game | main_ui_btn_02_start_game_bg | main_ui_btn_02_start_game_txt | main_ui_grp_03_quest_tracker | main_ui_grp_03_quest_tracker_bg | main_ui_ico_04_close_btn
    engine_prefix | bg_画布底色 | btn_开始游戏 | btn_开始游戏_bg | btn_开始游戏_txt | grp_任务追踪栏 | grp_任务追踪栏_bg | ico_关闭按钮
    page_type_index | 主界面_bg_01_画布底色 | 主界面_btn_02_开始游戏 | 主界面_btn_02_开始游戏_bg | 主界面_btn_02_开始游戏_txt | 主界面_grp_03_任务追踪栏 | 主界面_grp_03_任务追踪栏_bg | 主界面_ico_04_关闭按钮
    index_name | 01_画布底色 | 02_开始游戏 | 02_开始游戏_底板 | 02_开始游戏_文字 | 03_任务追踪栏 | 03_任务追踪栏_底板 | 04_关闭按钮
    cn_role | [背景] 画布底色 | [按钮] 开始游戏 | [按钮] 开始游戏 · 底板 | [按钮] 开始游戏 · 文字 | [图层组] 任务追踪栏 | [图层组] 任务追踪栏 · 底板 | [图标] 关闭按钮`;
  const rows = table
    .trim()
    .split("\n")
    .map((row) => row.trim().split(" | "));
  expect(rows.map(([id]) => id)).toEqual(PSD_NAMING_PRESETS.map(({ id }) => id));
  for (const [id = "", ...names] of rows) expect(namesUnder(presetRule(id)), id).toEqual(names);
});

test("leaves out what a pattern has no value for", () => {
  // Folders don't follow the pattern here, so the folder keeps its bare name, which then serves as
  // parent for the two layers in it.
  const rule = { pattern: "{parent}_{name}_{w}x{h}", replaceSpaces: "underscore" } as const;
  expect(namesUnder(rule).slice(4)).toEqual([
    "任务追踪栏",
    "任务追踪栏_任务追踪栏_300x200",
    "任务追踪栏_关闭按钮_40x40",
  ]);
  // The third case shows that a word found only on an object's prototype is no token. In the
  // fourth, three digits don't shorten 12345, and -3.6 rounds to -4.
  for (const [pattern, context, name] of [
    [rule.pattern, { name: "装饰" }, "装饰"],
    ["[{parent}] {name}", { name: "装饰" }, "装饰"],
    ["{name}{index}{constructor}", { name: "a", index: 7 }, "a007{constructor}"],
    ["{index}{z}", { index: 12_345, widget: { zIndex: -3.6 } }, "12345-4"],
    ["{name}", { name: "长".repeat(130) }, "长".repeat(120)],
    ["{type}/{role}/{roleCn}", { widget: { textMode: "image", type: "button" } }, "button/wordart/艺术字"],
    ["{role}", { widget: { layerRole: "frame", textMode: "image" } }, "frame"],
  ] as const)
    expect(formatPsdLayerName({ pattern, indexDigits: 3 }, context)).toBe(name);
});

test("speaks English where the rule says so", () => {
  for (const [text, english] of [
    ["开始游戏按钮", "start_game_btn"],
    ["背包入口", "bag_entry"],
    ["按钮按钮", "btn"],
    ["技能 / 功法入口", "skill_entry"],
    ["，。！", "layer"],
    ["  ", "layer"],
  ] as const)
    expect(toEnglishSlug(text)).toBe(english);
  const english = { ...presetRule("english_only"), dedupe: false };
  // The first case meets the doubled prefix: 按钮1 becomes btn_1, the pattern makes btn_btn_1 of it,
  // and one btn is taken away.
  for (const [rule, name, given] of [
    [{}, "btn_1", "按钮1"],
    [{ prefix: "UI设置_", suffix: "@2x" }, "ui_settings_btn_start_game@2x", "开始游戏"],
    [{ prefix: "！" }, "layerbtn_button", "？？"],
    [{ typePrefixes: { button: "按钮" }, caseMode: "upper" }, "BTN_START", "开始"],
  ] as const)
    expect(createPsdLayerNamer({ ...english, ...rule }).nameWidget({ name: given, type: "button" })).toBe(
      name,
    );
});

test("numbers equal names within a folder", () => {
  const bag = { name: "背包入口", type: "icon-button" } as const;
  for (const [id, second] of [
    ["english_only", "ico_bag_entry_2"],
    ["cn_role", "[图标] 背包入口 2"],
    ["engine_prefix", "ico_背包入口_2"],
    ["default", "背包入口"],
  ] as const) {
    const namer = createPsdLayerNamer(presetRule(id));
    const first = namer.nameWidget(bag);
    // Evaluated from left to right: the second call at the root gets the number, while the third
    // is in another folder and starts afresh. The default rule doesn't number at all.
    expect([namer.nameWidget(bag), namer.nameWidget(bag, { scopeKey: "grp:a" })]).toEqual([second, first]);
  }
});

test("tells a text layer's text when its name doesn't", () => {
  const widget = { name: "按钮1", text: "开始游戏", type: "button" } as const;
  const nameText = (id: string) => {
    const namer = createPsdLayerNamer(presetRule(id), { pageName: "主页" });
    return namer.nameSubLayer(namer.nameWidget(widget), "text", { widget, extraLabel: widget.text });
  };
  // The last rule replaces blanks, so its text layer has no bracket.
  expect(["default", "index_name", "page_type_index"].map(nameText)).toEqual([
    "按钮1 · 文字 (开始游戏)",
    "01_按钮1_文字 (开始游戏)",
    "主页_btn_01_按钮1_txt",
  ]);
  const namer = createPsdLayerNamer(null);
  expect(namer.nameSubLayer("按钮1", "effect", { extraLabel: "流光" })).toBe("按钮1 · 流光");
  expect(namer.nameSubLayer("按钮1", "effect")).toBe("按钮1 · 特效");
});

test("completes a rule from whatever was stored", () => {
  for (const value of [undefined, null, 5, "{}", [], {}, { indexStart: 4, pattern: " {name} " }])
    expect(isDefaultPsdNamingRule(value)).toBe(true);
  expect(isDefaultPsdNamingRule({ subSeparator: "" })).toBe(false);
  expect(normalizePsdNamingRule({ preset: "nobody's", more: 1 })).toEqual(DEFAULT_PSD_NAMING_RULE);
  const stored = {
    preset: "custom",
    pattern: "{name}\r\n{z}",
    prefix: `a\tb${"c".repeat(50)}`,
    plateSuffix: " \n",
    textSuffix: " 字\n样 ",
    caseMode: "title",
    indexStart: 12_345.7,
    indexDigits: null,
    dedupe: 1,
    typePrefixes: { button: " b\nt ", icon: "", constructor: "x" },
  };
  // The blank plate suffix and the unknown case mode come out as the standard ones. The null for
  // digits ends at the lower bound 1, not at the standard 2.
  expect(normalizePsdNamingRule(stored)).toEqual({
    ...DEFAULT_PSD_NAMING_RULE,
    preset: "custom",
    pattern: "{name} {z}",
    prefix: `ab${"c".repeat(38)}`,
    textSuffix: "字 样",
    indexStart: 9999,
    indexDigits: 1,
    dedupe: true,
    typePrefixes: { ...DEFAULT_PSD_NAMING_RULE.typePrefixes, button: "bt" },
  });
});
