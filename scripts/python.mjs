import { spawnSync } from "node:child_process";
import path from "node:path";
import { root } from "./files.mjs";
import { loadModules } from "./run-typescript.mjs";

/** Names a Python that works with pictures, where Windows has one: the one that this machine's account server publishes
 * is a script for other systems.
 * @returns {Promise<NodeJS.ProcessEnv>} */
export async function pythonEnvironment() {
  if (process.platform !== "win32" || process.env.TOVIK_PYTHON_EXE) return {};
  /** @type {{ module: typeof import("../src/agents/python-env.ts") }[]} */
  const [search] = await loadModules("src/agents/python-env.ts");
  const dataDir = path.join(root, "out/workshop_data/development-client"); // where the client installs its own
  const executable = (await search?.module.discoverPythonEnv({ dataDir }))?.executable;
  if (!executable) return {};
  const { status } = spawnSync(executable, ["-c", "import PIL, numpy"], { windowsHide: true });
  return status === 0 ? { TOVIK_PYTHON_EXE: executable } : {};
}
