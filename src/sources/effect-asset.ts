/*
 * Turns an effect's manifest and the workshop's entry for it into a summary for the page, a packet
 * for the player and the lists of files that belong to it. `effectAsset` chooses between the
 * shader and the atlas branch; each checks its part of the manifest, throws at the first fault and
 * hands back packet, paths and the runtime part of the summary. `effectAsset` then adds name,
 * category, revision and preview names. The packet keeps the manifest's duration, while the
 * summary's is adjusted for speed. No state is kept between calls.
 */
import { fieldsOf, isFields, listOf, textOf, type Fields } from "../common/fields.ts";
import { clamp } from "../common/model/numbers.ts";
import type { EffectSummary } from "../action/contract.ts";
import { relativeFile } from "../common/workshop-files.ts";
import type { EffectPacket } from "./contract.ts";
import { gifCandidates, posterCandidates } from "./preview-files.ts";

export interface EffectAsset {
  readonly summary: EffectSummary;
  readonly packet: EffectPacket;
  readonly paths: ReadonlySet<string>;
  /** Without these a shader effect can't run. */
  readonly requiredPaths?: readonly string[];
  readonly previewFiles: readonly string[];
  readonly posterFiles: readonly string[];
}

const shader = "realtime-shader-v1";

const isShaderManifest = (manifest: Fields) =>
  manifest.format === shader || fieldsOf(manifest.runtime).type === shader;

const isPositive = (value: unknown): value is number =>
  typeof value === "number" && value > 0 && value < Infinity;

const firstText = (...values: readonly unknown[]): string => values.map(textOf).find(Boolean) ?? "";

/** Seconds that an effect takes at its own speed. */
export function effectDuration(duration: number, parameters: unknown): number {
  // The clamp keeps the divisor above zero: 2 seconds at speed 8 count as 2 / 4 = 0.5, at speed 0
  // as 2 / 0.1 = 20, and without a numeric speed as 2.
  const { speed } = fieldsOf(parameters);
  return duration / (Number.isFinite(speed) ? clamp(speed as number, 0.1, 4) : 1);
}

/** Checks an effect and answers what the page is told of it and which files it may have. `detail` is the effects
 * workshop's own entry, which holds over the manifest. */
export function effectAsset(id: string, input: unknown, detail: Fields, source: string): EffectAsset {
  const manifest = fieldsOf(input);
  // One set of parameters replaces the other whole; they are not merged, so even an empty object
  // in `detail` hides the manifest's.
  const parameters = detail.parameters ?? manifest.parameters;
  const drawn =
    detail.runtimeType === shader || isShaderManifest(manifest)
      ? shaderEffect(manifest, detail, parameters)
      : atlasEffect(manifest, parameters);
  // The last `?? undefined` turns a null date into undefined, so that the summary leaves
  // `previewRevision` out.
  const revision =
    fieldsOf(detail.cardPreview).updatedAt ?? detail.parametersUpdatedAt ?? detail.updatedAt ?? undefined;
  const summary: EffectSummary = {
    id,
    kind: "effect",
    ...drawn.summary,
    name: firstText(detail.name, manifest.name, manifest.display_name) || `特效 ${id.slice(-6)}`,
    source,
    duration: effectDuration(drawn.packet.duration, parameters),
    category: firstText(detail.category, manifest.category) || "other",
    collection: detail.collection === "library" ? "library" : "personal",
    ...(revision !== undefined && { previewRevision: textOf(revision) }),
  };
  // `drawn` carries a partial summary of its own, so the full one has to come after the spread.
  return {
    ...drawn,
    summary,
    previewFiles: gifCandidates(detail),
    posterFiles: posterCandidates(detail, manifest),
  };
}

type Drawn = Pick<EffectAsset, "packet" | "paths" | "requiredPaths"> & {
  readonly summary: Pick<EffectSummary, "runtimeType" | "shaderDefaultView">;
};

function shaderEffect(manifest: Fields, detail: Fields, parameters: unknown): Drawn {
  if (!isPositive(manifest.duration)) throw new Error("实时 Shader 特效缺少有效时长");
  const runtime = fieldsOf(manifest.runtime);
  const entry = relativeFile(runtime.entry || "runtime/realtime-shader-runtime.js");
  const module = relativeFile(runtime.module || "runtime/effect-module.js");
  const poster = relativeFile(runtime.poster || detail.poster || "poster.png");
  const preview = relativeFile(runtime.preview || detail.preview || "preview.html");
  // The manifest is spread first, so that the checked names and the fixed format win over what it
  // says itself.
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
  return {
    packet,
    paths: new Set([entry, module, poster, preview]),
    requiredPaths: [entry, module],
    summary: { runtimeType: shader, shaderDefaultView: view || "action" },
  };
}

function atlasEffect(manifest: Fields, parameters: unknown): Drawn {
  const layers = listOf(manifest.layers);
  // More than 100 layers are refused along with none.
  if (layers.length === 0 || layers.length > 100 || !isPositive(manifest.duration))
    throw new Error("此预览支持带图集的特效成品");
  const paths = new Set<string>();
  for (const layer of layers.map(fieldsOf)) {
    const atlases = listOf(layer.atlases);
    const frames = listOf(layer.frames);
    if (atlases.length === 0 || frames.length === 0 || !isPositive(layer.duration))
      throw new Error("特效图层缺少图集或帧");
    for (const atlas of atlases) {
      const file = relativeFile(fieldsOf(atlas).path);
      if (!/\.(png|webp)$/i.test(file)) throw new Error("图集需要使用 PNG 或 WebP");
      paths.add(file);
    }
    // `page` is an index into this layer's own atlases: with two of them, 0 and 1 pass and 2 finds
    // nothing and fails the effect.
    const fits = frames.every(
      (frame) => isFields(frame) && isFields(atlases[frame.page as number]) && isRectangle(frame.rect),
    );
    if (!fits) throw new Error("特效帧坐标无效");
  }
  const packet = { ...manifest, runtimeType: "atlas", parameters } as EffectPacket; // as checked above
  return { packet, paths, summary: { runtimeType: "atlas" } };
}

/**
 * Tests the form alone, four finite numbers; whether they lie within the picture isn't looked at.
 */
const isRectangle = (value: unknown) =>
  Array.isArray(value) && value.length === 4 && value.every(Number.isFinite);
