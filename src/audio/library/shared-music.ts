import { copyFile, readdir, readFile, rm } from "node:fs/promises";
import path from "node:path";
import { ensureFolder } from "../../common/ensure-folder.ts";
import { parseJson } from "../../common/parse-json.ts";
import { save } from "../../common/save.ts";
import { sha256 } from "../../common/sha256.ts";
import type { BgmSpec, SoundAnalysis } from "../contract.ts";
import { analysisOf, type AudioEngines, type ScoreToRender } from "../engines.ts";
import { placeCopy } from "./place-copy.ts";

/** The music that every account gets. It is rendered once on a machine; the next accounts get copies. */
export class SharedMusic {
  readonly #folder: string;
  readonly #engines: AudioEngines;

  constructor(folder: string, engines: AudioEngines) {
    this.#folder = folder;
    this.#engines = engines;
  }

  /** Answers like the engine: the analyses by the ids of the scores, whose files lie where the order wants them.
   * `scores` are all that accounts get today; others are dropped. */
  async render(
    order: readonly ScoreToRender[],
    scores: readonly BgmSpec[],
  ): Promise<ReadonlyMap<string, SoundAnalysis>> {
    const engine = await this.#engines.musicVersion();
    const nameOf = (score: BgmSpec) => sha256(JSON.stringify([engine, score]));
    const analyses = new Map<string, SoundAnalysis>();
    for (const { spec, out } of order) {
      const analysis = await this.#copy(nameOf(spec), out);
      if (analysis) analyses.set(spec.id, analysis);
    }
    const missing = order.filter(({ spec }) => !analyses.has(spec.id));
    if (missing.length === 0) return analyses;
    const rendered = await this.#engines.renderMusic(missing.map((piece) => ({ ...piece, seed: 0 })));
    try {
      await this.#dropAllBut(new Set(scores.map(nameOf)));
      for (const { spec, out } of missing) await this.#keep(nameOf(spec), out, rendered.get(spec.id));
    } catch {
      // Without its copies the next account waits as long as this one did.
    }
    return new Map([...analyses, ...rendered]);
  }

  #file(name: string): string {
    return path.join(this.#folder, name);
  }

  async #copy(name: string, out: string): Promise<SoundAnalysis | undefined> {
    try {
      const analysis = analysisOf(parseJson(await readFile(this.#file(`${name}.json`), "utf8")));
      if (analysis) await copyFile(this.#file(`${name}.wav`), out);
      return analysis;
    } catch {
      return undefined;
    }
  }

  async #keep(name: string, audio: string, analysis: SoundAnalysis | undefined): Promise<void> {
    if (!analysis) return;
    await placeCopy(audio, this.#file(`${name}.wav`));
    await save(this.#file(`${name}.json`), { analysis }); // last: it says that the audio is whole
  }

  async #dropAllBut(names: ReadonlySet<string>): Promise<void> {
    await ensureFolder(this.#folder);
    for (const file of await readdir(this.#folder))
      if (!names.has(path.parse(file).name)) await rm(this.#file(file), { force: true });
  }
}
