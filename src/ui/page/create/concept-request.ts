import { ART_STYLE_BY_ID, ART_STYLES, resolveUiImageSpec } from "../../model/ui-model.served.ts";
import { buildAdaptedLoginLayoutSnapshot } from "../adapted-layouts.ts";
import { layoutWish } from "../layout-wish.ts";
import type { PageState } from "../state.ts";
import { renderLayoutGuideDataUrl } from "../ui-style-preview.served.ts";
import { boundMap } from "./draft.ts";
import { getSelectedWizardLayout, getSelectedWizardLoginLayout } from "./layout-choice.ts";
import { activeUiQuickPreset } from "./quick-start.ts";
import { dataUrlsOf } from "./composer/subject.ts";
import { wizardWantsLogin } from "./state.ts";

/** What the host needs to design the interface, or to take apart a design that the user already has. */
export function collectWizardConceptPayload(state: PageState, conceptDataUrl = ""): object {
  const { wiz, decomposeOpts } = state;
  const layout = getSelectedWizardLayout(state);
  const loginLayout = getSelectedWizardLoginLayout(state);
  const includeLoginPage = wizardWantsLogin(wiz);
  const preset = activeUiQuickPreset(wiz);
  const map = boundMap(state);
  const name = wiz.name.trim();
  const loginLayoutSnapshot =
    loginLayout && buildAdaptedLoginLayoutSnapshot(loginLayout, resolveUiImageSpec(wiz), name);
  const { artStyle, coloringStyle, pixelScale, aspectRatio, imageQuality } = wiz;
  const { customWidth, customHeight, enforceExactSize } = wiz;
  const { createSubpages, subpageDisplayMode, addReturnButton } = wiz;
  return {
    name,
    screenType: wiz.screenType,
    ...layoutWish(layout),
    layoutName: layout?.name ?? "自由布局",
    includeLoginPage,
    loginLayoutId: loginLayout?.id ?? "free",
    loginLayoutName: loginLayout?.name ?? "AI 自由发挥",
    loginLayoutSnapshot: loginLayoutSnapshot ?? null,
    loginLayoutGuideDataUrl: renderLayoutGuideDataUrl(loginLayoutSnapshot),
    loginPrompt: includeLoginPage ? wiz.loginPrompt.trim() : "",
    artStyle,
    artStyleLabel: preset?.name ?? (ART_STYLE_BY_ID.get(artStyle) ?? ART_STYLES[0])?.name ?? artStyle,
    stylePresetId: preset?.id ?? "",
    ...(preset && { stylePrompt: `${preset.name}——${preset.hint}` }),
    renderStyle: wiz.renderStyle === "pixel" ? "pixel" : "handdrawn",
    coloringStyle,
    surfaceMaterial: wiz.surfaceMaterial || "auto",
    pixelScale,
    aspectRatio,
    imageQuality,
    customWidth,
    customHeight,
    enforceExactSize,
    moduleIds: [...wiz.selectedModules],
    createSubpages,
    subpageDisplayMode,
    addReturnButton,
    decomposeReview: decomposeOpts.review,
    textRenderMode: decomposeOpts.textRenderMode,
    referenceMapId: map?.id ?? "",
    referenceMapName: map?.name ?? "",
    referenceMapImageUrl: map?.previewUrl ?? "",
    referenceDataUrls: dataUrlsOf(wiz.referenceImages),
    loginReferenceDataUrls: includeLoginPage ? dataUrlsOf(wiz.loginReferenceImages) : [],
    prompt: wiz.prompt.trim(),
    ...(conceptDataUrl && { conceptDataUrl }),
  };
}
