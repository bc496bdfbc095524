/*
 * Searches for a Python 3.9 or newer with numpy and scipy by running a small script in one
 * candidate after another. The candidates come in order of preference, and the script's marked
 * JSON line is parsed into a report, from which the result and its display items are built. A
 * probe that fails, times out or prints no usable report just moves the search on to the next
 * candidate. The search may stop early, so the order of the candidates decides both the answer and
 * how many processes are started.
 */
import { existsSync } from "node:fs";
import { readdir } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { fieldsOf, textOf, type Fields } from "../common/fields.ts";
import { isInside } from "../common/ordinary-path.ts";
import { inUtf8 } from "../common/python-command.ts";
import { runProcess } from "../common/run-process.ts";
import { isProgram } from "./program-file.ts";
import type { PythonEnvItem, PythonEnvState, PythonPackages } from "./contract.ts";

export const PYTHON_EMBED_VERSION = "3.12.8";
/**
 * The order here is the order in which missing packages are named. A new name also has to be added
 * to the probe script, parseProbeOutput, buildItems and NOTHING_FOUND, which spell the packages
 * out themselves.
 */
export const REQUIRED_PACKAGES = ["numpy", "scipy"] as const;
/**
 * Compared after the major version is known to be 3. The texts that say "Python 3.9+" are written
 * out separately and have to change with it.
 */
const MIN_PYTHON_MINOR = 9;
/**
 * Applies to one interpreter. They are probed in turn, so three that hang can hold the search up
 * for 27 seconds.
 */
const PROBE_TIMEOUT_MS = 9000;

/** Sources of interpreters that were chosen for the client. */
const CHOSEN: ReadonlySet<string> = new Set(["managed", "saved", "env"]);

/** An interpreter to look at. */
export interface Candidate {
  readonly command: string;
  readonly prefixArgs: readonly string[];
  readonly source: "managed" | "saved" | "env" | "system" | "path" | "launcher";
}

/** Answers what the probe script printed; rejects when the interpreter can't run it. */
export type ProbeExec = (candidate: Candidate, env: NodeJS.ProcessEnv) => Promise<string>;

/**
 * Given candidates replace the collected ones, and savedPath then has no effect; dataDir still
 * decides whether the result counts as managed, and env still goes to the probe.
 */
export interface DiscoverOptions {
  readonly dataDir?: string | undefined;
  readonly savedPath?: string | undefined;
  readonly env?: NodeJS.ProcessEnv | undefined;
  readonly probeExec?: ProbeExec | undefined;
  readonly candidates?: readonly Candidate[] | undefined;
}

/** What a search for Python finds out. */
export type PythonDiscovery = Pick<
  Required<PythonEnvState>,
  | "checked"
  | "ready"
  | "pythonReady"
  | "packagesReady"
  | "managed"
  | "executable"
  | "version"
  | "packages"
  | "missingPackages"
  | "missing"
  | "items"
>;

/** Where the client keeps an interpreter of its own. */
export const managedPythonDir = (dataDir: string = tmpdir()): string => path.join(dataDir, "python-runtime");

/**
 * Goes by the machine it runs on, not by the platform handed to collectCandidates.
 */
export const managedPythonExe = (dataDir?: string): string =>
  path.join(managedPythonDir(dataDir), process.platform === "win32" ? "python.exe" : "python3");

/** Finds the first interpreter that has everything, else the first that only lacks packages. Among those that nobody
 * chose for the client, one that also works with pictures goes first. */
export async function discoverPythonEnv(options: DiscoverOptions = {}): Promise<PythonDiscovery> {
  const { dataDir, env = process.env, probeExec = defaultProbeExec } = options;
  let ready: PythonDiscovery | undefined;
  let partial: PythonDiscovery | undefined;
  for (const candidate of options.candidates ?? (await collectCandidates(options))) {
    const report = parseProbeOutput(await probeExec(candidate, env).catch(() => ""));
    if (!report) continue;
    // The interpreter's own path is preferred, because a command such as "py" doesn't tell which
    // Python answered.
    const executable = report.executable || candidate.command;
    const found = describe(report.packages, {
      executable,
      version: report.version,
      managed: isInside(path.resolve(managedPythonDir(dataDir)), path.resolve(executable)),
    });
    // Ends the search early for a complete interpreter that has Pillow or was chosen. A complete
    // "system" one without Pillow is kept while the rest are tried, and wins if none of them ends
    // the search. A chosen one that lacks scipy is merely partial, so a later complete one beats
    // it.
    if (found.ready && (report.pillow || CHOSEN.has(candidate.source))) return found;
    if (found.ready) ready ??= found;
    else partial ??= found;
  }
  return ready ?? partial ?? NOTHING_FOUND;
}

/**
 * Built while the module loads, so it has to stay below REQUIRED_PACKAGES, which describe reads.
 * Fruitless searches share this one object, so a change made to it would show in later results.
 */
export const NOTHING_FOUND: PythonDiscovery = describe({ numpy: null, scipy: null });

function describe(
  packages: PythonPackages,
  python?: { readonly executable: string; readonly version: string; readonly managed: boolean },
): PythonDiscovery {
  const missingPackages = REQUIRED_PACKAGES.filter((name) => !packages[name]);
  const packagesReady = python !== undefined && missingPackages.length === 0;
  return {
    checked: true,
    ready: packagesReady,
    pythonReady: python !== undefined,
    packagesReady,
    managed: python?.managed ?? false,
    executable: python?.executable ?? "",
    version: python?.version ?? "",
    packages,
    missingPackages,
    missing: [...(python ? [] : ["Python 3.9+"]), ...missingPackages],
    items: buildItems(python?.version, packages),
  };
}

function buildItems(version: string | undefined, packages: PythonPackages): PythonEnvItem[] {
  // One text gives both status and detail: if it is null, undefined or empty, the item is missing
  // and shows the other text.
  const item = (
    id: PythonEnvItem["id"],
    name: string,
    ready: string | null | undefined,
    missing: string,
  ): PythonEnvItem => ({ id, name, status: ready ? "ready" : "missing", detail: ready || missing });
  const installed = (found: string | null) => found && `已安装 v${found}`;
  return [
    item(
      "python",
      "Python 3.9+ 运行环境",
      version && `已安装 Python ${version}`,
      "未检测到可用的 Python 3.9+（音频工坊渲染与音乐引擎必需）",
    ),
    item("numpy", "NumPy 音频计算库", installed(packages.numpy), "未安装（音频合成与波形分析必需）"),
    item("scipy", "SciPy 信号处理库", installed(packages.scipy), "未安装（音效滤波、解码与空间混响必需）"),
  ];
}

/** Every interpreter worth a look, the client's own first; one named by two sources is looked at once. */
export async function collectCandidates(
  { dataDir, savedPath, env = process.env }: DiscoverOptions,
  platform: NodeJS.Platform = process.platform,
): Promise<Candidate[]> {
  const windows = platform === "win32";
  const found = new Map<string, Candidate>();
  const add = (source: Candidate["source"], given: string | undefined, ...prefixArgs: string[]) => {
    const command = given?.trim();
    if (!command) return;
    // Windows paths are compared without regard to case. The arguments are part of the key, so "py
    // -3" differs from plain "py". The first source to name a command keeps it, and the Map
    // preserves the order of adding.
    const key = [windows ? command.toLowerCase() : command, ...prefixArgs].join(" ");
    if (!found.has(key)) found.set(key, { command, prefixArgs, source });
  };
  const managed = managedPythonExe(dataDir);
  if (dataDir && existsSync(managed)) add("managed", managed);
  if (savedPath && existsSync(savedPath)) add("saved", savedPath);
  // Unlike the two paths above, this one isn't checked for existence; a wrong value fails in the
  // probe and is passed over.
  add("env", env.TOVIK_PYTHON_EXE);
  if (!windows) {
    add("path", "python3");
    add("path", "python");
    return [...found.values()];
  }
  const local = env.LOCALAPPDATA;
  // The folders are read at the same time, yet the results keep the order of this list, whichever
  // read ends first.
  const scans = await Promise.all([
    local ? listSubdirPythons(path.join(local, "Programs", "Python"), "python3") : [],
    local ? listSubdirPythons(path.join(local, "Python"), "pythoncore-") : [],
    listSubdirPythons(env.ProgramFiles || "C:\\Program Files", "python3"),
    listSubdirPythons("C:\\", "python3"),
  ]);
  for (const program of scans.flat()) add("system", program);
  add("path", "python");
  add("launcher", "py", "-3");
  return [...found.values()];
}

async function listSubdirPythons(folder: string, prefix: string): Promise<string[]> {
  const names = await readdir(folder).catch(() => []);
  // Names are lowercased but the prefix isn't, so callers must pass it in lower case.
  return names
    .filter((name) => name.toLowerCase().startsWith(prefix))
    .map((name) => path.join(folder, name, "python.exe"))
    .filter(isProgram)
    .sort()
    .reverse();
}

const MARKER = "TOVIK_PY_PROBE:";
/**
 * BaseException also covers an import that tries to exit, so one broken package doesn't cost the
 * whole report. A package without a version yields "ok", which counts as installed. Paths are
 * printed unescaped, which is why the interpreter is started with "-X utf8".
 */
const PROBE_SCRIPT = `import sys, json
packages = {}
for name in ("numpy", "scipy", "PIL"):
    try:
        packages[name] = str(getattr(__import__(name), "__version__", "ok"))
    except BaseException:
        packages[name] = None
v = sys.version_info
print("${MARKER}" + json.dumps({"executable": sys.executable, "major": v[0], "minor": v[1], "micro": v[2], "version": "%d.%d.%d" % v[:3], "packages": packages}, ensure_ascii=False))`;

async function defaultProbeExec({ command, prefixArgs }: Candidate, env: NodeJS.ProcessEnv): Promise<string> {
  const run = await runProcess(command, [...prefixArgs, "-X", "utf8", "-c", PROBE_SCRIPT], {
    env: inUtf8(env),
    timeoutMs: PROBE_TIMEOUT_MS,
    atMost: 256 * 1024,
  });
  // Output of a run that was cut short or failed is dropped, even if it already holds a report.
  return run.ended === "exited" && run.code === 0 ? run.stdout : "";
}

interface ProbeReport {
  readonly executable: string;
  readonly version: string;
  readonly packages: PythonPackages;
  /** Whether it works with pictures. */
  readonly pillow: boolean;
}

/**
 * The first line with a numeric major and minor version decides. Lines without the marker or with
 * broken JSON become empty objects and are skipped, while a report of 3.8 ends the reading with no
 * result.
 */
function parseProbeOutput(output: string): ProbeReport | undefined {
  for (const line of output.split(/\r?\n/)) {
    const at = line.indexOf(MARKER);
    // Words before the marker are cut off, but what follows it must be pure JSON up to the end of
    // the line.
    const report = at < 0 ? {} : parseObject(line.slice(at + MARKER.length));
    if (typeof report.major !== "number" || typeof report.minor !== "number") continue;
    if (report.major !== 3 || report.minor < MIN_PYTHON_MINOR) return;
    const packages = fieldsOf(report.packages);
    const version = (name: string) => textOf(packages[name]) || null;
    return {
      executable: textOf(report.executable),
      version: textOf(report.version),
      packages: { numpy: version("numpy"), scipy: version("scipy") },
      pillow: version("PIL") !== null,
    };
  }
  return undefined;
}

function parseObject(json: string): Fields {
  try {
    return fieldsOf(JSON.parse(json));
  } catch {
    return {};
  }
}
