import { spawnSync } from "node:child_process";
import path from "node:path";
import { root } from "./files.mjs";

/** Names a Python that works with pictures. On Linux that is the system's own, for which the packages were installed:
 * another may come first on the path. On Windows it is one that is there already: the one that this machine's account
 * server publishes is a script for other systems.
 * @returns {Promise<NodeJS.ProcessEnv>} */
export async function pythonEnvironment() {
  if (process.env.TOVIK_PYTHON_EXE) return {};
  if (process.platform === "linux") return { TOVIK_PYTHON_EXE: "/usr/bin/python3" };
  if (process.platform !== "win32") return {};
  const { loadModules } = await import("./run-typescript.mjs");
  /** @type {{ module: typeof import("../src/agents/python-env.ts") }[]} */
  const [search] = await loadModules("src/agents/python-env.ts");
  const dataDir = path.join(root, "out/workshop_data/development-client"); // where the client installs its own
  const executable = (await search?.module.discoverPythonEnv({ dataDir }))?.executable;
  if (!executable) return {};
  const { status } = spawnSync(executable, ["-c", "import PIL, numpy"], { windowsHide: true });
  return status === 0 ? { TOVIK_PYTHON_EXE: executable } : {};
}
