import type { UiProject } from "../../contract.ts";
import { resolveUiImageSpec } from "../image-spec.ts";
import { normalizePage } from "../page.ts";
import { normalizeUiProject } from "../project.ts";
import { SUBPAGE_LAYOUT_KIND_BY_ID, UI_SCREEN_TYPE_BY_ID } from "../screens.ts";
import { buildSubpageForModule } from "../subpage.ts";
import { UI_WIDGET_MODULE_BY_ID } from "../widget-modules.ts";
import type { LayoutDefinition } from "./definition.ts";

/** The document of a layout: its main page, and a linked sub-page for every function on it that leads to one. */
export function assemblePureLayout(layout: LayoutDefinition): UiProject {
  const { id, name, screenType, subpageKind = "", extraCascadeModules = [], aspectRatio } = layout;
  const { canvasWidth, canvasHeight } = resolveUiImageSpec({ aspectRatio });
  const canvas = { canvasWidth, canvasHeight };
  const drafts = layout.buildWidgets(canvasWidth, canvasHeight);
  const modules = [...new Set(drafts.flatMap(({ moduleId }) => moduleId ?? []))];
  const subpages = new Map(
    [...new Set([...modules, ...extraCascadeModules])]
      .filter((moduleId) => UI_WIDGET_MODULE_BY_ID.get(moduleId)?.supportsSubpage)
      .map((moduleId) => [moduleId, buildSubpageForModule(moduleId, canvas)]),
  );

  const mainPage = normalizePage(
    {
      id: "page_main",
      name:
        SUBPAGE_LAYOUT_KIND_BY_ID.get(subpageKind)?.name ??
        UI_SCREEN_TYPE_BY_ID.get(screenType)?.defaultTitle ??
        name,
      kind: subpageKind || screenType,
      role: "root",
      displayMode: "root",
      widgets: drafts.map((draft, i) => {
        const subpage = draft.moduleId && subpages.get(draft.moduleId);
        return {
          ...draft,
          zIndex: 10 + i,
          action: subpage ? { type: "open_page", targetPageId: subpage.id } : { type: "none" },
        };
      }),
    },
    0,
    canvas,
  );

  return normalizeUiProject({
    id,
    name,
    screenType,
    subpageKind,
    controlMode: layout.controlMode,
    genreTag: layout.genreTag,
    description: layout.description,
    artStyle: "custom",
    artStyleLabel: "纯结构布局 · 跟随所选画风",
    aspectRatio,
    selectedModules: modules,
    pages: [mainPage, ...subpages.values()],
    activePageId: "page_main",
    isLayout: true,
    isBuiltinLayout: true,
  });
}
