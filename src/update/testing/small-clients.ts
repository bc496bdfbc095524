import { spawn } from "node:child_process";
import { once } from "node:events";
import { cp, mkdir, readFile, rm, writeFile } from "node:fs/promises";
import path from "node:path";
import { build } from "esbuild";
import { Maker } from "../../../services/release/testing/maker.ts";
import { appFolder } from "../../common/build.ts";
import { CLIENT_ARCHIVE, CLIENT_EXECUTABLE, RUN_SCRIPT } from "../../common/client-files.ts";
import { missingIs } from "../../common/error-message.ts";
import { eventually } from "../../common/testing/eventually.ts";
import { verifyTree } from "../file-guards.ts";
import { manifest } from "../release-manifest.ts";
import type { ReleaseRecord } from "../release-records.ts";
import type { SmallClientSettings } from "./small-client.ts";

/** Small clients that really install each other: a maker who publishes them, and one user's machine. */
export class SmallClients {
  readonly maker: Maker;
  /** The client that the user starts. */
  readonly installed: string;
  readonly downloads: string;
  readonly log: string;
  readonly #app: string;
  readonly #program: string;
  #releases = new Map<string, unknown>();

  private constructor(maker: Maker, program: string) {
    this.maker = maker;
    this.#program = program;
    const inFolder = (name: string) => path.join(maker.folder, name);
    this.installed = inFolder("1.0.0-1");
    this.downloads = inFolder("downloads");
    this.log = inFolder("log.txt");
    this.#app = inFolder("app");
  }

  /** With 1.0.0 installed. */
  static async open(): Promise<SmallClients> {
    const clients = new SmallClients(await Maker.open(), await bundle());
    await clients.#prepare();
    return clients;
  }

  async #prepare(): Promise<void> {
    const { maker } = this;
    await mkdir(this.#app);
    await writeFile(path.join(this.#app, "system-catalog.json"), '{"profile":"release"}');
    await writeFile(path.join(this.#app, "update-public.pem"), maker.key.publicPem);
    await maker.change({ [CLIENT_EXECUTABLE]: isWindows ? await readFile(process.execPath) : START_SCRIPT });
    await this.release("1.0.0");
  }

  async release(version: string, behaviour = "comes up"): Promise<void> {
    await this.maker.change({
      [CLIENT_ARCHIVE]: `const behaviour = "${behaviour}";\n${this.#program}`,
      [`resources/${version}.txt`]: "new in this release",
      "resources/changes.txt": version,
    });
    await this.maker.release(version);
    const file = path.join(this.maker.published.releases("release"), "manifest.json");
    this.#releases.set(version, JSON.parse(await readFile(file, "utf8")));
  }

  /** Starts a client as its user would, and answers how it ended. */
  start(task?: SmallClientSettings["task"], env: NodeJS.ProcessEnv = {}): Promise<number | NodeJS.Signals> {
    const settings = { ...this.#settings, ...(task && { task }) };
    const client = path.join(this.installed, CLIENT_EXECUTABLE);
    return this.#run(client, [], { SMALL_CLIENT: JSON.stringify(settings), ...env });
  }

  get #settings(): SmallClientSettings {
    return { app: this.#app, downloads: this.downloads, log: this.log };
  }

  /** Lets the worker of the install that was handed over last run (again), and answers how it ended. */
  async runWorker(env: NodeJS.ProcessEnv): Promise<number | NodeJS.Signals> {
    const { installPlan = "" } = JSON.parse(
      await readFile(path.join(this.downloads, "release/state-v3.json"), "utf8"),
    ) as ReleaseRecord;
    return this.#run(
      process.execPath,
      ["install-worker.mjs", "plan.json"].map((name) => path.join(installPlan, name)),
      env,
    );
  }

  async #run(program: string, args: readonly string[], env: NodeJS.ProcessEnv) {
    const client = spawn(program, args, {
      stdio: "ignore",
      env: {
        ...process.env,
        [RUN_SCRIPT]: undefined,
        SMALL_CLIENT: JSON.stringify(this.#settings),
        ...env,
        NODE_OPTIONS: [isWindows ? START_ARCHIVE : "", env["NODE_OPTIONS"] ?? ""].join(" ").trim(),
      },
    });
    const [code, signal] = (await once(client, "exit")) as [number | null, NodeJS.Signals];
    return code ?? signal;
  }

  /** Puts the machine back to what it was now, with nothing said. */
  async remember(): Promise<() => Promise<void>> {
    const places = [this.installed, this.downloads];
    for (const place of places) await cp(place, `${place}.then`, { recursive: true });
    return async () => {
      await rm(this.log, { force: true });
      for (const place of places) {
        await rm(place, { recursive: true });
        await cp(`${place}.then`, place, { recursive: true });
      }
    };
  }

  /** Waits until the clients have said something. */
  hears(what: RegExp): Promise<RegExpExecArray> {
    return eventually(async () => {
      const said = await readFile(this.log, "utf8").catch(missingIs(""));
      const heard = what.exec(said);
      if (!heard) throw new Error(`Not heard: ${what} in ${said}`);
      return heard;
    });
  }

  /** Which release lies whole in the place of the installed client, without anything beside it. */
  async wholeRelease(): Promise<string> {
    const faults: unknown[] = [];
    for (const [version, envelope] of this.#releases)
      try {
        const { files } = manifest(envelope, this.maker.key.publicPem, "release");
        await verifyTree(this.installed, files);
        return version;
      } catch (error) {
        faults.push(error);
      }
    throw new AggregateError(faults, `No release lies whole: ${faults.join(", ")}`);
  }
}

const isWindows = process.platform === "win32";

/** Runs a script as Node would, and without one the archive. Windows starts no such file: there it is Node itself, which
 * loads start-archive.cjs. */
const START_SCRIPT = `#!/bin/sh
[ -n "$${RUN_SCRIPT}" ] && [ $# -gt 0 ] && exec "${process.execPath}" "$@"
exec "${process.execPath}" "$(dirname "$0")/${CLIENT_ARCHIVE}"
`;

const START_ARCHIVE = `--require=${path.join(import.meta.dirname, "start-archive.cjs")}`;

async function bundle(): Promise<string> {
  const { outputFiles } = await build({
    entryPoints: [path.join(import.meta.dirname, "small-client.ts")],
    bundle: true,
    write: false,
    platform: "node",
    format: "cjs",
    define: { "import.meta.dirname": JSON.stringify(path.join(appFolder, "../../src/common")) },
    // The start file only passes it on.
    banner: { js: `process.execPath = require("node:path").resolve(__dirname, "../${CLIENT_EXECUTABLE}");` },
  });
  return outputFiles[0]?.text ?? "";
}
