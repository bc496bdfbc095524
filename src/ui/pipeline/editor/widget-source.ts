import { copyFile, rm } from "node:fs/promises";
import path from "node:path";
import { firstText } from "../../../common/fields.ts";
import { fileExists } from "../../../common/file-exists.ts";
import { clamp } from "../../../common/model/numbers.ts";
import type { UiPage, UiProject, UiWidget } from "../../contract.ts";
import type { UiAccount, UiTools } from "../../host/contract.ts";
import { NO_SOURCE } from "./texts.ts";

/** Where a widget's picture lies in a folder. */
export const sourceIn = (folder: string): string => path.join(folder, "widget_source.png");

/** Puts the picture of a widget into a folder: its own, or what the page's design shows in its place. */
export async function _resolveWidgetSourcePng(
  tools: UiTools,
  account: UiAccount,
  folder: string,
  {
    project,
    page,
    widget,
  }: { readonly project: UiProject; readonly page: UiPage; readonly widget: UiWidget },
): Promise<string> {
  const target = sourceIn(folder);
  const existing = async (...urls: readonly unknown[]) => {
    const file = account.assets.resolveLocalAssetPath(firstText(...urls));
    return file && (await fileExists(file)) ? file : undefined;
  };
  await rm(target, { force: true }); // an earlier run's
  const own = await existing(widget.imageUrl, widget.iconUrl);
  if (own) {
    await copyFile(own, target);
    return target;
  }
  const design = await existing(page.conceptImageUrl, page.backgroundUrl, project.conceptImageUrl);
  if (design) {
    const box = boxOf(widget, project)
      .map((part) => part.toFixed(4))
      .join(",");
    await tools.runPythonTool(account, ["crop", design, target, "--box", box, "--max-size", "1024"]);
    if (await fileExists(target)) return target;
  }
  throw new Error(NO_SOURCE);
}

/** A widget's place in fractions of the canvas. */
function boxOf({ x, y, w, h }: UiWidget, { canvasWidth, canvasHeight }: UiProject): readonly number[] {
  const [width, height] = [Math.max(1, canvasWidth || 1280), Math.max(1, canvasHeight || 720)];
  const left = clamp((x || 0) / width, 0, 0.99);
  const top = clamp((y || 0) / height, 0, 0.99);
  return [left, top, clamp((w || 120) / width, 0.015, 1 - left), clamp((h || 60) / height, 0.015, 1 - top)];
}
