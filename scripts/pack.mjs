// npm run pack: makes the client as it is installed, in out/client, for tests on this machine. It talks to the servers
// that TOVIK_ACCOUNT_SERVER and TOVIK_UPDATE_SERVER name now, or to the account server that npm start opens.
// npm run pack -- --channel release: the one for users. It follows that channel's releases, not the local ones.
// npm run pack -- --for windows: the one for Windows, made anywhere.
import { cp, mkdir, readFile, rm, writeFile } from "node:fs/promises";
import path from "node:path";
import { parseArgs } from "node:util";
import { localOrigin } from "./account-server.mjs";
import { renderAudioLibrary } from "./audio-library.mjs";
import { writeClientArchive } from "./client-archive.mjs";
import { root } from "./files.mjs";
import { setUp } from "./setup.mjs";

const app = path.join(root, "out/app");
const client = path.join(root, "out/client");

const { for: system, channel } = parseArgs({
  options: { for: { type: "string" }, channel: { type: "string", default: "local" } },
}).values;
if (!["local", "release"].includes(channel)) stop("--channel takes local or release.");
if (system && !["linux", "windows"].includes(system)) stop("--for takes linux or windows.");
for (const server of ["TOVIK_ACCOUNT_SERVER", "TOVIK_UPDATE_SERVER"])
  if (channel === "release" && !process.env[server]?.startsWith("https://"))
    stop(`A client for users has its servers built in. Please set ${server} to an https address.`);
process.env.TOVIK_ACCOUNT_SERVER ||= localOrigin;

setUp();
const { buildAll } = await import("./build.mjs");
const { writeStartFile } = await import("./start-file.mjs");
const { importTypeScript } = await import("./run-typescript.mjs");
const { BUILTIN_RELEASE, CLIENT_ARCHIVE, CLIENT_EXECUTABLE } = await importTypeScript(
  "src/common/client-files.ts",
);

await buildAll({ packaged: true });
await follow(channel);
await rm(client, { recursive: true, force: true });
await mkdir(path.join(client, "resources"), { recursive: true });
await Promise.all([
  writeClientArchive(app, path.join(client, CLIENT_ARCHIVE)),
  writeStartFile(system?.replace("windows", "win32"), path.join(client, CLIENT_EXECUTABLE)),
  copyLoose(),
]);
console.log(
  `Packed the client into out/client. It starts with "${CLIENT_EXECUTABLE}", signs in at ${process.env.TOVIK_ACCOUNT_SERVER} and follows the releases of the channel ${channel}.`,
);

/** @param {string} message @returns {never} */
function stop(message) {
  console.error(message);
  process.exit(1);
}

/** Tells the built client which releases are for it.
 * @param {string} profile */
async function follow(profile) {
  const file = path.join(app, "system-catalog.json");
  await writeFile(file, JSON.stringify({ ...JSON.parse(await readFile(file, "utf8")), profile }));
}

/** What the release tool writes into, and what would only make the archive larger. */
async function copyLoose() {
  const { version } = JSON.parse(await readFile(path.join(root, "package.json"), "utf8"));
  await writeFile(path.join(client, BUILTIN_RELEASE), JSON.stringify({ version, revision: 0, channel }));
  if (await renderAudioLibrary())
    await cp(path.join(root, "out/audio_library"), path.join(client, "resources/audio_library"), {
      recursive: true,
      filter: (file) => path.basename(file) !== ".rendered-from",
    });
}
