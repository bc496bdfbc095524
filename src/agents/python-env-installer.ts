import { mkdir, rename, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { background } from "../common/background.ts";
import { formatBytes } from "../common/model/format-bytes.ts";
import { errorMessage } from "../common/error-message.ts";
import { failureText } from "../common/failure-text.ts";
import { inUtf8 } from "../common/python-command.ts";
import { runProcess } from "../common/run-process.ts";
import { PATIENT, retryPhysical } from "../common/retry-physical.ts";
import { singleFlight } from "../common/single-flight.ts";
import { runChild } from "./child-step.ts";
import type { PythonEnvState } from "./contract.ts";
import { checkDigest, defaultDownloadFile, type DownloadFile, type Source } from "./download.ts";
import { enableEmbedSitePackages } from "./embed-site-packages.ts";
import { installSources } from "./install-sources.ts";
import { powershell } from "./powershell.ts";
import { PublishedState } from "./published-state.ts";
import {
  discoverPythonEnv,
  managedPythonDir,
  managedPythonExe,
  NOTHING_FOUND,
  type ProbeExec,
  PYTHON_EMBED_VERSION,
  type PythonDiscovery,
  REQUIRED_PACKAGES,
} from "./python-env.ts";

export interface PythonEnvInstallerOptions {
  readonly dataDir?: string;
  readonly getSavedPath?: () => string;
  readonly savedPath?: string;
  readonly onState?: (state: PythonEnvState) => void;
  readonly env?: NodeJS.ProcessEnv;
  readonly discover?: typeof discoverPythonEnv;
  readonly probeExec?: ProbeExec;
  readonly downloadFile?: DownloadFile;
  readonly extractZip?: (archive: string, folder: string, signal: AbortSignal) => Promise<void>;
  readonly spawnProcess?: typeof runProcess;
  readonly timeoutMs?: number;
  readonly python?: Source;
  readonly getPip?: Source;
  readonly pipMirrors?: readonly PipMirror[];
}

interface PipMirror {
  readonly name: string;
  readonly url: string;
}

/** The interpreter that gets the packages. */
interface Target {
  readonly python: string;
  readonly managed: boolean;
}

const PIP_INDEX_MIRRORS: readonly PipMirror[] = [
  { name: "清华镜像源", url: "https://pypi.tuna.tsinghua.edu.cn/simple" },
  { name: "官方 PyPI 源", url: "https://pypi.org/simple" },
];
const CMD_TIMEOUT_MS = 420_000;
const MAX_LOG_CHARS = 18_000;
const RUNTIME = `Python ${PYTHON_EMBED_VERSION} 运行包`;
const BOOTSTRAP = "pip 引导脚本";

/** Finds the Python that sounds, music and pictures need, and installs what is missing of it. */
export class PythonEnvInstaller {
  readonly #options: PythonEnvInstallerOptions;
  readonly #state: PublishedState<PythonEnvState>;
  /** The install run that is under way: its signal ends whatever it is doing. */
  #run: AbortController | undefined;
  #extras: AbortController | undefined;

  constructor(options: PythonEnvInstallerOptions = {}) {
    this.#options = options;
    this.#state = new PublishedState<PythonEnvState>(
      {
        target: "python",
        checked: false,
        ready: false,
        pythonReady: false,
        packagesReady: false,
        managed: false,
        phase: "idle",
        message: "正在等待环境依赖检测…",
        log: "",
        executable: "",
        version: "",
        missingPackages: NOTHING_FOUND.missingPackages,
        missing: NOTHING_FOUND.missing,
        items: NOTHING_FOUND.items,
        canCancel: false,
      },
      { logLength: MAX_LOG_CHARS, onState: options.onState },
    );
  }

  get state(): PythonEnvState {
    return this.#state.copy;
  }

  /** Whether an install run is under way. */
  get running(): boolean {
    return this.#run !== undefined;
  }

  /** Looks what this machine has. Callers share one look; during an installation they get its state. */
  async check(): Promise<PythonEnvState> {
    return this.#run ? this.state : this.#checking();
  }

  readonly #checking = singleFlight(async () => {
    this.#state.publish({
      phase: "checking",
      canCancel: false,
      message: "正在检测本机 Python 与音频计算依赖…",
    });
    const found = await this.#discover();
    if (this.#run) return this.state; // an installation has begun meanwhile and owns the state
    if (found.ready && found.managed) background("Completing extras", this.#completeExtras(found.executable));
    return this.#state.publish({
      ...found,
      phase: found.ready ? "done" : "missing",
      canCancel: false,
      message: checkMessage(found),
    });
  });

  /** Installs what is missing and answers how that ended. During a run it answers the state as it stands. */
  async start(): Promise<PythonEnvState> {
    if (this.#run) return this.state;
    const run = new AbortController();
    this.#run = run;
    this.#extras?.abort();
    try {
      await this.#runInstall(run.signal);
    } finally {
      this.#run = undefined;
    }
    return this.state;
  }

  /** Ends the installation with everything that it has started. Without one it changes nothing. */
  cancel(): PythonEnvState {
    this.#extras?.abort();
    if (!this.#run) return this.state;
    this.#run.abort();
    return this.#showCancelled();
  }

  #discover(savedPath?: string): Promise<PythonDiscovery> {
    const { discover = discoverPythonEnv, dataDir, env, probeExec, getSavedPath } = this.#options;
    const saved = savedPath ?? getSavedPath?.() ?? this.#options.savedPath ?? "";
    return discover({ dataDir, savedPath: saved, env, probeExec });
  }

  #showCancelled(): PythonEnvState {
    return this.#state.publish({
      phase: "cancelled",
      canCancel: false,
      message: "已取消安装环境依赖，可随时在底部状态栏点击重新安装。",
    });
  }

  async #runInstall(signal: AbortSignal): Promise<void> {
    this.#state.publish({
      phase: "checking",
      canCancel: false,
      message: "正在检测当前 Python 环境…",
      log: "",
    });
    const found = await this.#discover();
    if (found.ready) {
      const message = `环境依赖已就绪（Python ${found.version}），无需重复安装。`;
      this.#state.publish({ ...found, phase: "done", message });
      return;
    }
    const temporary = path.join(this.#options.dataDir ?? tmpdir(), "python-install-tmp");
    try {
      await mkdir(temporary, { recursive: true });
      const target = found.pythonReady
        ? await this.#preparePip(found, temporary, signal)
        : await this.#installManaged(found, temporary, signal);
      const missing = found.missingPackages.length > 0 ? found.missingPackages : REQUIRED_PACKAGES;
      await this.#installPackagesWithMirrors(target, missing, signal, (mirror) => {
        const message = `正在安装 ${missing.join("、")}（${mirror.name}）…`;
        this.#state.publish({ message });
      });
      await this.#verify(target);
    } catch (error) {
      if (signal.aborted) this.#showCancelled();
      else {
        const reason = errorMessage(error, "安装 Python 运行环境失败，请检查网络后重试。");
        this.#state.appendLog(`\n[错误] ${reason}\n`);
        const message = failureText(reason, "安装 Python 运行环境失败");
        this.#state.publish({ phase: "error", canCancel: false, message });
      }
    } finally {
      await rm(temporary, { recursive: true, force: true }).catch(() => {}); // a virus scanner may hold it
    }
  }

  async #verify(target: Target): Promise<void> {
    this.#state.publish({
      phase: "verifying",
      canCancel: false,
      message: "安装完成，正在验证 Python 与音频计算库…",
    });
    const found = await this.#discover(target.python);
    if (!found.ready) {
      const message = "安装流程已执行完成，但依赖验证仍未通过，请查看下方日志后重试。";
      this.#state.publish({ ...found, phase: "error", message });
      return;
    }
    const message = `Python ${found.version} 及音频计算依赖安装成功！音频工坊已可立即使用。`;
    this.#state.publish({ ...found, phase: "done", message });
    background("Installing extras", this.#addExtras({ python: found.executable, managed: found.managed }));
  }

  /** Pictures need Pillow, and packed sounds FFmpeg, which a package brings along: the client's own Python gets both.
   * Whether they come changes nothing in what was promised. */
  async #addExtras(target: Target): Promise<void> {
    const extras = new AbortController();
    this.#extras = extras;
    try {
      const packages = target.managed ? ["pillow", "imageio-ffmpeg"] : ["pillow"];
      await this.#installPackagesWithMirrors(target, packages, extras.signal, () => {});
    } catch (error) {
      if (!extras.signal.aborted) throw error;
    } finally {
      if (this.#extras === extras) this.#extras = undefined;
    }
  }

  /** Brings the extras that a sign-out or a bad network kept from coming: nobody is offered an installation for them. */
  async #completeExtras(python: string): Promise<void> {
    const { spawnProcess = runProcess } = this.#options;
    const script = "try:\n import PIL.Image, imageio_ffmpeg\nexcept BaseException:\n raise SystemExit(1)";
    const look = await spawnProcess(python, ["-c", script], { env: this.#env, timeoutMs: 30_000 });
    const isMissing = look.ended === "exited" && look.code === 1;
    if (isMissing && !this.#run && !this.#extras) await this.#addExtras({ python, managed: true });
  }

  /** Installs an interpreter of the client's own, with pip. */
  async #installManaged(found: PythonDiscovery, temporary: string, signal: AbortSignal): Promise<Target> {
    const { dataDir, python = installSources.python, getPip = installSources.getPip } = this.#options;
    const folder = managedPythonDir(dataDir);
    const staging = `${folder}-staging`;
    this.#state.publish({
      ...found,
      phase: "installing",
      canCancel: true,
      message: `正在下载独立 ${RUNTIME}…`,
      log: `[1/4] 准备在客户端独立目录安装 Python ${PYTHON_EMBED_VERSION}（无需管理员权限）\n目标目录：${folder}\n`,
    });
    const archive = path.join(temporary, `python-${PYTHON_EMBED_VERSION}-embed-amd64.zip`);
    await this.#downloadWithFallback(RUNTIME, python, archive, signal);
    signal.throwIfAborted();

    this.#state.appendLog("[2/4] 正在解压运行包并启用扩展包加载…\n");
    this.#state.publish({ message: `正在解压 ${RUNTIME}…` });
    await rm(staging, { recursive: true, force: true }).catch(() => {});
    await mkdir(staging, { recursive: true });
    await (this.#options.extractZip ?? this.#extractZip)(archive, staging, signal);
    await enableEmbedSitePackages(staging);
    await rm(folder, { recursive: true, force: true }).catch(() => {});
    await retryPhysical(() => rename(staging, folder), PATIENT);

    this.#state.appendLog("[3/4] 正在安装 pip 包管理器…\n");
    this.#state.publish({ message: `正在下载 ${BOOTSTRAP}…` });
    const script = path.join(temporary, "get-pip.py");
    await this.#downloadWithFallback(BOOTSTRAP, getPip, script, signal);
    const target = { python: managedPythonExe(dataDir), managed: true };
    await this.#firstThatWorks(this.#mirrors, "pip 安装失败", signal, ({ url }) =>
      this.#python(target, "安装 pip", [script, "--no-warn-script-location", "-i", url], signal),
    );
    this.#state.appendLog("[4/4] 正在安装音频计算依赖（numpy、scipy）…\n");
    return target;
  }

  /** Makes sure that the interpreter of this machine has pip. */
  async #preparePip(found: PythonDiscovery, temporary: string, signal: AbortSignal): Promise<Target> {
    const { version, executable, managed, missingPackages } = found;
    const target = { python: executable, managed };
    this.#state.publish({
      ...found,
      phase: "installing",
      canCancel: true,
      message: `已检测到 Python ${version}，正在补齐 ${missingPackages.join("、")}…`,
      log: `已检测到 Python ${version}（${executable}），开始安装缺失依赖：${missingPackages.join(", ")}\n`,
    });
    const works = async (label: string, ...args: string[]) => {
      try {
        await this.#child(label, executable, args, signal);
        return true;
      } catch {
        signal.throwIfAborted();
        return false; // its output stands in the log
      }
    };
    if (await works("检测 pip", "-m", "pip", "--version")) return target;
    this.#state.appendLog("当前 Python 未安装 pip，尝试自动引导 pip…\n");
    if (await works("引导 pip", "-m", "ensurepip", "--upgrade")) return target;
    const script = path.join(temporary, "get-pip.py");
    await this.#downloadWithFallback(
      BOOTSTRAP,
      this.#options.getPip ?? installSources.getPip,
      script,
      signal,
    );
    await this.#child("安装 pip", executable, [script, "--no-warn-script-location"], signal);
    return target;
  }

  async #installPackagesWithMirrors(
    target: Target,
    packages: readonly string[],
    signal: AbortSignal,
    announce: (mirror: PipMirror) => void,
  ): Promise<void> {
    const attempts = this.#mirrors.flatMap((mirror) =>
      (target.managed ? [[]] : [["--user"], []]).map((user) => ({ mirror, user })),
    );
    await this.#firstThatWorks(attempts, "安装依赖包失败", signal, ({ mirror, user }) => {
      announce(mirror);
      const options = ["--disable-pip-version-check", "--no-warn-script-location", ...user, "-i", mirror.url];
      const args = ["-m", "pip", "install", ...options, ...packages];
      return this.#python(target, `安装 ${packages.join(" / ")}`, args, signal);
    });
  }

  get #mirrors(): readonly PipMirror[] {
    return this.#options.pipMirrors ?? PIP_INDEX_MIRRORS;
  }

  /** Tries one way after the other. When none works, the last failure is the reason. */
  async #firstThatWorks<Way>(
    ways: readonly Way[],
    otherwise: string,
    signal: AbortSignal,
    attempt: (way: Way) => Promise<void>,
  ): Promise<void> {
    let last: unknown = new Error(otherwise);
    for (const way of ways) {
      signal.throwIfAborted();
      try {
        return await attempt(way);
      } catch (error) {
        signal.throwIfAborted();
        this.#state.appendLog(`  [回退] ${errorMessage(error)}\n`);
        last = error;
      }
    }
    throw last;
  }

  async #downloadWithFallback(
    label: string,
    source: Source,
    file: string,
    signal: AbortSignal,
  ): Promise<void> {
    const { downloadFile = defaultDownloadFile } = this.#options;
    let reason = "";
    for (const url of source.urls) {
      signal.throwIfAborted();
      this.#state.appendLog(`> 下载 ${label}: ${url}\n`);
      let told = -Infinity;
      const onProgress = (received: number, total: number) => {
        if (performance.now() - told < 250) return;
        told = performance.now();
        const share = Math.min(100, Math.round((received / total) * 100));
        const detail = total > 0 ? ` / ${formatBytes(total)} (${share}%)` : "";
        this.#state.publishSoon({ message: `正在下载 ${label}… ${formatBytes(received)}${detail}` });
      };
      try {
        await downloadFile(url, file, { signal, onProgress });
        return await checkDigest(file, source.sha256);
      } catch (error) {
        signal.throwIfAborted();
        reason = errorMessage(error, "");
        this.#state.appendLog(`  [回退] 下载失败（${reason}），尝试下一个镜像源…\n`);
      }
    }
    throw new Error(`下载 ${label} 失败：${reason || "网络连接异常"}`);
  }

  readonly #extractZip = async (archive: string, folder: string, signal: AbortSignal): Promise<void> => {
    const { command, args } = powershell(
      "Expand-Archive -LiteralPath $env:TOVIK_ZIP_SRC -DestinationPath $env:TOVIK_ZIP_DST -Force",
    );
    const env = { ...this.#env, TOVIK_ZIP_SRC: archive, TOVIK_ZIP_DST: folder };
    await this.#child("解压 Python 运行包", command, args, signal, env);
  };

  async #python(target: Target, label: string, args: readonly string[], signal: AbortSignal): Promise<void> {
    this.#state.appendLog(`> "${target.python}" ${args.join(" ")}\n`);
    await this.#child(label, target.python, args, signal, inUtf8(this.#env));
  }

  #child(
    label: string,
    command: string,
    args: readonly string[],
    signal: AbortSignal,
    env: NodeJS.ProcessEnv = this.#env,
  ): Promise<void> {
    return runChild({
      command,
      args,
      env,
      signal,
      timeoutMs: this.#options.timeoutMs ?? CMD_TIMEOUT_MS,
      onOutput: (text) => this.#state.appendLog(text),
      run: this.#options.spawnProcess,
      failures: {
        start: (reason) => `${label}启动失败：${reason}`,
        timeout: `${label}超时，请检查网络连接后重试`,
        exit: (code) => `${label}退出（代码 ${code}）`,
      },
    });
  }

  get #env(): NodeJS.ProcessEnv {
    return this.#options.env ?? process.env;
  }
}

function checkMessage({ ready, pythonReady, version, missingPackages }: PythonDiscovery): string {
  if (ready) return `环境依赖已就绪（Python ${version}，已包含 NumPy / SciPy）。`;
  if (pythonReady)
    return `已检测到 Python ${version}，但缺少 ${missingPackages.join("、")}，点击“一键安装”即可自动补齐。`;
  return "未检测到本机 Python 运行环境（音频工坊必需），点击“一键安装”将自动配置独立 Python 3.12 环境。";
}
