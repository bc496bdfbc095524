// Skips what Wine can't do though Windows can, each test with the reason beside its name.
import { promises } from "node:fs";
import { syncBuiltinESMExports } from "node:module";
import { Server } from "node:net";
import { afterEach, beforeEach } from "vitest";

const OWN_PATH = "Debian's Python looks for programs where Debian has them";
const LINKS = "Wine makes no links";

/** By the tests' names.
 * @type {Readonly<Record<string, string>>} */
const REASONS = {
  "a piece is a loop without a seam, exact to the sample, with or without a sound font": OWN_PATH,
  "where FFmpeg is missing the user learns how to get it": OWN_PATH,
  "only what is reached without a link is ordinary": LINKS,
  "reads plain files up to their limit": LINKS,
  "serves newer copies before the shipped ones, and a runtime's files once its archive is there":
    "Wine keeps a folder while a deleted file of it is open",
};

/** @type {((note: string) => void) | undefined} */
let skipRest;
promises.symlink = async () => skipRest?.(`${LINKS}: what this test does before its first one was tried`);
syncBuiltinESMExports();

// Windows gives a named pipe to the first who asks, Wine to everybody.
/** @type {Set<unknown>} */
const taken = new Set();
/** @type {{ listen: (...given: any[]) => Server }} */
const methods = Server.prototype;
const own = methods.listen;
/** @this {Server} */
methods.listen = function (...given) {
  const { path } = given[0] ?? {};
  if (taken.has(path)) {
    const error = Object.assign(new Error("listen EADDRINUSE"), { code: "EADDRINUSE" });
    process.nextTick(() => this.emit("error", error));
    return this;
  }
  if (path) {
    taken.add(path);
    this.once("close", () => taken.delete(path));
  }
  return own.apply(this, given);
};

beforeEach(({ task, skip }) => {
  const reason = REASONS[task.name];
  skip(reason !== undefined, reason);
  skipRest = skip;
});
afterEach(() => (skipRest = undefined));
