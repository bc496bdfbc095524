import {
  STYLE_MARK,
  STYLE_PRESET_BY_ID,
  STYLE_PRESETS,
  type StylePreset,
} from "../../common/model/style-presets.ts";
import { ART_STYLE_BY_ID, COLORING_BY_ID, SURFACE_MATERIAL_BY_ID } from "./art-styles.ts";
import { asText } from "./values.ts";

export interface StyleParams {
  readonly artStyle: string;
  readonly renderStyle: "smooth" | "pixel";
  readonly coloringStyle: string;
  readonly surfaceMaterial: string;
  readonly pixelScale: 2 | 3;
}

/** A preset in the terms of a project. */
export function stylePresetToUiParams(preset: StylePreset | null | undefined): StyleParams | undefined {
  if (!preset) return undefined;
  const { base, pictureKind, coloringStyle, surfaceMaterial, pixelScale } = preset;
  return {
    artStyle: ART_STYLE_BY_ID.has(base) ? base : "guofeng",
    renderStyle: pictureKind === "pixel" ? "pixel" : "smooth",
    coloringStyle: COLORING_BY_ID.has(coloringStyle) ? coloringStyle : "cel",
    surfaceMaterial: SURFACE_MATERIAL_BY_ID.has(surfaceMaterial) ? surfaceMaterial : "auto",
    pixelScale: Number(pixelScale) === 2 ? 2 : 3,
  };
}

interface KeywordRule {
  readonly id: string;
  readonly keywords?: readonly string[];
}

/** Longer keywords weigh more than their length: "暗黑像素" says more than "暗黑" and "像素". */
const scoreKeywords = (text: string, keywords: readonly string[] = []): number =>
  keywords
    .map((keyword) => keyword.toLowerCase())
    .filter((keyword) => keyword !== "" && text.includes(keyword))
    .reduce((score, keyword) => score + keyword.length ** 1.5, 0);

/** The rule whose keywords say most about the text; of equals, the earlier one. */
function bestRule<Rule extends KeywordRule>(text: unknown, rules: readonly Rule[]): Rule | undefined {
  const words = asText(text).toLowerCase();
  let best: Rule | undefined;
  let bestScore = 0;
  for (const rule of rules) {
    const score = scoreKeywords(words, rule.keywords);
    if (score <= bestScore) continue;
    best = rule;
    bestScore = score;
  }
  return best;
}

/** A style that is called by its whole name is meant, whatever else the brief speaks of. */
export function matchStylePresetByText(text: unknown): StylePreset | undefined {
  const words = asText(text).toLowerCase();
  const named = STYLE_PRESETS.find(({ name }) => words.includes(name.toLowerCase()));
  return named ?? bestRule(text, STYLE_PRESETS);
}

export const matchKeywordRule = (text: unknown, rules?: readonly KeywordRule[] | null): string =>
  bestRule(text, rules ?? [])?.id ?? "";

/** A brief with a last line that names the preset and says what it looks like. */
export function composeStyleHint(preset: StylePreset | null | undefined, userText: unknown = ""): string {
  const brief = asText(userText).trim();
  if (!preset) return brief;
  const hint = `〔画风预设:${preset.id}〕画风要点：${preset.name}——${preset.hint}`;
  return brief ? `${brief}\n${hint}` : hint;
}

/** The user's own part of a brief, and the preset that its last line names. */
export function splitStyleHint(value: unknown): { text: string; presetId: string } {
  const text = asText(value);
  const tag = STYLE_MARK.exec(text);
  if (!tag) return { text, presetId: "" };
  const presetId = tag[1] ?? "";
  return {
    text: text.slice(0, tag.index).trim(),
    presetId: STYLE_PRESET_BY_ID.has(presetId) ? presetId : "",
  };
}

/** The stripes of a preset's card. */
export function stylePresetSwatchCss(
  preset: Partial<Pick<StylePreset, "swatch">> | null | undefined,
): string {
  const [a, b, c] = preset?.swatch ?? ["#333", "#555", "#777"];
  return `linear-gradient(135deg, ${a} 0 38%, ${b} 38% 70%, ${c} 70% 100%)`;
}
