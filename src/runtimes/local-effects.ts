import { readdir, readFile } from "node:fs/promises";
import path from "node:path";
import { appFolder } from "../common/build.ts";
import { fieldsOf, listOf, textOf, type Fields } from "../common/fields.ts";
import { parseJson } from "../common/parse-json.ts";
import { hashFile } from "../common/sha256.ts";
import { uuid } from "../common/uuid.ts";
import type { CatalogFile } from "../hosting/contract.ts";
import type { LocalEffect } from "./effects-catalog.ts";

const SHIPPED =
  /^(effect\.manifest\.json|poster\.png|preview\.html|report\.json|delivery\.md|runtime\/[a-z0-9._-]+\.js|godot\/project\.godot|godot\/vfx\/[a-z0-9._-]+\.(tscn|gd|gdshader))$/i;

/** The shader effects of this machine's own catalogue, which lies beside the project. */
export async function localShaderEffects(): Promise<readonly LocalEffect[]> {
  const file = path.resolve(appFolder, "../../特效生成器/data/shared-catalog/catalog.json");
  const catalog = await readFile(file, "utf8")
    .then(parseJson)
    .catch(() => undefined);
  const listed = listOf(fieldsOf(catalog).effects).map(fieldsOf).filter(isShaderEffect);
  const found = await Promise.all(listed.map((effect) => readEffect(effect).catch(() => undefined)));
  return found.filter((effect) => effect !== undefined);
}

const isShaderEffect = (effect: Fields): boolean =>
  !effect.deleted &&
  !effect.archived &&
  effect.collection === "library" &&
  effect.runtimeType === "realtime-shader-v1" &&
  uuid.test(textOf(effect.id));

async function readEffect(effect: Fields): Promise<LocalEffect | undefined> {
  const id = textOf(effect.id);
  const folder = path.join(textOf(effect.libraryRoot), id);
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const names = entries
    .filter((entry) => entry.isFile())
    .map((entry) => path.relative(folder, path.join(entry.parentPath, entry.name)).replaceAll(path.sep, "/"))
    .filter((name) => SHIPPED.test(name))
    .sort();
  const files: CatalogFile[] = [];
  for (const name of names) files.push({ path: name, ...(await hashFile(path.join(folder, name))) });
  const poster = files.find((file) => file.path === "poster.png");
  if (!poster || !names.includes("effect.manifest.json")) return undefined;
  const { name, duration, loop, createdAt, updatedAt, publishedAt } = effect;
  return {
    folder,
    entry: {
      id,
      name: textOf(name),
      description: textOf(effect.description),
      category: textOf(effect.category) || "other",
      tags: listOf(effect.tags).map(textOf),
      manifest: "effect.manifest.json",
      runtimeType: "realtime-shader-v1",
      shaderDesign: effect.shaderDesign ?? null,
      ...fieldsOf({ duration, loop, createdAt, updatedAt, publishedAt }),
      files,
      previewFiles: [{ ...poster, path: "catalog-poster.png" }],
    },
  };
}
