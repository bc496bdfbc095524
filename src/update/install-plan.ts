import { type ChildProcess, spawn } from "node:child_process";
import { randomBytes } from "node:crypto";
import { copyFile, cp, open, readFile, stat, writeFile } from "node:fs/promises";
import { homedir, uptime } from "node:os";
import path from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { appFolder } from "../common/build.ts";
import { CLIENT_ARCHIVE, CLIENT_EXECUTABLE, type FileTable, RUN_SCRIPT } from "../common/client-files.ts";
import { errorCode, missingIs } from "../common/error-message.ts";
import { fieldsOf, textOf } from "../common/fields.ts";
import { isInside, ordinaryFolder } from "../common/ordinary-path.ts";
import { killProcessTree, isRunning } from "../common/process-tree.ts";
import { isRelativeName } from "../common/relative-name.ts";
import { save } from "../common/save.ts";
import type { Channel } from "./contract.ts";
import { tryWriting } from "./file-guards.ts";
import { readMessage } from "./read-message.ts";
import { isDigest, refuseUnless, type ReleaseNumbers } from "./release-manifest.ts";
import { RECEIPT_FILE } from "./startup-receipt.ts";
import { newFolder } from "./update-folders.ts";

/** What the install worker reads. Every path is absolute. */
export interface InstallPlan extends ReleaseNumbers {
  readonly schema: 1;
  /** The folder with the whole release. */
  readonly source: string;
  readonly targetRoot: string;
  readonly targetExecutable: string;
  readonly files: FileTable;
  /** The client that has to end first. */
  readonly pid: number;
  /** Holds what was replaced. An install that goes on for an interrupted one finds the other's there. */
  readonly backup: string;
  readonly result: string;
  readonly status: string;
  readonly startupReceipt: string;
  readonly startupToken: string;
  /** The updates' record, and what to put back there when the install fails. */
  readonly statePath?: string;
  readonly previousState?: object;
}

/** The files of an install in its folder. */
export const PLAN_FILE = "plan.json";
export const RESULT_FILE = "result.json";
const PROGRESS_FILE = "progress.json";
const BACKUP = "backup";
const WORKER = "install-worker.mjs";

export interface PreparedInstall {
  /** The install's folder. */
  readonly directory: string;
  readonly planFile: string;
  readonly worker: string;
  /** The new release runs the worker, since the installed one is about to be replaced. */
  readonly workerExecutable: string;
  readonly targetExecutable: string;
}

/** The client that users start, and which therefore is replaced: where it was installed first. */
export function installTarget(
  executable: string,
  stageRoots: readonly string[],
  saved: string | undefined,
  profile: Channel,
): string {
  if (saved) return path.resolve(saved);
  if (!stageRoots.some((root) => isInside(root, executable))) return path.resolve(executable);
  const localData = process.env.LOCALAPPDATA || path.join(homedir(), "AppData/Local");
  const client = profile === "local" ? "Tovik Workshop Local" : "Tovik Workshop";
  return path.join(localData, "Programs", client, CLIENT_EXECUTABLE);
}

export interface PrepareOptions extends ReleaseNumbers {
  /** The folder of the updates. */
  readonly root: string;
  readonly source: string;
  readonly files: FileTable;
  readonly target: string;
  readonly previousState?: object;
  /** The folder of the install that this one goes on for. */
  readonly interrupted?: string | undefined;
}

/** Makes the folder of an install, with all that the worker needs. */
export async function prepare(options: PrepareOptions): Promise<PreparedInstall> {
  const { files, version, revision, previousState, interrupted } = options;
  const [root, source, target] = [options.root, options.source, options.target].map((file) =>
    path.resolve(file),
  ) as [string, string, string];
  refuseUnless(
    path.basename(target) === CLIENT_EXECUTABLE && !isInside(source, target),
    "不能覆盖运行更新助手的版本目录",
  );
  for (const folder of [source, path.dirname(target)]) await ordinaryFolder(folder, "安装目录包含链接");
  await checkWritable(path.dirname(target));
  refuseUnless(
    [CLIENT_EXECUTABLE, CLIENT_ARCHIVE].every((name) => Object.hasOwn(files, name)),
    "完整更新缺少必要程序文件",
  );
  refuseUnless(
    Object.entries(files).every(([name, file]) => isRelativeName(name) && isDigest(file, 0, Infinity)),
    "安装文件索引无效",
  );

  const directory = newFolder("install", root, revision);
  await ordinaryFolder(directory, "安装计划目录包含链接");
  const inFolder = (name: string) => path.join(directory, name);
  const shipped = (name: string) => path.join(appFolder, name);
  const script = await readFile(shipped("install.ps1"), "utf8");
  await writeFile(inFolder("install.ps1"), `\uFEFF${script.replace(/^\uFEFF/, "")}`);
  await copyFile(shipped(`update/${WORKER}`), inFolder(WORKER));
  if (interrupted)
    await cp(path.join(interrupted, BACKUP), inFolder(BACKUP), { recursive: true }).catch(
      missingIs(undefined),
    );
  const plan: InstallPlan = {
    schema: 1,
    source,
    targetRoot: path.dirname(target),
    targetExecutable: target,
    files,
    version,
    revision,
    pid: process.pid,
    backup: inFolder(BACKUP),
    result: inFolder(RESULT_FILE),
    status: inFolder(PROGRESS_FILE),
    startupReceipt: inFolder(RECEIPT_FILE),
    startupToken: randomBytes(24).toString("hex"),
    ...(previousState && { statePath: path.join(root, "state-v3.json"), previousState }),
  };
  await save(inFolder(PLAN_FILE), plan);
  return {
    directory,
    planFile: inFolder(PLAN_FILE),
    worker: inFolder(WORKER),
    workerExecutable: path.join(source, CLIENT_EXECUTABLE),
    targetExecutable: target,
  };
}

/** Tells of a folder that the user can't write to while the client is still there to say so. */
async function checkWritable(folder: string): Promise<void> {
  try {
    await tryWriting(folder);
  } catch (cause) {
    if (!["EACCES", "EPERM", "EROFS"].includes(errorCode(cause) ?? "")) throw cause;
    throw new Error(
      `无法写入客户端所在的文件夹：${folder}。请检查文件夹权限，或退出客户端并把它移到可以写入的位置，再重新更新`,
      { cause },
    );
  }
}

const PATIENCE_MS = 60_000;

/** Starts the worker, which goes on by itself. Resolves once it has looked through the release and waits for this
 * client's end. */
export async function launch(prepared: PreparedInstall): Promise<void> {
  const { directory, worker, planFile, workerExecutable } = prepared;
  const logFile = path.join(directory, "helper.log");
  const log = await open(logFile, "a");
  try {
    const child = spawn(workerExecutable, [worker, planFile], {
      detached: true,
      windowsHide: true,
      stdio: ["ignore", log.fd, log.fd],
      env: { ...process.env, [RUN_SCRIPT]: "1" },
    });
    try {
      await isReady(child, path.join(directory, PROGRESS_FILE), logFile);
    } catch (error) {
      killProcessTree(child, 0);
      throw error;
    }
    child.unref();
  } finally {
    await log.close();
  }
}

async function isReady(child: ChildProcess, status: string, logFile: string): Promise<void> {
  let end: Error | undefined;
  child.once("error", (error) => (end = error));
  child.once("exit", (code) => {
    if (code !== 0) end = new Error("更新安装助手未能启动。客户端保持打开，请查看更新日志后重试。");
  });
  for (const until = performance.now() + PATIENCE_MS; performance.now() < until; await pause(100)) {
    const ended = end; // what it said before counts more
    const { phase, error } = fieldsOf(await readMessage(status));
    if (phase === "waiting_exit") return;
    if (phase === "failed") throw new Error(`更新安装助手未能启动：${textOf(error)}`);
    if (ended) throw ended;
  }
  throw new Error(`更新安装助手未就绪，客户端保持打开。请稍后重试，诊断见 ${logFile}`);
}

const LONGEST_WORK_MS = 10 * 60_000;

/** Whether an install is replacing the client's files, or waits for the new client to come up. */
export async function isAtWork(install: string): Promise<boolean> {
  const file = path.join(install, PROGRESS_FILE);
  const { phase, worker } = fieldsOf(await readMessage(file));
  if (!["waiting_exit", "starting"].includes(textOf(phase))) return false;
  if (typeof worker !== "number" || !isRunning(worker)) return false;
  // Later, and after the machine has started anew, another process may have its number.
  return Date.now() - (await stat(file)).mtimeMs < Math.min(LONGEST_WORK_MS, uptime() * 1000);
}
