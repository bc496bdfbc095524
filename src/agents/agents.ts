export { Antigravity } from "./antigravity.ts";
export { Codex } from "./codex.ts";
export { LocalCodex } from "./local-codex.ts";
export { startedId, turnParams } from "./turn-params.ts";
