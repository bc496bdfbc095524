import { entryOf, fieldsOf } from "../../common/fields.ts";
import { ART_STYLE_BY_ID, COLORING_BY_ID, SURFACE_MATERIAL_BY_ID } from "./art-styles.ts";
import {
  clampDim,
  IMAGE_QUALITY_BY_ID,
  PRESET_UI_DIMENSIONS,
  UI_RESOLUTION_BY_ID,
  type ImageQuality,
  type Inset,
  type UiResolution,
} from "./resolutions.ts";
import { asNumber, asText, round } from "./values.ts";

/** What follows from a design's ratio and quality: its pixels, its editing canvas and the words for its prompts. */
export interface UiImageSpec {
  readonly aspectRatio: string;
  readonly aspectName: string;
  readonly aspectShort: string;
  /** The nearest ratio that the image tool knows. */
  readonly ratioParam: string;
  readonly imageQuality: string;
  readonly qualityName: string;
  readonly qualityShort: string;
  readonly qualityParam: string;
  readonly width: number;
  readonly height: number;
  readonly canvasWidth: number;
  readonly canvasHeight: number;
  readonly isPortrait: boolean;
  readonly isSquare: boolean;
  readonly safeInset: Inset;
  readonly orientationDesc: string;
  readonly enforceExactSize: boolean;
  readonly label: string;
  readonly summary: string;
  readonly promptDirective: string;
}

/** All of it optional, and as unchecked as a stored document. */
export interface UiImageOptions {
  readonly aspectRatio?: unknown;
  readonly imageQuality?: unknown;
  readonly customWidth?: unknown;
  readonly customHeight?: unknown;
  readonly enforceExactSize?: unknown;
}

const RATIO_PARAMS = [
  ["16:9", 16 / 9],
  ["21:9", 21 / 9],
  ["3:2", 1.5],
  ["4:3", 4 / 3],
  ["1:1", 1],
  ["3:4", 0.75],
  ["9:16", 9 / 16],
] as const;

/** On equal distance the earlier one wins. */
function nearestRatioParam(width: number, height: number): string {
  const ratio = width / Math.max(1, height);
  return RATIO_PARAMS.reduce((best, next) =>
    Math.abs(next[1] - ratio) < Math.abs(best[1] - ratio) ? next : best,
  )[0];
}

export function resolveUiImageSpec({
  aspectRatio = "16:9",
  imageQuality = "2k",
  customWidth = 0,
  customHeight = 0,
  enforceExactSize = false,
}: UiImageOptions = {}): UiImageSpec {
  const ratio = (UI_RESOLUTION_BY_ID.get(asText(aspectRatio)) ??
    UI_RESOLUTION_BY_ID.get("16:9")) as UiResolution;
  const quality = (IMAGE_QUALITY_BY_ID.get(asText(imageQuality).toLowerCase()) ??
    IMAGE_QUALITY_BY_ID.get("2k")) as ImageQuality;
  const [width, height] = ratio.custom
    ? [clampDim(customWidth, 1920), clampDim(customHeight, 1080)]
    : (entryOf(PRESET_UI_DIMENSIONS[quality.id] ?? {}, ratio.id) ?? [1920, 1080]);
  const ratioParam = nearestRatioParam(width, height);
  const qualityParam = ratio.custom ? sizeParam(Math.max(width, height)) : quality.apiParam;
  const orientationDesc = ratio.custom
    ? `${customOrientation(width, height)}自定义分辨率界面`
    : ratio.orientation;
  const isSquare = Math.abs(width - height) < 40;
  const isPortrait = height > width;
  const canvas = isSquare
    ? { canvasWidth: 1024, canvasHeight: 1024 }
    : isPortrait
      ? { canvasWidth: 720, canvasHeight: round((height * 720) / width) }
      : { canvasWidth: round((width * 720) / height), canvasHeight: 720 };
  return {
    aspectRatio: ratio.id,
    aspectName: ratio.name,
    aspectShort: ratio.short,
    ratioParam,
    imageQuality: quality.id,
    qualityName: quality.name,
    qualityShort: quality.short,
    qualityParam,
    width,
    height,
    ...canvas,
    isPortrait,
    isSquare,
    safeInset: ratio.safeInset,
    orientationDesc,
    enforceExactSize: Boolean(enforceExactSize),
    label: ratio.custom ? `${width}×${height}` : `${ratio.short} · ${quality.short}`,
    summary: `${ratio.custom ? "自定义尺寸" : ratio.name} · ${quality.name}（目标 ${width}×${height} px）`,
    promptDirective: [
      `目标屏幕适配比例：${ratio.custom ? `${width}:${height}（近似 ${ratioParam}，${orientationDesc}）` : `${ratio.id}（${orientationDesc}）`}`,
      `目标清晰度与输出像素：${quality.name}，目标 ${width}×${height} px（${quality.prompt}）`,
      `如调用生图工具支持参数，请按 aspect_ratio="${ratioParam}"、image_size="${qualityParam}" 生成，严禁改变横竖屏方向。`,
    ].join("；"),
  };
}

const sizeParam = (longSide: number) => (longSide >= 3000 ? "4K" : longSide >= 1600 ? "2K" : "1K");

const customOrientation = (width: number, height: number) =>
  width > height ? "横向" : height > width ? "竖向" : "方形";

const SCOPE =
  "（注：以上仅限定画风气韵、笔触技法与 UI 表面材质，界面背景氛围与主题内容完全按用户描述生成，严禁强塞未提及的固定景物）";

/** The sentence for prompts that says how a design is drawn; `style` is a project or whatever has its style fields. */
export function renderDirective(style?: object | null): string {
  const { renderStyle, pixelScale, coloringStyle, surfaceMaterial, artStyle } = fieldsOf(style);
  const material = SURFACE_MATERIAL_BY_ID.get(asText(surfaceMaterial))?.prompt;
  const materialPart = material ? `；${material}` : "";
  if (renderStyle === "pixel") {
    const fine = asNumber(pixelScale) === 2;
    return `严格像素艺术游戏 UI 风格：方形像素颗粒清晰锐利（颗粒倍率 ${fine ? 2 : 3}x，${grainName(fine)}），有限调色板，像素描边与像素边框，禁止抗锯齿、模糊与写实照片质感${materialPart}${SCOPE}`;
  }
  const coloring = COLORING_BY_ID.get(asText(coloringStyle)) ?? COLORING_BY_ID.get("cel");
  const cue = materialPart ? "" : ART_STYLE_BY_ID.get(asText(artStyle))?.uiCue;
  return `高清手绘游戏 UI 美术（非像素），${coloring?.prompt}${materialPart}${cue ? `；UI 造型提示：${cue}` : ""}${SCOPE}`;
}

const grainName = (fine: boolean) => (fine ? "32-bit 细像素" : "16-bit 粗像素");

export interface StyleRecipe {
  readonly artStyleLabel?: string;
  readonly renderStyle?: string;
  readonly coloringStyle?: string;
  readonly surfaceMaterial?: string;
  readonly pixelScale?: number | string;
}

/** A design's style in one line for the user. */
export function formatUiStyleRecipeLabel({
  artStyleLabel = "",
  renderStyle = "smooth",
  coloringStyle = "cel",
  surfaceMaterial = "auto",
  pixelScale = 3,
}: StyleRecipe = {}): string {
  const coloring = coloringStyle === "auto" ? undefined : COLORING_BY_ID.get(coloringStyle);
  const material = surfaceMaterial === "auto" ? undefined : SURFACE_MATERIAL_BY_ID.get(surfaceMaterial);
  const parts = [
    artStyleLabel,
    renderStyle === "pixel" ? grainName(asNumber(pixelScale) === 2) : coloring?.name,
    material?.short,
  ];
  return parts.filter(Boolean).join(" · ") || "高清手绘";
}
