import { PageFiles } from "../hosting/page-files.ts";
import {
  EFFECT_MODULES,
  GIF_WORKER,
  type RuntimeArchives,
  type RuntimeFile,
} from "../hosting/runtime-archives.ts";

const NAMES = [
  "action-editor.html",
  "action-editor.css",
  "action-editor.mjs",
  "action-model.mjs",
  "action-stage.mjs",
  "action-atlas-worker.mjs",
  "action-effect-cards.mjs",
  "action-effect-bloom.mjs",
  "action-bamboo.webp",
  "action-cliff.webp",
  "action-moon.webp",
];

const RUNTIME_FILES: Readonly<Record<string, RuntimeFile>> = {
  "/vendor/spine-core.js": ["template", "project/vendor/spine-core.js"],
  "/vendor/SPINE-LICENSE.txt": ["template", "project/vendor/SPINE-LICENSE.txt"],
  "/player.js": ["template", "project/web/player.js"],
  "/weapon-math.mjs": ["template", "project/web/weapon-math.mjs"],
  "/part-transform.mjs": ["template", "project/web/part-transform.mjs"],
  "/custom-actions.mjs": ["template", "project/web/custom-actions.mjs"],
  ...EFFECT_MODULES,
};

/** A runtime's file that the workshop can't do without. */
export async function runtimeFile(runtimes: RuntimeArchives, file: RuntimeFile): Promise<Buffer> {
  const content = await runtimes.read(file);
  if (!content) throw new Error(file[1] === GIF_WORKER ? "GIF 编码器缺失" : "工坊播放器文件缺失");
  return content;
}

/** The files that the action page loads: its own, and the modules that it takes from the runtimes. */
export const actionPageFiles = (
  runtimes: RuntimeArchives,
  newer: (() => Promise<string | undefined>) | undefined,
): PageFiles =>
  new PageFiles({
    folder: "action/page",
    names: NAMES,
    newer,
    runtimeFiles: RUNTIME_FILES,
    readRuntime: (file) => runtimeFile(runtimes, file),
  });
