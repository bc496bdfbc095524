// A client that starts as the real one does and then has nothing but its updates. Tests pack it into releases, whose
// archive is this program.
import { appendFileSync } from "node:fs";
import { openApp } from "../../platform/platform.ts";
import { updates } from "../../update/update.ts";
import { type ClientStart, enter } from "../entry.ts";

export interface SmallClientSettings {
  /** The folder of the built client. */
  readonly app: string;
  /** Where it says what it did, a line for each. */
  readonly log: string;
  /** What its user does once it is up. */
  readonly task?: "install";
}

/** Each release's archive begins with them. */
declare const version: string;
declare const behaviour: "comes up" | "crashes" | "is silent" | "can't load";

if (behaviour === "can't load") process.exit(3);
const settings = JSON.parse(process.env.SMALL_CLIENT ?? "") as SmallClientSettings;
process.env.SMALL_CLIENT = JSON.stringify({ ...settings, task: undefined }); // the next one's user just looks
const say = (text: string) => appendFileSync(settings.log, `${version} ${text}\n`);

async function start({ hotReady, updater }: ClientStart): Promise<void> {
  if (behaviour === "crashes") process.exit(3);
  if (behaviour === "is silent") await new Promise((_, never) => setTimeout(never, 2 ** 30));
  await hotReady?.();
  say(`is up: ${updater?.state.message}`);
  if (!settings.task || !updater) return;
  await updater.check();
  await updater.download();
  await updater.install(async () => undefined);
}

enter({
  app: Object.assign(openApp(settings.app), { version }),
  openDesktop: () => Promise.reject(new Error("This client has no pages")),
  updates,
  start,
}).then(
  () => process.exit(0),
  (error: unknown) => {
    console.error(error);
    process.exit(1);
  },
);
