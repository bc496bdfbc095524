// Effects that a user brings as a ZIP file: a manifest and the pictures that it names. They belong to the project that
// they were brought into, and are found again by their id alone.
import { readdir, rm, writeFile } from "node:fs/promises";
import path from "node:path";
import { ensureFolder } from "../../common/ensure-folder.ts";
import { missingIs } from "../../common/error-message.ts";
import { type Fields, fieldsOf, listOf, textOf } from "../../common/fields.ts";
import { parseJson } from "../../common/parse-json.ts";
import { flushFiles } from "../../common/save.ts";
import { readJSON } from "../../common/workshop-files.ts";
import { ZipArchive, type ZipEntry } from "../../common/zip-archive.ts";
import { effectAsset, type EffectRecord } from "../../sources/sources.ts";
import { safeRelativePath } from "./paths.ts";

const MANIFEST = "effect.manifest.json";
const MOST_FILES = 2000;
/** A package is at most 48 MB, but may hold what unpacks to many times as much. */
const LARGEST_UNPACKED = 256 * 1024 * 1024;

/** Unpacks a package into a new folder. Nothing is left of one that can't be used. */
export async function unpackEffect(
  zip: Buffer,
  id: string,
  name: string,
  folder: string,
): Promise<EffectRecord> {
  const archive = await ZipArchive.open(zip, MOST_FILES).catch((cause: unknown) => {
    throw new Error("特效压缩包打不开：它已损坏，或者里面的文件过多", { cause });
  });
  try {
    const packed = filesIn(archive.entries);
    const files = asNamed(packed, await manifestIn(archive, packed));
    await ensureFolder(folder);
    for (const [file, entry] of files) {
      const target = path.join(folder, file);
      await ensureFolder(path.dirname(target));
      await writeFile(target, await archive.read(entry));
    }
    await flushFiles(...[...files.keys()].map((file) => path.join(folder, file)));
    return await readEffect(folder, id, name);
  } catch (error) {
    await rm(folder, { recursive: true, force: true });
    throw error;
  } finally {
    archive.close();
  }
}

/** What is unpacked, by the names beside the manifest. */
function filesIn(entries: readonly ZipEntry[]): ReadonlyMap<string, ZipEntry> {
  // Some Windows programs write backslashes.
  const names = new Map(
    entries.filter(({ isFolder }) => !isFolder).map((entry) => [entry.name.replaceAll("\\", "/"), entry]),
  );
  const manifest = [...names.keys()].find((name) => /(^|\/)effect\.manifest\.json$/i.test(name));
  if (manifest === undefined) throw new Error("特效压缩包内缺少 effect.manifest.json");
  const base = manifest.slice(0, -MANIFEST.length);
  const files = new Map<string, ZipEntry>();
  let bytes = 0;
  for (const [name, entry] of names) {
    if (!name.startsWith(base)) continue;
    const file = safeRelativePath(name.slice(base.length));
    if (!/\.(json|png|webp|gif)$/i.test(file)) continue;
    files.set(name === manifest ? MANIFEST : file, entry);
    bytes += entry.bytes;
  }
  if (bytes > LARGEST_UNPACKED) throw new Error("特效压缩包解压后超过 256 MB");
  return files;
}

async function manifestIn(archive: ZipArchive, files: ReadonlyMap<string, ZipEntry>): Promise<Fields> {
  const entry = files.get(MANIFEST);
  try {
    return fieldsOf(parseJson((entry ? await archive.read(entry) : Buffer.alloc(0)).toString("utf8")));
  } catch (error) {
    throw new Error("特效清单格式无效", { cause: error });
  }
}

/** The files under the names that the manifest gives them: a Mac packs them in another Unicode form, and other systems let
 * capitals differ. Without one of its atlases an effect would show nothing. */
function asNamed(files: ReadonlyMap<string, ZipEntry>, manifest: Fields): ReadonlyMap<string, ZipEntry> {
  const keyOf = (name: string) => path.posix.normalize(name).normalize("NFC").toLowerCase();
  const names = new Map(
    pathsIn(manifest)
      .map(safeRelativePath)
      .map((name) => [keyOf(name), name]),
  );
  const named = new Map([...files].map(([file, entry]) => [names.get(keyOf(file)) ?? file, entry]));
  const missing = atlasesIn(manifest).find((name) => !named.has(safeRelativePath(name)));
  if (missing !== undefined) throw new Error(`特效压缩包内缺少图片：${textOf(missing)}`);
  return named;
}

async function readEffect(folder: string, id: string, name: string): Promise<EffectRecord> {
  const manifest = fieldsOf(await readJSON(path.join(folder, MANIFEST)));
  pathsIn(manifest).forEach(safeRelativePath);
  try {
    return { ...effectAsset(id, manifest, { name }), base: folder };
  } catch (error) {
    throw new Error("特效清单格式无效", { cause: error });
  }
}

function pathsIn(manifest: Fields): readonly unknown[] {
  const { entry, module, poster, preview } = fieldsOf(manifest.runtime);
  return [entry, module, poster, preview, ...atlasesIn(manifest)].filter(Boolean);
}

const atlasesIn = ({ layers }: Fields): readonly unknown[] =>
  listOf(layers)
    .flatMap((layer) => listOf(fieldsOf(layer).atlases))
    .map((atlas) => fieldsOf(atlas).path)
    .filter(Boolean);

/** Looks through the projects' files for an effect that was brought in, maybe long ago. */
export async function findImportedEffect(assets: string, id: string): Promise<EffectRecord | undefined> {
  if (!/^impfx-[0-9a-f]{8}-[0-9a-f]$/.test(id)) return undefined;
  const projects = await readdir(assets).catch(missingIs<string[]>([]));
  const found = await Promise.all(
    projects.map((project) =>
      readEffect(path.join(assets, project, "effects", id), id, "").catch(() => undefined),
    ),
  );
  return found.find((effect) => effect !== undefined);
}
