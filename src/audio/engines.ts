import { randomUUID } from "node:crypto";
import { readdir, readFile, rename, rm } from "node:fs/promises";
import path from "node:path";
import { clearLeftovers } from "../common/clear-leftovers.ts";
import { ensureFolder } from "../common/ensure-folder.ts";
import { fieldsOf, listOf, textOf, type Fields } from "../common/fields.ts";
import { fileExists } from "../common/file-exists.ts";
import { inUtf8 } from "../common/python-command.ts";
import { retryPhysical } from "../common/retry-physical.ts";
import { runProcess } from "../common/run-process.ts";
import { flushFiles } from "../common/save.ts";
import { sha256 } from "../common/sha256.ts";
import { RunningWork } from "../hosting/running-work.ts";
import type { BgmSpec, MasteringParams, SoundAnalysis, SoundRecipe } from "./contract.ts";

/** What tells the two apart; their failures read alike but for the name. */
const ENGINES = {
  audio: {
    script: "audio-engine.py",
    slow: "音频渲染超时",
    name: "音频引擎",
    limitMs: 45_000,
  },
  music: {
    script: "music-engine.py",
    slow: "音乐与模板引擎处理超时",
    name: "音乐与模板引擎",
    limitMs: 90_000,
  },
} as const;

/** The chain that changes nothing: it decodes a file and writes it as WAV. */
export const NEUTRAL_CHAIN = {
  lowShelfDb: 0,
  midPeakDb: 0,
  highShelfDb: 0,
  thresholdDb: -1,
  ratio: 1,
  monoBass: false,
  stereoWidth: 1,
} satisfies Partial<MasteringParams>;

export interface EngineOptions {
  readonly libraryRoot: string;
  /** The interpreter, asked at every run: the user may have installed a better one meanwhile. */
  python(): string;
  /** Answers the path of a script of the core bundle, written where it can run. */
  stage(script: string): Promise<string>;
}

export interface ScoreToRender {
  readonly spec: BgmSpec;
  /** The file that it is rendered to. */
  readonly out: string;
}

/** Runs the two Python engines, each time as a process of its own that takes JSON and answers one JSON object. */
export class AudioEngines {
  /** The runs in progress: while there is one, the workshop is busy. */
  readonly activeRenders = new RunningWork();
  readonly #options: EngineOptions;

  constructor(options: EngineOptions) {
    this.#options = options;
  }

  runEngine(args: readonly string[], input?: unknown, limitMs?: number): Promise<Fields> {
    return this.activeRenders.track(this.#run("audio", args, input, limitMs));
  }

  runMusicEngine(args: readonly string[], input?: unknown, limitMs?: number): Promise<Fields> {
    return this.activeRenders.track(this.#run("music", args, input, limitMs));
  }

  /** Renders scores in one run and answers their analyses by id; what the engine's answer lacks is missing here too. */
  async renderMusic(
    order: readonly (ScoreToRender & { readonly seed: number })[],
  ): Promise<ReadonlyMap<string, SoundAnalysis>> {
    return analysesById(await this.runMusicEngine(["render-bgm-batch"], order, 120_000));
  }

  /** Another one means that a score may sound different now. */
  async musicVersion(): Promise<string> {
    const folder = path.dirname(await this.#options.stage(ENGINES.music.script));
    const scripts = (await readdir(folder)).filter((name) => name.endsWith(".py")).sort();
    const texts = scripts.map((name) => readFile(path.join(folder, name), "utf8"));
    return sha256(JSON.stringify([scripts, await Promise.all(texts)]));
  }

  async #run(
    kind: keyof typeof ENGINES,
    args: readonly string[],
    input: unknown,
    limitMs: number = ENGINES[kind].limitMs,
  ): Promise<Fields> {
    const { script, slow, name } = ENGINES[kind];
    const staged = await this.#options.stage(script);
    const run = await runProcess(this.#options.python(), ["-X", "utf8", staged, ...args], {
      env: inUtf8({ ...process.env, TOVIK_AUDIO_LIBRARY_ROOT: this.#options.libraryRoot }),
      timeoutMs: limitMs,
      ...(input !== undefined && { input: JSON.stringify(input) }),
    });
    if (run.ended === "not started") throw new Error(`无法启动${name}：${run.error.message}`);
    if (run.ended !== "exited") throw new Error(slow);
    const [answer, complaint] = [run.stdout.trim(), run.stderr.trim()];
    if (run.code !== 0)
      throw new Error(
        textOf(fieldsOf(parsed(complaint)).error) || complaint || answer || `${name}退出 (${run.code})`,
      );
    const result = parsed(answer);
    if (result === undefined) throw new Error(`${name}返回格式异常`);
    return fieldsOf(result);
  }

  /** The options that name the sample libraries: the shipped one, and the account's own once it has an index. */
  async libraries(root: string): Promise<string[]> {
    const own = path.join(root, "custom-samples");
    const options = ["--library", this.#options.libraryRoot];
    return (await fileExists(path.join(own, "index.json"))) ? [...options, "--library", own] : options;
  }

  /** Renders one recipe; the files are there when it answers. */
  async renderToFile(
    root: string,
    recipe: SoundRecipe,
    outWav: string,
    { outOgg = "", seed = 0 }: { readonly outOgg?: string; readonly seed?: number } = {},
  ): Promise<SoundAnalysis | undefined> {
    const args = ["render", "--recipe", "-", "--out", outWav, "--seed", String(seed)];
    args.push(...(await this.libraries(root)), ...(outOgg ? ["--ogg", outOgg] : []));
    return analysisOf(await this.runEngine(args, recipe));
  }
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** The analysis in an engine's answer, in one entry of a batch's, or in a stored record. */
export const analysisOf = (answer: unknown, field = "analysis"): SoundAnalysis | undefined => {
  const { [field]: analysis } = fieldsOf(answer);
  const { durationSec, waveform = [] } = fieldsOf(analysis);
  return typeof durationSec === "number" && Array.isArray(waveform) ? (analysis as SoundAnalysis) : undefined;
};

/** The analyses of a batch by the id of what was rendered. */
export const analysesById = (answer: Fields): ReadonlyMap<string, SoundAnalysis> =>
  new Map(
    listOf(answer.items).flatMap((item) => {
      const analysis = analysisOf(item);
      return analysis ? [[textOf(fieldsOf(item).id), analysis] as const] : [];
    }),
  );

/** A folder of an account in which audio is made, so that a render that fails or is killed spoils nothing. What is
 * finished moves to its place in one step. */
export class Workplace {
  readonly #folder: string;

  private constructor(folder: string) {
    this.#folder = folder;
  }

  static async use<T>(root: string, work: (place: Workplace) => Promise<T>): Promise<T> {
    const folder = path.join(root, "rendering", randomUUID());
    await ensureFolder(folder);
    try {
      return await work(new Workplace(folder));
    } finally {
      await rm(folder, { recursive: true, force: true }).catch(() => undefined); // a later start clears it
    }
  }

  /** Removes what earlier processes left behind. */
  static clear(root: string): Promise<void> {
    return clearLeftovers(path.join(root, "rendering"), /./);
  }

  path(name: string): string {
    return path.join(this.#folder, name);
  }

  async moveTo(folder: string, name: string): Promise<void> {
    await ensureFolder(folder);
    await flushFiles(this.path(name)); // the engine leaves that to the system
    await retryPhysical(() => rename(this.path(name), path.join(folder, name)));
  }
}
