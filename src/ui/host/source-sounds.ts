import { readdir, stat } from "node:fs/promises";
import path from "node:path";
import { missingIs } from "../../common/error-message.ts";
import type { WorkshopSources } from "../../hosting/contract.ts";
import { type SampleRecord, type SoundRecord, SoundSource } from "../../sources/sources.ts";
import { BUILTIN_UI_SOUNDS } from "../model/sounds.ts";
import { ordinary } from "./paths.ts";

/** A sound that a widget or a page may be given. */
export interface UiAudioSource {
  readonly id: string;
  readonly kind: "file";
  readonly collection: "personal" | "library";
  readonly name: string;
  readonly source: string;
  readonly category: string;
  /** Seconds. */
  readonly duration: number;
  readonly waveform: readonly number[];
  readonly url: string;
}

/** The audio workshop's sounds and samples. */
export class SourceSounds {
  readonly #sounds = new SoundSource();
  /** Those of the last listing. */
  #audioCatalogMap: ReadonlyMap<string, string> = new Map();

  async list(sources: WorkshopSources): Promise<object> {
    const { audioDir, audioLibraryRoot } = sources;
    if (audioDir) await ordinary(audioDir).catch(missingIs(undefined));
    const { sounds, samples, categories } = await this.#sounds.list(sources);
    const present = await presentFiles(samples.map(({ file }) => file));
    const entries = [
      ...sounds.map((sound) => ({
        summary: soundSummary(sound),
        file: path.join(sound.base, sound.wavName),
      })),
      ...samples
        .filter(({ file }) => present.has(file))
        .map((sample) => ({ summary: sampleSummary(sample), file: sample.file })),
    ];
    this.#audioCatalogMap = new Map(entries.map(({ summary, file }) => [summary.id, file]));
    const summaries = entries.map(({ summary }) => summary).sort(interfaceFirst);
    return {
      builtin: BUILTIN_UI_SOUNDS,
      personal: summaries.filter(({ collection }) => collection === "personal"),
      library: summaries.filter(({ collection }) => collection === "library"),
      categories,
      connected: Boolean(audioDir) || (await isFolder(audioLibraryRoot)),
    };
  }

  file(id: string): string | undefined {
    return this.#audioCatalogMap.get(id);
  }
}

const isFolder = (folder: string | undefined): Promise<boolean> =>
  stat(folder ?? "").then(
    (found) => found.isDirectory(),
    () => false,
  );

/** Those that are there. Thousands of samples lie in a few folders: these are asked in place of each file. */
async function presentFiles(files: readonly string[]): Promise<ReadonlySet<string>> {
  const folders = [...new Set(files.map((file) => path.dirname(file)))];
  const found = await Promise.all(
    folders.map(async (folder) =>
      (await readdir(folder).catch(() => [])).map((name) => path.join(folder, name)),
    ),
  );
  return new Set(found.flat());
}

const byName = new Intl.Collator("zh-CN");

function interfaceFirst(one: UiAudioSource, other: UiAudioSource): number {
  return (
    Number(other.category === "ui") - Number(one.category === "ui") || byName.compare(one.name, other.name)
  );
}

const addressOf = (id: string): string => `/api/audio-file/${encodeURIComponent(id)}`;

const soundSummary = ({ id, name, builtin, category, duration, waveform }: SoundRecord): UiAudioSource => ({
  id,
  kind: "file",
  collection: "personal",
  name,
  source: builtin ? "音频工坊示例" : "音频工坊个人库",
  category: category || "other",
  duration: duration || 0.6,
  waveform,
  url: addressOf(id),
});

const sampleSummary = ({ id, name, category, duration, waveform }: SampleRecord): UiAudioSource => ({
  id,
  kind: "file",
  collection: "library",
  name,
  source: "音频模板库",
  category: category || "other",
  duration: duration || 0.5,
  waveform,
  url: addressOf(id),
});
