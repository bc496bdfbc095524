import { readdirSync } from "node:fs";
import { homedir } from "node:os";
import path from "node:path";
import { configuredPath } from "./launch.ts";
import { isProgram, programTime } from "./program-file.ts";

const MISSING = {
  CODEX_BIN: "CODEX_BIN配置的程序不存在，请更新该路径或移除配置",
  TOVIK_CODEX_EXE: "TOVIK_CODEX_EXE 配置的程序不存在，请更新该路径或移除配置",
} as const;

/** Finds the Codex program: the configured one, else the newest that its own installer has put in place, else whatever the search path offers. */
export function discover(): string {
  for (const [name, missing] of Object.entries(MISSING)) {
    const program = configuredPath(process.env[name]);
    if (program === "") continue;
    if (!isProgram(program)) throw new Error(missing);
    return program;
  }
  const local = process.env.LOCALAPPDATA || path.join(homedir(), "AppData", "Local");
  const installed = folders(path.join(local, "OpenAI", "Codex", "bin"))
    .map((folder) => path.join(folder, "codex.exe"))
    .map((program) => ({ program, time: programTime(program) ?? -1 }))
    .filter(({ time }) => time >= 0)
    .sort((one, other) => other.time - one.time);
  return installed[0]?.program ?? onWindowsPath() ?? "codex";
}

/** By its bare name Windows finds programs alone, and not the script that npm installs. */
function onWindowsPath(): string | undefined {
  if (process.platform !== "win32") return undefined;
  const places = (process.env.PATH ?? "")
    .split(path.delimiter)
    .map(configuredPath)
    .filter((folder) => path.isAbsolute(folder));
  return ["codex.exe", "codex.cmd"]
    .flatMap((name) => places.map((folder) => path.join(folder, name)))
    .find(isProgram);
}

function folders(place: string): string[] {
  try {
    return readdirSync(place).map((name) => path.join(place, name));
  } catch {
    return [];
  }
}
