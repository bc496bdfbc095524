/*
 * Keeps an account's background music as pairs in its bgm folder: a WAV and a JSON record that
 * share an id. Music arrives either as a score, which the engine renders into a workplace before
 * the pair is stored, or as finished audio that is copied in. Records are written and deleted
 * under a lock on their JSON file, so work on one id takes turns. Listing normally waits for the
 * built-in pieces, then shows records whose WAV is present. Answers get their links and defaults
 * when they are sent, so old or sparse records still come out complete.
 */
import { readdir, readFile, rm } from "node:fs/promises";
import path from "node:path";
import { missingIs } from "../../common/error-message.ts";
import { fieldsOf, isFields, textOf } from "../../common/fields.ts";
import { fileExists } from "../../common/file-exists.ts";
import { FileFacts } from "../../common/file-facts.ts";
import { parseJson } from "../../common/parse-json.ts";
import { lockFile, save } from "../../common/save.ts";
import { Flights } from "../../common/single-flight.ts";
import type { BgmRecord, BgmSpec, ListedBgm, SoundAnalysis } from "../contract.ts";
import { analysisOf, type ScoreToRender, Workplace } from "../engines.ts";
import { firstOf, normalizeTagList, randomHex, safeId } from "../values.ts";
import type { Workbench } from "../workbench.ts";
import { placeCopy } from "./place-copy.ts";
import { barsOf, sanitizeBgmSpec } from "./score.ts";
import { SharedMusic } from "./shared-music.ts";

export const musicFolder = (root: string): string => path.join(root, "bgm");

/** Where a piece is heard and downloaded. */
const links = ({ wavFile, updatedAt }: Pick<BgmRecord, "wavFile" | "updatedAt">) => {
  // Uses just the base name, so a wavFile stored with folders still links into /renders/bgm/.
  const file = `/renders/bgm/${encodeURIComponent(path.basename(wavFile))}`;
  // The t value changes with updatedAt, which makes a browser fetch a re-rendered piece instead of
  // playing its cached audio. A missing or zero time becomes 1.
  return { audioUrl: `${file}?t=${updatedAt || 1}`, downloadWavUrl: `${file}?download=1` };
};

/**
 * Computed for the answer and not stored. A piece without a score counts 0 tracks.
 */
const answered = (record: BgmRecord) => ({
  ...record,
  trackCount: record.spec?.tracks.length ?? 0,
  ...links(record),
});
export type SavedBgm = ReturnType<typeof answered>;

const isText = (value: unknown) => typeof value === "string" && value !== "";

/**
 * Checks just the id and the wavFile, despite the cast to a full BgmRecord. Other fields may be
 * absent, so readers of these records need their own defaults, as in listed.
 */
const recordIn = (document: unknown): BgmRecord | undefined =>
  isFields(document) && isText(document.id) && isText(document.wavFile)
    ? ({ ...document, analysis: analysisOf(document) } as unknown as BgmRecord)
    : undefined;

interface SaveBgmOptions {
  readonly seed?: number;
  readonly fallbackName?: string;
}

/** The account's background music. */
export class MusicLibrary {
  readonly #bench: Workbench;
  readonly #records = new FileFacts(recordIn);
  /**
   * Running builds by resolved account folder, so that simultaneous listings don't render the same
   * pieces twice.
   */
  readonly #bgmInitPromises = new Flights<string, void>();

  constructor(bench: Workbench) {
    this.#bench = bench;
  }

  /**
   * With waitForBuild false it lists what is in the folder now, without starting or awaiting a
   * build.
   */
  async listBgm(
    root: string,
    { waitForBuild = true }: { readonly waitForBuild?: boolean } = {},
  ): Promise<readonly ListedBgm[]> {
    // Has to come before the folder is read, or newly rendered pieces would be absent from the
    // list. A failed build fails the listing too.
    if (waitForBuild) await this.ensureBuiltinBgm(root);
    const folder = musicFolder(root);
    const names = await readdir(folder).catch(missingIs<string[]>([]));
    const files = names.filter((name) => name.endsWith(".json")).map((name) => path.join(folder, name));
    const { facts } = await this.#records.read(folder, files);
    // The same directory listing also tells which WAVs exist, so no record needs a file check of
    // its own.
    const audio = new Set(names);
    // Favorites come first, and within each group the newest. Favorites updated at 5 and 9 and
    // another piece at 20 come out as 9, 5, 20.
    return [...facts.values()]
      .flatMap((record) => (record && audio.has(path.basename(record.wavFile)) ? [listed(record)] : []))
      .sort((one, other) =>
        one.favorite === other.favorite ? other.updatedAt - one.updatedAt : one.favorite ? -1 : 1,
      );
  }

  saveBgm(root: string, input: unknown, options: SaveBgmOptions = {}): Promise<SavedBgm> {
    // Registers the whole save with the bench as unfinished work, not just its rendering.
    return this.#bench.unfinished.track(this.#saveBgm(root, input, options));
  }

  async #saveBgm(root: string, input: unknown, options: SaveBgmOptions): Promise<SavedBgm> {
    const { bgmPresets } = await this.#bench.core();
    const wish = fieldsOf(input);
    const cleaned = sanitizeBgmSpec(input, options.fallbackName || "原创游戏配乐", bgmPresets);
    // A copy gets a fresh random id. Otherwise the cleaned id stays, and saving under an existing
    // id replaces that pair.
    const id = wish.saveAsCopy ? `bgm-${randomHex(8)}` : cleaned.id;
    const spec: BgmSpec = { ...cleaned, id };
    // Storing is awaited inside the callback because it moves the WAV out of the workplace.
    return Workplace.use(root, async (place) => {
      const args = ["render-bgm", "--out", place.path(`${id}.wav`), "--seed", String(options.seed ?? 0)];
      const analysis = analysisOf(await this.#bench.engines.runMusicEngine(args, spec));
      // The marks come from this request alone, and favorite has to be exactly true.
      const marks = { builtin: false, favorite: wish.favorite === true };
      return answered(await this.#store(root, place, spec, analysis, marks));
    });
  }

  /** Takes over a finished piece that has no score. What isn't known of it yet is heard from its audio. */
  async addFinished(
    root: string,
    source: string,
    about: Omit<BgmRecord, "updatedAt" | "wavFile" | "analysis">,
    known: SoundAnalysis | null,
  ): Promise<SavedBgm> {
    const wavFile = `${about.id}.wav`;
    const copy = path.join(musicFolder(root), wavFile);
    // Copied before the analysis and the record: the engine listens to the library's copy, and a
    // record is written only once its audio is in place.
    await placeCopy(source, copy);
    const analysis =
      known ??
      analysisOf(await this.#bench.engines.runMusicEngine(["analyze", "--file", copy], undefined, 60_000));
    // A tempo of 0 also falls back to 110, and the bar count below is worked out from the same
    // number.
    const bpm = analysis?.bpm || 110;
    // The order of the spreads decides who wins. Values in about replace the defaults above it, so
    // a given bpm of 128 beats the analysed one, while updatedAt, wavFile and spec come later and
    // stay as set here.
    const record: BgmRecord = {
      bpm,
      key: analysis?.key || "C大调",
      bars: barsOf(analysis?.durationSec || 60, bpm),
      loop: true,
      masterStyle: "clear",
      builtin: false,
      favorite: false,
      ...about,
      updatedAt: Date.now(),
      wavFile,
      ...(analysis && { analysis }),
      spec: null,
    };
    await this.#lock(root, about.id, (file) => save(file, record));
    return answered(record);
  }

  /** Puts a rendered piece and its record into the library. */
  async #store(
    root: string,
    place: Workplace,
    spec: BgmSpec,
    analysis: SoundAnalysis | undefined,
    more: Partial<BgmRecord>,
  ): Promise<BgmRecord> {
    // These three stay inside spec only; the remaining score fields are repeated at the top level
    // of the record.
    const { tracks: _, beatsPerBar: __, reverbWet: ___, ...about } = spec;
    const record: BgmRecord = {
      ...about,
      ...more,
      updatedAt: Date.now(),
      wavFile: `${spec.id}.wav`,
      ...(analysis && { analysis }),
      spec,
    };
    // Audio moves first and the record follows, under one lock. If the move fails, the old record
    // stays untouched and no new one names audio that didn't arrive.
    await this.#lock(root, spec.id, async (file) => {
      await place.moveTo(musicFolder(root), record.wavFile);
      await save(file, record);
    });
    return record;
  }

  #lock<T>(root: string, id: string, work: (file: string) => Promise<T>): Promise<T> {
    // Each id has its own lock file path, so work on different pieces doesn't wait for each other.
    // The id becomes part of a path, which is why ids from requests go through idOf first.
    const file = path.join(musicFolder(root), `${id}.json`);
    return lockFile(file, () => work(file));
  }

  async updateBgmMeta(root: string, request: unknown) {
    const patch = fieldsOf(request);
    const id = idOf(patch.id);
    // Reading, merging and saving share one lock; otherwise two edits at once could each start
    // from the same record and one would be lost.
    const changed = await this.#lock(root, id, async (file) => {
      const record = parseJson(await readFile(file, "utf8")) as BgmRecord;
      const { name, category, tags, favorite } = patch;
      // A blank or non-text name or category is ignored instead of clearing the old one. An array
      // of tags replaces the old tags, even when it is empty.
      const edit = {
        ...(typeof name === "string" && name.trim() !== "" && { name: firstOf(80, name) }),
        ...(typeof category === "string" && category.trim() !== "" && { category: firstOf(24, category) }),
        ...(Array.isArray(tags) && { tags: normalizeTagList(tags) }),
      };
      // Name, category and tags are also written into the score, so both copies agree and a later
      // render from that score keeps them. The favorite mark lives in the record only. The new
      // updatedAt moves the piece up within its group.
      const next: BgmRecord = {
        ...record,
        ...edit,
        ...(typeof favorite === "boolean" && { favorite }),
        ...(record.spec && { spec: { ...record.spec, ...edit } }),
        updatedAt: Date.now(),
      };
      await save(file, next);
      return next;
    });
    return { ok: true, bgm: listed(changed) };
  }

  async deleteBgm(root: string, given: unknown) {
    const id = idOf(given);
    return this.#lock(root, id, async (file) => {
      // An unreadable or broken record is treated like a missing one and ends in the same error.
      const record = await readFile(file, "utf8")
        .then(parseJson)
        .catch(() => undefined);
      if (!isFields(record)) throw new Error("找不到该 BGM");
      // A deleted built-in piece would come back anyway, since #build renders presets whose pair
      // is incomplete.
      if (record.builtin === true) throw new Error("内置示范 BGM 不可删除，可基于它生成变奏套件");
      // The record goes first: if removing the WAV then fails, the leftover audio isn't listed.
      // With force, a WAV that is already gone is no error.
      await rm(file, { force: true });
      await rm(path.join(musicFolder(root), `${id}.wav`), { force: true });
      return { ok: true, id };
    });
  }

  /** Derives companion pieces for other scenes from one score. */
  createBgmVariations(root: string, request: unknown) {
    return this.#bench.unfinished.track(this.#createBgmVariations(root, request));
  }

  async #createBgmVariations(root: string, request: unknown) {
    const given = fieldsOf(request);
    const { bgmPresets } = await this.#bench.core();
    const id = safeId(given.id, "");
    // A score in the request wins over the stored one; the id is used only when no score was sent.
    const stored =
      id && !isFields(given.spec)
        ? fieldsOf(parseJson(await readFile(path.join(musicFolder(root), `${id}.json`), "utf8"))).spec
        : given.spec;
    // Also reached for pieces from addFinished, whose stored spec is null.
    if (!isFields(stored)) throw new Error("缺少源 BGM 编曲");
    const base = stored as unknown as BgmSpec;
    const stamp = randomHex(6);
    // One stamp marks the whole suite, so another run from the same source doesn't overwrite it.
    // The ids must still differ after the cut to 48 characters, because files and records are
    // keyed by them.
    const variants = bgmPresets.createBgmSuiteVariations(base).map((variant) => ({
      ...variant,
      id: `${safeId(variant.id, "bgm-var").slice(0, 48)}-${stamp}`,
    }));
    const { engines } = this.#bench;
    // Seeds follow the position: 11 for the first piece, 12 for the second, and so on.
    const render = (order: readonly ScoreToRender[]) =>
      engines.renderMusic(order.map((piece, index) => ({ ...piece, seed: index + 11 })));
    const variations = await this.#renderBatch(root, variants, render, (variant, analysis) => ({
      category: variant.category || "游戏配乐",
      tags: normalizeTagList([...(variant.tags ?? []), "变奏套件"]),
      summary: `由「${base.name || "原曲"}」衍生的配套场景变奏版本`,
      key: variant.key || analysis.key || "C大调",
      loop: variant.loop !== false,
      masterStyle: variant.masterStyle || "clear",
      builtin: false,
      favorite: false,
    }));
    return { ok: true, variations: [...variations.values()].map(answered) };
  }

  /** Renders scores into the library; those that get no analysis are left out. */
  #renderBatch(
    root: string,
    specs: readonly BgmSpec[],
    render: (order: readonly ScoreToRender[]) => Promise<ReadonlyMap<string, SoundAnalysis>>,
    about: (spec: BgmSpec, analysis: SoundAnalysis) => Partial<BgmRecord>,
  ): Promise<ReadonlyMap<string, BgmRecord>> {
    return Workplace.use(root, async (place) => {
      // Everything is rendered in one call, and the answers are matched to their scores by id
      // instead of by order.
      const analyses = await render(specs.map((spec) => ({ spec, out: place.path(`${spec.id}.wav`) })));
      const records = new Map<string, BgmRecord>();
      // Pieces are stored one after another. If one fails, those before it remain in the library.
      for (const spec of specs) {
        const analysis = analyses.get(spec.id);
        if (analysis)
          records.set(spec.id, await this.#store(root, place, spec, analysis, about(spec, analysis)));
      }
      return records;
    });
  }

  /** Renders the built-in pieces that an account lacks or has from an older version of the core. */
  ensureBuiltinBgm(root: string): Promise<void> {
    // Resolving first gives different spellings of the same folder one key.
    const place = path.resolve(root);
    return this.#bgmInitPromises.share(place, () => this.#bench.unfinished.track(this.#build(place)));
  }

  async #build(root: string): Promise<void> {
    const { BUILTIN_BGM_PRESETS: presets, BGM_PRESET_VERSION: version } = (await this.#bench.core())
      .bgmPresets;
    const stale: BgmSpec[] = [];
    for (const preset of presets) {
      const file = path.join(musicFolder(root), preset.id);
      // A failed read counts as no record, which leads to a new render.
      const text = await readFile(`${file}.json`, "utf8").catch(() => undefined);
      const record = text === undefined ? undefined : quietly(text);
      // The version must match exactly and the analysis must show a positive length. A record of
      // the right version without an analysis counts as 0 seconds and is rendered again.
      const isReady = record?.presetVersion === version && (record?.analysis?.durationSec ?? 0) > 0;
      if (!isReady || !(await fileExists(`${file}.wav`))) stale.push(preset);
    }
    if (stale.length === 0) return;
    // Sits beside the account folder: for /data/one it is /data/built-in-music, so accounts with
    // the same parent use the same folder.
    const shared = new SharedMusic(path.join(path.dirname(root), "built-in-music"), this.#bench.engines);
    const render = (order: readonly ScoreToRender[]) => shared.render(order, presets);
    // The presetVersion stored here is what the readiness check above compares on the next build.
    const made = await this.#renderBatch(root, stale, render, (preset) => ({
      tags: preset.tags ?? ["BGM", "无缝循环"],
      summary: preset.summary ?? "",
      loop: preset.loop !== false,
      masterStyle: preset.masterStyle || "clear",
      builtin: true,
      presetVersion: version,
    }));
    // #renderBatch leaves out pieces without an analysis silently, so the gap is turned into an
    // error here. Pieces already stored stay.
    const missing = stale.find(({ id }) => !made.has(id));
    if (missing) throw new Error(`预置 BGM 渲染缺失: ${missing.id}`);
  }
}

/**
 * Broken JSON gives undefined, so one damaged record leads to a new render instead of stopping the
 * build.
 */
const quietly = (text: string): BgmRecord | undefined => {
  try {
    return recordIn(parseJson(text));
  } catch {
    return undefined;
  }
};

function idOf(value: unknown): string {
  const id = safeId(value, "");
  if (!id) throw new Error("缺少 BGM 编号");
  return id;
}

/**
 * Fills each gap from the next best source. A bpm of 0 in the record with 96 in the score gives
 * 96; with neither it gives 104. A missing loop counts as true, whereas builtin and favorite must
 * be exactly true.
 */
function listed(record: BgmRecord): ListedBgm {
  const { spec, analysis } = record;
  return {
    id: record.id,
    name: textOf(record.name) || record.id,
    category: textOf(record.category) || "游戏配乐",
    tags: normalizeTagList(record.tags ?? ["BGM"]),
    summary: record.summary || "",
    bpm: record.bpm || spec?.bpm || 104,
    key: record.key || spec?.key || analysis?.key || "C大调",
    bars: record.bars || spec?.bars || 8,
    loop: record.loop !== false,
    masterStyle: record.masterStyle || spec?.masterStyle || "clear",
    builtin: record.builtin === true,
    favorite: record.favorite === true,
    updatedAt: Number(record.updatedAt) || 0,
    trackCount: spec?.tracks?.length ?? 0,
    source: record.source || "local",
    apimartTaskId: record.apimartTaskId || "",
    apimartStyle: record.apimartStyle || "",
    apimartPrompt: record.apimartPrompt || "",
    refSummary: record.refSummary ?? null,
    analysis: analysis ?? null,
    spec: spec ?? null,
    ...links(record),
  };
}
