import { spawnSync } from "node:child_process";
import path from "node:path";
import { root } from "./files.mjs";

const tool = process.platform === "win32" ? "where" : "which";

/** The environment in which the client finds an AI agent: the user's own, or the practice agent of this project.
 * @returns {NodeJS.ProcessEnv} */
export function agentEnvironment() {
  const { CODEX_BIN, TOVIK_CODEX_EXE, AGY_BIN, TOVIK_AGY_EXE } = process.env;
  const own = CODEX_BIN || TOVIK_CODEX_EXE || AGY_BIN || TOVIK_AGY_EXE;
  if (own || ["codex", "agy"].some((name) => spawnSync(tool, [name]).status === 0)) return {};
  const practice = path.join(root, "out/services/agent.mjs");
  return { CODEX_BIN: practice, AGY_BIN: practice };
}
