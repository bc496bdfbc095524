// npm run workshop -- <id> [--data <folder>]: starts one workshop's host with a test account, prints one JSON line with
// its url, token and storage, and runs until it is ended. The account belongs to the folder, like all that it made. With
// --built it takes the client as it was last built, with --installed it offers no more than an installed client does.
import path from "node:path";
import { parseArgs } from "node:util";
import { openAccountServer } from "./account-server.mjs";
import { agentEnvironment } from "./agent.mjs";
import { renderAudioLibrary } from "./audio-library.mjs";
import { root } from "./files.mjs";
import { pythonEnvironment } from "./python.mjs";
import { runClient } from "./run-client.mjs";
import { setUp } from "./setup.mjs";

setUp();
const { values } = parseArgs({
  options: { data: { type: "string" }, built: { type: "boolean" }, installed: { type: "boolean" } },
  allowPositionals: true,
});
const { buildAll } = await import("./build.mjs");
if (!values.built) await buildAll();
await renderAudioLibrary();
const folder = path.resolve(values.data ?? path.join(root, "out/workshop_data/alone"));
const data = path.join(folder, "account-server");
const server = await openAccountServer({ data, print: (line) => console.error(line) });
const env = {
  ...process.env,
  ...(await agentEnvironment(server.origin)),
  ...(await pythonEnvironment()),
  TOVIK_ACCOUNT_SERVER: server.origin,
  TOVIK_TEST_ACCOUNT: JSON.stringify(server.account),
  TOVIK_WORKSHOP_DATA: folder,
};
runClient("workshop.mjs", env, () => server.close());
