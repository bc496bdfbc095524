import { build } from "esbuild";
import path from "node:path";

const root = path.resolve(import.meta.dirname, "../../..");
let built: Promise<string> | undefined;

/** The practice agent as a program file, built from today's sources: for `CODEX_BIN`, `AGY_BIN` or a bridge's `executable`. Put `PRACTICE_AGENT=fast` into the environment, or `practice:fast` into the prompt. */
export const practiceAgent = (): Promise<string> => (built ??= buildAgent());

async function buildAgent(): Promise<string> {
  const outfile = path.join(root, `node_modules/.cache/practice-agent-${process.pid}.mjs`);
  await build({
    entryPoints: [path.join(root, "services/agent/main.ts")],
    outfile,
    bundle: true,
    platform: "node",
    format: "esm",
    target: "node20.19",
    logLevel: "warning",
    banner: {
      js: 'import { createRequire as requireFrom } from "node:module"; const require = requireFrom(import.meta.url);',
    },
  });
  return outfile;
}
