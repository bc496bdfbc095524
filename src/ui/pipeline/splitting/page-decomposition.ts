import { copyFile, mkdir, readFile, rm } from "node:fs/promises";
import path from "node:path";
import { fieldsOf, listOf, textOf } from "../../../common/fields.ts";
import { fileExists } from "../../../common/file-exists.ts";
import { parseJson } from "../../../common/parse-json.ts";
import type { Workbench } from "../../host/contract.ts";
import { dedupePageWidgetNames } from "../../model/layer-names.ts";
import { styleThemeFor } from "../../model/themes.ts";
import { normalizeWidget } from "../../model/widget.ts";
import type { DecomposeRequest, UiDecomposeResult } from "./contract.ts";

/** Has the agent take a design apart, and builds the layers of one page from what it wrote. The page itself stays as it
 * is. Ends the run quietly when it is not current any more. */
export async function _extractDecomposedPage(
  { turns }: Workbench,
  request: DecomposeRequest,
): Promise<UiDecomposeResult> {
  const { run, conceptDiskPath, conceptImageUrl, spec, subDirName = "decompose" } = request;
  const folder = path.join(run.folder, subDirName);
  await rm(folder, { recursive: true, force: true });
  for (const name of ["parts", "wordart"]) await mkdir(path.join(folder, name), { recursive: true });
  const design = path.join(folder, "approved_concept.png");
  await copyFile(conceptDiskPath, design);
  request.onProgress?.({ phase: "analyze" });
  await turns.run({
    run,
    account: run.account,
    cwd: folder,
    prompt: "Tovik工坊「UI 工坊」：把 `approved_concept.png` 拆成图层，写出 `ui_manifest.json`。",
    imagePaths: [design],
  });
  run.goOn();

  const manifest = fieldsOf(parseJson(await readFile(path.join(folder, "ui_manifest.json"), "utf8")));
  const save = async (name: string): Promise<string> => {
    const file = path.join(folder, name);
    if (!name || name.includes("..") || !(await fileExists(file))) return "";
    const { assets } = run.account;
    return (await assets.saveProjectFile(run.job.projectId, name, await readFile(file))).url;
  };
  const widgets = [];
  for (const [index, entry] of listOf(manifest["widgets"]).map(fieldsOf).entries()) {
    const [x = 0, y = 0, w = 0, h = 0] = listOf(entry["box"]).map(Number);
    widgets.push(
      normalizeWidget(
        {
          ...entry,
          x: x * spec.canvasWidth,
          y: y * spec.canvasHeight,
          w: w * spec.canvasWidth,
          h: h * spec.canvasHeight,
          imageUrl: await save(textOf(entry["partFile"])),
          textImageUrl: await save(textOf(entry["wordartFile"])),
        },
        index,
      ),
    );
  }
  const background = await save("clean_bg.png");
  return {
    widgets: dedupePageWidgetNames(widgets),
    subpageSeeds: widgets.flatMap((widget) =>
      widget.moduleId && widget.type === "icon-button"
        ? [{ widget, moduleId: widget.moduleId, subpageTitle: widget.name }]
        : [],
    ),
    cleanBackgroundUrl: background || conceptImageUrl,
    aiCleanBgMissing: !background,
    fallbackCropCount: 0,
    panelFrameUrl: "",
    theme: { ...styleThemeFor(textOf(fieldsOf(request.params)["artStyle"])) },
    manifestFound: true,
    review: null,
  };
}
