export { AgentLost, AgentTurns, readyAgent } from "./agent-turns.ts";
export { Antigravity } from "./antigravity.ts";
export { AntigravityInstaller } from "./antigravity-installer.ts";
export { Codex } from "./codex.ts";
export { Environment } from "./environment.ts";
export { LocalCodex } from "./local-codex.ts";
export { PythonEnvInstaller } from "./python-env-installer.ts";
export { startedId, turnParams } from "./turn-params.ts";
