// The shared effects catalogue. Listing it fetches no file; an effect is loaded when it is first used.
import { fieldsOf, textOf } from "../common/fields.ts";
import { parseJson } from "../common/parse-json.ts";
import { sha256 } from "../common/sha256.ts";
import { Flights } from "../common/single-flight.ts";
import { uuid } from "../common/uuid.ts";
import { relativeFile } from "../common/workshop-files.ts";
import type { CatalogEffect, EffectCloud } from "../hosting/contract.ts";
import type { EffectFacts } from "./contract.ts";
import type { EffectPictures } from "./effect-previews.ts";
import { effectAsset, effectDuration, type EffectAsset } from "./effects.ts";

/** A shared effect as far as it has been asked for. */
export interface SharedEffect {
  readonly effect: CatalogEffect;
  /** Where its manifest lies among its files. */
  readonly manifest: string;
  readonly revision: string;
  readonly summary: EffectFacts;
  asset?: EffectAsset;
}

const largestManifest = 16 * 1024 * 1024;
/** Effects of this kind belong to something else and can't stand alone. */
const boundKinds = new Set<unknown>(["bound", "bound-buff-runtime-v2"]);

export class SharedEffects {
  /** What was listed last, by `cloud-` and the effect's id. */
  #effects: ReadonlyMap<string, SharedEffect> = new Map();
  readonly #loads = new Flights<SharedEffect, EffectAsset>();

  get(id: string): SharedEffect | undefined {
    return this.#effects.get(id);
  }

  clear(): void {
    this.#effects = new Map();
  }

  /** Lists the catalogue anew. `signal` ends with the session that asks. */
  async list(cloud: EffectCloud, signal: AbortSignal): Promise<readonly SharedEffect[]> {
    const { effects } = fieldsOf(await cloud.list());
    if (!Array.isArray(effects)) throw new Error("共享特效库响应无效");
    const shared = new Map<string, SharedEffect>();
    for (const effect of effects as CatalogEffect[]) {
      const listed = describe(effect);
      if (!listed) continue;
      const known = this.#effects.get(listed.summary.id);
      // What has been loaded holds as long as the files are the same; name and category may be new.
      if (known?.asset && known.revision === listed.revision) listed.asset = known.asset;
      shared.set(listed.summary.id, listed);
    }
    refuseEnded(signal);
    this.#effects = shared;
    return [...shared.values()];
  }

  /** Loads an effect once; everybody who asks meanwhile shares the load. */
  async load(record: SharedEffect, cloud: EffectCloud, signal: AbortSignal): Promise<EffectAsset> {
    if (record.asset) return record.asset;
    return this.#loads.share(record, async () => {
      const asset = await load(record, cloud);
      refuseEnded(signal);
      record.asset = asset;
      return asset;
    });
  }
}

/** Fails once the session has ended. Asked after every wait, since what one session wanted must not reach the next. */
export function refuseEnded(signal: AbortSignal): void {
  if (signal.aborted) throw new Error("会话已结束");
}

function describe(effect: CatalogEffect): SharedEffect | undefined {
  const { id, deleted, archived, runtimeType, files, parameters } = effect;
  if (!uuid.test(textOf(id)) || deleted || archived || boundKinds.has(runtimeType)) return undefined;
  const manifest = effect.manifest || "effect.manifest.json";
  const registered = Array.isArray(files) ? files.find((file) => file.path === manifest) : undefined;
  if (!registered || !(registered.bytes <= largestManifest)) return undefined;
  const revision = sha256(JSON.stringify([files, effect.previewFiles ?? null, parameters ?? null]));
  const isShader = runtimeType === "realtime-shader-v1";
  const duration = typeof effect.duration === "number" && effect.duration > 0 ? effect.duration : 1;
  const summary: EffectFacts = {
    id: `cloud-${id}`,
    runtimeType: isShader ? "realtime-shader-v1" : "atlas",
    ...(isShader && { shaderDefaultView: textOf(fieldsOf(effect.shaderDesign).defaultView) || "action" }),
    name: effect.name || "特效",
    collection: "library",
    category: effect.category || "other",
    duration: effectDuration(duration, parameters),
    previewRevision: revision,
  };
  return { effect, manifest, revision, summary };
}

/** The folder of an effect's manifest, in which its files have their names. */
const folderOf = ({ manifest }: SharedEffect) => manifest.slice(0, manifest.lastIndexOf("/") + 1);

async function load(record: SharedEffect, cloud: EffectCloud): Promise<EffectAsset> {
  const { effect, manifest, summary } = record;
  const folder = folderOf(record);
  const registered = new Set(effect.files?.map((file) => file.path));
  const text = (await cloud.asset(effect.id, relativeFile(manifest))).toString("utf8");
  const asset = effectAsset(summary.id, parseJson(text), { ...effect, collection: "library" });
  const paths = [...asset.paths].filter((name) => registered.has(folder + name));
  if (asset.requiredPaths) {
    if (!asset.requiredPaths.every((name) => paths.includes(name)))
      throw new Error("共享 Shader 特效缺少已登记的运行文件");
  } else if (paths.length < asset.paths.size) throw new Error("共享特效缺少已登记的播放图集");
  return { ...asset, paths: new Set(paths) };
}

/** The bytes of a file of a loaded effect. */
export const sharedFile = async (
  record: SharedEffect,
  name: string,
  cloud: EffectCloud,
): Promise<Buffer | undefined> =>
  record.asset?.paths.has(name) ? cloud.asset(record.effect.id, folderOf(record) + name) : undefined;

/** Where the pictures of a shared effect are looked for. */
export const sharedPictures = (record: SharedEffect, cloud: EffectCloud): EffectPictures => {
  const { effect, asset } = record;
  const files = [...(effect.previewFiles ?? []), ...(effect.files ?? [])];
  return {
    detail: effect,
    manifest: fieldsOf(asset?.packet),
    folder: folderOf(record),
    read: async (name, largest) =>
      files.some((file) => file.path === name && file.bytes > 0 && file.bytes <= largest)
        ? cloud.asset(effect.id, name)
        : undefined,
  };
};
