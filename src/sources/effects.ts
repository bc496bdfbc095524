// The finished effects of the effects workshop, each in a folder with its manifest.
import path from "node:path";
import { fieldsOf, firstText, listOf, textOf, type Fields } from "../common/fields.ts";
import { FileFacts } from "../common/file-facts.ts";
import { clamp } from "../common/model/numbers.ts";
import { uuid } from "../common/uuid.ts";
import { listDirectories, othersNotes, readJsonText, relativeFile } from "../common/workshop-files.ts";
import type { EffectFacts, EffectPacket } from "./contract.ts";
import { Listing } from "./listing.ts";

/** An effect with all that its players ask for. */
export interface EffectAsset {
  readonly summary: EffectFacts;
  readonly packet: EffectPacket;
  /** The files that it consists of. */
  readonly paths: ReadonlySet<string>;
  /** Without these a shader effect can't run. */
  readonly requiredPaths?: readonly string[];
  /** What the effects workshop records of it. */
  readonly detail: Fields;
}

export interface EffectRecord extends EffectAsset {
  /** The folder of its files. */
  readonly base: string;
}

/** What the effects workshop knows of its effects beside their manifests. */
export interface EffectsState {
  readonly categories: readonly unknown[];
  readonly details: ReadonlyMap<unknown, Fields>;
}

/**
 * Without a file both parts are empty, and effects are then listed from their manifests alone. If
 * two entries share an id, the later one holds.
 */
export async function readEffectsState(file: string | undefined): Promise<EffectsState> {
  const state = fieldsOf(file && (await othersNotes(file)));
  return {
    categories: listOf(fieldsOf(state.settings).categories),
    details: new Map(listOf(state.effects).map((effect) => [fieldsOf(effect).id, fieldsOf(effect)])),
  };
}

export class EffectSource {
  /**
   * Lives as long as the source, so that successive calls of `list` go through the same store of
   * manifests.
   */
  readonly #manifests = new FileFacts(fieldsOf, readJsonText);

  /** Lists the effects that a folder holds, each followed by what it does where it hits. */
  async list(folder: string, { details }: EffectsState): Promise<Listing<EffectRecord>> {
    const ids = await listDirectories(folder, uuid);
    const effects = ids.flatMap((id) => {
      // A folder that the workshop has no entry for is still listed; name, category and parameters
      // then come from the manifest.
      const detail = details.get(id) ?? {};
      // Leaves before either record is made, so the hit goes together with its effect.
      if (detail.deleted || detail.archived) return [];
      const base = path.join(folder, id);
      const name = textOf(detail.name);
      // The hit has a manifest of its own and takes just name and collection from its effect.
      // Parameters are left out on purpose of that manifest, which then supplies them. An unnamed
      // effect gives an empty name here, and `effectAsset` falls back to the hit manifest's name.
      const hit = {
        name: name && `${name} · 命中`,
        collection: detail.collection,
        category: "impact",
      };
      return [
        { id: `effect-${id}`, base, detail },
        { id: `hit-${id}`, base: path.join(base, "hit"), detail: hit },
      ];
    });
    const fileOf = (base: string) => path.join(base, "effect.manifest.json");
    // The manifests of effects and hits are read in one go, and the records are built from the
    // result afterwards, looked up by the same path that `fileOf` gives.
    const manifests = await this.#manifests.read(
      folder,
      effects.map(({ base }) => fileOf(base)),
    );
    const listing = new Listing<EffectRecord>();
    manifests.failures.forEach(listing.note);
    await listing.add(
      effects.map(({ id, base, detail }) => () => {
        // Without a manifest the answer is undefined instead of a record, as for an effect whose
        // hit can't be found.
        const manifest = manifests.facts.get(fileOf(base));
        return manifest && { ...effectAsset(id, manifest, detail), base };
      }),
    );
    return listing;
  }

  clear(): void {
    this.#manifests.clear();
  }
}

const shader = "realtime-shader-v1";

/**
 * One of the three marks is enough, so the workshop's entry can make a shader effect of a manifest
 * that doesn't call itself one.
 */
const isShaderEffect = (detail: Fields, manifest: Fields) =>
  [detail.runtimeType, manifest.format, fieldsOf(manifest.runtime).type].includes(shader);

/**
 * Refuses NaN, Infinity, zero and numbers written as text, so durations that pass can be divided
 * and compared.
 */
const isPositive = (value: unknown): value is number =>
  typeof value === "number" && value > 0 && value < Infinity;

const isSize = (value: unknown) => Array.isArray(value) && value.length === 2 && value.every(isPositive);

/** Seconds that an effect takes at its own speed. */
export function effectDuration(duration: number, parameters: unknown): number {
  // Speed is held between 0.1 and 4 before dividing: 3 seconds at speed 2 take 1.5, at speed 10
  // they take 3 / 4 = 0.75. Anything but a finite number counts as 1.
  const { speed } = fieldsOf(parameters);
  return duration / (Number.isFinite(speed) ? clamp(speed as number, 0.1, 4) : 1);
}

/** Checks an effect. `detail` is the effects workshop's own entry, which holds over the manifest. */
export function effectAsset(id: string, input: unknown, detail: Fields): EffectAsset {
  // A canvas that isn't two positive numbers is dropped and doesn't fail the effect: [512, 256]
  // stays, [0, 256] is removed, and the packet then has no `canvas` at all.
  const { canvas, ...rest } = fieldsOf(input);
  const manifest = isSize(canvas) ? { ...rest, canvas } : rest;
  const parameters = detail.parameters ?? manifest.parameters;
  const drawn = isShaderEffect(detail, manifest)
    ? shaderEffect(manifest, detail, parameters)
    : atlasEffect(manifest, parameters);
  // The date of the card's preview comes first, then that of the parameters, then that of the
  // entry.
  const revision = fieldsOf(detail.cardPreview).updatedAt ?? detail.parametersUpdatedAt ?? detail.updatedAt;
  // The duration here is the one at the effect's own speed; the packet keeps the manifest's figure
  // beside the parameters, so the speed must not be applied to the summary again.
  const summary: EffectFacts = {
    id,
    ...drawn.summary,
    name: firstText(detail.name, manifest.name, manifest.display_name) || `特效 ${id.slice(-6)}`,
    duration: effectDuration(drawn.packet.duration, parameters),
    category: firstText(detail.category, manifest.category) || "other",
    collection: detail.collection === "library" ? "library" : "personal",
    ...(revision !== undefined && { previewRevision: textOf(revision) }),
  };
  // The summary follows the spread because `drawn` has a partial one, which would otherwise
  // replace it.
  return { ...drawn, summary, detail };
}

type Drawn = Pick<EffectAsset, "packet" | "paths" | "requiredPaths"> & {
  readonly summary: Pick<EffectFacts, "runtimeType" | "shaderDefaultView">;
};

function shaderEffect(manifest: Fields, detail: Fields, parameters: unknown): Drawn {
  if (!isPositive(manifest.duration)) throw new Error("实时 Shader 特效缺少有效时长");
  const runtime = fieldsOf(manifest.runtime);
  // `||` also passes over empty text, so a blank entry in the manifest gets the usual file name.
  // For poster and preview the workshop's entry is asked in between.
  const entry = relativeFile(runtime.entry || "runtime/realtime-shader-runtime.js");
  const module = relativeFile(runtime.module || "runtime/effect-module.js");
  const poster = relativeFile(runtime.poster || detail.poster || "poster.png");
  const preview = relativeFile(runtime.preview || detail.preview || "preview.html");
  // What the manifest holds beyond these fields is passed on unchanged. The design may come from
  // either source, or be null.
  const packet = {
    ...manifest,
    format: shader,
    runtimeType: shader,
    runtime: { ...runtime, type: shader, entry, module, poster, preview },
    parameters,
    shaderDesign: detail.shaderDesign ?? manifest.shader_design ?? null,
    shaderParams: detail.shaderParams ?? fieldsOf(parameters).shaderParams ?? null,
  } as EffectPacket; // as checked above
  const view = firstText(
    fieldsOf(detail.shaderDesign).defaultView,
    fieldsOf(manifest.shader_design).defaultView,
  );
  // All four files belong to the effect, but just the two scripts are required; poster and preview
  // may be missing.
  return {
    packet,
    paths: new Set([entry, module, poster, preview]),
    requiredPaths: [entry, module],
    summary: { runtimeType: shader, shaderDefaultView: view || "action" },
  };
}

function atlasEffect(manifest: Fields, parameters: unknown): Drawn {
  const layers = listOf(manifest.layers);
  if (layers.length === 0 || !isPositive(manifest.duration)) throw new Error("此预览支持带图集的特效成品");
  const paths = new Set<string>();
  for (const layer of layers.map(fieldsOf)) {
    const atlases = listOf(layer.atlases);
    // One incomplete layer fails the whole effect, so the player is never handed a part of it.
    if (atlases.length === 0 || listOf(layer.frames).length === 0 || !isPositive(layer.duration))
      throw new Error("特效图层缺少图集或帧");
    for (const atlas of atlases) {
      const file = relativeFile(fieldsOf(atlas).path);
      if (!/\.(png|webp)$/i.test(file)) throw new Error("图集需要使用 PNG 或 WebP");
      paths.add(file);
    }
  }
  // Frames were merely counted above; their page and rectangle go to the player as recorded.
  const packet = { ...manifest, runtimeType: "atlas", parameters } as EffectPacket; // but for its frames' places
  // Layers may share an atlas; the set then holds its path once.
  return { packet, paths, summary: { runtimeType: "atlas" } };
}
