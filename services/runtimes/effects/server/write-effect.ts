import path from "node:path";
import { ensureFolder } from "../../../../src/common/ensure-folder.ts";
import { save, saveFile } from "../../../../src/common/save.ts";
import { encodePng } from "../../png.ts";
import type { RenderedEffect } from "../model/render-effect.ts";

/** Writes an effect's manifest, atlases and poster into its folder; the manifest comes last, so that a folder with one is
 * whole. */
export async function writeEffect(folder: string, effect: RenderedEffect): Promise<void> {
  await ensureFolder(path.join(folder, "atlas"));
  for (const [name, picture] of effect.atlases)
    await saveFile(path.join(folder, name), await encodePng(picture));
  const poster = await encodePng(effect.poster);
  for (const name of ["poster.png", "preview.png"]) await saveFile(path.join(folder, name), poster);
  await save(path.join(folder, "effect.manifest.json"), effect.manifest);
}
