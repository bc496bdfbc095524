import { createHash } from "node:crypto";
import { mkdirSync, readFileSync } from "node:fs";
import path from "node:path";
import { root } from "./files.mjs";

const practice = path.join(root, "out/services/agent.mjs");
const installed = path.join(root, "out/tools/agy");

/** The environment in which the client finds an AI agent: the user's own when one is there and signed in, else the
 * practice agent of this project. Says which.
 * @param {string} origin where this machine's account server answers, which also serves the install scripts
 * @returns {Promise<NodeJS.ProcessEnv>} */
export async function agentEnvironment(origin) {
  const own = await ownAgent();
  if (own) {
    console.error(`The AI agent is your own: ${own}`);
    return {};
  }
  console.error("The AI agent is the practice agent. Sign in to Codex or Antigravity to use your own.");
  // Antigravity stays to be installed from the client, which then gets the practice agent again.
  mkdirSync(installed, { recursive: true });
  const PATH = Object.keys(process.env).find((name) => name.toUpperCase() === "PATH") ?? "PATH";
  return {
    CODEX_BIN: practice,
    TOVIK_PRACTICE_AGENT: practice,
    TOVIK_PRACTICE_BIN: installed,
    [PATH]: `${installed}${path.delimiter}${process.env[PATH] ?? ""}`,
    TOVIK_INSTALL_SOURCES: JSON.stringify({
      agyShell: script(origin, "install.sh"),
      agyWindows: script(origin, "install.ps1"),
    }),
  };
}

/** @param {string} origin @param {string} name */
function script(origin, name) {
  const text = readFileSync(path.join(root, "services/agent", name));
  return { urls: [`${origin}/cli/${name}`], sha256: createHash("sha256").update(text).digest("hex") };
}

/** The name of the user's own agent, when one can be used. */
async function ownAgent() {
  const { loadModules } = await import("./run-typescript.mjs");
  /** @type {{ module: typeof import("../src/agents/agents.ts") }[]} */
  const [agents] = await loadModules("src/agents/agents.ts");
  if (!agents) return undefined;
  const { Antigravity, Codex } = agents.module;
  for (const [name, bridge] of /** @type {const} */ ([
    ["Codex", new Codex(root)],
    ["Antigravity", new Antigravity(root, undefined, { timeout: 5000 })],
  ]))
    try {
      await bridge.account();
      return name;
    } catch {
      // Not there, or nobody has signed in.
    } finally {
      bridge.close();
    }
  return undefined;
}
