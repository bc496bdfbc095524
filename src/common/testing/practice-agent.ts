import path from "node:path";
import { appFolder } from "../build.ts";

/** The built practice agent, for `CODEX_BIN`, `AGY_BIN` or a bridge's `executable`. Put `PRACTICE_AGENT=fast` into the
 * environment, or `practice:fast` into the prompt. */
export const practiceAgent: string = path.join(appFolder, "../services/agent.mjs");
