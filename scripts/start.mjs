// npm start: sets the machine up, builds, and opens the client. Arguments go on to the client.
import { spawnSync } from "node:child_process";
import path from "node:path";
import { root } from "./files.mjs";
import { setUp } from "./setup.mjs";

setUp();
const { buildAll } = await import("./build.mjs");
await buildAll();
const client = path.join(root, "out/app/bootstrap.mjs");
process.exitCode =
  spawnSync(process.execPath, [client, ...process.argv.slice(2)], { stdio: "inherit" }).status ?? 1;
