// Skips what Wine can't do though Windows can, each test with the reason beside its name.
import { promises } from "node:fs";
import { syncBuiltinESMExports } from "node:module";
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
  "a host killed at any file call of a save loses no project":
    "Wine's files sometimes stop answering after so many programs were killed in the middle of a call",
  "of many starts at once one stays, hears of the others, and leaves its place free":
    "Wine lets several programs listen on one named pipe",
  "hands out shared files only as the catalogue registers them, and keeps them":
    "Wine's realpath fails for long paths",
  "serves newer copies before the shipped ones, and a runtime's files once its archive is there":
    "Wine keeps a folder while a deleted file of it is open",
};

/** @type {((note: string) => void) | undefined} */
let skipRest;
promises.symlink = async () => skipRest?.(`${LINKS}: what this test does before its first one was tried`);
syncBuiltinESMExports();

beforeEach(({ task, skip }) => {
  const reason = REASONS[task.name];
  skip(reason !== undefined, reason);
  skipRest = skip;
});
afterEach(() => (skipRest = undefined));
