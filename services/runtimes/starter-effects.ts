import { readFile, rm } from "node:fs/promises";
import path from "node:path";
import { Worker } from "node:worker_threads";
import { save, saveFile } from "../../src/common/save.ts";
import { hashFile, sha256 } from "../../src/common/sha256.ts";
import { findFilesBelow } from "./files-below.ts";
import { normalizeRecipe } from "./effects/model/recipe.ts";
import { renderEffect } from "./effects/model/render-effect.ts";
import { STARTER_RECIPES } from "./effects/model/starter-recipes.ts";
import { writeEffect } from "./effects/server/write-effect.ts";
import { encodePng } from "./png.ts";

const WORKERS = 4;
const PUBLISHED = "2026-01-01T00:00:00.000Z";

/** A UUID that a name always gets. */
function idOf(name: string): string {
  const hash = sha256(`tovik effect ${name}`);
  return [
    hash.slice(0, 8),
    hash.slice(8, 12),
    hash.slice(12, 16),
    hash.slice(16, 20),
    hash.slice(20, 32),
  ].join("-");
}

/** Renders the starter effects into the folder that the account server publishes, unless this very program has done it
 * before. `shader` holds the scripts of the one effect that is computed while it plays. */
export async function publishStarterEffects(folder: string, program: string, shader: string): Promise<void> {
  const edition = (await hashFile(program)).sha256;
  const marker = path.join(folder, ".edition");
  if ((await readFile(marker, "utf8").catch(() => "")) === edition) return;
  await rm(folder, { recursive: true, force: true });
  await Promise.all(Array.from({ length: WORKERS }, (_, share) => runWorker(program, { folder, share })));
  await writeShaderEffect(path.join(folder, idOf("星涡")), shader);

  const effects = [...STARTER_RECIPES.map((recipe) => recipe.name), "星涡"];
  await save(path.join(folder, "catalog.json"), {
    version: 2,
    storage: "atlas-only-v1",
    effects: await Promise.all(effects.map((name) => describe(folder, name))),
  });
  await save(path.join(folder, "policy.json"), { version: 1, longestSeconds: 4, mostParts: 6 });
  await saveFile(marker, edition);
}

function runWorker(program: string, workerData: object): Promise<void> {
  return new Promise((resolve, reject) => {
    const worker = new Worker(program, { workerData });
    worker.once("error", reject);
    worker.once("exit", () => resolve());
  });
}

/** What each worker does: its share of the recipes. */
export async function renderShare(folder: string, share: number): Promise<void> {
  for (const [index, recipe] of STARTER_RECIPES.entries())
    if (index % WORKERS === share)
      await writeEffect(
        path.join(folder, idOf(recipe.name)),
        await renderEffect(normalizeRecipe({ ...recipe, seed: index })),
      );
}

async function writeShaderEffect(folder: string, scripts: string): Promise<void> {
  for (const name of ["realtime-shader-runtime.js", "effect-module.js"])
    await saveFile(path.join(folder, "runtime", name), await readFile(path.join(scripts, name)));
  const still = await renderEffect(
    normalizeRecipe({
      duration: 1,
      parts: [
        {
          kind: "slash",
          angle: 20,
          sweep: 350,
          size: 0.86,
          width: 0.5,
          colors: ["#e8f6ff", "#5aa8ff", "#1f3fc0"],
        },
        { kind: "pillar", size: 0.7, width: 0.16, colors: ["#ffffff", "#8fc8ff", "#2f5fd0"] },
      ],
    }),
  );
  await saveFile(path.join(folder, "poster.png"), await encodePng(still.poster));
  await saveFile(path.join(folder, "preview.html"), PREVIEW);
  await save(path.join(folder, "effect.manifest.json"), {
    name: "星涡",
    category: "other",
    format: "realtime-shader-v1",
    duration: 2,
    canvas: [640, 640],
    runtime: {
      type: "realtime-shader-v1",
      entry: "runtime/realtime-shader-runtime.js",
      module: "runtime/effect-module.js",
      poster: "poster.png",
      preview: "preview.html",
    },
    shader_design: { defaultView: "action" },
  });
}

const PREVIEW = `<!doctype html>
<html lang="zh-CN">
  <meta charset="utf-8">
  <title>星涡</title>
  <style>body { margin: 0; background: #101720; display: grid; place-content: center; height: 100vh }</style>
  <canvas width="640" height="640"></canvas>
  <script src="runtime/realtime-shader-runtime.js"></script>
  <script src="runtime/effect-module.js"></script>
  <script>
    const controller = TovikRealtimeShader.createController(document.querySelector("canvas"), TovikEffectModule);
    const draw = (now) => (controller.renderFrame((now / 1000) % 2.2), requestAnimationFrame(draw));
    requestAnimationFrame(draw);
  </script>
</html>
`;

async function describe(folder: string, name: string): Promise<object> {
  const id = idOf(name);
  const names = await findFilesBelow(path.join(folder, id));
  const files = await Promise.all(
    names.map(async (file) => ({ path: file, ...(await hashFile(path.join(folder, id, file))) })),
  );
  const manifest = JSON.parse(await readFile(path.join(folder, id, "effect.manifest.json"), "utf8")) as {
    category: string;
    duration: number;
    loop?: boolean;
    format?: string;
    layers?: { name: string }[];
  };
  const isShader = manifest.format !== undefined;
  return {
    id,
    name,
    description: isShader
      ? "实时计算的星光漩涡，可随镜头角度变化。"
      : `由${[...new Set(manifest.layers?.map((layer) => layer.name))].join("、")}组成。`,
    category: manifest.category,
    tags: [],
    duration: manifest.duration,
    loop: manifest.loop === true,
    collection: "library",
    runtimeType: manifest.format ?? "atlas",
    manifest: "effect.manifest.json",
    ...(isShader && { shaderDesign: { defaultView: "action" } }),
    files,
    previewFiles: [],
    catalogPreview: {
      key: files.find((file) => file.path === "poster.png")?.sha256.slice(0, 16),
      path: "poster.png",
    },
    createdAt: PUBLISHED,
    updatedAt: PUBLISHED,
    publishedAt: PUBLISHED,
  };
}
