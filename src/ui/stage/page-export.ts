import { createSurface, pngUrl, type Painting } from "../../common/stage/surface.ts";
import type { UiPage, UiProject } from "../contract.ts";
import {
  createPsdLayerNamer,
  encodePsdDocument,
  type PsdLayerNamer,
  type PsdNamingRule,
  type PsdNode,
} from "../export/ui-psd-export.served.ts";
import { artboardOf, dimReferenceMap, drawBaseGradient, drawReferenceMap } from "./artboard.ts";
import { Captures } from "./captures.ts";
import { preloadPageAssets } from "./page-assets.ts";
import { _renderPage } from "./page.ts";
import type { UiStage } from "./stage.ts";
import { viewOf, type View } from "./view.ts";
import { opacityByte, widgetNodes, type WidgetNodeOptions } from "./widget-nodes.ts";

export interface PagePsdOptions extends Partial<WidgetNodeOptions> {
  /** Without one, layers are named as in the workshop. */
  readonly namingRule?: PsdNamingRule | null;
}

/** The stage's page as its user will see it in the game: nothing selected, hovered or marked for editing. */
const exportView = (stage: UiStage, project: UiProject, now: number): View => ({
  ...viewOf(stage, project, 1, now),
  hoveredWidgetId: null,
  _suppressEditIndicators: true,
});

/** The active page as a picture, with what has loaded by now; empty without a document. */
export function exportPngDataUrl(stage: UiStage): string {
  const { project } = stage;
  if (!project) return "";
  const { w, h } = artboardOf(project);
  // Drawn by the same means as the layers of a PSD, so that both show the same pixels.
  const surface = createSurface(w, h, true);
  const view = exportView(stage, project, performance.now());
  surface.imageSmoothingEnabled = !view.isPixel;
  drawBaseGradient(surface, view);
  drawReferenceMap(surface, view);
  const page = stage.getActivePage();
  if (page) _renderPage(surface, page, view);
  return pngUrl(surface);
}

/** When effects are shown in a PSD, so that two exports of a page are the same. */
const EFFECT_TIME = 350;

const A_FRAME = 20;

/** A page as a layered PSD. Nothing waits once it is being drawn, so that all layers show the same moment. */
export async function exportPagePsdBytes(
  stage: UiStage,
  target: UiPage | null = null,
  { splitComposite = true, collapsedIds = null, namingRule = null }: PagePsdOptions = {},
): Promise<Uint8Array<ArrayBuffer>> {
  const { project } = stage;
  if (!project) throw new Error("当前没有可导出的 UI 工程");
  const page = target ?? stage.getActivePage();
  if (!page) throw new Error("当前没有可导出的 UI 页面");
  await preloadPageAssets(stage, page);
  // The page can show how far it is before drawing holds it up.
  await new Promise((resolve) => setTimeout(resolve, A_FRAME));

  const { w, h } = artboardOf(project);
  const width = Math.max(1, Math.round(w));
  const height = Math.max(1, Math.round(h));
  const view = exportView(stage, project, stage.startTime + EFFECT_TIME);
  const captures = new Captures(page, view, width, height);
  const namer = createPsdLayerNamer(namingRule, {
    pageName: page.name || page.id,
    projectName: project.name,
  });
  const nodes = [
    ...systemLayers(page, view, captures, namer),
    ...widgetNodes(page, captures, namer, { splitComposite, collapsedIds }),
  ];
  const compositeRgba = captures.pixels((context) => {
    if (!isModal(page)) {
      drawBaseGradient(context, view);
      drawReferenceMap(context, view);
    }
    _renderPage(context, page, view);
  });
  return encodePsdDocument({ width, height, nodes, compositeRgba });
}

/** Such a page lies over another one, whose ground is only there for reference. */
const isModal = ({ role, displayMode }: UiPage) => role === "subpage" && displayMode === "modal";

/** What lies below all widgets, from the bottom to the top. */
function systemLayers(page: UiPage, view: View, captures: Captures, namer: PsdLayerNamer): PsdNode[] {
  const { w, h } = artboardOf(view.project);
  const visible = !isModal(page);
  const background = view.getImage(page.backgroundUrl);
  const layers = [
    {
      name: visible ? "画布底色" : "画布底色 (参考)",
      z: -40,
      visible,
      paint: (context: Painting) => drawBaseGradient(context, view),
    },
    {
      name: "参考地图底图",
      z: -30,
      visible,
      isMissing: !view.project.showReferenceMapBackdrop,
      paint: (context: Painting) => {
        if (drawReferenceMap(context, view)) dimReferenceMap(context, view);
      },
    },
    {
      name: "弹窗半透明遮罩",
      z: -20,
      opacity: 0.62,
      isMissing: !page.dimBackdrop,
      paint: (context: Painting) => {
        context.fillStyle = "rgb(6, 9, 13)";
        context.fillRect(0, 0, w, h);
      },
    },
    {
      name: "界面背景图",
      z: -10,
      opacity: page.backdropOpacity ?? 0.92,
      isMissing: !background,
      paint: (context: Painting) => {
        if (page.pixelated) context.imageSmoothingEnabled = false;
        if (background) context.drawImage(background, 0, 0, w, h);
      },
    },
  ];
  return layers.flatMap(({ name, z, visible = true, opacity = 1, isMissing = false, paint }): PsdNode[] => {
    const crop = isMissing ? undefined : captures.capture(paint);
    if (!crop?.width) return [];
    const named = namer.nameSystemLayer(name, { width: w, height: h, z });
    return [{ kind: "layer", name: named, visible, opacity: opacityByte(opacity), locked: true, crop }];
  });
}
