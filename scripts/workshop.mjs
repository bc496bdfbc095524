// npm run workshop -- <id> [--data <folder>]: starts one workshop's host alone with a test account, prints one JSON
// line with its url, token and storage, and runs until it is ended.
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { openAccountServer } from "./account-server.mjs";
import { agentEnvironment } from "./agent.mjs";
import { renderAudioLibrary } from "./audio-library.mjs";
import { runClient } from "./run-client.mjs";
import { setUp } from "./setup.mjs";

setUp();
const { buildAll } = await import("./build.mjs");
await buildAll();
await renderAudioLibrary();
const data = mkdtempSync(path.join(tmpdir(), "tovik-account-"));
const server = await openAccountServer({ data, print: (line) => console.error(line) });
const env = {
  ...process.env,
  ...(await agentEnvironment(server.origin)),
  TOVIK_ACCOUNT_SERVER: server.origin,
  TOVIK_TEST_ACCOUNT: JSON.stringify(server.account),
};
runClient("workshop.mjs", env, () => {
  server.close();
  rmSync(data, { recursive: true, force: true });
});
