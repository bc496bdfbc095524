import { readFile } from "node:fs/promises";
import path from "node:path";
import { fieldsOf, firstText } from "../../../common/fields.ts";
import type { Workbench } from "../../host/contract.ts";
import { probeImageDimensions } from "../../host/image-headers.ts";
import { appendJobLog } from "../../host/job-record.ts";
import { dedupePageWidgetNames } from "../../model/layer-names.ts";
import { styleThemeFor } from "../../model/themes.ts";
import { resolveDecomposeOptions } from "../decompose-options.ts";
import type { SaveAsset } from "./asset-cache.ts";
import { withClearRoom } from "./clear-room.ts";
import type { BuiltLayers, DecomposeProgress, DecomposeRequest } from "./contract.ts";
import { grainOf, preparePictures, type LayerFiles } from "./layer-pictures.ts";
import { placeOf, roomyPlace } from "./layer-place.ts";
import { planLayers, type PlannedLayer } from "./layer-plan.ts";
import { layerWidget, leaveClosingToButtons, subpageSeeds, type LayerArt } from "./layer-widget.ts";
import { DESIGN, entriesOf, MANIFEST, readAgentJson } from "./part-files.ts";
import { PAGE, STAGES } from "./texts.ts";

/** One page on its way from a design to layers. */
export interface PageSplit {
  readonly bench: Workbench;
  readonly request: DecomposeRequest;
  /** Where the agent works. */
  readonly decomposeDir: string;
  readonly saveAsset: SaveAsset;
  readonly reportProgress: (progress: DecomposeProgress) => void;
}

/** Builds a page's layers from the agent's files as they are now. What the agent left out is taken from the design. */
export async function buildOnce({
  bench,
  request,
  decomposeDir,
  saveAsset,
  reportProgress,
}: PageSplit): Promise<BuiltLayers> {
  const { run, spec, conceptImageUrl, targetPageName = PAGE, isSubpage = false } = request;
  const params = fieldsOf(request.params);
  const { textRenderMode } = resolveDecomposeOptions(params);
  const canvas = { width: spec.canvasWidth, height: spec.canvasHeight };
  const manifest = await readAgentJson(path.join(decomposeDir, MANIFEST));
  const theme = { ...styleThemeFor(firstText(params.artStyle)), ...fieldsOf(manifest?.theme) };
  const layers = planLayers(entriesOf(manifest));
  reportProgress({ phase: "extract", done: 0, total: layers.length });
  const pictures = await preparePictures({
    tools: bench.tools,
    account: run.account,
    folder: decomposeDir,
    manifest,
    layers,
    textRenderMode,
    grain: grainOf(params),
    design: probeImageDimensions(await readFile(path.join(decomposeDir, DESIGN))),
  });
  run.goOn();

  const saved = async (name: string, file: string | undefined) =>
    file ? saveAsset((mark) => `${name}_${mark.slice(0, 6)}.png`, await readFile(file)) : "";
  const cleanBackgroundUrl = (await saved("screens/clean_bg", pictures.background)) || conceptImageUrl;
  const panelFrameUrl = await saved("parts/panel_frame", pictures.frame);
  const widgets = [];
  for (const [index, layer] of layers.entries()) {
    run.goOn();
    reportProgress({ phase: "extract", done: index, total: layers.length });
    const art = await saveArt(layer, pictures.layers[index] ?? {}, canvas, saveAsset);
    widgets.push(layerWidget(layer, art, { canvas, theme, textRenderMode, isSubpage }));
  }
  const ids = new Set(widgets.map(({ id }) => id));
  for (const widget of widgets) if (!ids.has(widget.parentId)) widget.parentId = "";
  leaveClosingToButtons(layers, widgets);
  dedupePageWidgetNames(widgets);
  const { cropCount, hasOwnBackground } = pictures;
  if (cropCount > 0 || !hasOwnBackground)
    appendJobLog(run.job, STAGES.cropped(targetPageName, cropCount, !hasOwnBackground));
  return {
    widgets,
    subpageSeeds: isSubpage ? [] : subpageSeeds(layers, widgets),
    cleanBackgroundUrl,
    aiCleanBgMissing: !hasOwnBackground,
    fallbackCropCount: cropCount,
    panelFrameUrl,
    theme,
  };
}

/** Stores a layer's pictures. That of a small layer gets the room that the layer gets. */
async function saveArt(
  { id, type, box }: PlannedLayer,
  { part, crop, icon, lettering }: LayerFiles,
  canvas: { readonly width: number; readonly height: number },
  saveAsset: SaveAsset,
): Promise<LayerArt> {
  const exact = placeOf(box, canvas);
  const place = roomyPlace(exact, canvas);
  const save = async (name: string, file: string | undefined) =>
    file
      ? saveAsset(
          (mark) => `${name}_${id}_${mark.slice(0, 5)}.png`,
          withClearRoom(await readFile(file), exact, place),
        )
      : "";
  const cropUrl = await save("parts/crop", crop).catch(() => ""); // goes without it
  const isIcon = type === "icon-button";
  const partUrl = await save("parts/part", part);
  const iconUrl = await save("icons/icon", icon);
  return {
    imageUrl: partUrl || (isIcon ? "" : cropUrl),
    iconUrl: iconUrl || (isIcon ? cropUrl : ""),
    textImageUrl: await save("wordart/wordart", lettering),
    isCropped: cropUrl !== "" && !(isIcon && iconUrl),
  };
}
