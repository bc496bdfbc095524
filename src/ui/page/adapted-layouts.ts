// A stored layout as the one page that a drawing request describes.
import type { UiProject, UiWidget, UiWidgetAction } from "../contract.ts";
import {
  buildLoginPageScaffold,
  normalizeUiProject,
  normalizeWidget,
  type UiImageSpec,
} from "../model/ui-model.served.ts";

/** A login layout fitted to a design's canvas. */
export function buildAdaptedLoginLayoutSnapshot(
  layout: UiProject,
  spec: Pick<UiImageSpec, "aspectRatio" | "canvasWidth" | "canvasHeight" | "width" | "height">,
  gameTitle = "",
): UiProject {
  const { aspectRatio, canvasWidth, canvasHeight, width, height } = spec;
  const page = buildLoginPageScaffold({
    canvasWidth,
    canvasHeight,
    gameTitle: gameTitle || layout.name,
    loginLayout: layout,
  });
  return {
    ...structuredClone(layout),
    aspectRatio,
    canvasWidth,
    canvasHeight,
    targetWidth: width,
    targetHeight: height,
    pages: [page],
  };
}

export interface AdaptedSubpage {
  readonly layout: UiProject;
  /** Whose size the page takes. */
  readonly project: Partial<
    Pick<UiProject, "aspectRatio" | "canvasWidth" | "canvasHeight" | "targetWidth" | "targetHeight">
  >;
  readonly name: string;
  readonly displayMode: "modal" | "replace";
  readonly addReturnButton: boolean;
  readonly parentPageId?: string;
}

/** A sub-page's layout fitted to a project. */
export function buildAdaptedSubpageLayoutSnapshot(wanted: AdaptedSubpage): UiProject {
  const { layout, project, name, displayMode, addReturnButton } = wanted;
  const parentPageId = wanted.parentPageId || "page_main";
  const canvasWidth = project.canvasWidth || 1280;
  const canvasHeight = project.canvasHeight || 720;
  const sx = canvasWidth / (layout.canvasWidth || 1280);
  const sy = canvasHeight / (layout.canvasHeight || 720);
  const layers = layout.pages[0]?.widgets ?? [];
  const ids = new Map(layers.map(({ id }, at) => [id, `subw_${at + 1}`]));
  const widgets = layers.map((widget, at) =>
    normalizeWidget(
      {
        ...structuredClone(widget),
        id: ids.get(widget.id),
        parentId: ids.get(widget.parentId) ?? "",
        x: Math.round((widget.x || 0) * sx),
        y: Math.round((widget.y || 0) * sy),
        w: Math.max(24, Math.round((widget.w || 120) * sx)),
        h: Math.max(24, Math.round((widget.h || 48) * sy)),
        imageUrl: "",
        iconUrl: "",
        textImageUrl: "",
        textMode: widget.textMode === "none" ? "none" : "text",
        action: { type: "none", targetPageId: "", mode: "modal", transition: "scale-fade" },
      },
      at,
    ),
  );
  const title = widgets.find(({ type }) => type === "title-banner");
  if (title && name) title.text = name;
  if (addReturnButton) {
    const action: UiWidgetAction = {
      type: displayMode === "replace" ? "replace_page" : "close_page",
      targetPageId: displayMode === "replace" ? parentPageId : "",
      mode: displayMode,
      transition: "scale-fade",
    };
    const close = widgets.find(isCloseControl);
    if (close) close.action = action;
    else widgets.push(returnButton(displayMode, canvasWidth, action, widgets.length));
  }
  return normalizeUiProject({
    ...structuredClone(layout),
    aspectRatio: project.aspectRatio || "16:9",
    canvasWidth,
    canvasHeight,
    targetWidth: project.targetWidth || 1920,
    targetHeight: project.targetHeight || 1080,
    pages: [
      {
        id: "subpage_preview",
        name: name || layout.name,
        kind: layout.screenType || "subpage",
        role: "subpage",
        parentPageId,
        displayMode,
        dimBackdrop: displayMode === "modal",
        widgets,
      },
    ],
  });
}

const isCloseControl = ({ name, text, iconKey }: UiWidget): boolean =>
  /关闭|返回|退出/.test(name + text) || iconKey === "close" || iconKey === "back";

const returnButton = (
  displayMode: AdaptedSubpage["displayMode"],
  canvasWidth: number,
  action: UiWidgetAction,
  at: number,
): UiWidget =>
  normalizeWidget(
    {
      id: "subw_return",
      type: "icon-button",
      name: displayMode === "replace" ? "返回主界面" : "关闭窗口",
      text: "",
      textMode: "none",
      iconKey: displayMode === "replace" ? "back" : "close",
      variant: "danger-icon",
      x: displayMode === "replace" ? 28 : canvasWidth - 76,
      y: 24,
      w: 48,
      h: 48,
      zIndex: 999,
      action,
    },
    at,
  );
