import { beforeEach } from "vitest";

const OWN_PATH = "Debian's Python looks for programs where Debian has them";

/** Tests of what Wine can't do though Windows can, by their names, each with the reason.
 * @type {Readonly<Record<string, string>>} */
const REASONS = {
  "a piece is a loop without a seam, exact to the sample, with or without a sound font": OWN_PATH,
  "where FFmpeg is missing the user learns how to get it": OWN_PATH,
};

beforeEach(({ task, skip }) => {
  const reason = REASONS[task.name];
  skip(reason !== undefined, reason);
});
