// Everything that the action editor can put on its timeline, gathered from the other workshops' folders.
import { stat } from "node:fs/promises";
import path from "node:path";
import { errorMessage, isMissing } from "../common/error-message.ts";
import { fieldsOf, isFields, listOf, textOf, type Fields } from "../common/fields.ts";
import { parseJson } from "../common/parse-json.ts";
import { sha256 } from "../common/sha256.ts";
import { Flights } from "../common/single-flight.ts";
import {
  fileReader,
  firstPresent,
  jsonIfPresent,
  listDirectories,
  ordinary,
  readJSON,
  relativeFile,
  sealedFile,
  type Digests,
} from "../common/workshop-files.ts";
import type { CatalogEffect, EffectCloud, WorkshopSources } from "../hosting/contract.ts";
import type { CharacterPacket, EffectPacket } from "../sources/contract.ts";
import { effectAsset, effectDuration, type EffectAsset } from "../sources/effect-asset.ts";
import {
  gifCandidates,
  largestPreview,
  posterCandidates,
  rasterMime,
  validGif,
} from "../sources/preview-files.ts";
import { roleAsset } from "../sources/role-asset.ts";
import type { ActionAssetCatalog, ActionAssetSummary, CharacterSummary, EffectSummary } from "./contract.ts";
import {
  listSounds,
  readAudioTaxonomy,
  readSamples,
  readSound,
  sampleEntry,
  sampleLibraries,
} from "./sound-sources.ts";

/** An asset with the files that the page may have of it. */
export interface LibraryEntry {
  readonly summary: ActionAssetSummary;
  /** Characters and effects. */
  readonly packet?: CharacterPacket | EffectPacket;
  readonly base: string;
  readonly paths: ReadonlySet<string>;
  /** A character's files must stay as they were confirmed. */
  readonly hashes?: Digests;
  readonly previewFiles?: readonly string[];
  readonly posterFiles?: readonly string[];
  /** The file of a sound of the account … */
  readonly wavName?: string;
  /** … or of a sample. */
  readonly sampleFile?: string;
}

/** A shared effect as far as it has been asked for. */
export interface SharedEffect {
  readonly effect: CatalogEffect;
  /** Where its manifest lies among its files. */
  readonly manifest: string;
  readonly revision: string;
  readonly summary: EffectSummary;
  asset?: SharedAsset;
}

export interface SharedAsset extends EffectAsset {
  /** The name under which the shared library knows a file of the effect. */
  fileFor(name: string): string;
}

/** The account and the run of the host that something is read for. */
export interface LibraryRun {
  readonly owner: string;
  /** The account's folder. */
  readonly root: string;
  /** Aborted when the host stops. */
  readonly signal: AbortSignal;
}

const uuid = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/;
const recordId = /^[0-9a-f]{24}$/;
const largestManifest = 16 * 1024 * 1024;

const byName = new Intl.Collator("zh-CN");
const sorted = <T extends { readonly name: string }>(summaries: readonly T[]): T[] =>
  [...summaries].sort((a, b) => byName.compare(a.name, b.name));

export class AssetLibrary {
  readonly #sources: (owner: string) => WorkshopSources;
  /** What was listed last; nothing else is served. */
  entries: ReadonlyMap<string, LibraryEntry> = new Map();
  sharedEffects: ReadonlyMap<string, SharedEffect> = new Map();
  readonly #loads = new Flights<SharedEffect, SharedAsset>();

  constructor(sources: (owner: string) => WorkshopSources) {
    this.#sources = sources;
  }

  clear(): void {
    this.entries = new Map();
    this.sharedEffects = new Map();
  }

  /** Lists the account's assets anew. */
  async catalog(run: LibraryRun): Promise<ActionAssetCatalog> {
    const sources = this.#sources(run.owner);
    const gathering = new Gathering(sources);
    await gathering.imports(path.join(run.root, "imports"));
    await gathering.characters();
    await gathering.templates();
    const categories = await gathering.effects();
    const audioCategories = await gathering.sounds();
    if (run.signal.aborted) throw new Error("会话已结束");
    this.entries = gathering.entries;
    return {
      assets: sorted([...gathering.entries.values()].map((entry) => entry.summary)),
      categories,
      audioCategories,
      charactersConnected: Boolean(sources.characters),
      templatesConnected: Boolean(sources.templates || (sources.includeAllTemplates && sources.devTemplates)),
      includeAllTemplates: Boolean(sources.includeAllTemplates),
      effectsConnected: Boolean(sources.effects),
      audioConnected: Boolean(sources.audioDir),
      skipped: gathering.failures.length,
    };
  }

  /** The entry of a listed asset whose workshop is still there. */
  allowedAsset(id: string, owner: string): LibraryEntry | undefined {
    const entry = this.entries.get(id);
    return entry && isConnected(entry.summary.source, this.#sources(owner)) ? entry : undefined;
  }

  /** Lists the shared effects. Their files are fetched when they are first used. */
  async sharedCatalog({ owner, signal }: LibraryRun): Promise<{ assets: EffectSummary[] }> {
    const cloud = this.#sources(owner).effectCloud;
    if (!cloud) return { assets: [] };
    const { effects } = fieldsOf(await cloud.list());
    if (!Array.isArray(effects)) throw new Error("共享特效库响应无效");
    const shared = new Map<string, SharedEffect>();
    for (const effect of effects as CatalogEffect[]) {
      const listed = describeShared(effect);
      if (!listed) continue;
      const known = this.sharedEffects.get(listed.summary.id);
      // What has been loaded holds as long as the files are the same; name and category may be new.
      if (known?.asset && known.revision === listed.revision) listed.asset = known.asset;
      shared.set(listed.summary.id, listed);
    }
    if (signal.aborted) throw new Error("会话已结束");
    this.sharedEffects = shared;
    return { assets: sorted([...shared.values()].map((one) => one.summary)) };
  }

  /** Loads a shared effect once; everybody who asks meanwhile shares the load. */
  async sharedAsset(record: SharedEffect, { owner, signal }: LibraryRun): Promise<SharedAsset> {
    const cloud = this.#sources(owner).effectCloud;
    if (!cloud) throw new Error("共享特效库未连接");
    if (record.asset) return record.asset;
    return this.#loads.share(record, async () => {
      const asset = await loadShared(record, cloud);
      if (signal.aborted) throw new Error("会话已结束");
      record.asset = asset;
      return asset;
    });
  }

  /** The bytes of one file of a shared effect. */
  async sharedFile(record: SharedEffect, name: string, run: LibraryRun): Promise<Buffer | undefined> {
    const asset = await this.sharedAsset(record, run);
    const cloud = this.#sources(run.owner).effectCloud;
    return cloud && asset.paths.has(name) ? cloud.asset(record.effect.id, asset.fileFor(name)) : undefined;
  }

  /** The best moving preview of an effect. */
  async gifPreview(id: string, owner: string): Promise<Buffer | undefined> {
    const shared = this.sharedEffects.get(id);
    if (shared) {
      const names = previewNames(shared).previewFiles;
      const bytes = await this.#sharedPreview(shared, names, owner);
      return bytes && validGif(bytes) ? bytes : undefined;
    }
    const entry = this.allowedAsset(id, owner);
    return (
      entry &&
      firstPresent(
        (entry.previewFiles ?? []).map((name) => async () => {
          const bytes = await smallFile(entry.base, name);
          return bytes && validGif(bytes) ? bytes : undefined;
        }),
      )
    );
  }

  /** The best still of an effect, with its type. */
  async posterPreview(id: string, owner: string): Promise<{ bytes: Buffer; type: string } | undefined> {
    const typed = (bytes: Buffer | undefined) => {
      const type = bytes && rasterMime(bytes);
      return bytes && type ? { bytes, type } : undefined;
    };
    const shared = this.sharedEffects.get(id);
    if (shared) return typed(await this.#sharedPreview(shared, previewNames(shared).posterFiles, owner));
    const entry = this.allowedAsset(id, owner);
    const names = entry?.posterFiles ?? ["poster.png"];
    return entry && firstPresent(names.map((name) => async () => typed(await smallFile(entry.base, name))));
  }

  async #sharedPreview(
    { effect }: SharedEffect,
    names: readonly string[],
    owner: string,
  ): Promise<Buffer | undefined> {
    const cloud = this.#sources(owner).effectCloud;
    const files = [...(effect.previewFiles ?? []), ...(effect.files ?? [])];
    const name = names.find((one) =>
      files.some((file) => file.path === one && file.bytes > 0 && file.bytes <= largestPreview),
    );
    return name === undefined ? undefined : cloud?.asset(effect.id, name);
  }
}

const smallFile = async (base: string, name: string): Promise<Buffer | undefined> => {
  const found = await stat(await ordinary(path.join(base, relativeFile(name))));
  return found.isFile() && found.size <= largestPreview ? fileReader(base, name) : undefined;
};

function isConnected(source: string, sources: WorkshopSources): boolean {
  switch (source) {
    case "已导入":
      return true;
    case "角色工坊":
      return Boolean(sources.characters);
    case "个人模板":
      return Boolean(sources.templates);
    case "系统模板":
      return Boolean(sources.includeAllTemplates && (sources.templates || sources.devTemplates));
    case "音频工坊示例":
    case "个人库":
    case "音频模板库":
      return Boolean(sources.audioDir);
    default:
      return Boolean(sources.effects);
  }
}

function describeShared(effect: CatalogEffect): SharedEffect | undefined {
  const { id, deleted, archived, runtimeType, files, parameters } = effect;
  if (!uuid.test(textOf(id)) || deleted || archived || runtimeType === "bound-buff-runtime-v2")
    return undefined;
  const manifest = effect.manifest || "effect.manifest.json";
  const registered = Array.isArray(files) ? files.find((file) => file.path === manifest) : undefined;
  if (!registered || !(registered.bytes <= largestManifest)) return undefined;
  const revision = sha256(JSON.stringify([files, effect.previewFiles ?? null, parameters ?? null]));
  const isShader = runtimeType === "realtime-shader-v1";
  const duration = typeof effect.duration === "number" && effect.duration > 0 ? effect.duration : 1;
  const summary: EffectSummary = {
    id: `cloud-${id}`,
    kind: "effect",
    runtimeType: isShader ? "realtime-shader-v1" : "atlas",
    ...(isShader && { shaderDefaultView: textOf(fieldsOf(effect.shaderDesign).defaultView) || "action" }),
    name: effect.name || "特效",
    source: "共享特效库",
    collection: "library",
    category: effect.category || "other",
    duration: effectDuration(duration, parameters),
    previewRevision: revision,
  };
  return { effect, manifest, revision, summary };
}

async function loadShared(record: SharedEffect, cloud: EffectCloud): Promise<SharedAsset> {
  const { effect, manifest, summary } = record;
  const folder = manifest.slice(0, manifest.lastIndexOf("/") + 1);
  const fileFor = (name: string) => folder + name;
  const registered = new Set(effect.files?.map((file) => file.path));
  const text = (await cloud.asset(effect.id, relativeFile(manifest))).toString("utf8");
  const asset = effectAsset(summary.id, parseJson(text), { ...effect, collection: "library" }, "共享特效库");
  const paths = [...asset.paths].filter((name) => registered.has(fileFor(name)));
  if (asset.requiredPaths) {
    if (!asset.requiredPaths.every((name) => paths.includes(name)))
      throw new Error("共享 Shader 特效缺少已登记的运行文件");
  } else if (paths.length < asset.paths.size) throw new Error("共享特效缺少已登记的播放图集");
  return { ...asset, paths: new Set(paths), fileFor };
}

/** Where a shared effect's previews may lie, with what its manifest says once it has been loaded. */
function previewNames({ effect, manifest, asset }: SharedEffect): {
  previewFiles: string[];
  posterFiles: string[];
} {
  const folder = manifest.slice(0, manifest.lastIndexOf("/") + 1);
  const posters = [...posterCandidates(effect, {}), ...posterCandidates({}, fieldsOf(asset?.packet))];
  return {
    previewFiles: gifCandidates(effect),
    posterFiles: [...new Set(posters.flatMap((name) => (folder ? [name, folder + name] : [name])))],
  };
}

/** One round through all sources. What can't be read is noted and left out. */
class Gathering {
  readonly entries = new Map<string, LibraryEntry>();
  readonly failures: string[] = [];
  readonly #sources: WorkshopSources;

  constructor(sources: WorkshopSources) {
    this.#sources = sources;
  }

  #note = (error: unknown): void => {
    if (!isMissing(error)) this.failures.push(errorMessage(error));
  };

  async #add(id: string, read: () => Promise<LibraryEntry | undefined>): Promise<void> {
    try {
      const entry = await read();
      if (entry) this.entries.set(id, entry);
    } catch (error) {
      this.#note(error);
    }
  }

  async imports(folder: string): Promise<void> {
    for (const id of await listDirectories(folder, uuid))
      await this.#add(id, async () => {
        const base = path.join(folder, id);
        const record = fieldsOf(await readJSON(path.join(base, "record.json")));
        const asset =
          record.kind === "character"
            ? roleAsset(id, fieldsOf(record.packet), "已导入")
            : effectAsset(id, record.packet, record, "已导入");
        return { ...asset, base };
      });
  }

  async characters(): Promise<void> {
    const { characters } = this.#sources;
    if (!characters) return;
    const library = fieldsOf(await jsonIfPresent(path.join(characters, "../personal-library.json")));
    const archived = new Set(listOf(library.archived));
    for (const id of await listDirectories(characters, recordId))
      await this.#add(`role-${id}`, () =>
        readCharacter(path.join(characters, id), id, archived.has(`jobs/${id}`)),
      );
  }

  async templates(): Promise<void> {
    const { templates, devTemplates, includeAllTemplates } = this.#sources;
    const read = async (folder: string, all: boolean) => {
      for (const id of await listDirectories(folder, recordId))
        if (!this.entries.has(`tpl-${id}`))
          await this.#add(`tpl-${id}`, () => readTemplate(path.join(folder, id), id, all));
    };
    if (templates) await read(templates, Boolean(includeAllTemplates));
    if (includeAllTemplates && devTemplates) await read(devTemplates, true);
  }

  /** Answers the effects workshop's categories. */
  async effects(): Promise<unknown[]> {
    const { effects, effectsState } = this.#sources;
    if (!effects) return [];
    const state = fieldsOf(effectsState ? await jsonIfPresent(effectsState) : undefined);
    const details = new Map(listOf(state.effects).map((effect) => [fieldsOf(effect).id, fieldsOf(effect)]));
    for (const id of await listDirectories(effects, uuid)) {
      const detail = details.get(id) ?? {};
      if (detail.deleted || detail.archived) continue;
      const add = (kind: string, base: string, about: Fields) =>
        this.#add(`${kind}-${id}`, async () => {
          const manifest = await readJSON(path.join(base, "effect.manifest.json"));
          return { ...effectAsset(`${kind}-${id}`, manifest, about, "特效工坊"), base };
        });
      await add("effect", path.join(effects, id), detail);
      const name = textOf(detail.name) && `${textOf(detail.name)} · 命中`;
      const { collection } = detail;
      await add("hit", path.join(effects, id, "hit"), { name, collection, category: "impact" });
    }
    return [...listOf(fieldsOf(state.settings).categories)];
  }

  /** Answers the audio workshop's own categories. */
  async sounds(): Promise<{ id: string; name: string }[]> {
    const { audioDir, ensureAudioShowcase } = this.#sources;
    if (!audioDir) return [];
    await ensureAudioShowcase?.().catch(this.#note);
    let categories: { id: string; name: string }[] = [];
    try {
      const folder = await ordinary(audioDir);
      const taxonomy = await readAudioTaxonomy(folder);
      categories = taxonomy.categories;
      for (const id of await listSounds(folder))
        if (!fieldsOf(taxonomy.meta[id]).deleted)
          await this.#add(id, () => readSound(folder, id, taxonomy.meta));
    } catch (error) {
      this.#note(error);
    }
    for (const library of sampleLibraries(this.#sources))
      try {
        for (const { id, sample, file, base } of await readSamples(library))
          if (!this.entries.has(id)) this.entries.set(id, sampleEntry(id, sample, file, base));
      } catch (error) {
        this.#note(error);
      }
    return categories;
  }
}

/** The contract with the actions that may be played, when it names them. */
function playable(contract: unknown): Fields {
  const fields = fieldsOf(contract);
  return listOf(fields.playableActions).length > 0 ? { ...fields, actions: fields.playableActions } : fields;
}

/** Reads a character's own JSON files, each as it was confirmed. */
async function sealedJson(base: string, name: string, files: Fields): Promise<unknown> {
  if (!Object.hasOwn(files, name)) return undefined;
  return parseJson((await sealedFile(base, name, files as Digests)).toString("utf8"));
}

/** A character that its user has confirmed, and that nobody has changed since. */
async function readCharacter(
  folder: string,
  id: string,
  archived: boolean,
): Promise<LibraryEntry | undefined> {
  const job = fieldsOf(await readJSON(path.join(folder, "job.json")));
  const { state, review, files, confirmedFiles } = job;
  const confirmed = (state === "confirmed" || state === "exported") && review === "user_confirmed";
  if (!confirmed || !isFields(files) || !isFields(confirmedFiles)) return undefined;
  const names = Object.keys(files);
  const unchanged =
    names.length === Object.keys(confirmedFiles).length &&
    names.every((name) => files[name] === confirmedFiles[name]);
  if (!unchanged) return undefined;

  const base = path.join(folder, "output");
  const contract = playable(
    parseJson((await sealedFile(base, "contract.json", files as Digests)).toString("utf8")),
  );
  const asset = roleAsset(
    `role-${id}`,
    {
      name: job.name,
      contract,
      rig: contract.rig,
      files,
      weapon: await sealedJson(base, "weapon.json", files),
      partAdjustments: await sealedJson(base, "part-adjustments.json", files),
      customActions: await sealedJson(base, "custom-actions.json", files),
    },
    "角色工坊",
  );
  return { ...asset, summary: { ...asset.summary, ...(archived && { archived }) }, base };
}

async function readTemplate(base: string, id: string, all: boolean): Promise<LibraryEntry | undefined> {
  const manifest = fieldsOf(await readJSON(path.join(base, "manifest.json")));
  const personal = manifest.userImported === true;
  const files = fieldsOf(manifest.files);
  if ((!personal && !all) || !Object.hasOwn(files, "contract.json")) return undefined;
  const contract = playable(await sealedJson(base, "contract.json", files));
  const asset = roleAsset(
    `tpl-${id}`,
    {
      name: manifest.name || "模板",
      contract,
      rig: contract.rig || manifest.rig,
      files,
      customActions: await sealedJson(base, "custom-actions.json", files),
    },
    personal ? "个人模板" : "系统模板",
  );
  const summary: CharacterSummary = {
    ...asset.summary,
    templateKind: personal ? "personal" : "system",
    ...(textOf(manifest.category) && { category: textOf(manifest.category) }),
  };
  return { ...asset, summary, base };
}
