import { spawn } from "node:child_process";
import { mkdtemp, rm } from "node:fs/promises";
import { homedir, tmpdir } from "node:os";
import path from "node:path";
import { errorMessage } from "../common/error-message.ts";
import { systemProgram } from "../common/process-tree.ts";
import { prependPath } from "../common/search-path.ts";
import { type AgyRunner, discoverAgy } from "./antigravity-program.ts";
import { runChild } from "./child-step.ts";
import type { AntigravityInstallState } from "./contract.ts";
import { checkDigest, defaultDownloadFile, type Source } from "./download.ts";
import { installSources } from "./install-sources.ts";
import { powershell } from "./powershell.ts";
import { PublishedState } from "./published-state.ts";

/** Runs the vendor's install script; it fails with the text for the user. */
export type SpawnInstall = (step: {
  readonly env: NodeJS.ProcessEnv;
  readonly signal: AbortSignal;
  readonly timeoutMs: number;
  readonly onOutput: (text: string) => void;
  readonly source: Source;
}) => Promise<void>;

export interface AntigravityInstallerOptions {
  readonly onState?: (state: AntigravityInstallState) => void;
  readonly env?: NodeJS.ProcessEnv;
  readonly userHome?: string;
  readonly discover?: typeof discoverAgy;
  readonly spawnInstall?: SpawnInstall;
  readonly source?: Source;
  readonly timeoutMs?: number;
  /** Opens a console in which the user signs in. */
  readonly launchTerminal?: (runner: AgyRunner, home: string, env: NodeJS.ProcessEnv) => void | Promise<void>;
}

const INSTALL_TIMEOUT_MS = 300_000;
const MAX_LOG_CHARS = 16_000;
const INITIAL: AntigravityInstallState = {
  target: "antigravity",
  phase: "idle",
  message:
    "将通过 Google 官方安装脚本安装 Antigravity CLI（agy）到本机用户目录，支持 Gemini 4 等 Antigravity 模型。",
  log: "",
  executable: "",
  canCancel: false,
};

/** Installs the Antigravity command line with its vendor's own script, and opens its sign-in. */
export class AntigravityInstaller {
  readonly #options: AntigravityInstallerOptions;
  readonly #state: PublishedState<AntigravityInstallState>;
  #run: AbortController | undefined;

  constructor(options: AntigravityInstallerOptions = {}) {
    this.#options = options;
    this.#state = new PublishedState(INITIAL, { logLength: MAX_LOG_CHARS, onState: options.onState });
  }

  get state(): AntigravityInstallState {
    return this.#state.copy;
  }

  get running(): boolean {
    return this.#run !== undefined;
  }

  /** Installs the program unless it is there. During a run it answers the state as it stands. */
  async start(): Promise<AntigravityInstallState> {
    if (this.#run) return this.state;
    const run = new AbortController();
    this.#run = run;
    try {
      await this.#runInstall(run.signal);
    } finally {
      this.#run = undefined;
    }
    return this.state;
  }

  /** Ends the install script with everything that it has started. While nothing is installed it does nothing. */
  cancel(): AntigravityInstallState {
    if (!this.#run || !this.state.canCancel) return this.state;
    this.#run.abort();
    return this.#showCancelled();
  }

  /** Opens a console of its own in which the user signs in to the program. */
  async openLogin(): Promise<{ readonly launched: true; readonly executable: string }> {
    const { env = process.env, userHome: home = homedir(), discover = discoverAgy } = this.#options;
    const runner = await discover({ env, userHome: home });
    if (!runner) throw new Error("尚未检测到本机 Antigravity CLI，请先完成安装");
    const { executable } = runner;
    if (this.#options.launchTerminal) await this.#options.launchTerminal(runner, home, env);
    else if (process.platform === "win32") openConsole(executable, home, env);
    else throw new Error("请在本机终端运行 agy 完成 Antigravity 登录后重新连接");
    return { launched: true, executable };
  }

  #discover(): Promise<AgyRunner | undefined> {
    const { discover = discoverAgy, env, userHome } = this.#options;
    return discover({ ...(env && { env }), ...(userHome && { userHome }) }).catch(() => undefined);
  }

  #showCancelled(): AntigravityInstallState {
    return this.#state.publish({
      phase: "cancelled",
      canCancel: false,
      message: "已取消安装 Antigravity CLI。",
    });
  }

  async #runInstall(signal: AbortSignal): Promise<void> {
    this.#state.publish({ ...INITIAL, phase: "checking", message: "正在检查本机 Antigravity CLI 环境…" });
    const present = await this.#discover();
    if (present) {
      const { executable } = present;
      const message = "已检测到本机 Antigravity CLI，正在重新连接…";
      this.#state.publish({ ...INITIAL, phase: "done", message, executable });
      return;
    }
    const { source = SCRIPT.source } = this.#options;
    this.#state.publish({
      ...INITIAL,
      phase: "installing",
      canCancel: true,
      message: "正在下载并安装官方 Antigravity CLI（agy）…",
      log: `> ${SCRIPT.name}（${source.urls[0]}）\n`,
    });
    try {
      await (this.#options.spawnInstall ?? spawnAgyInstall)({
        env: this.#options.env ?? process.env,
        signal,
        timeoutMs: this.#options.timeoutMs ?? INSTALL_TIMEOUT_MS,
        onOutput: (text) => this.#state.appendLog(text),
        source,
      });
      signal.throwIfAborted();
    } catch (error) {
      if (signal.aborted) this.#showCancelled();
      else {
        const message = errorMessage(error, "安装 Antigravity CLI 失败");
        this.#state.publish({ phase: "error", canCancel: false, message });
      }
      return;
    }
    this.#state.publish({
      phase: "verifying",
      canCancel: false,
      message: "安装完成，正在验证本机 Antigravity CLI…",
    });
    const installed = await this.#discover();
    if (installed) {
      const { executable } = installed;
      this.#state.publish({ phase: "done", executable, message: "Antigravity CLI 安装成功！正在尝试连接…" });
    } else
      this.#state.publish({
        phase: "error",
        message: "安装脚本已执行完成，但未在默认目录检测到 agy.exe。请检查下方日志或设置 AGY_BIN 后重试。",
      });
  }
}

/** The vendor's script for this system, and how it is run from a file that was checked. */
const SCRIPT =
  process.platform === "win32"
    ? {
        source: installSources.agyWindows,
        name: "install.ps1",
        // As a file without a byte-order mark it would be read in the system's code page.
        ...powershell("& ([ScriptBlock]::Create([IO.File]::ReadAllText($env:TOVIK_INSTALL_SCRIPT)))"),
      }
    : {
        source: installSources.agyShell,
        name: "install.sh",
        command: "bash",
        // A login shell has the user's own search path, which a client started from a menu lacks.
        args: ["-l", "-c", '. "$TOVIK_INSTALL_SCRIPT"'],
      };

/** Gets the script, and runs it only when it is the very one that this client knows. */
const spawnAgyInstall: SpawnInstall = async ({ env, signal, timeoutMs, onOutput, source }) => {
  const folder = await mkdtemp(path.join(tmpdir(), "tovik-agy-"));
  const limit = AbortSignal.timeout(timeoutMs);
  const ending = AbortSignal.any([signal, limit]);
  const timeout = "Antigravity CLI 安装超时，请检查网络连接后重试";
  try {
    const file = path.join(folder, SCRIPT.name);
    await defaultDownloadFile(source.urls[0] ?? "", file, { signal: ending, onProgress: () => {} }).catch(
      (cause: unknown) => {
        throw new Error("安装脚本下载失败，请检查网络连接后重试", { cause });
      },
    );
    await checkDigest(file, source.sha256);
    await runChild({
      command: SCRIPT.command,
      args: SCRIPT.args,
      env: { ...env, TOVIK_INSTALL_SCRIPT: file },
      signal: ending,
      timeoutMs,
      onOutput,
      failures: {
        start: (reason) => `无法启动安装程序：${reason}`,
        timeout,
        exit: (code) => `Antigravity CLI 安装退出（代码 ${code}），请查看下方日志`,
      },
    });
  } catch (error) {
    throw limit.aborted ? new Error(timeout, { cause: error }) : error;
  } finally {
    await rm(folder, { recursive: true, force: true }).catch(() => undefined); // a virus scanner may hold it
  }
};

// Not one of the client's own processes: the console stays when the client closes.
function openConsole(executable: string, home: string, env: NodeJS.ProcessEnv): void {
  // %…% would be put in before the line is read, and what follows an "&" in the path would be a command of its own.
  const command = `"start "Antigravity CLI 登录" cmd.exe /v:on /k ""!TOVIK_AGY_LAUNCH_BIN!"""`;
  spawn(env.ComSpec || systemProgram("cmd.exe"), ["/d", "/s", "/c", command], {
    cwd: home,
    env: { ...prependPath(env, [path.dirname(executable)]), TOVIK_AGY_LAUNCH_BIN: executable },
    stdio: "ignore",
    detached: true,
    windowsHide: true,
    windowsVerbatimArguments: true,
  })
    .on("error", (error) => console.error("Antigravity sign-in:", error))
    .unref();
}
