import { STYLE_PRESET_BY_ID } from "../../common/model/style-presets.ts";
import type { TaskRecord } from "../contract.ts";

/** What the user writes for drawing a design again. What is absent stays as the task has it. */
export interface RedrawDraft {
  prompt: string;
  artStyle?: string;
  artStyleLabel?: string;
  stylePresetId?: string;
  stylePrompt?: string;
  renderStyle?: "smooth" | "pixel";
  coloringStyle?: string;
  surfaceMaterial?: string;
  pixelScale?: 2 | 3;
}

/** The styles that the task views offer, in their order. */
export const QUEUE_STYLE_PRESETS = [
  "xianxia",
  "wuxia-ink",
  "shanshui",
  "guochao",
  "wafuu",
  "epic-fantasy",
  "dark-gothic",
  "silhouette",
  "cyberpunk",
  "space-scifi",
  "steampunk",
  "anime",
  "q-cute",
  "storybook",
  "pixel-16",
  "pixel-32",
  "pixel-dark",
  "watercolor",
  "oil-classic",
  "comic",
  "clay",
  "realistic",
].flatMap((id) => STYLE_PRESET_BY_ID.get(id) ?? []);

/** Two of them stand for pixel pictures of a certain grain. */
export const QUEUE_BRUSHES: Readonly<Record<string, string>> = {
  "gongbi-wash": "工笔淡彩（细墨轻晕染）",
  "ink-wash": "水墨写意（枯笔飞白浓淡墨）",
  "mineral-color": "青绿岩彩重彩（石青泥金线）",
  "antique-painterly": "复古做旧厚涂（扎实半写实）",
  "guochao-flat": "国潮装饰平涂（高对比撞色）",
  cel: "赛璐璐清线（硬边明暗分层）",
  soft: "柔和绘本水彩（温润平滑过渡）",
  painterly: "唯美写实厚涂（弱线稿塑体积）",
  brush: "油画实色笔触（可见画笔肌理）",
  flat: "极简矢量平涂（干净几何色块）",
  graphic: "版画色彩归纳（强剪影大色块）",
  "pixel:3": "16-bit 粗像素（复古大颗粒）",
  "pixel:2": "32-bit 细像素（精致细点阵）",
};

export const QUEUE_MATERIALS: Readonly<Record<string, string>> = {
  auto: "随画风自然匹配",
  "xuan-paper": "宣纸水色肌理",
  "jade-gold": "温润玉石鎏金",
  "ancient-wood-stone": "古木玄石做旧",
  "mineral-silk": "绢本矿物岩彩",
  "parchment-ink": "羊皮古卷火漆",
  "forged-iron": "锻铁黑石铆钉",
  "brass-leather": "黄铜机械皮革",
  "holo-alloy": "冷冽合金全息",
  "jelly-gloss": "果冻珐琅高光",
  "clay-craft": "手作黏土木艺",
  "crisp-pixel": "纯净像素块面",
};

/** For a design that waits to be confirmed: everything as it was drawn. */
export function fullDraft({ prompt = "", styleConfig: style }: TaskRecord): RedrawDraft {
  return {
    prompt,
    artStyle: style?.artStyle || "guofeng",
    artStyleLabel: style?.artStyleLabel ?? "",
    stylePresetId: style?.stylePresetId ?? "",
    stylePrompt: "",
    renderStyle: style?.renderStyle === "pixel" ? "pixel" : "smooth",
    coloringStyle: style?.coloringStyle || "gongbi-wash",
    surfaceMaterial: style?.surfaceMaterial || "auto",
    pixelScale: style?.pixelScale === 2 ? 2 : 3,
  };
}

/** For a design that failed: its description alone. */
export const shortDraft = ({ prompt = "" }: TaskRecord): RedrawDraft => ({ prompt });

export const brushOf = ({ renderStyle, pixelScale, coloringStyle }: RedrawDraft): string => {
  if (renderStyle === "pixel") return pixelScale === 2 ? "pixel:2" : "pixel:3";
  const brush = coloringStyle || "gongbi-wash";
  return Object.hasOwn(QUEUE_BRUSHES, brush) ? brush : "cel";
};

export const materialOf = ({ surfaceMaterial = "" }: RedrawDraft): string =>
  Object.hasOwn(QUEUE_MATERIALS, surfaceMaterial) ? surfaceMaterial : "auto";

export function choosePreset(draft: RedrawDraft, id: string): void {
  const preset = QUEUE_STYLE_PRESETS.find((one) => one.id === id);
  if (!preset) return;
  Object.assign(draft, {
    stylePresetId: preset.id,
    artStyle: preset.base,
    artStyleLabel: preset.name,
    stylePrompt: `${preset.name}——${preset.hint}`,
    renderStyle: preset.pictureKind,
    coloringStyle: preset.coloringStyle,
    surfaceMaterial: preset.surfaceMaterial,
    ...(preset.pixelScale ? { pixelScale: preset.pixelScale } : {}),
  });
}

export function chooseBrush(draft: RedrawDraft, brush: string): void {
  if (brush === "pixel:2" || brush === "pixel:3") {
    draft.renderStyle = "pixel";
    draft.pixelScale = brush === "pixel:2" ? 2 : 3;
  } else {
    draft.renderStyle = "smooth";
    draft.coloringStyle = brush;
  }
}

/** What goes to the workshop: the style's own words only together with a preset. */
export function redrawPayload(draft: RedrawDraft): Record<string, unknown> {
  const { prompt, renderStyle, coloringStyle, surfaceMaterial, pixelScale } = draft;
  const { stylePresetId, artStyle, artStyleLabel, stylePrompt } = draft;
  const given = stylePresetId
    ? Object.entries({ stylePresetId, artStyle, artStyleLabel, stylePrompt }).filter(([, value]) => value)
    : [];
  const drawn = Object.entries({ renderStyle, coloringStyle, surfaceMaterial, pixelScale });
  return {
    prompt,
    ...Object.fromEntries(drawn.filter(([, value]) => value !== undefined)),
    ...Object.fromEntries(given),
  };
}
