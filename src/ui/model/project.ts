import { fieldsOf, isFields, listOf, textOf } from "../../common/fields.ts";
import { clamp } from "../../common/model/numbers.ts";
import type { UiCustomFont, UiPixelArtConfig, UiProject } from "../contract.ts";
import { ART_STYLE_BY_ID, COLORING_BY_ID, SURFACE_MATERIAL_BY_ID } from "./art-styles.ts";
import { resolveUiImageSpec } from "./image-spec.ts";
import { getLayoutTopCategory, resolveLayoutSubpageKind } from "./layout-classes.ts";
import { normalizePage } from "./page.ts";
import { LAYOUT_CONTROL_MODE_BY_ID, SUBPAGE_LAYOUT_KIND_BY_ID, UI_SCREEN_TYPE_BY_ID } from "./screens.ts";
import { normalizeSoundBinding, projectSounds } from "./sounds.ts";
import {
  asNumber,
  asText,
  colorOr,
  copyOf,
  copyOfRecord,
  finiteOr,
  isRecord,
  now,
  numberOr,
  oneOf,
  randomText,
  round,
} from "./values.ts";

const known = (value: unknown, catalogue: ReadonlyMap<string, unknown>, otherwise: string): string =>
  typeof value === "string" && catalogue.has(value) ? value : otherwise;

/** The one complete document for any value: what is missing or malformed gets its default. */
export function normalizeUiProject(value: unknown): UiProject {
  const input = fieldsOf(value);
  const artStyle = known(input.artStyle, ART_STYLE_BY_ID, "guofeng");
  const spec = resolveUiImageSpec({
    aspectRatio: input.aspectRatio || "16:9",
    imageQuality: input.imageQuality || "2k",
    customWidth: input.customWidth || input.targetWidth,
    customHeight: input.customHeight || input.targetHeight,
  });
  const isCustom = spec.aspectRatio === "custom";
  const canvasWidth = canvasSide(input.canvasWidth, spec.canvasWidth);
  const canvasHeight = canvasSide(input.canvasHeight, spec.canvasHeight);

  const rawPages = listOf(input.pages);
  const pages = (
    rawPages.length > 0 ? rawPages : [{ id: "page_main", name: "主界面", role: "root", widgets: [] }]
  ).map((page, position) => normalizePage(page, position, { canvasWidth, canvasHeight }));
  const firstPage = pages[0]?.id ?? "page_main";

  return {
    schema: 1,
    id: asText(input.id).trim() || `ui-${randomText(10)}`,
    name: (asText(input.name) || "未命名 UI 工程").trim().slice(0, 80).trim(),
    screenType: known(input.screenType, UI_SCREEN_TYPE_BY_ID, "main-hud"),
    artStyle,
    artStyleLabel: asText(input.artStyleLabel) || (ART_STYLE_BY_ID.get(artStyle)?.name ?? ""),
    renderStyle: input.renderStyle === "pixel" ? "pixel" : "smooth",
    coloringStyle: known(input.coloringStyle, COLORING_BY_ID, "cel"),
    surfaceMaterial: known(input.surfaceMaterial, SURFACE_MATERIAL_BY_ID, "auto"),
    pixelScale: clamp(round(numberOr(input.pixelScale, 3)), 1, 8),
    pixelArtConfig: normalizePixelArtConfig(input.pixelArtConfig),
    globalFontId: asText(input.globalFontId) || "theme",
    globalFontFamily: asText(input.globalFontFamily),
    globalTextScale: textScale(input.globalTextScale),
    aspectRatio: spec.aspectRatio,
    imageQuality: spec.imageQuality,
    customWidth: isCustom ? spec.width : 0,
    customHeight: isCustom ? spec.height : 0,
    targetWidth: spec.width,
    targetHeight: spec.height,
    canvasWidth,
    canvasHeight,
    enforceExactSize: Boolean(input.enforceExactSize),
    referenceMapId: asText(input.referenceMapId),
    referenceMapKey: asText(input.referenceMapKey),
    referenceMapName: asText(input.referenceMapName),
    referenceMapImageUrl: asText(input.referenceMapImageUrl),
    showReferenceMapBackdrop: input.showReferenceMapBackdrop === true,
    backdropDim: clamp(finiteOr(input.backdropDim, 0.32), 0, 0.95),
    referenceImageUrl: asText(input.referenceImageUrl),
    referenceImageUrls: Array.isArray(input.referenceImageUrls)
      ? addresses(input.referenceImageUrls)
      : addresses([asText(input.referenceImageUrl)]),
    loginReferenceImageUrls: addresses(input.loginReferenceImageUrls),
    syncMapArt: input.syncMapArt === true,
    stylePrompt: asText(input.stylePrompt),
    description: asText(input.description),
    selectedModules: listOf(input.selectedModules).map(listedText),
    autoCreateSubpages: input.autoCreateSubpages !== false,
    subpageDisplayMode: input.subpageDisplayMode === "replace" ? "replace" : "modal",
    includeLoginPage: Boolean(input.includeLoginPage),
    loginLayoutId: asText(input.loginLayoutId) || "free",
    loginPrompt: asText(input.loginPrompt).slice(0, 300),
    activePageId: pages.find(({ id }) => id === input.activePageId)?.id ?? firstPage,
    pages,
    importedEffects: listOf(input.importedEffects).slice(0, 80).map(copyOf),
    importedSounds: listOf(input.importedSounds).slice(0, 80).map(copyOf),
    customFonts: listOf(input.customFonts).flatMap(customFont).slice(0, 20),
    conceptImageUrl: textOf(input.conceptImageUrl),
    conceptApproved: Boolean(input.conceptApproved),
    globalSounds: globalSounds(input.globalSounds),
    isTemplate: Boolean(input.isTemplate),
    isBuiltinTemplate: Boolean(input.isBuiltinTemplate),
    isLayout: Boolean(input.isLayout),
    isBuiltinLayout: Boolean(input.isBuiltinLayout),
    layoutCategory: getLayoutTopCategory(input),
    subpageKind: known(
      input.subpageKind,
      SUBPAGE_LAYOUT_KIND_BY_ID,
      input.isLayout ? resolveLayoutSubpageKind(input) : "",
    ),
    controlMode: known(
      input.controlMode,
      LAYOUT_CONTROL_MODE_BY_ID,
      spec.isPortrait ? "one-hand-portrait" : "touch-landscape",
    ),
    genreTag: asText(input.genreTag).slice(0, 32),
    layoutId: asText(input.layoutId),
    layoutName: asText(input.layoutName),
    createdAt: asText(input.createdAt) || now(),
    updatedAt: asText(input.updatedAt) || now(),
    ...(isFields(input.saves) && { saves: input.saves }),
  };
}

function canvasSide(value: unknown, otherwise: number): number {
  const side = asNumber(value);
  return side > 200 && Number.isFinite(side) ? side : otherwise;
}

function textScale(value: unknown): number {
  const scale = finiteOr(value, 1);
  return clamp(scale > 0 ? scale : 1, 0.5, 2);
}

const addresses = (value: unknown): string[] =>
  listOf(value)
    .filter((address) => typeof address === "string")
    .filter((address) => address !== "")
    .slice(0, 8);

/** In a list, 0 and null are texts too. */
const listedText = (value: unknown): string => (isRecord(value) ? "" : String(value));

function customFont(value: unknown): UiCustomFont[] {
  const { id, name, family, url } = fieldsOf(value);
  const fontId = asText(id);
  const address = asText(url);
  if (fontId === "" || address === "") return [];
  return [{ id: fontId, name: asText(name) || fontId, family: asText(family) || fontId, url: address }];
}

function globalSounds(value: unknown): UiProject["globalSounds"] {
  const { hover, click, open, close } = fieldsOf(value);
  const defaults = projectSounds();
  return {
    hover: normalizeSoundBinding(hover) ?? defaults.hover,
    click: normalizeSoundBinding(click) ?? defaults.click,
    open: normalizeSoundBinding(open) ?? defaults.open,
    close: normalizeSoundBinding(close) ?? defaults.close,
  };
}

export function normalizePixelArtConfig(value: unknown): UiPixelArtConfig {
  const input = fieldsOf(value);
  const angle = round(asNumber(input.lightAngle));
  return {
    enabled: Boolean(input.enabled),
    pixelScale: clamp(round(numberOr(input.pixelScale, 2)), 1, 8),
    palettePreset: asText(input.palettePreset).trim().slice(0, 40).trim() || "video-classic-32",
    paletteColors: clamp(round(numberOr(input.paletteColors, 32)), 8, 64),
    paletteHex: listOf(input.paletteHex)
      .map((color) => colorOr(color, ""))
      .filter((color) => color !== "")
      .slice(0, 64),
    lightAngle: Number.isFinite(angle) ? angle : -45,
    outlineMode: oneOf(input.outlineMode, ["none", "adaptive", "solid"], "adaptive"),
    outlineColor: colorOr(input.outlineColor, "#181425"),
    crispBorders: input.crispBorders !== false,
    crispTypography: input.crispTypography !== false,
    snapGeometry: input.snapGeometry !== false,
    syncRefMapPalette: Boolean(input.syncRefMapPalette),
    audit: copyOfRecord(input.audit),
  };
}
