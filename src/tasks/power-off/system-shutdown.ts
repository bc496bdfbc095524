import { spawn } from "node:child_process";
import { systemProgram } from "../../common/process-tree.ts";

export interface SystemShutdown {
  readonly executed: boolean;
  readonly dryRun: boolean;
  readonly platform: NodeJS.Platform;
  readonly command?: string;
}

interface Command {
  readonly program: string;
  readonly args: readonly string[];
  readonly name: string;
}

const WINDOWS: Command = {
  program: systemProgram("shutdown.exe"),
  args: ["/s", "/t", "5", "/c", "Tovik工坊：所有制作任务已完成，正在自动关机"],
  name: "shutdown.exe /s /t 5",
};
const MACOS: Command = {
  program: "osascript",
  args: ["-e", 'tell app "System Events" to shut down'],
  name: "osascript shut down",
};
const OTHERS: Command = { program: "systemctl", args: ["poweroff"], name: "systemctl poweroff" };

/** Asks the operating system to power off, without waiting for it. A dry run only says what would happen. */
export function invokeSystemShutdown({
  dryRun = false,
  platform = process.platform,
  start = startDetached,
} = {}): SystemShutdown {
  if (dryRun) return { executed: false, dryRun, platform };
  const command = platform === "win32" ? WINDOWS : platform === "darwin" ? MACOS : OTHERS;
  start(command.program, command.args);
  return { executed: true, dryRun, platform, command: command.name };
}

function startDetached(program: string, args: readonly string[]): void {
  const child = spawn(program, args, { detached: true, stdio: "ignore", windowsHide: true });
  child.on("error", (error) => console.error("Powering off:", error));
  child.unref();
}
