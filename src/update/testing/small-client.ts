// A client with nothing but its updates, which tests pack into releases. Its archive is this program.
import { spawn } from "node:child_process";
import { appendFileSync, readFileSync } from "node:fs";
import path from "node:path";
import { BUILTIN_RELEASE } from "../../common/client-files.ts";
import type { ReleaseNumbers } from "../release-manifest.ts";
import { prepareUpdates, Receipts, updates } from "../update.ts";

export interface SmallClientSettings {
  readonly app: string;
  readonly downloads: string;
  /** Where it says what it did, a line for each. */
  readonly log: string;
  /** What its user does once it is up. */
  readonly task?: "download" | "install";
}

/** Each release's archive begins with its own. */
declare const behaviour: "comes up" | "crashes" | "is silent";

async function main(): Promise<void> {
  const executable = process.execPath;
  const read = (name: string) => readFileSync(path.join(path.dirname(executable), name), "utf8");
  const { version, revision } = JSON.parse(read(BUILTIN_RELEASE)) as ReleaseNumbers;
  const settings = JSON.parse(process.env["SMALL_CLIENT"] ?? "") as SmallClientSettings;
  const { app, downloads, log, task } = settings;
  process.env["SMALL_CLIENT"] = JSON.stringify({ ...settings, task: undefined }); // the next one's user just looks
  const say = (text: string) => appendFileSync(log, `${version}-${revision} ${text}\n`);

  const receipts = new Receipts(updates, version);
  receipts.takeOwn();
  const prepared = await prepareUpdates(updates, receipts, {
    app,
    executable,
    version,
    downloads,
    installs: true,
    relaunch: (next) => spawn(next, [], { detached: true, stdio: "ignore" }).unref(),
  });
  if (!prepared) return say("makes way");
  if (behaviour === "crashes") process.exit(3);
  if (behaviour === "is silent") await new Promise((_, never) => setTimeout(never, 2 ** 30));
  await prepared.hotReady?.();
  const { updater } = prepared;
  say(`is up: ${updater?.state.message}`);
  if (!task || !updater) return;
  if (updater.state.phase !== "ready") {
    await updater.check();
    if (updater.state.phase === "available") await updater.download();
    say(`${updater.state.phase}: ${updater.state.message}`);
  }
  if (task === "install") await updater.install(async () => undefined);
}

main().then(
  () => process.exit(0),
  (error: unknown) => {
    console.error(error);
    process.exit(1);
  },
);
