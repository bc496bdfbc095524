// npm run pack: makes the client as it is installed, in out/client. It talks to the servers that TOVIK_ACCOUNT_SERVER
// and TOVIK_UPDATE_SERVER name now, otherwise to the maker's.
// npm run pack -- --node <file>: with another Node than this one, such as a node.exe for Windows.
import { build } from "esbuild";
import { execFile } from "node:child_process";
import { cp, mkdir, readFile, rm, writeFile } from "node:fs/promises";
import path from "node:path";
import { parseArgs, promisify } from "node:util";
import { renderAudioLibrary } from "./audio-library.mjs";
import { writeClientArchive } from "./client-archive.mjs";
import { root } from "./files.mjs";
import { setUp } from "./setup.mjs";

const app = path.join(root, "out/app");
const client = path.join(root, "out/client");
const work = path.join(root, "out/pack");

setUp();
const { buildAll } = await import("./build.mjs");
const { importTypeScript } = await import("./run-typescript.mjs");
const { values } = parseArgs({ options: { node: { type: "string", default: process.execPath } } });
const { BUILTIN_RELEASE, CLIENT_ARCHIVE, CLIENT_EXECUTABLE } = await importTypeScript(
  "src/common/client-files.ts",
);

await buildAll({ packaged: true });
await rm(client, { recursive: true, force: true });
await mkdir(path.join(client, "resources"), { recursive: true });
await Promise.all([
  writeClientArchive(app, path.join(client, CLIENT_ARCHIVE)),
  writeStartFile(),
  copyLoose(),
]);
await rm(work, { recursive: true });
console.log(`Packed the client into out/client. It starts with "${CLIENT_EXECUTABLE}".`);

/** Node itself, with the script that it runs first. */
async function writeStartFile() {
  const blob = path.join(work, "start-file.blob");
  await build({
    absWorkingDir: root,
    entryPoints: ["src/shell/start-file.ts"],
    outfile: path.join(work, "start-file.cjs"),
    bundle: true,
    platform: "node",
    format: "cjs",
    target: "node20.19",
    logLevel: "warning",
  });
  // Relative names, as they end up in the start file.
  const config = { main: "start-file.cjs", output: "start-file.blob", disableExperimentalSEAWarning: true };
  await writeFile(path.join(work, "sea.json"), JSON.stringify(config));
  await promisify(execFile)(process.execPath, ["--experimental-sea-config", "sea.json"], { cwd: work });
  const node = path.join(client, CLIENT_EXECUTABLE);
  await writeFile(node, withoutConsole(await readFile(values.node)), { mode: 0o755 });
  const inject = path.join(root, "node_modules/postject/dist/cli.js");
  const place = ["NODE_SEA_BLOB", blob, "--sentinel-fuse", "NODE_SEA_FUSE_fce680ab2cc467b6e072b8b5df1996b2"];
  await promisify(execFile)(process.execPath, [inject, node, ...place]);
}

/** Windows opens a console window for a program that says it needs one, as Node does.
 * @param {Buffer} program */
function withoutConsole(program) {
  if (program.toString("latin1", 0, 2) === "MZ") program.writeUInt16LE(2, program.readUInt32LE(0x3c) + 0x5c);
  return program;
}

/** What the release tool writes into, and what would only make the archive larger. */
async function copyLoose() {
  const { version } = JSON.parse(await readFile(path.join(root, "package.json"), "utf8"));
  await writeFile(path.join(client, BUILTIN_RELEASE), JSON.stringify({ version, revision: 0 }));
  if (await renderAudioLibrary())
    await cp(path.join(root, "out/audio_library"), path.join(client, "resources/audio_library"), {
      recursive: true,
      filter: (file) => path.basename(file) !== ".rendered-from",
    });
}
