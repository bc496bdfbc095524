import { execFile, spawn, type ChildProcess, type SpawnOptions } from "node:child_process";
import { once } from "node:events";
import { setTimeout as wait } from "node:timers/promises";

const windows = process.platform === "win32";
const running = new Set<ChildProcess>();

// Children live in process groups of their own, so a closing terminal doesn't end them: the client does.
process.on("exit", () => {
  for (const child of running) signalTree(child, "SIGKILL");
});

/** Starts a program without a window, so that it can be ended with all that it starts. Input written to one that has
 * gone is dropped; its `exit` and `error` events tell what happened. */
export function startProcess(
  command: string,
  args: readonly string[],
  options: SpawnOptions = {},
): ChildProcess {
  const child = spawn(command, args, { ...options, windowsHide: true, detached: !windows });
  child.stdin?.on("error", () => undefined);
  if (child.pid) {
    running.add(child);
    child.once("exit", () => running.delete(child));
  }
  return child;
}

const hasEnded = (child: ChildProcess): boolean =>
  child.pid === undefined || child.exitCode !== null || child.signalCode !== null;

function signalTree(child: ChildProcess, signal: NodeJS.Signals): void {
  if (child.pid === undefined) return;
  if (windows) {
    // Windows has no groups, and its taskkill finds children only while their parent lives.
    execFile("taskkill", ["/pid", String(child.pid), "/t", "/f"], { windowsHide: true }, () => child.kill());
    return;
  }
  try {
    process.kill(-child.pid, signal);
  } catch {
    // Nothing of the group is left.
  }
}

/** Asks a process of `startProcess` and its children to end, and forces what is left after `patience` milliseconds.
 * Resolves when the process has gone. */
export async function endProcess(child: ChildProcess, patience = 0): Promise<void> {
  if (hasEnded(child)) return signalTree(child, "SIGKILL");
  const exited = once(child, "exit");
  if (patience > 0) {
    signalTree(child, "SIGTERM");
    await Promise.race([exited, wait(patience, undefined, { ref: false })]);
  }
  signalTree(child, "SIGKILL"); // also when the process itself went in time: its children may not have
  await exited;
}
