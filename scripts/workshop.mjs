// npm run workshop -- <id> [--data <folder>]: starts one workshop's host alone with a test account, prints one JSON
// line with its url, token and storage, and runs until it is ended.
import { spawn } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { openAccountServer } from "./account-server.mjs";
import { agentEnvironment } from "./agent.mjs";
import { root } from "./files.mjs";
import { setUp } from "./setup.mjs";

setUp();
const { buildAll } = await import("./build.mjs");
await buildAll();
const data = mkdtempSync(path.join(tmpdir(), "tovik-account-"));
const server = await openAccountServer({ data, print: (line) => console.error(line) });
const workshop = spawn(
  process.execPath,
  [path.join(root, "out/app/workshop.mjs"), ...process.argv.slice(2)],
  {
    stdio: "inherit",
    env: {
      ...process.env,
      ...(await agentEnvironment(server.origin)),
      TOVIK_ACCOUNT_SERVER: server.origin,
      TOVIK_TEST_ACCOUNT: JSON.stringify(server.account),
    },
  },
);
for (const signal of /** @type {const} */ (["SIGINT", "SIGTERM"]))
  process.on(signal, () => workshop.kill(signal));
workshop.on("exit", (code) => {
  server.close();
  rmSync(data, { recursive: true, force: true });
  process.exitCode = code ?? 1;
});
