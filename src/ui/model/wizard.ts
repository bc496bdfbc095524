import { fieldsOf } from "../../common/fields.ts";
import type { UiProject, UiWidgetAction } from "../contract.ts";
import { ART_STYLE_BY_ID, ART_STYLES } from "./art-styles.ts";
import { resolveUiImageSpec } from "./image-spec.ts";
import { buildLoginPageScaffold } from "./login-page.ts";
import { mainPageWidgets } from "./main-page.ts";
import { normalizePage } from "./page.ts";
import { normalizeUiProject } from "./project.ts";
import { UI_SCREEN_TYPE_BY_ID, UI_SCREEN_TYPES } from "./screens.ts";
import { builtinSound } from "./sounds.ts";
import { buildSubpageForModule } from "./subpage.ts";
import { asNumber, asText } from "./values.ts";
import { UI_WIDGET_MODULE_BY_ID } from "./widget-modules.ts";

/** What the creation wizard asks. Everything has a default. */
export interface UiWizardChoices {
  readonly name?: string;
  readonly screenType?: string;
  readonly artStyle?: string;
  readonly artStyleLabel?: string;
  readonly renderStyle?: string;
  readonly coloringStyle?: string;
  readonly pixelScale?: number | string;
  readonly aspectRatio?: string;
  readonly imageQuality?: string;
  readonly customWidth?: number;
  readonly customHeight?: number;
  readonly enforceExactSize?: boolean;
  /** Module ids; without any, those that go with the screen type. */
  readonly selectedModules?: readonly string[] | null;
  readonly createSubpages?: boolean;
  readonly subpageDisplayMode?: string;
  readonly addReturnButton?: boolean;
  readonly includeLoginPage?: boolean;
  readonly loginLayout?: unknown;
  readonly loginLayoutId?: string;
  readonly loginPrompt?: string;
  /** A map of the map workshop, whose art the design follows. */
  readonly referenceMap?: unknown;
  readonly referenceImageUrl?: string;
  readonly stylePrompt?: string;
  readonly prompt?: string;
}

/** A complete project without any AI work: a main page of samples, its linked sub-pages, maybe a login page. */
export function buildUiProjectFromWizard(choices: UiWizardChoices = {}): UiProject {
  const { selectedModules, loginLayout, createSubpages = true, addReturnButton = true } = choices;
  const name = asText(choices.name);
  const screenType = asText(choices.screenType) || "main-hud";
  const isTitleScreen = screenType === "title-screen";
  const screen = UI_SCREEN_TYPE_BY_ID.get(screenType) ?? UI_SCREEN_TYPES[0];
  const art = ART_STYLE_BY_ID.get(asText(choices.artStyle)) ?? ART_STYLES[1];
  const spec = resolveUiImageSpec(choices);
  const { canvasWidth, canvasHeight } = spec;
  const displayMode = choices.subpageDisplayMode === "replace" ? "replace" : "modal";
  const chosen = [...new Set(selectedModules?.length ? selectedModules : screen.defaultModules)];
  const map = fieldsOf(choices.referenceMap);
  const mapName = asText(map.name);

  const subpages = new Map(
    chosen
      .filter((id) => createSubpages && UI_WIDGET_MODULE_BY_ID.get(id)?.supportsSubpage)
      .map((id) => [
        id,
        buildSubpageForModule(id, { canvasWidth, canvasHeight, displayMode, addReturnButton }),
      ]),
  );
  const subpageId = (moduleId: string) => subpages.get(moduleId)?.id ?? "";
  const actionOf = (moduleId: string): UiWidgetAction => ({
    type: subpages.has(moduleId) ? (displayMode === "replace" ? "replace_page" : "open_page") : "none",
    targetPageId: subpageId(moduleId),
    mode: displayMode,
    transition: "scale-fade",
  });

  const widgets = mainPageWidgets({ name, mapName, screen, isTitleScreen, spec, chosen, actionOf });
  const mainPage = normalizePage(
    {
      id: "page_main",
      name: screen.defaultTitle,
      kind: screenType,
      role: "root",
      displayMode: "root",
      widgets: widgets.map((widget, i) => ({ zIndex: 10 + i, ...widget })),
      sounds: { open: builtinSound("builtin-sfx-open-scroll", 0.5) },
    },
    0,
    spec,
  );

  const projectName = (name || (mapName ? `${mapName} · ${screen.name}` : screen.name)).trim().slice(0, 80);
  const loginPage =
    choices.includeLoginPage && !isTitleScreen
      ? buildLoginPageScaffold({
          canvasWidth,
          canvasHeight,
          gameTitle: name || mapName || projectName,
          loginLayout,
          noticeSubpageId: subpageId("mail-notice"),
          settingsSubpageId: subpageId("btn-settings"),
        })
      : undefined;
  const pages = [...(loginPage ? [loginPage] : []), mainPage, ...subpages.values()];

  return normalizeUiProject({
    name: projectName,
    screenType,
    artStyle: art?.id,
    artStyleLabel: choices.artStyleLabel || art?.name,
    renderStyle: choices.renderStyle,
    coloringStyle: choices.coloringStyle,
    pixelScale: asNumber(choices.pixelScale) === 2 ? 2 : 3,
    aspectRatio: spec.aspectRatio,
    imageQuality: spec.imageQuality,
    customWidth: spec.width,
    customHeight: spec.height,
    canvasWidth,
    canvasHeight,
    enforceExactSize: spec.enforceExactSize,
    referenceMapId: map.id,
    referenceMapKey: map.key,
    referenceMapName: mapName,
    referenceMapImageUrl: map.previewUrl,
    showReferenceMapBackdrop: Boolean(map.previewUrl),
    syncMapArt: Boolean(choices.referenceMap),
    referenceImageUrl: choices.referenceImageUrl || map.previewUrl,
    stylePrompt: choices.stylePrompt || map.stylePrompt,
    description: choices.prompt || `${art?.name}风格 · ${screen.name} · ${pages.length} 个界面`,
    selectedModules: chosen,
    autoCreateSubpages: Boolean(createSubpages),
    subpageDisplayMode: displayMode,
    includeLoginPage: Boolean(loginPage),
    loginLayoutId: loginPage ? asText(fieldsOf(loginLayout).id) || choices.loginLayoutId : "free",
    loginPrompt: loginPage ? choices.loginPrompt : "",
    activePageId: "page_main",
    pages,
  });
}
