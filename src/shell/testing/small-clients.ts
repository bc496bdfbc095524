import { spawn } from "node:child_process";
import { once } from "node:events";
import { cp, mkdir, readFile, rename, rm, writeFile } from "node:fs/promises";
import path from "node:path";
import { isDeepStrictEqual } from "node:util";
import { build, type BuildOptions } from "esbuild";
import { fileTable } from "../../../services/release/client-tree.ts";
import { Maker } from "../../../services/release/testing/maker.ts";
import { appFolder } from "../../common/build.ts";
import { CLIENT_ARCHIVE, CLIENT_EXECUTABLE, type FileTable, RUN_SCRIPT } from "../../common/client-files.ts";
import { missingIs } from "../../common/error-message.ts";
import { eventually } from "../../common/testing/eventually.ts";
import { runByNode, starter } from "../../common/testing/write-program.ts";
import type { SmallClientSettings } from "./small-client.ts";

/** Small clients that really install each other: a maker who publishes them, and one user's machine. */
export class SmallClients {
  readonly maker: Maker;
  /** The client that the user starts. */
  #installed: string;
  readonly #updates: string;
  readonly #settings: SmallClientSettings;
  /** Where the user's folders are. */
  readonly #home: string;
  readonly #program: string;
  readonly #startFile: string;
  readonly #releases = new Map<string, FileTable>();

  private constructor(maker: Maker, program: string, startFile: string) {
    this.maker = maker;
    this.#program = program;
    this.#startFile = startFile;
    const inFolder = (name: string) => path.join(maker.folder, name);
    this.#installed = inFolder("1.0.0-1");
    this.#home = inFolder("home");
    this.#updates = inFolder("home/Tovik Workshop/online-updates");
    this.#settings = { app: inFolder("app"), log: inFolder("log.txt") };
  }

  /** With 1.0.0 installed. */
  static async open(): Promise<SmallClients> {
    const clients = new SmallClients(await Maker.open(), await bundleClient(), await bundleStartFile());
    await clients.#prepare();
    return clients;
  }

  async #prepare(): Promise<void> {
    const { app } = this.#settings;
    await mkdir(app);
    await writeFile(path.join(app, "system-catalog.json"), '{"profile":"release"}');
    await writeFile(path.join(app, "update-public.pem"), this.maker.key.publicPem);
    await this.maker.change(
      process.platform === "win32"
        ? {
            [CLIENT_EXECUTABLE]: await readFile(starter),
            [path.parse(CLIENT_EXECUTABLE).name]: this.#startFile,
          }
        : { [CLIENT_EXECUTABLE]: this.#startFile },
    );
    await this.release("1.0.0");
  }

  async release(version: string, behaviour = "comes up"): Promise<void> {
    const program = `const version = "${version}", behaviour = "${behaviour}";\n${this.#program}`;
    await this.maker.change({
      [CLIENT_ARCHIVE]: `${JSON.stringify({ "bootstrap.mjs": Buffer.byteLength(program) })}\n${program}`,
      [`resources/${version}.txt`]: "new in this release",
      "resources/changes.txt": version,
    });
    this.#releases.set(version, await fileTable(await this.maker.release(version)));
  }

  /** The user moves the client's folder. */
  async move(): Promise<void> {
    const place = path.join(this.maker.folder, "moved");
    await rename(this.#installed, place);
    this.#installed = place;
  }

  /** Starts a client as its user would, and answers how it ended. */
  start(task?: SmallClientSettings["task"], env: NodeJS.ProcessEnv = {}): Promise<number | NodeJS.Signals> {
    const settings = { ...this.#settings, ...(task && { task }) };
    const client = path.join(this.#installed, CLIENT_EXECUTABLE);
    return this.#run(client, [], { SMALL_CLIENT: JSON.stringify(settings), ...env });
  }

  /** The folder of the install that was handed over last. */
  async install(): Promise<string> {
    const state = await readFile(path.join(this.#updates, "release/state-v3.json"), "utf8");
    return (JSON.parse(state) as { installPlan: string }).installPlan;
  }

  /** Lets its worker run (again), and answers how it ended. */
  async runWorker(env: NodeJS.ProcessEnv): Promise<number | NodeJS.Signals> {
    const folder = await this.install();
    const args = ["install-worker.mjs", "plan.json"].map((name) => path.join(folder, name));
    return this.#run(process.execPath, args, env);
  }

  async #run(program: string, args: readonly string[], env: NodeJS.ProcessEnv) {
    const client = spawn(program, args, {
      stdio: "ignore",
      env: {
        ...process.env,
        HOME: this.#home,
        XDG_CONFIG_HOME: this.#home,
        XDG_CACHE_HOME: this.#home,
        LOCALAPPDATA: this.#home,
        USERPROFILE: this.#home,
        APPDATA: this.#home,
        [RUN_SCRIPT]: undefined,
        SMALL_CLIENT: JSON.stringify(this.#settings),
        ...env,
      },
    });
    const [code, signal] = (await once(client, "exit")) as [number | null, NodeJS.Signals];
    return code ?? signal;
  }

  /** Puts the machine back to what it was now, with nothing said. */
  async remember(): Promise<() => Promise<void>> {
    const places = [this.#installed, this.#updates];
    for (const place of places) await cp(place, `${place}.then`, { recursive: true });
    return async () => {
      await rm(this.#settings.log, { force: true });
      for (const place of places) {
        await rm(place, { recursive: true });
        await cp(`${place}.then`, place, { recursive: true });
      }
    };
  }

  /** Waits until the clients have said something. */
  hears(what: RegExp): Promise<RegExpExecArray> {
    return eventually(async () => {
      const said = await readFile(this.#settings.log, "utf8").catch(missingIs(""));
      const heard = what.exec(said);
      if (!heard) throw new Error(`Not heard: ${what} in ${said}`);
      return heard;
    });
  }

  /** Which release lies whole in the place of the installed client, without anything beside it. */
  async wholeRelease(): Promise<string> {
    const files = await fileTable(this.#installed);
    for (const [version, published] of this.#releases)
      if (isDeepStrictEqual(files, published)) return version;
    throw new Error(
      `No release lies whole: ${JSON.stringify({ files, ...Object.fromEntries(this.#releases) })}`,
    );
  }
}

/** The real one, as a script for Node. */
async function bundleStartFile(): Promise<string> {
  const script = await bundle("../start-file.ts", {
    format: "cjs",
    banner: { js: `process.execPath = require("node:path").join(__dirname, "${CLIENT_EXECUTABLE}");` },
  });
  return runByNode + script;
}

const bundleClient = (): Promise<string> =>
  bundle("small-client.ts", {
    format: "esm",
    define: { IS_PACKAGED: "true", "import.meta.dirname": JSON.stringify(appFolder) },
    banner: {
      js: 'import { createRequire as requireFrom } from "node:module"; const require = requireFrom(import.meta.url);',
    },
  });

async function bundle(entry: string, options: BuildOptions): Promise<string> {
  const { outputFiles } = await build({
    entryPoints: [path.join(import.meta.dirname, entry)],
    bundle: true,
    write: false,
    platform: "node",
    ...options,
  });
  return outputFiles?.[0]?.text ?? "";
}
