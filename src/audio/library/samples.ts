import { readFile, rm, stat } from "node:fs/promises";
import path from "node:path";
import { missingIs } from "../../common/error-message.ts";
import { fieldsOf, isFields, listOf, numberOf, textOf } from "../../common/fields.ts";
import { parseJson } from "../../common/parse-json.ts";
import { lockFile, save, saveFile } from "../../common/save.ts";
import type { RunningWork } from "../../hosting/running-work.ts";
import type { SampleEntry, SampleIndex, SoundAnalysis } from "../contract.ts";
import { analysisOf, type AudioEngines } from "../engines.ts";
import { firstOf, randomHex } from "../values.ts";
import { BUILTIN_CATEGORY_IDS } from "./catalogue.ts";
import { placeCopy } from "./place-copy.ts";

const IMPORTED = new Set([".wav", ".ogg", ".mp3", ".flac"]);
const LARGEST = 16 * 1024 * 1024;

export const customSamples = (root: string): string => path.join(root, "custom-samples");
export const customIndex = (root: string): string => path.join(customSamples(root), "index.json");

/** The sample libraries: the one that the client ships, and each account's own. */
export class Samples {
  readonly #libraryRoot: string;
  readonly #engines: AudioEngines;
  readonly #unfinished: RunningWork;
  /** Read once: the shipped library doesn't change while the client runs. */
  #cachedCc0: readonly SampleEntry[] | undefined;

  constructor(libraryRoot: string, engines: AudioEngines, unfinished: RunningWork) {
    this.#libraryRoot = libraryRoot;
    this.#engines = engines;
    this.#unfinished = unfinished;
  }

  async loadCc0Samples(): Promise<readonly SampleEntry[]> {
    if (this.#cachedCc0) return this.#cachedCc0;
    const found = await readIndex(this.#libraryRoot, "cc0");
    if (found) this.#cachedCc0 = found;
    return found ?? [];
  }

  async loadUserSamples(root: string): Promise<readonly SampleEntry[]> {
    return (await readIndex(customSamples(root), "custom")) ?? [];
  }

  /** The account's own first. */
  async allSamples(root: string): Promise<readonly SampleEntry[]> {
    return (await Promise.all([this.loadUserSamples(root), this.loadCc0Samples()])).flat();
  }

  /** Puts an entry at the head of the account's index. */
  async add(root: string, entry: SampleEntry): Promise<void> {
    const index = customIndex(root);
    await lockFile(index, async () => {
      const samples = [entry, ...(await this.loadUserSamples(root))];
      await save(index, { schema: 1, count: samples.length, samples } satisfies SampleIndex);
    });
  }

  /** Takes over a finished WAV file. */
  async addFinished(
    root: string,
    source: string,
    about: Pick<SampleEntry, "id" | "name" | "pack" | "packLabel" | "category" | "tags" | "license">,
    known: SoundAnalysis | null,
  ): Promise<SoundAnalysis | undefined> {
    const file = path.join(customSamples(root), "files", `${about.id}.wav`);
    await placeCopy(source, file);
    const analysis =
      analysisOf(await this.#engines.runEngine(["analyze", "--file", file])) ?? known ?? undefined;
    await this.add(root, {
      ...about,
      originalName: about.name,
      path: `files/${about.id}.wav`,
      bytes: (await stat(file)).size,
      ...sampleFacts(analysis ?? {}),
      scope: "custom",
    });
    return analysis;
  }

  importCustomSample(root: string, request: unknown): Promise<SampleEntry> {
    return this.#unfinished.track(this.#importCustomSample(root, request));
  }

  async #importCustomSample(root: string, request: unknown): Promise<SampleEntry> {
    const { filename, dataBase64, category, name } = fieldsOf(request);
    const given = path.parse(textOf(filename).replaceAll("\\", "/"));
    const extension = given.ext.toLowerCase();
    if (!IMPORTED.has(extension)) throw new Error("仅支持导入 WAV / OGG / MP3 / FLAC 音频");
    const bytes = Buffer.from(textOf(dataBase64), "base64");
    if (bytes.length < 128 || bytes.length > LARGEST) throw new Error("音频文件为空或超过 16 MB");

    const id = `custom-${randomHex(10)}`;
    const file = path.join(customSamples(root), "files", id + extension);
    try {
      await saveFile(file, bytes);
      const analysis = analysisOf(await this.#engines.runEngine(["analyze", "--file", file]));
      if (!analysis || analysis.durationSec <= 0.01) throw new Error("音频文件无法解码或时长无效");
      const title = firstOf(60, name, given.name, id);
      const wanted = textOf(category);
      const entry: SampleEntry = {
        id,
        name: title,
        originalName: given.name,
        pack: "user-custom",
        packLabel: "本地导入",
        category: wanted !== "all" && BUILTIN_CATEGORY_IDS.has(wanted) ? wanted : "custom",
        tags: ["custom", "导入", title],
        license: "User",
        path: `files/${id}${extension}`,
        bytes: bytes.length,
        ...sampleFacts(analysis),
        scope: "custom",
      };
      await this.add(root, entry);
      return entry;
    } catch (error) {
      await rm(file, { force: true }).catch(() => undefined);
      throw error;
    }
  }
}

/** What an index keeps of an analysis. */
const sampleFacts = (analysis: Partial<SoundAnalysis>) => ({
  durationSec: analysis.durationSec ?? 1,
  rmsDb: analysis.rmsDb ?? -14,
  peakDb: analysis.peakDb ?? -1,
  brightnessHz: analysis.brightnessHz ?? 2400,
  waveform: (analysis.waveform ?? []).filter((_, index) => index % 3 === 0).slice(0, 48),
});

async function readIndex(folder: string, scope: "cc0" | "custom"): Promise<SampleEntry[] | undefined> {
  const text = await readFile(path.join(folder, "index.json"), "utf8").catch(missingIs(undefined));
  if (text === undefined) return undefined;
  // Other members pass through as they are: the page and later clients may know them.
  return listOf(fieldsOf(parseJson(text)).samples)
    .filter(isFields)
    .map((sample) => ({
      ...(sample as unknown as SampleEntry),
      tags: listOf(sample.tags).map(textOf),
      durationSec: numberOf(sample.durationSec),
      waveform: listOf(sample.waveform) as readonly number[],
      scope,
    }));
}
