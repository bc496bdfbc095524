import { expect, test } from "vitest";
import { STYLE_PRESET_BY_ID, STYLE_PRESETS } from "../../common/model/style-presets.ts";
import {
  composeStyleHint,
  matchKeywordRule,
  matchStylePresetByText,
  splitStyleHint,
  stylePresetSwatchCss,
  stylePresetToUiParams,
} from "./style-presets.ts";

test("hears a style in a brief", () => {
  for (const [brief, id] of [
    ["暗黑像素地牢", "pixel-dark"],
    ["像素风农场经营主界面", "cozy-farm"],
    ["暗黑魔幻 RPG 背包界面", "epic-fantasy"],
    ["科幻机甲抽卡商城", "space-scifi"],
    ["Low Poly 风格", "lowpoly"],
    ["CYBER 都市", "cyberpunk"],
    ["动物医院经营", "cozy-farm"],
    ["废弃医院", "horror"],
    ["\u3000", undefined],
    [null, undefined],
  ] as const)
    expect(matchStylePresetByText(brief)?.id).toBe(id);
  for (const { id, name } of STYLE_PRESETS)
    expect([name, matchStylePresetByText(`${name}的城堡，霓虹灯下的森林`)?.id]).toEqual([name, id]);
  const rules = [
    { id: "a", keywords: ["回合"] },
    { id: "b", keywords: ["回合制"] },
  ];
  expect([matchKeywordRule("回合制卡牌", rules), matchKeywordRule("回合制卡牌", null)]).toEqual(["b", ""]);
});

test("writes a preset into a brief and finds it again", () => {
  const preset = STYLE_PRESET_BY_ID.get("xianxia");
  const brief = composeStyleHint(preset, "  仙侠主城  ");
  expect(brief).toMatch(/^仙侠主城\n〔画风预设:xianxia〕画风要点：国风仙侠——东方仙侠/);
  expect(splitStyleHint(brief)).toEqual({ text: "仙侠主城", presetId: "xianxia" });
  expect(composeStyleHint(preset)).toMatch(/^〔画风预设/);
  expect(composeStyleHint(undefined, " a ")).toBe("a");
  expect(splitStyleHint(" a \u3000〔画风预设:gone〕 b")).toEqual({ text: "a", presetId: "" });
  expect(splitStyleHint(" 〔画风预设:Gone〕")).toEqual({ text: " 〔画风预设:Gone〕", presetId: "" });
});

test("translates a preset into a project's terms", () => {
  // Art style, brush and material of every preset are in the catalogues, or a project would get others.
  for (const preset of STYLE_PRESETS)
    expect(stylePresetToUiParams(preset)).toMatchObject({
      artStyle: preset.base,
      renderStyle: preset.pictureKind,
      coloringStyle: preset.coloringStyle,
      surfaceMaterial: preset.surfaceMaterial,
    });
  expect(stylePresetToUiParams(STYLE_PRESET_BY_ID.get("pixel-dark"))).toEqual({
    artStyle: "dark-fantasy",
    renderStyle: "pixel",
    coloringStyle: "antique-painterly",
    surfaceMaterial: "crisp-pixel",
    pixelScale: 2,
  });
  expect(stylePresetToUiParams(undefined)).toBeUndefined();
  expect(stylePresetSwatchCss(null)).toBe("linear-gradient(135deg, #333 0 38%, #555 38% 70%, #777 70% 100%)");
});
