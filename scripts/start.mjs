// npm start: sets the machine up, builds, starts the account server and opens the client. Arguments go on to the
// client.
import { spawn } from "node:child_process";
import path from "node:path";
import { startAccountServer } from "./account-server.mjs";
import { agentEnvironment } from "./agent.mjs";
import { root } from "./files.mjs";
import { renderAudioLibrary } from "./audio-library.mjs";
import { setUp } from "./setup.mjs";

setUp();
const { buildAll } = await import("./build.mjs");
await buildAll();
await renderAudioLibrary();
const server = await startAccountServer();
const { DISPLAY, WAYLAND_DISPLAY } = process.env;
if (process.platform === "linux" && !DISPLAY && !WAYLAND_DISPLAY)
  console.log("There is no display here, so the client runs off screen. See its pages with: npm run look");
const client = spawn(process.execPath, [path.join(root, "out/app/bootstrap.mjs"), ...process.argv.slice(2)], {
  stdio: "inherit",
  env: { TOVIK_ACCOUNT_SERVER: server.origin, ...process.env, ...(await agentEnvironment(server.origin)) },
});
// Ctrl+C reaches the client too, which closes its work first.
process.on("SIGINT", () => {});
process.on("SIGTERM", () => client.kill());
client.on("exit", (code) => {
  server.close();
  process.exitCode = code ?? 1;
});
