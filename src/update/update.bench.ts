import { execFile, spawn } from "node:child_process";
import { randomFillSync } from "node:crypto";
import { once } from "node:events";
import { createWriteStream } from "node:fs";
import { copyFile, cp, mkdir, mkdtemp, readdir, readFile, rm, stat, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { monitorEventLoopDelay } from "node:perf_hooks";
import { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import type { ReadableStream } from "node:stream/web";
import { promisify } from "node:util";
import { writeClientArchive } from "../../scripts/client-archive.mjs";
import { Published, type PublishedRelease } from "../../services/release/published.ts";
import { publishRelease } from "../../services/release/release.ts";
import { SigningKey } from "../../services/release/signing-key.ts";
import { appFolder } from "../common/build.ts";
import { BUILTIN_RELEASE, CLIENT_ARCHIVE, CLIENT_EXECUTABLE } from "../common/client-files.ts";
import { type Bench, collectGarbage, medians } from "../common/testing/bench.ts";
import { feedManifest } from "./delta-release.ts";
import { restore } from "./delta-restore.ts";
import { downloadFile } from "./download-file.ts";
import { extract, verifyTree } from "./file-guards.ts";
import { hashFile } from "./hash-threads.ts";
import { OnlineUpdate } from "./online-update.ts";
import { newFolder } from "./update-folders.ts";

const run = promisify(execFile);
const MB = 1024 * 1024;

interface Workplace {
  readonly folder: string;
  /** The packed client that the next release is made of. */
  readonly client: string;
  readonly key: SigningKey;
  readonly published: Published;
  readonly publish: (version: string) => Promise<PublishedRelease>;
}

/** Lends a folder with a client as `npm run pack` makes it, around a copy of the built one. */
async function withClient<T>(work: (place: Workplace) => Promise<T>): Promise<T> {
  const folder = await mkdtemp(path.join(tmpdir(), "tovik-bench-"));
  try {
    const client = path.join(folder, "client");
    await mkdir(path.join(client, "resources"), { recursive: true });
    await copyFile(process.execPath, path.join(client, CLIENT_EXECUTABLE));
    await cp(appFolder, path.join(folder, "app"), { recursive: true });
    await writeClientArchive(path.join(folder, "app"), path.join(client, CLIENT_ARCHIVE));
    const key = await SigningKey.open(path.join(folder, "key.pem"));
    const published = new Published(path.join(folder, "published"), key);
    const publish = async (version: string) => {
      await writeFile(path.join(client, BUILTIN_RELEASE), JSON.stringify({ version, channel: "release" }));
      await publishRelease({ client, key, channel: "release", notes: "", published });
      const release = await published.newestRelease("release");
      if (!release) throw new Error("Nothing was published");
      return release;
    };
    return await work({ folder, client, key, published, publish });
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

/** Changes one number in the client's largest module. Its name holds a digest, so it changes too, wherever it stands. */
async function changeNumber(app: string): Promise<void> {
  const names = (await readdir(app)).filter((name) => name.endsWith(".mjs"));
  const sizes = await Promise.all(names.map(async (name) => (await stat(path.join(app, name))).size));
  const largest = names[sizes.indexOf(Math.max(...sizes))] ?? "";
  const renamed = largest.replace(/-.{8}\./, "-CHANGED0.");
  for (const name of names) {
    const text = (await readFile(path.join(app, name), "utf8")).replaceAll(largest, renamed);
    const changed = name === largest ? text.replace(/\b120_?000\b|\b12e4\b/, "130000") : text;
    await rm(path.join(app, name));
    await writeFile(path.join(app, name === largest ? renamed : name), changed);
  }
}

const oneNumber = (): Promise<Record<string, number>> =>
  withClient(async ({ folder, client, published, publish }) => {
    await publish("1.0.0");
    const before = path.join(folder, "before.tar");
    const after = path.join(folder, "after.tar");
    await run("tar", ["-cf", before, "-C", client, "."]);
    await changeNumber(path.join(folder, "app"));
    await writeClientArchive(path.join(folder, "app"), path.join(client, CLIENT_ARCHIVE));
    const { package: whole } = await publish("1.0.1");
    await run("tar", ["-cf", after, "-C", client, "."]);
    const patch = path.join(folder, "patch.zst");
    await run("zstd", ["-q", "--long=31", `--patch-from=${before}`, after, "-o", patch]);
    const step = path.join(published.deltas("release"), "1.0.1-2/from-1.0.0.zip");
    const kilobytes = async (file: string) => Number(((await stat(file)).size / 1024).toFixed(1));
    return {
      "package for the step": await kilobytes(step),
      "zstd --patch-from, same trees": await kilobytes(patch),
      "0.5 % of the whole package": Number(((whole.bytes * 0.005) / 1024).toFixed(1)),
    };
  });

/** What some work costs the client that goes on meanwhile. */
async function watch(name: string, work: () => Promise<unknown>): Promise<Record<string, number>> {
  const start = process.memoryUsage().rss;
  let most = start;
  const memory = setInterval(() => (most = Math.max(most, process.memoryUsage().rss)), 20);
  const delay = monitorEventLoopDelay({ resolution: 5 });
  delay.enable();
  await work();
  delay.disable();
  clearInterval(memory);
  return {
    [`${name}: longest hold, ms`]: Number((delay.max / 1e6 - 5).toFixed(1)),
    [`${name}: memory, MB`]: Math.round((most - start) / MB),
  };
}

const largeRelease = (): Promise<Record<string, number>> =>
  withClient(async ({ folder, client, key, published, publish }) => {
    const noise = randomFillSync(Buffer.alloc(300 * MB));
    await writeFile(path.join(client, "resources/large.ogg"), noise); // a kind of file that isn't packed again
    await publish("1.0.0");
    await cp(client, path.join(folder, "installed"), { recursive: true });
    noise.fill(1, 150 * MB, 150 * MB + 10);
    await writeFile(path.join(client, "resources/large.ogg"), noise);
    const release = await publish("1.0.1");

    collectGarbage();
    process.env.NODE_TLS_REJECT_UNAUTHORIZED = "0";
    const program = path.join(appFolder, "../services/release.mjs");
    const server = spawn(process.execPath, [program, "--serve", published.folder], {
      env: { ...process.env, HOME: folder, USERPROFILE: folder },
      stdio: ["ignore", "pipe", "inherit"],
    });
    try {
      const [said] = (await once(server.stdout, "data")) as [Buffer];
      const address = `${/https:\S+/.exec(said.toString())?.[0]}client-updates`;
      const url = `${address}/v2/release/${release.package.path}`;
      const file = path.join(folder, "package.zip");
      const tree = path.join(folder, "whole");
      // The first request of a process also loads what requests need.
      const feed = await (await fetch(`${address}/v3/release/manifest.json`)).json();
      const floor = await watch("fetch into a file", async () => {
        const { body } = await fetch(url);
        await pipeline(Readable.fromWeb(body as ReadableStream<Uint8Array>), createWriteStream(file));
      });
      const whole = await watch("download, unpack, verify", async () => {
        await downloadFile({ file, url, expected: release.package });
        await extract(file, tree, release.files);
        await verifyTree(tree, release.files);
      });
      const step = feedManifest(feed, key.publicPem, "release");
      const bundle = path.join(folder, "bundle");
      await extract(path.join(published.deltas("release"), step.package.path), bundle, step.bundleFiles);
      const delta = await watch("rebuild from a step", () =>
        restore({
          base: path.join(folder, "installed"),
          baseVersion: "1.0.0",
          target: path.join(folder, "rebuilt"),
          planEnvelope: step.planEnvelope,
          key: key.publicPem,
          profile: "release",
          payload: path.join(bundle, "payload.deflate"),
        }),
      );
      return { ...floor, ...whole, ...delta };
    } finally {
      server.kill();
    }
  });

/** A client looks at each start through the release that is installed and through its stage. */
const startWithStage = (): Promise<Record<string, number>> =>
  withClient(async ({ folder, client, key, published, publish }) => {
    const { version, revision } = await publish("1.0.0");
    const executable = path.join(client, CLIENT_EXECUTABLE);
    const stage = {
      directory: path.join(folder, "staged", newFolder("stage", "", revision)),
      version,
      revision,
    };
    await cp(client, path.join(stage.directory, "app"), { recursive: true });
    await copyFile(
      path.join(published.releases("release"), "manifest.json"),
      path.join(stage.directory, "manifest.json"),
    );
    const record = { active: stage, stableExecutable: executable };
    await writeFile(path.join(folder, "staged/state-v3.json"), JSON.stringify(record));
    const start = async (root: string) => {
      const updater = new OnlineUpdate({
        root: path.join(folder, root),
        stageRoots: [],
        profile: "release",
        currentVersion: version,
        currentRevision: revision,
        key: key.publicPem,
        deltaBaseURL: "https://127.0.0.1",
        executable,
      });
      await updater.restoreReady();
      await updater.resumeInstallation();
      if (await updater.boot(executable)) throw new Error("The installed client is not whole");
    };
    return medians(9, {
      "start without a stage": () => start("none"),
      "start with one": () => start("staged"),
      "digest of the start file alone": () => hashFile(executable),
    });
  });

export const benches: readonly Bench[] = [
  {
    name: "update for one changed number",
    unit: "KB",
    goals: { "package for the step": [1, "0.5 % of the whole package"] },
    run: oneNumber,
  },
  {
    name: "client while 400 MB of release pass",
    unit: "ms and MB",
    goals: {
      "download, unpack, verify: longest hold, ms": 50,
      "download, unpack, verify: memory, MB": 50,
      "rebuild from a step: longest hold, ms": 50,
      "rebuild from a step: memory, MB": 50,
    },
    run: largeRelease,
  },
  {
    name: "what updates cost a start",
    unit: "ms",
    goals: { "start with one": 300 },
    run: startWithStage,
  },
];
