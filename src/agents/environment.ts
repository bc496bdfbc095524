/*
 * Finds a Python that can import PIL and numpy, or installs one, and keeps its path in a settings
 * file. A preparation loads the settings, tries the path it has, and turns to the manifest, the
 * download and `installPackage` when that fails. Whatever the path's origin, it is saved only
 * after the program has run and printed the ready mark.
 */
import { readFile } from "node:fs/promises";
import path from "node:path";
import { missingIs } from "../common/error-message.ts";
import { type Fields, fieldsOf, listOf, textOf } from "../common/fields.ts";
import { ordinaryFolder } from "../common/ordinary-path.ts";
import { parseJson } from "../common/parse-json.ts";
import { runProcess } from "../common/run-process.ts";
import { save } from "../common/save.ts";
import { isSha256 } from "../common/sha256.ts";
import { singleFlight } from "../common/single-flight.ts";
import { installPackage, type PackageEntry } from "./install-package.ts";

/** How the environment reaches the maker's server and the user. */
export interface EnvironmentProviders {
  readonly effectsOnly: true;
  /**
   * Unknown, because `pythonEntry` checks the form of what comes.
   */
  readonly manifest: () => Promise<unknown>;
  readonly download: (endpoint: string, bytes: number) => Promise<Uint8Array>;
  readonly progress: (text: string) => void;
}

export interface EffectsTools {
  readonly python: string;
  readonly requiresGodot: false;
  readonly requiresGlobalSkills: false;
}

/**
 * Compared with the manifest's `url` and also what is downloaded, so a manifest can't point
 * elsewhere.
 */
const PYTHON = "/api/v1/environment/packages/python";
const READY = "TOVIK_IMAGE_PROCESSING_READY";

/** The tools that workshops get from the maker as packages, where this machine has none. */
export class Environment {
  readonly #directory: string;
  readonly #providers: EnvironmentProviders;
  /**
   * Fields as read or last saved; those other than `python` are carried along on saving.
   */
  #paths: Fields = {};

  constructor(directory: string, providers: EnvironmentProviders) {
    this.#directory = directory;
    this.#providers = providers;
  }

  get #settings(): string {
    return path.join(this.#directory, "environment-settings.json");
  }

  /** Reads where the tools lie. */
  async load(): Promise<Fields> {
    const text = await readFile(this.#settings, "utf8").catch(missingIs(undefined));
    if (text !== undefined) this.#paths = fieldsOf(parseJson(text));
    return this.#paths;
  }

  /** Answers a Python that works with pictures, installed when there is none. Callers share one preparation. */
  readonly prepareEffects: () => Promise<EffectsTools> = singleFlight(async () => {
    await this.load();
    // One candidate is tried: the saved path, or the variable when none is saved.
    let python = textOf(this.#paths.python) || process.env.TOVIK_PYTHON_EXE || "";
    if (!(await worksWithPictures(python))) {
      python = await this.#installPython();
      // A package can unpack well and still not run here. Throwing now leaves the settings as they
      // were.
      if (!(await worksWithPictures(python)))
        throw new Error("素材处理环境校验失败，暂未开始生成，请重新配置");
    }
    this.#paths = { ...this.#paths, python };
    await ordinaryFolder(this.#directory, "环境目录不能包含链接");
    await save(this.#settings, this.#paths);
    return { python, requiresGodot: false, requiresGlobalSkills: false };
  });

  async #installPython(): Promise<string> {
    const entry = pythonEntry(await this.#providers.manifest());
    if (!entry) throw new Error("服务器素材处理环境包尚未就绪，无法开始制作");
    this.#providers.progress("正在准备特效素材处理环境…");
    const bytes = await this.#providers.download(PYTHON, entry.bytes);
    const folder = await installPackage(path.join(this.#directory, "environment"), entry, bytes);
    return path.join(folder, "python.exe");
  }
}

function pythonEntry(manifest: unknown): PackageEntry | undefined {
  const { schema, platform, packages } = fieldsOf(manifest);
  const entry = listOf(packages)
    .map(fieldsOf)
    .find(({ id }) => id === "python");
  // A missing entry fails at the `url` too, so below this line there is one.
  if (schema !== 1 || platform !== "win32-x64" || entry?.url !== PYTHON) return;
  const { bytes, sha256 } = entry;
  // From 1 byte to 300 MiB, both included; the number goes on to the download.
  if (!Number.isSafeInteger(bytes) || Number(bytes) < 1 || Number(bytes) > 300 * 1024 * 1024) return;
  if (!isSha256(sha256)) return;
  return { id: "python", version: textOf(entry.version), bytes: Number(bytes), sha256 };
}

async function worksWithPictures(python: string): Promise<boolean> {
  if (!python) return false;
  // With `-I` Python ignores its environment variables and the user's own packages. The mark is
  // printed after the imports, so a missing package means no mark.
  const output = await executable(python, ["-I", "-c", `import PIL, numpy; print("${READY}")`]);
  return output?.includes(READY) ?? false;
}

/** Runs a tool without a shell and answers what it said, when it ended well within 15 seconds. */
export async function executable(program: string, args: readonly string[]): Promise<string | undefined> {
  let output = "";
  const run = await runProcess(program, args, {
    timeoutMs: 15_000,
    onOutput: (text) => (output += text),
  });
  // A good run that says nothing answers an empty text, not undefined.
  return run.ended === "exited" && run.code === 0 ? output.trim() : undefined;
}
