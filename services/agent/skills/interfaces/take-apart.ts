// Takes a design apart: writes the list of its layers, the ground behind them and a picture for each.
import { readFile } from "node:fs/promises";
import path from "node:path";
import { fileExists } from "../../../../src/common/file-exists.ts";
import { missingIs } from "../../../../src/common/error-message.ts";
import { parseJson } from "../../../../src/common/parse-json.ts";
import { recipeIn } from "../../drawing/recipe.ts";
import type { Job } from "../../skill.ts";
import { takeDrawingApart } from "./drawn-layers.ts";
import { takePictureApart } from "./found-layers.ts";
import { isManifest, type Manifest } from "./manifest.ts";
import { functionsOf, says } from "./prompt.ts";
import { isToMend, readFeedback, revised } from "./repair.ts";

const MANIFEST = "ui_manifest.json";

/** Also completes what an earlier turn left open, and mends what a review sent back. */
export async function takeApart(job: Job): Promise<string> {
  const { folder, prompt } = job;
  const earlier = await readManifest(path.join(folder, MANIFEST));
  const feedback = says(prompt, "mending") ? await readFeedback(folder) : undefined;
  const wordArt = feedback ? feedback.wordArt : earlier ? hasWordArt(earlier) : says(prompt, "imageTexts");
  const design = await readFile(path.join(folder, "approved_concept.png"));
  const recipe = recipeIn(design);
  // One that this agent drew carries its recipe, so that every layer can be drawn alone.
  const { manifest, files } = recipe
    ? await takeDrawingApart(recipe, design, { wordArt, functions: functionsOf(prompt) })
    : await takePictureApart(design);

  if (!earlier) {
    await job.write(MANIFEST, JSON.stringify(manifest, null, 2));
    await job.say(`清单已写好，共 ${manifest.widgets.length} 个图层，接着输出背景与部件图片。`);
  }
  const open = new Map<string, Uint8Array>();
  for (const [file, content] of files)
    if (feedback ? isToMend(file, feedback) : !(await fileExists(path.join(folder, file))))
      open.set(file, content);
  await job.writeAll(open);
  if (earlier && feedback) await job.write(MANIFEST, JSON.stringify(revised(earlier, feedback), null, 2));
  return `拆件完成：${manifest.widgets.length} 个图层，本轮写出 ${open.size} 张图片。`;
}

const hasWordArt = ({ widgets }: Manifest) => widgets.some((entry) => entry.textMode === "image");

async function readManifest(file: string): Promise<Manifest | undefined> {
  const text = await readFile(file, "utf8").catch(missingIs(undefined));
  const manifest = text === undefined ? undefined : parseJson(text);
  return isManifest(manifest) ? manifest : undefined;
}
