import { build } from "esbuild";
import { mkdir, open, readdir, readFile, utimes, writeFile } from "node:fs/promises";
import path from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { expect, test } from "vitest";
import { writeClientArchive } from "../../scripts/client-archive.mjs";
import { CLIENT_ARCHIVE, CLIENT_EXECUTABLE, RUN_SCRIPT } from "../common/client-files.ts";
import { runProcess } from "../common/run-process.ts";
import { temporaryFolder } from "../common/testing/temporary-folder.ts";

/** A client whose start file tells what it was started with. Node runs its script, which stands in for the file. */
async function packClient() {
  const folder = await temporaryFolder();
  const app = path.join(folder, "app");
  const tell = "console.log(JSON.stringify({ started: process.argv.slice(1), at: process.cwd() }))";
  await mkdir(path.join(app, "shell/page"), { recursive: true });
  await mkdir(path.join(folder, "client/resources"), { recursive: true });
  await writeFile(path.join(app, "bootstrap.mjs"), `import "./shell/page/module.mjs"; ${tell}`);
  await writeFile(path.join(app, "shell/page/module.mjs"), "");
  await writeFile(path.join(folder, "script"), tell);
  await writeClientArchive(app, path.join(folder, "client", CLIENT_ARCHIVE));
  const startFile = path.join(folder, "client/start-file.cjs");
  const executable = JSON.stringify(path.join(folder, "client", CLIENT_EXECUTABLE));
  await build({
    entryPoints: [path.join(import.meta.dirname, "start-file.ts")],
    outfile: startFile,
    bundle: true,
    platform: "node",
    format: "cjs",
    define: { "process.execPath": executable },
  });
  const start = async (args: readonly string[], environment: NodeJS.ProcessEnv = {}) => {
    const env = { ...process.env, LOCALAPPDATA: folder, XDG_CACHE_HOME: folder, ...environment };
    const { stdout, stderr } = await runProcess(process.execPath, [startFile, ...args], { env });
    expect(stderr).toBe("");
    return JSON.parse(stdout) as { started: [file: string, ...args: string[]]; at: string };
  };
  return { folder, start };
}

test("starts the client as its archive has it, whatever became of the files since", async () => {
  const { folder, start } = await packClient();
  const { started, at } = await start(["--smoke-test"]);
  const [bootstrap, ...args] = started;
  expect(args).toEqual(["--smoke-test"]);
  expect(at).toBe(path.dirname(bootstrap)); // no foreign program lies there, which Windows would run first
  const programs = path.dirname(path.dirname(bootstrap));
  expect(programs).toBe(path.join(folder, "Tovik Workshop/program"));

  const text = await readFile(bootstrap, "utf8");
  await writeFile(bootstrap, "throw 1");
  const old = path.join(programs, "old");
  await mkdir(old);
  await utimes(old, 0, 0);
  expect((await start([], { [RUN_SCRIPT]: "1" })).started).toEqual([bootstrap]);
  expect(await readFile(bootstrap, "utf8")).toBe(text);
  expect(await readdir(programs)).toEqual([path.basename(path.dirname(bootstrap))]);
});

test("a file that another start or a virus scanner reads is replaced once it is free", async () => {
  const { start } = await packClient();
  const [bootstrap] = (await start([])).started;
  await writeFile(bootstrap, "throw 1");
  const reader = await open(bootstrap);
  const [{ started }] = await Promise.all([start([]), wait(1000).then(() => reader.close())]);
  expect(started).toEqual([bootstrap]);
});

test("runs a script for the client and its install worker", async () => {
  const { folder, start } = await packClient();
  const script = path.join(folder, "script");
  const { started } = await start([script, "plan.json"], { [RUN_SCRIPT]: "1" });
  expect(started).toEqual([script, "plan.json"]);
});
