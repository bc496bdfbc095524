// The sounds that the action workshop may use: the account's own, and the samples of the audio workshop's libraries.
import { stat } from "node:fs/promises";
import path from "node:path";
import { appFolder } from "../common/build.ts";
import { entryOf, fieldsOf, listOf, numberOf, textOf, type Fields } from "../common/fields.ts";
import { isInside } from "../common/ordinary-path.ts";
import {
  jsonIfPresent,
  largestAsset,
  listFiles,
  ordinary,
  readJSON,
  relativeFile,
} from "../common/workshop-files.ts";
import type { WorkshopSources } from "../hosting/contract.ts";
import type { AudioSummary } from "./contract.ts";
import type { LibraryEntry } from "./library.ts";

const renamed: Readonly<Record<string, string>> = {
  blade: "slash",
  whoosh: "slash",
  metal: "impact",
  rpg: "equipment",
  foley: "other",
};

function categoryOf(...values: readonly unknown[]): string {
  const category = (values.map(textOf).find(Boolean) ?? "").trim();
  return (entryOf(renamed, category) ?? category) || "other";
}

const numbers = (value: unknown) => listOf(value).filter((one): one is number => typeof one === "number");

/** Every n-th value, 40 at most: enough for a small drawing. */
const thin = (waveform: readonly number[], step: number): number[] =>
  waveform.filter((_, index) => index % step === 0).slice(0, 40);

const durationOf = (value: unknown, otherwise: number): number => {
  const duration = numberOf(value);
  return duration > 0 ? duration : otherwise;
};

export interface AudioTaxonomyView {
  readonly categories: { id: string; name: string }[];
  /** By sound id. */
  readonly meta: Fields;
}

export async function readAudioTaxonomy(audioDir: string): Promise<AudioTaxonomyView> {
  const taxonomy = fieldsOf(
    await jsonIfPresent(path.join(audioDir, "../taxonomy.json")).catch(() => undefined),
  );
  const categories = listOf(taxonomy.customCategories)
    .map(fieldsOf)
    .map(({ id, name }) => ({ id: textOf(id), name: textOf(name) }))
    .filter(({ id, name }) => id && name);
  return { categories, meta: fieldsOf(taxonomy.soundMeta) };
}

/** The ids of the account's sounds, as its files name them. */
export async function listSounds(audioDir: string): Promise<string[]> {
  const files = await listFiles(audioDir, /^[a-z0-9-]{1,80}\.json$/i);
  return files.map((name) => name.slice(0, -".json".length));
}

export async function readSound(
  audioDir: string,
  id: string,
  meta: Fields,
): Promise<LibraryEntry | undefined> {
  const record = fieldsOf(await readJSON(path.join(audioDir, `${id}.json`)));
  const overlay = fieldsOf(meta[id]);
  const wavName = relativeFile(textOf(record.wavFile) || `${id}.wav`);
  const found = await stat(await ordinary(path.join(audioDir, wavName)));
  if (!found.isFile() || found.size < 44) return undefined; // less than a sound file's head
  const analysis = fieldsOf(record.analysis);
  const summary: AudioSummary = {
    id,
    kind: "audio",
    collection: "personal",
    name: textOf(overlay.name) || textOf(record.name) || id,
    source: record.builtin ? "音频工坊示例" : "个人库",
    category: categoryOf(overlay.category, record.category),
    duration: durationOf(analysis.durationSec, 0.8),
    waveform: thin(numbers(analysis.waveform), 4),
    audioUrl: `/audio/${encodeURIComponent(id)}.wav?t=${textOf(record.updatedAt) || 1}`,
  };
  return { summary, base: audioDir, paths: new Set([wavName]), wavName };
}

/** The sample libraries of an account: the one that the client ships, then the account's own. */
export function sampleLibraries(sources: WorkshopSources): string[] {
  if (!sources.audioDir && !sources.audioLibraryRoot) return [];
  return [
    sources.audioLibraryRoot ?? path.resolve(appFolder, "../audio_library"),
    ...(sources.audioDir ? [path.join(sources.audioDir, "../custom-samples")] : []),
  ];
}

/** The samples that a library's index lists, each with its file inside the library. */
export async function readSamples(
  library: string,
): Promise<{ id: string; sample: Fields; file: string; base: string }[]> {
  const samples = listOf(fieldsOf(await jsonIfPresent(path.join(library, "index.json"))).samples).map(
    fieldsOf,
  );
  if (samples.length === 0) return [];
  const base = await ordinary(library);
  return samples.flatMap((sample) => {
    const id = textOf(sample.id);
    const name = textOf(sample.path).replaceAll("\\", "/").replace(/^\/+/, "");
    const file = path.resolve(base, name);
    return id && name && isInside(base, file) ? [{ id, sample, file, base }] : [];
  });
}

export function sampleEntry(id: string, sample: Fields, file: string, base: string): LibraryEntry {
  const waveform = numbers(sample.waveform);
  const summary: AudioSummary = {
    id,
    kind: "audio",
    collection: "library",
    name: textOf(sample.name) || id,
    source: "音频模板库",
    category: categoryOf(sample.category),
    duration: durationOf(sample.durationSec, 0.6),
    waveform: thin(waveform, Math.max(1, Math.floor(waveform.length / 40))),
    audioUrl: `/audio-sample/${encodeURIComponent(id)}`,
  };
  return { summary, base, paths: new Set(), sampleFile: file };
}

/** Looks a sample up in the libraries themselves, for ids that the last catalogue does not hold. */
export async function findSample(
  id: string,
  sources: WorkshopSources,
): Promise<{ file: string; duration: number } | undefined> {
  for (const library of sampleLibraries(sources)) {
    const samples = await readSamples(library).catch(() => []);
    const found = samples.find((sample) => sample.id === id);
    if (found) return { file: found.file, duration: durationOf(found.sample.durationSec, 0) };
  }
  return undefined;
}

/** Whether a file is there to be played: no link, and not too large. */
export async function playable(file: string): Promise<boolean> {
  const real = await ordinary(file);
  const found = await stat(real);
  return found.isFile() && found.size <= largestAsset;
}
