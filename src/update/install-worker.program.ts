// Outlives the client that starts it: puts a release in the client's place, and brings the old one back when the new one
// doesn't come up. The new release runs it as a script, from a copy in the install's folder.
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { rm } from "node:fs/promises";
import path from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import {
  CLIENT_EXECUTABLE,
  type FileTable,
  RUN_SCRIPT,
  STARTUP_RECEIPT,
  STARTUP_TOKEN,
} from "../common/client-files.ts";
import { errorMessage, missingIs } from "../common/error-message.ts";
import { reasonText } from "../common/failure-text.ts";
import { fieldsOf } from "../common/fields.ts";
import { ordinary, readOrdinary, samePlace } from "../common/ordinary-path.ts";
import { parseJson } from "../common/parse-json.ts";
import { killProcessTree, isRunning } from "../common/process-tree.ts";
import { isRelativeName } from "../common/relative-name.ts";
import { isBusy } from "../common/retry-physical.ts";
import { save } from "../common/save.ts";
import { hashFile } from "../common/sha256.ts";
import { tell } from "../common/tell.ts";
import type { InstallPlan } from "./install-plan.ts";
import { readMessage } from "./read-message.ts";
import { LINKED, ReplacedFiles } from "./replaced-files.ts";
import { isStartupToken } from "./startup-receipt.ts";

const OLD_CLIENT_MS = 180_000;
const NEW_CLIENT_MS = 60_000;
const RESTORING = "，正在恢复上一版本";
const HELD = "有文件正被其他程序使用，请关闭那些程序，或等杀毒软件查完";
const LONGEST_PLAN = 16 * 1024 * 1024;

const [, , planFile = "", ...switches] = process.argv;
try {
  const text = await readOrdinary(planFile, {
    atMost: LONGEST_PLAN,
    linked: LINKED,
    invalid: "安装计划无效",
  });
  await install(parseJson(text.toString("utf8")) as InstallPlan, switches.includes("--no-launch"));
} catch (error) {
  console.error(error);
  process.exitCode = 1;
}

async function install(plan: InstallPlan, noLaunch: boolean): Promise<void> {
  const { version, revision, targetExecutable } = plan;
  let replaced: ReplacedFiles | undefined;
  let client: ChildProcess | undefined;
  try {
    await checkPlaces(plan);
    await verifySource(plan.source, plan.files);
    await save(plan.status, { phase: "waiting_exit", version, revision, worker: process.pid });
    if (!noLaunch) await waitForEnd(plan.pid);
    replaced = new ReplacedFiles(
      { source: plan.source, client: plan.targetRoot, kept: plan.backup },
      plan.files,
    );
    await replaced.replaceAll();
    let result: object = {
      installed: true,
      version,
      revision,
      executable: targetExecutable,
      shortcutTargetUnchanged: true,
    };
    if (!noLaunch) {
      await save(plan.status, { phase: "starting", version, worker: process.pid });
      client = start(plan.targetExecutable, plan);
      result = { ...result, restartedPid: await waitStarted(client, plan), restartVerified: true };
    }
    await save(plan.status, { phase: noLaunch ? "installed" : "restarted", ...result });
    await save(plan.result, result); // last of all: a client that finds it removes this folder
  } catch (error) {
    const reason = errorMessage(error);
    await stopStarted(client);
    if (replaced) {
      await replaced.restoreAll().catch(async (trouble: unknown) => {
        // What lies there now starts as after a power cut, and the client goes on with the install.
        await rm(plan.status, { force: true }); // which says that this one is at work
        if (!noLaunch) {
          const why = isBusy(trouble) ? HELD : reasonText(trouble); // a disk may be full
          tell(`更新没有装完：${why}。按“确定”后，客户端会接着安装。`);
          start(targetExecutable);
        }
        throw trouble;
      });
      await restoreState(plan, reason.replace(RESTORING, ""));
    }
    await save(plan.status, { phase: "failed", error: reason });
    await save(plan.result, { installed: false, error: reason, rolledBack: true });
    if (!noLaunch && replaced) start(targetExecutable); // otherwise the old client still runs
    throw error;
  }
  if (!noLaunch) await rm(plan.backup, { recursive: true, force: true }).catch(() => undefined); // a clean-up follows
}

async function checkPlaces({ schema, source, targetRoot, targetExecutable }: InstallPlan): Promise<void> {
  if (schema !== 1 || path.basename(targetExecutable) !== CLIENT_EXECUTABLE) throw new Error("安装计划无效");
  const [from, to] = [await ordinary(source, LINKED), await ordinary(targetRoot, LINKED)];
  if (samePlace(from, to) || !samePlace(path.dirname(path.resolve(targetExecutable)), to))
    throw new Error("安装目录无效");
}

/** Looks through the whole release before anything changes. */
async function verifySource(source: string, files: FileTable): Promise<void> {
  for (const [name, { bytes, sha256 }] of Object.entries(files)) {
    if (!isRelativeName(name)) throw new Error("安装文件路径无效");
    const file = path.join(source, name);
    await ordinary(file, LINKED).catch(missingIs(undefined));
    const found = await hashFile(file).catch(() => undefined);
    if (found?.bytes !== bytes || found.sha256 !== sha256) throw new Error(`更新文件校验失败：${name}`);
  }
}

async function waitForEnd(pid: number): Promise<void> {
  for (const until = performance.now() + OLD_CLIENT_MS; performance.now() < until; await pause(250))
    if (!isRunning(pid)) return;
  throw new Error("旧客户端尚未退出，未替换任何文件");
}

/** Starts a client as its user would. One that has to prove itself gets a receipt to sign. */
function start(executable: string, receipt?: InstallPlan): ChildProcess {
  const { [RUN_SCRIPT]: _script, [STARTUP_RECEIPT]: _file, [STARTUP_TOKEN]: _token, ...env } = process.env;
  const client = spawn(executable, [], {
    cwd: path.dirname(executable),
    detached: true,
    stdio: "ignore",
    env: {
      ...env,
      ...(receipt && { [STARTUP_RECEIPT]: receipt.startupReceipt, [STARTUP_TOKEN]: receipt.startupToken }),
    },
  });
  client.on("error", (error) => console.error("Not started:", error));
  client.unref();
  return client;
}

/** Answers the process that has signed the receipt. It may be another than the started one, which ends at once when a
 * client runs already. */
async function waitStarted(client: ChildProcess, plan: InstallPlan): Promise<number> {
  const { startupReceipt, startupToken, version, revision } = plan;
  if (!startupReceipt || !isStartupToken(startupToken)) throw new Error("安装计划缺少新版启动回执");
  let failure: Error | undefined;
  client.once("error", (error) => (failure = error));
  for (const until = performance.now() + NEW_CLIENT_MS; performance.now() < until; await pause(100)) {
    const receipt = fieldsOf(await readMessage(startupReceipt));
    if (
      receipt.phase === "ready" &&
      receipt.token === startupToken &&
      receipt.version === version &&
      receipt.revision === revision
    )
      return Number(receipt.pid);
    if (failure) throw failure;
    const code = client.exitCode ?? client.signalCode;
    if (code) throw new Error(`新版客户端启动失败，退出码：${code}`);
  }
  throw new Error(`新版客户端未在规定时间内完成界面启动${RESTORING}`);
}

async function stopStarted(client: ChildProcess | undefined): Promise<void> {
  if (client?.pid === undefined || client.exitCode !== null || client.signalCode !== null) return;
  client.ref(); // until it has gone, there may be nothing else to wait for
  const end = once(client, "exit", { signal: AbortSignal.timeout(5000) });
  killProcessTree(client, 0);
  await end.catch(() => client.unref()); // bringing back its files waits for what it still holds
}

/** Puts the updates' record back, with what went wrong, unless another install has meanwhile made it its own. */
async function restoreState(
  { statePath, previousState, ...plan }: InstallPlan,
  failureReason: string,
): Promise<void> {
  if (!statePath || !previousState) return;
  const folder = path.dirname(plan.backup);
  if (statePath !== path.join(path.dirname(folder), "state-v3.json")) throw new Error("安装回退状态路径无效");
  const rule = { atMost: LONGEST_PLAN, linked: LINKED, invalid: "安装回退状态路径无效" };
  const state = parseJson((await readOrdinary(statePath, rule)).toString("utf8"));
  const { active, installPlan } = fieldsOf(state);
  const { version, revision } = fieldsOf(active);
  if (version === plan.version && revision === plan.revision && installPlan === folder)
    await save(statePath, { ...previousState, failed: revision, failedVersion: version, failureReason });
}
