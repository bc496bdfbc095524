// npm start: sets the machine up, builds, starts the account server and opens the client. Arguments go on to the
// client.
import { startAccountServer } from "./account-server.mjs";
import { agentEnvironment } from "./agent.mjs";
import { renderAudioLibrary } from "./audio-library.mjs";
import { pythonEnvironment } from "./python.mjs";
import { runClient } from "./run-client.mjs";
import { setUp } from "./setup.mjs";

setUp();
const { buildAll } = await import("./build.mjs");
await buildAll();
await renderAudioLibrary();
const server = await startAccountServer();
const { DISPLAY, WAYLAND_DISPLAY } = process.env;
if (process.platform === "linux" && !DISPLAY && !WAYLAND_DISPLAY)
  console.log("There is no display here, so the client runs off screen. See its pages with: npm run look");
const tools = { ...(await agentEnvironment(server.origin)), ...(await pythonEnvironment()) };
runClient("bootstrap.mjs", { TOVIK_ACCOUNT_SERVER: server.origin, ...process.env, ...tools }, () =>
  server.close(),
);
